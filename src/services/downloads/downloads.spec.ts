import { CoreCourse } from '@/services/course/course';
import { CoreCourseHelper } from '@/services/course/course-helper';
import { CoreDb } from '@/services/db/db';
import { CoreCourseModulePrefetchDelegate } from '@/services/delegates/courses/course-module-prefetch-delegate';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreError, CoreWSError } from '@/services/errors/errors';
import { CoreEvents } from '@/services/events/events';
import { DownloadStatus } from '@/services/files/download-status';
import { notReachedError } from '@/services/sites/failures';
import { TestAccounts } from '@/testing/accounts';
import { makeModule, makeSection } from '@/testing/courses';
import { Refusal } from '@/testing/site';
import { courseDownload, sectionDownload } from './buttons';
import { downloadCourses, goOnWithCourses } from './courses';
import { WHOLE_COURSES_SITE_SCHEMA } from './whole-courses-table';

const { DOWNLOADED, DOWNLOADING, DOWNLOADABLE_NOT_DOWNLOADED } = DownloadStatus;

describe('Downloads', () => {
  let accounts: TestAccounts;
  let siteId: string;
  let failing: number | undefined;
  let refused: number | undefined;
  let failure: Error;
  let waiting: Promise<void> | undefined;
  const modules = [makeModule(31), makeModule(32, { modname: 'quiz' }), makeModule(33)];
  const sections = [makeSection(21, modules), makeSection(22, [makeModule(34)])];
  const store = vi.fn(async (id: number) => {
    await waiting;
    if (failing === id) {
      throw failure;
    }
  });
  const download = () =>
    CoreCourseHelper.confirmAndPrefetchCourse(
      CoreCourseHelper.getCoursePrefetchStatusInfo(DOWNLOADABLE_NOT_DOWNLOADED),
      { id: 2 },
    );
  const getStatus = () => CoreCourse.getCourseStatus(2);

  beforeEach(async () => {
    accounts = new TestAccounts();
    failing = refused = waiting = undefined;
    failure = notReachedError();
    store.mockClear();
    accounts.sites.answers.core_course_get_contents = () => sections;
    CoreCourseModulePrefetchDelegate.registerHandler({
      name: 'AddonModPage',
      modName: 'page',
      component: 'mod_page',
      isEnabled: async () => true,
      prefetch: (module, courseId) =>
        CoreCourseModulePrefetchDelegate.downloadModule(module, courseId, () => store(module.id)),
      download: async () => {},
      getDownloadSize: async ({ id }) =>
        id === refused ? Promise.reject(failure) : { size: 5, total: true },
      invalidateContent: async () => {},
    });
    siteId = await accounts.signIn('https://school.example', { downloadfiles: true });
    CoreCourse.initialize();
  });
  afterEach(() => vi.unstubAllGlobals());

  it('bring all that can be kept; half a course that is deleted is no downloaded course', async () => {
    const told: string[] = [];
    CoreEvents.on(CoreEvents.COURSE_STATUS_CHANGED, ({ status }) => told.push(status), siteId);
    const button = courseDownload(() => 2);
    button.follow();
    let goOn = () => {};
    waiting = new Promise((resolve) => (goOn = resolve));
    const end = download();
    await vi.waitFor(() => expect(button.progress).toEqual({ count: 0, total: 3 }));
    expect(await getStatus()).toBe(DOWNLOADING);
    goOn();
    await end;

    expect(store.mock.calls.flat()).toEqual([31, 33, 34]);
    expect(CoreCourseHelper.getCourseDownloadPromise(2)).toBeUndefined();
    await vi.waitFor(() => expect(button).toMatchObject({ status: DOWNLOADED, loading: false }));

    await CoreCourseHelper.removeModuleStoredData(modules[0]);
    await vi.waitFor(() => expect(told.at(-1)).toBe(DOWNLOADABLE_NOT_DOWNLOADED));
    await vi.waitFor(() => expect(button.status).toBe(DOWNLOADABLE_NOT_DOWNLOADED));
    expect(await CoreCourse.getDownloadedCourseIds()).toEqual([2]);

    await CoreCourseHelper.deleteCourseFiles(2);
    expect(await CoreCourse.getDownloadedCourseIds()).toEqual([]);
    button.stop();
  });

  it('leave no course called complete when a part fails; the others come all the same', async () => {
    failing = 31;
    await expect(download()).rejects.toThrow('networkerror');
    expect(store).toHaveBeenCalledTimes(3);
    expect(await getStatus()).toBe(DOWNLOADABLE_NOT_DOWNLOADED);

    failing = undefined;
    const button = sectionDownload(() => sections[0]);
    await button.start();
    expect(store).toHaveBeenCalledTimes(4);
    expect(button.status).toBe(DOWNLOADED);
    expect(await getStatus()).toBe(DOWNLOADED);
  });

  it.each([
    ['the site refuses', new CoreWSError({ message: 'not for you' }), /^\w.*: not for you/],
    ['is damaged', new TypeError('no list'), 'no list'],
  ])('bring the others when one %s', async (_, error, told) => {
    vi.spyOn(CoreDomUtils, 'confirmDownloadSize').mockResolvedValue();
    failing = refused = 33;
    failure = error;
    await expect(download()).rejects.toThrow(told);
    expect(store.mock.calls.flat()).toEqual([31, 33, 34]);
    expect(await CoreCourseModulePrefetchDelegate.getModuleStatus(modules[0], 2)).toBe(DOWNLOADED);
  });

  it('bring the other courses when one can’t be read', async () => {
    vi.spyOn(CoreDomUtils, 'confirmDownloadSize').mockResolvedValue();
    accounts.sites.answers.core_course_get_contents = ({ courseid }) => {
      if (courseid === 3) {
        throw new Refusal('nopermissions');
      }
      return sections;
    };
    await expect(downloadCourses([3, 2])).rejects.toThrow();
    expect(await getStatus()).toBe(DOWNLOADED);
  });

  it('go on where the connection has ended, however often, but bring back nothing that was deleted', async () => {
    failing = 33;
    await expect(download()).rejects.toThrow('networkerror');
    await expect(goOnWithCourses(siteId)).rejects.toThrow('networkerror');
    failing = undefined;
    await goOnWithCourses(siteId);
    expect(await getStatus()).toBe(DOWNLOADED);
    expect(store.mock.calls.flat()).toEqual([31, 33, 34, 33, 33]);

    await CoreCourseHelper.deleteCourseFiles(2);
    failing = 34;
    await expect(download()).rejects.toThrow('networkerror');
    await CoreCourseHelper.removeModuleStoredData(modules[0]);
    store.mockClear();
    await goOnWithCourses(siteId);
    expect(store).not.toHaveBeenCalled();
  });

  it('fetch nothing again and again that the site has damaged', async () => {
    failing = 33;
    failure = new CoreError('damaged');
    await expect(download()).rejects.toThrow('damaged');
    store.mockClear();
    await goOnWithCourses(siteId);
    expect(store).not.toHaveBeenCalled();
  });

  it('take over the courses of an earlier version, save for those that never came', async () => {
    const column = (name: string) => ({ name, type: 'TEXT', notNull: true }) as const;
    const [{ columns }] = WHOLE_COURSES_SITE_SCHEMA.tables;
    const table = {
      name: 'course_status',
      columns: [...columns, column('status'), column('previous')],
    };
    const former = { name: WHOLE_COURSES_SITE_SCHEMA.name, version: 1, tables: [table] };
    const db = await CoreDb.applySchemas(CoreDb.app(), [former]);
    await db.insertRecords('course_status', [
      { courseId: 1, status: 'downloaded', previous: 'notdownloaded' },
      { courseId: 2, status: 'notdownloaded', previous: 'downloaded' },
      // Cut off.
      { courseId: 3, status: 'downloading', previous: 'notdownloaded' },
      { courseId: 4, status: 'downloading', previous: 'downloaded' },
    ]);

    await CoreDb.applySchemas(db, [WHOLE_COURSES_SITE_SCHEMA]);
    expect(await db.getRecords('whole_courses')).toEqual([{ courseId: 1 }, { courseId: 4 }]);
  });
});
