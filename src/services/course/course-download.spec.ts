import { CoreCourseModulePrefetchDelegate } from '@/services/delegates/courses/course-module-prefetch-delegate';
import { DownloadStatus } from '@/services/files/download-status';
import { TestAccounts } from '@/testing/accounts';
import { makeModule, makeSection } from '@/testing/courses';
import { CoreCourse } from './course';
import { CoreCourseHelper } from './course-helper';

const { DOWNLOADED, DOWNLOADING, DOWNLOADABLE_NOT_DOWNLOADED } = DownloadStatus;

describe('Download of a course', () => {
  let accounts: TestAccounts;
  let fails: boolean;
  const prefetch = vi.fn(async ({ id }: { id: number }) => {
    expect(CoreCourseHelper.getCourseDownloadPromise(2)).toBeDefined();
    if (fails && id === 31) {
      throw new Error('no space');
    }
  });
  const data = () => CoreCourseHelper.getCoursePrefetchStatusInfo(DOWNLOADABLE_NOT_DOWNLOADED);

  beforeEach(async () => {
    accounts = new TestAccounts();
    fails = false;
    prefetch.mockClear();
    accounts.sites.answers.core_course_get_contents = () => [
      makeSection(21, [makeModule(31), makeModule(32, { modname: 'quiz' }), makeModule(33)]),
    ];
    CoreCourseModulePrefetchDelegate.registerHandler({
      name: 'AddonModPage',
      modName: 'page',
      component: 'mod_page',
      isEnabled: async () => true,
      prefetch,
      download: async () => {},
      getDownloadSize: async () => ({ size: 5, total: true }),
      invalidateContent: async () => {},
    });
    await accounts.signIn('https://school.example', { downloadfiles: true });
  });
  afterEach(() => vi.unstubAllGlobals());

  it('brings all that can be kept, and shows how it goes', async () => {
    const shown = data();
    const download = CoreCourseHelper.confirmAndPrefetchCourse(shown, { id: 2 });
    expect(shown.loading).toBe(true);
    await download;

    expect(prefetch.mock.calls.map(([module]) => module.id)).toEqual([31, 33]);
    expect(shown).toMatchObject({ status: DOWNLOADED, loading: false });
    expect(CoreCourseHelper.getCourseDownloadPromise(2)).toBeUndefined();

    await CoreCourseHelper.deleteCourseFiles(2);
    expect(await CoreCourse.getCourseStatus(2)).toBe(DOWNLOADABLE_NOT_DOWNLOADED);
  });

  it('is not called complete when a part fails; the others come all the same', async () => {
    fails = true;
    const shown = data();
    await expect(CoreCourseHelper.confirmAndPrefetchCourse(shown, { id: 2 })).rejects.toThrow(
      'no space',
    );
    expect(prefetch).toHaveBeenCalledTimes(2);
    expect(shown).toMatchObject({ status: DOWNLOADABLE_NOT_DOWNLOADED, loading: false });

    // Cut off, as by a restart.
    await CoreCourse.setCourseStatus(2, DOWNLOADING);
    expect(await CoreCourse.setCoursePreviousStatus(2)).toBe(DOWNLOADABLE_NOT_DOWNLOADED);
  });
});
