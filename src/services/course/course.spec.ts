import { CoreEvents } from '@/services/events/events';
import { DownloadStatus } from '@/services/files/download-status';
import { notReachedError } from '@/services/sites/failures';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { TestAccounts } from '@/testing/accounts';
import { Refusal } from '@/testing/site';
import { CoreCourse, CoreCourseProvider } from './course';
import type { CoreCourseModuleRecord } from './course.contract';
import { CoreCourseHelper } from './course-helper';
import { CoreCourses } from './courses';
import { makeCourse, makeModule, makeSection } from '@/testing/courses';

const { CACHE_FIRST, SERVER_ONLY } = CoreSitesReadingStrategy;
const { DOWNLOADED } = DownloadStatus;

describe('CoreCourse', () => {
  let accounts: TestAccounts;
  let school: string;
  let college: string;

  beforeEach(async () => {
    vi.spyOn(console, 'warn').mockReturnValue();
    vi.spyOn(console, 'debug').mockReturnValue();
    accounts = new TestAccounts();
    college = await accounts.signIn('https://college.example');
    school = await accounts.signIn('https://school.example');
  });

  afterEach(() => {
    vi.unstubAllGlobals();
    vi.restoreAllMocks();
  });

  it('finds modules without their site that were never opened, on the right one of two sites with equal ids', async () => {
    const { answers } = accounts.sites;
    const inner = makeSection(22, [makeModule(7, { modname: 'page', instance: 70 })]);
    answers.core_course_get_contents = (_, { url }) =>
      url.includes('school') ? [makeSection(21, [inner])] : [makeSection(21, [])];
    answers.core_course_get_user_courses = () => [makeCourse(2)];
    answers.core_course_get_module = () => {
      throw new Refusal('nopermissions');
    };
    for (const siteId of [school, college]) {
      await CoreCourse.getSections(2, { siteId });
      await CoreCourseHelper.getCourse(2, siteId);
    }
    const find = (siteId: string, readingStrategy: CoreSitesReadingStrategy = CACHE_FIRST) =>
      CoreCourse.getModuleBasicInfo(7, { siteId, readingStrategy });

    // What the site refuses isn't shown from the device.
    await expect(find(school)).rejects.toThrow('nopermissions');

    answers.core_course_get_module = () => new Promise<never>(() => {});
    vi.spyOn(CoreUtils, 'timeoutPromise').mockRejectedValueOnce(new Error('Silence'));
    expect(await find(school)).toMatchObject({ id: 7 });

    accounts.sites.isOffline = true;
    expect(await find(school)).toMatchObject({ id: 7, course: 2, section: 22, instance: 70 });
    expect(await CoreCourse.getModuleBasicInfoByInstance(70, 'page')).toMatchObject({ id: 7 });
    expect(await CoreCourse.getModule(7, 2)).toMatchObject({ id: 7 });
    await expect(find(college)).rejects.toThrow();
    await expect(find(school, SERVER_ONLY)).rejects.toThrow();
  });

  it('knows a course while its site keeps silent', async () => {
    const { answers } = accounts.sites;
    answers.core_course_get_user_courses = () => [makeCourse(2)];
    const course = await CoreCourseHelper.getCourseInfo(2);
    expect(course).toMatchObject({ id: 2 });
    await CoreCourses.invalidateUserCourses();
    answers.core_course_get_user_courses = () => new Promise<never>(() => {});
    expect(await CoreCourseHelper.getCourseInfo(2)).toEqual(course);
  });

  it('takes a folder without its list of files for an empty one', async () => {
    const folder = makeModule(7, { modname: 'folder' });
    accounts.sites.answers.core_course_get_module = () => folder;
    await CoreCourse.loadModuleContents(folder, 2);
    expect(folder.contents).toEqual([]);
  });

  it('notes for each site which courses somebody wants whole', async () => {
    const seen: unknown[] = [];
    CoreEvents.on(CoreEvents.COURSE_STATUS_CHANGED, (data) => seen.push(data), school);
    await CoreCourse.setCourseStatus(2, DOWNLOADED);
    expect(await CoreCourse.getDownloadedCourseIds()).toEqual([2]);
    expect(await CoreCourse.getDownloadedCourseIds(college)).toEqual([]);

    await CoreCourse.clearAllCoursesStatus();
    expect(await CoreCourse.getDownloadedCourseIds()).toEqual([]);
    expect(seen.at(-1)).toMatchObject({ courseId: CoreCourseProvider.ALL_COURSES_CLEARED });
  });

  it('tells everybody when a module was completed, and changes nothing that the site refuses', async () => {
    const { answers } = accounts.sites;
    const completion = {
      cmid: 7,
      courseId: 2,
      state: 0,
      isautomatic: false,
      istrackeduser: true,
      details: [],
    };
    let isDone = false;
    answers.core_course_get_user_courses = () => [makeCourse(2, { progress: isDone ? 50 : 0 })];
    answers.core_course_get_module = () =>
      makeModule(7, { completiondata: { ...completion, isautomatic: true, state: 1 } });
    answers.core_completion_update_manual = () => ({ status: isDone });
    const progress = vi.fn();
    const completed = vi.fn();
    CoreEvents.on(CoreCourseProvider.PROGRESS_UPDATED, progress);
    CoreEvents.on(CoreCourseProvider.COMPLETION_UPDATED, completed);

    await expect(CoreCourseHelper.changeManualCompletion(completion)).rejects.toThrow();
    expect(completion.state).toBe(0);
    isDone = true;
    await CoreCourseHelper.changeManualCompletion(completion);
    expect(completion.state).toBe(1);
    await vi.waitFor(() =>
      expect(progress).toHaveBeenCalledWith({ courseId: 2, progress: 50, siteId: school }),
    );

    await CoreCourse.checkModuleCompletion(2, { ...completion, isautomatic: true, state: 0 });
    expect(completed.mock.calls[0][0]).toMatchObject({ completion: { cmid: 7, state: 1 } });
    accounts.sites.isOffline = true;
    await CoreCourse.checkModuleCompletion(2, { ...completion, isautomatic: true, state: 0 });
  });

  it('adds to modules how they are shown, in place, also in sections inside sections', async () => {
    const [first, second, third] = [makeModule(1), makeModule(2), makeModule(3)];
    const inner = makeSection(12, [second]);
    const sections = [makeSection(11, [first, inner, third]), makeSection(13, [])];

    const { sections: shown, hasContent } = await CoreCourseHelper.addHandlerDataForModules(
      sections,
      2,
    );

    expect([shown, hasContent]).toEqual([sections, true]);
    expect(shown.map((section) => section.hasContent)).toEqual([true, false]);
    expect(second).toMatchObject({ handlerData: { title: 'Module 2' } });
    expect(CoreCourse.getSectionsModules(sections)).toEqual([first, second, third]);
    expect(CoreCourseHelper.flattenSections(sections).map(({ id }) => id)).toEqual([11, 12, 13]);
    expect(CoreCourseHelper.findSection(sections, { id: 12 })).toEqual({
      section: inner,
      parents: [sections[0]],
    });
    expect(CoreCourseHelper.findSection(sections, { id: 5 }).section).toBeUndefined();
  });

  it('opens modules where they can be seen, and nothing for an account that was left', async () => {
    const { navigateToSitePath } = accounts.navigator;
    const modules: Record<number, CoreCourseModuleRecord> = {
      7: makeModule(7),
      8: makeModule(8, { url: undefined }),
      9: makeModule(9, { course: 1 }),
    };
    accounts.sites.answers.core_course_get_module = ({ cmid }) => modules[cmid];

    await CoreCourseHelper.navigateToModule(7);
    await CoreCourseHelper.navigateToModule(8);
    await CoreCourseHelper.navigateToModule(9, { siteId: college });
    expect(navigateToSitePath.mock.calls).toEqual([
      ['course/2/7/module-preview', expect.anything()],
      ['course/2', { params: { sectionId: 21 }, siteId: school }],
      [
        'home/site',
        expect.objectContaining({
          params: expect.objectContaining({ module: modules[9] }),
          siteId: college,
        }),
      ],
    ]);

    accounts.sites.answers.core_course_get_module = async () => {
      await CoreSites.loadSite(college);
      return makeModule(6);
    };
    await CoreCourseHelper.navigateToModule(6);
    expect(navigateToSitePath).toHaveBeenCalledTimes(3);
  });

  it('is on its way to a module until the page is there, and needs no site for one that is known', async () => {
    const { navigateToSitePath } = accounts.navigator;
    const { answers } = accounts.sites;
    answers.core_course_get_module = () => makeModule(7);
    const page = Promise.withResolvers<boolean>();
    navigateToSitePath.mockReturnValueOnce(page.promise);
    const opened = vi.fn();
    const opening = CoreCourseHelper.navigateToModule(7).then(opened);
    await vi.waitFor(() => expect(navigateToSitePath).toHaveBeenCalledOnce());
    await new Promise((resolve) => setTimeout(resolve));
    expect(opened).not.toHaveBeenCalled();
    page.resolve(true);
    await opening;

    answers.core_course_get_module = () => makeModule(8, { uservisible: false });
    await CoreCourse.getModule(8);
    await CoreCourse.invalidateModule(7);
    await CoreCourse.invalidateModule(8);
    answers.core_course_get_module = () => new Promise(() => {});
    await CoreCourseHelper.navigateToModule(7);
    await CoreCourseHelper.navigateToModule(8);
    expect(navigateToSitePath.mock.calls.slice(1)).toEqual([
      ['course/2/7/module-preview', expect.anything()],
      ['course/2', expect.anything()],
    ]);
  });

  it('gives up to look for an unknown module while people wait for a silent site', async () => {
    accounts.sites.answers.core_course_get_module = () => new Promise(() => {});
    accounts.sites.answers.core_course_get_user_courses = () => new Promise(() => {});
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    const end = vi.fn();
    void CoreCourse.getModule(7, undefined, { readingStrategy: CACHE_FIRST }).catch(end);
    await vi.advanceTimersByTimeAsync(15_000);
    vi.useRealTimers();
    expect(end).toHaveBeenCalledWith(notReachedError());
  });

  it('tells guests from those who take part or manage the course', async () => {
    const { answers } = accounts.sites;
    const methods = ['self', 'guest'];
    answers.core_course_get_user_courses = () => [makeCourse(2, { enrollmentmethods: methods })];
    answers.core_course_get_courses_by_field = ({ value }) => [
      makeCourse(Number(value), { enrollmentmethods: value === '4' ? ['self'] : methods }),
    ];
    answers.core_course_get_user_administration_options = ({ courseids: [courseid] }) => [
      { courseid, options: { update: courseid === 5 } },
    ];

    const isGuest = async (courseId: number) =>
      (await CoreCourseHelper.courseUsesGuestAccessInfo(courseId)).guestAccess;
    expect(await Promise.all([1, 2, 3, 4, 5].map(isGuest))).toEqual([
      ...[false, false, true, false, false],
    ]);
  });
});
