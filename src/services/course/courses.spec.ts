/*
 * Checks the course services against a site whose answers are plain functions in
 * `accounts.sites.answers`. Fresh accounts are made before each test, and a test that reads from
 * the site signs in first. Several tests then swap an answer or cut the connection between two
 * reads, so what they expect depends on which answer was stored before and on when it was
 * invalidated. The order of the steps within a test therefore matters.
 */
import { TestBed } from '@angular/core/testing';

import { CoreConstants } from '@/services/constants';
import { CoreEvents } from '@/services/events/events';
import { CoreSites } from '@/services/sites/sites';
import { TestAccounts } from '@/testing/accounts';
import { makeCourse } from '@/testing/courses';
import { CoreCourse, CoreCourseProvider } from './course';
import { CoreCourses, CoreCoursesProvider } from './courses';
import { ALL_COURSES_ID, type CoreColoredCourse, CoreCoursesHelper } from './courses-helper';
import { ZelmarCourseProvider } from './zelmar-course';

const SCHOOL = 'https://school.example';

describe('Lists of courses', () => {
  let accounts: TestAccounts;

  beforeEach(() => {
    accounts = new TestAccounts();
    accounts.sites.answers.core_course_get_user_courses = () => [makeCourse(2), makeCourse(3)];
    // `getCoursesByField` turns the value into a string before it asks, hence '9' and not 9.
    // Course 9 stands for one that the site doesn't find.
    accounts.sites.answers.core_course_get_courses_by_field = ({ value }) =>
      value === '9' ? [] : [makeCourse(Number(value))];
  });

  afterEach(() => vi.unstubAllGlobals());

  it('reads the courses of the person anew once one of them has changed', async () => {
    const siteId = await accounts.signIn(SCHOOL);
    // This failing call still reads and stores the list with courses 2 and 3, which the reads
    // below rely on.
    await expect(CoreCourses.getUserCourse(4)).rejects.toThrow('core.courses.notfound');
    await expect(CoreCourses.getCourseByField('id', 9)).rejects.toThrow('core.courses.notfound');

    accounts.sites.answers.core_course_get_user_courses = () => [makeCourse(2, { hidden: true })];
    // The stored list still answers here, so the site's new `hidden` doesn't show until the event
    // invalidates it.
    expect((await CoreCourses.getUserCourse(2)).hidden).toBeUndefined();
    const { EVENT_MY_COURSES_UPDATED, ACTION_STATE_CHANGED } = CoreCoursesProvider;
    const change = { courseId: 2, course: makeCourse(2), action: ACTION_STATE_CHANGED };
    CoreEvents.trigger(EVENT_MY_COURSES_UPDATED, change, siteId);
    // The event's listener invalidates the list asynchronously and nothing here can await it, so
    // the read is repeated until the new answer arrives.
    await vi.waitFor(async () => expect((await CoreCourses.getUserCourse(2)).hidden).toBe(true));
  });

  it('knows what the person has chosen for a course, should the connection end', async () => {
    await accounts.signIn(SCHOOL);
    const { answers } = accounts.sites;
    answers.core_user_update_preferences = () => ({ status: true });
    answers.core_course_set_favourite = () => ({ status: true });
    // Stores the list first, as the two changes below are written into the stored answer. The
    // site's own answer never gets them, so the last read can only find them there.
    await CoreCourses.getUserCourse(2);
    await CoreCourses.setCourseHidden(2, true);
    await CoreCourses.setFavouriteCourse(2, true);
    accounts.sites.isOffline = true;
    expect(await CoreCourses.getUserCourse(2)).toMatchObject({ hidden: true, isfavourite: true });
  });

  it('offers all courses, the person’s own ones and the one that is looked at', async () => {
    await accounts.signIn(SCHOOL);
    const idsFor = async (courseId?: number) =>
      (await CoreCoursesHelper.getCoursesForPopover(courseId)).courses.map(({ id }) => id);

    expect(await idsFor()).toEqual([ALL_COURSES_ID, 2, 3]);
    expect(await idsFor(3)).toEqual([ALL_COURSES_ID, 2, 3]);
    expect(await idsFor(5)).toEqual([ALL_COURSES_ID, 2, 3, 5]);
    // The lookup of course 9 fails and the error is ignored, so the picker just goes without it.
    expect(await idsFor(9)).toEqual([ALL_COURSES_ID, 2, 3]);
  });

  it('colours courses as the site wants it, with colours only', async () => {
    await accounts.signIn(SCHOOL);
    const colorOf = async (id: number, colors: string) => {
      CoreSites.getRequiredCurrentSite().setConfig({ coursecolors: colors });
      // A new object each time, since a `color` left from an earlier call would hide the
      // `colorNumber` of a later one.
      const course: CoreColoredCourse = { id };
      await CoreCoursesHelper.loadCourseColorAndImage(course);
      return course.color ?? course.colorNumber;
    };

    expect(await colorOf(23, '')).toBe(3);
    // Two colours remain after trimming, and 3 % 2 = 1 picks the second.
    expect(await colorOf(3, '#123456, #abc')).toBe('#abc');
    // The value isn't a hex colour and is dropped. With no colour left, the app's own number
    // counts: 23 % 10 = 3.
    expect(await colorOf(23, 'url(https://evil.example)')).toBe(3);
  });

  it('knows courses that have yet to start', () => {
    // Start dates are in seconds, while `Date.now()` gives milliseconds.
    const inDays = (days: number) => ({
      startdate: Date.now() / 1000 + days * CoreConstants.SECONDS_DAY,
    });

    expect(CoreCoursesHelper.isFutureCourse(inDays(2), 0, 0)).toBe(true);
    // Two days ahead less three days of grace is a day ago, so the course counts as started.
    expect(CoreCoursesHelper.isFutureCourse(inDays(2), 0, 3)).toBe(false);
    expect(CoreCoursesHelper.isFutureCourse(inDays(-1), 0, 0)).toBe(false);
    expect(CoreCoursesHelper.isFutureCourse({}, 0, 0)).toBe(false);
  });

  it('takes the icons of activities from the theme of the site', async () => {
    // TestBed refuses overrides once its injector is in use, so this has to come first.
    TestBed.overrideProvider(CoreCourseProvider, {
      useFactory: () => TestBed.inject(ZelmarCourseProvider),
      deps: [],
    });
    const icon = (theme: string, name: string) => `${SCHOOL}/theme/image.php/${theme}/${name}`;
    await accounts.signIn(SCHOOL);
    const forum = icon('school', 'forum/-1/icon');

    expect(CoreCourse.getModuleIconSrc('forum')).toBe(forum);
    expect(CoreCourse.getModuleIconSrc('forum', icon('school', 'new'))).toBe(icon('school', 'new'));
    expect(CoreCourse.getModuleIconSrc('forum', icon('other', 'x'))).toBe(icon('other', 'x'));
    expect(CoreCourse.getModuleIconSrc('forum', 'https://cdn.example/a.svg')).toContain('cdn');
    // The icon from the site's own theme was remembered for later calls without one; those from
    // another theme or another host were not.
    expect(CoreCourse.getModuleIconSrc('forum')).toBe(icon('school', 'new'));
    expect(CoreCourse.getModuleIconSrc('resource', undefined, 'pdf')).toBe(
      icon('school', 'resource/-1/icon'),
    );

    await accounts.signIn(SCHOOL);
    // Signing in again drops the remembered icon.
    expect(CoreCourse.getModuleIconSrc('forum')).toBe(forum);
    await accounts.signIn('https://plain.example', { theme: '' });
    expect(CoreCourse.getModuleIconSrc('forum')).toBe('assets/img/mod/forum.svg');
    expect(CoreCourse.getModuleIconSrc('crossword')).toBe('assets/img/mod/external-tool.svg');
  });
});
