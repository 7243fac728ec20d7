import { TestBed } from '@angular/core/testing';
import type { Mock } from 'vitest';

import { CoreEvents } from '@/services/events/events';
import { CoreSites } from '@/services/sites/sites';
import { TestAccounts } from '@/testing/accounts';
import { makeCourse, makeModule, makeSection } from '@/testing/courses';
import { Refusal } from '@/testing/site';
import { checkCompletion } from './completion';
import { CoreCourse } from './course';
import type { CoreCourseModuleData } from './course-data';
import { CoreCourseHelper } from './course-helper';
import { CoreCourseOffline } from './course-offline';
import { CoreCourseSync, CoreCourseSyncProvider } from './course-sync';
import { CoreCourses } from './courses';
import { CoreCourseLogHelper } from './log-helper';
import { modulesOf } from './sections';
import { type CoreTaskListUpdate, provideTaskList } from './task-lists';

/** A module that people mark themselves. */
const makeMarkable = (id: number, changes = {}): CoreCourseModuleData =>
  makeModule(id, {
    completiondata: {
      cmid: id,
      courseId: 2,
      state: 0,
      isautomatic: false,
      istrackeduser: true,
      details: [],
      ...changes,
    },
  });

describe('What people do in courses without a connection', () => {
  let accounts: TestAccounts;
  let school: string;
  let sent: unknown[];
  let updateTasks: Mock<CoreTaskListUpdate>;

  beforeEach(async () => {
    vi.spyOn(console, 'warn').mockReturnValue();
    updateTasks = vi.fn(async () => {});
    // What a test leaves running may have asked for services since.
    TestBed.resetTestingModule();
    TestBed.configureTestingModule({ providers: [provideTaskList(async () => updateTasks)] });
    accounts = new TestAccounts();
    school = await accounts.signIn('https://school.example');
    sent = [];
    accounts.sites.answers.core_completion_update_manual = (params) => {
      sent.push(params);
      return { status: true };
    };
    accounts.sites.answers.core_course_get_user_courses = () => [];
  });
  afterEach(() => {
    vi.unstubAllGlobals();
    vi.restoreAllMocks();
  });

  const markOffline = async (...modules: CoreCourseModuleData[]) => {
    accounts.sites.isOffline = true;
    for (const module of modules) {
      await CoreCourseHelper.changeManualCompletion(module.completiondata!);
    }
    accounts.sites.isOffline = false;
  };

  it('shows marks until they are sent, and sends what was decided last', async () => {
    const [twice, once] = [makeMarkable(7), makeMarkable(8)];
    accounts.sites.answers.core_course_get_contents = () => [makeSection(21, [twice, once])];
    await markOffline(twice, once, twice);
    expect(twice.completiondata).toMatchObject({ state: 0, offline: true });

    const shown = makeMarkable(8);
    await CoreCourseHelper.loadModuleOfflineCompletion(2, shown);
    expect(shown.completiondata).toMatchObject({ state: 1, offline: true });

    const synced = vi.fn();
    CoreEvents.on(CoreCourseSyncProvider.AUTO_SYNCED, synced, school);
    await CoreCourseSync.syncAllCourses(school);
    expect(sent).toEqual(
      expect.arrayContaining([
        { cmid: 7, completed: false },
        { cmid: 8, completed: true },
      ]),
    );
    expect(sent).toHaveLength(2);
    expect(synced).toHaveBeenCalledOnce();
    expect(await CoreCourseOffline.getManualCompletions(2)).toEqual([]);
  });

  it('is in all that was read before, once it was sent, though the site is out of reach again', async () => {
    const { answers } = accounts.sites;
    const course = makeCourse(2, { progress: 0 });
    const modules = [makeMarkable(7), makeMarkable(8)];
    answers.core_course_get_contents = () => [makeSection(21, modules)];
    answers.core_course_get_user_courses = () => [course];
    await CoreCourse.getSections(2);
    await CoreCourses.getUserCourses();
    await markOffline(modules[0]);

    answers.core_completion_update_manual = () => {
      answers.core_course_get_contents = answers.core_course_get_user_courses = () => {
        throw new Error('No connection');
      };
      return { status: true };
    };
    await CoreCourseSync.syncCourse(2);
    const [section] = await CoreCourse.getSections(2);
    expect(modulesOf([section]).map(({ completiondata }) => completiondata!.state)).toEqual([1, 0]);
    expect((await CoreCourses.getUserCourses())[0].progress).toBe(50);
    const { modname: modulename, instance } = modules[0];
    expect(updateTasks).toHaveBeenCalledWith(expect.anything(), { modulename, instance }, true);
  });

  it('looks for other tasks only when something was completed', async () => {
    const { answers } = accounts.sites;
    const module = makeMarkable(7, { isautomatic: true });
    answers.core_course_get_contents = () => [makeSection(21, [module])];
    answers.core_course_get_module = () => module;
    await CoreCourse.getSections(2);
    const look = () => checkCompletion(site, 2, makeMarkable(7).completiondata!);
    const site = await CoreSites.getSite();
    await look();
    expect(updateTasks).not.toHaveBeenCalled();
    module.completiondata!.state = 1;
    await look();
    expect(updateTasks).toHaveBeenCalledOnce();
  });

  it('gives up marks that were overtaken on the site, or that it refuses, and says so', async () => {
    const [overtaken, refused] = [makeMarkable(7, { state: 1 }), makeMarkable(8)];
    await markOffline(overtaken, refused);
    const later = Date.now() / 1000 + 60;
    accounts.sites.answers.core_course_get_contents = () => [
      makeSection(21, [makeMarkable(7, { state: 1, timecompleted: later }), makeMarkable(8)]),
    ];
    accounts.sites.answers.core_completion_update_manual = () => {
      throw new Refusal('nopermissions');
    };

    const { warnings } = await CoreCourseSync.syncCourse(2);
    expect(warnings).toHaveLength(2);
    expect(await CoreCourseOffline.getManualCompletions(2)).toEqual([]);
  });

  it('tells the site later what was looked at, each thing once', async () => {
    const viewed: unknown[] = [];
    accounts.sites.answers.core_course_view_course = (params) => {
      viewed.push(params);
      return { status: true };
    };
    const view = (courseid: number) =>
      CoreCourseLogHelper.log('core_course_view_course', { courseid });

    accounts.sites.isOffline = true;
    expect(await view(2)).toBe(false);
    expect(await view(2)).toBe(false);
    accounts.sites.isOffline = false;
    expect(await view(3)).toBe(true);
    await CoreCourseLogHelper.syncSite(school);
    await CoreCourseLogHelper.syncSite(school);
    expect(viewed).toEqual([{ courseid: 3 }, { courseid: 2 }]);
  });
});
