import { CoreEvents } from '@/services/events/events';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import type { CoreSite } from '@/services/sites/site';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import { CoreUtils } from '@/services/util/utils';
import { COMPLETION_UPDATED, PROGRESS_UPDATED } from './completion-events';
import type { CoreCourseModuleCompletionRecord } from './course.contract';
import type { CoreCourseModuleCompletionData, CoreCourseModuleData } from './course-data';
import { CoreCourseOffline, MANUAL_COMPLETION } from './course-offline';
import { CoreCourses } from './courses';
import { moduleKey, readModule } from './modules';
import { readSections, sectionsKey } from './sections';
import { updateCompletion } from './stored-completion';
import { updateTaskLists } from './task-lists';

const { CACHE_FIRST, SERVER_ONLY } = CoreSitesReadingStrategy;

/** Marks a module as done, or as not done if it was. Without a connection, the mark waits on this device. */
export async function toggleCompletion(
  site: CoreSite,
  completion: CoreCourseModuleCompletionData,
): Promise<void> {
  const { cmid, courseId } = completion;
  const completed = !completion.state;
  const { state } = await CoreOfflineSend.run(MANUAL_COMPLETION, {
    siteId: site.id,
    id: String(cmid),
    group: String(courseId),
    // To the millisecond: another try to do the same is a thing of its own.
    data: { cmid, courseId, completed, time: Date.now() / 1000 },
  });
  completion.state = completed ? 1 : 0;
  completion.offline = state === 'stored';
  if (completion.offline) {
    if (!completed) {
      void CoreUtils.ignoreErrors(listTasksAgain(site, completion));
    }
    return;
  }

  await site.invalidateWsCacheForKey(moduleKey(cmid));
  void readCourseAnew(site, courseId);
}

/** The site can't say that there is something to do again. */
async function listTasksAgain(
  site: CoreSite,
  { cmid, courseId }: CoreCourseModuleCompletionRecord,
): Promise<void> {
  const options = { courseId, strategy: CACHE_FIRST };
  const { modname: modulename, instance } = await readModule(site, cmid, options);
  await updateTaskLists(site, { modulename, instance }, false);
}

/** Shows marks that wait on this device in place of what the site knows. */
export async function showOfflineCompletion(
  site: CoreSite,
  courseId: number,
  modules: CoreCourseModuleData[],
): Promise<void> {
  for (const { data } of await CoreCourseOffline.getManualCompletions(courseId, site.id)) {
    const completion = modules.find(({ id }) => id === data.cmid)?.completiondata;
    if (completion) {
      Object.assign(completion, { state: data.completed ? 1 : 0, offline: true });
    }
  }
}

/** Looks whether what somebody did has completed a module that completes by itself, and tells everybody who shows it. */
export async function checkCompletion(
  site: CoreSite,
  courseId: number,
  completion: CoreCourseModuleCompletionRecord,
): Promise<void> {
  const { cmid } = completion;
  const { completiondata } = await readModule(site, cmid, { strategy: SERVER_ONLY });
  if (!completiondata) {
    return;
  }
  // The course may still say what it was before somebody has opened the module.
  await updateCompletion(site, completiondata, completiondata);
  if (stateOf(completiondata) === stateOf(completion)) {
    return;
  }

  CoreEvents.trigger(COMPLETION_UPDATED, { courseId, completion: completiondata }, site.id);
  await readCourseAnew(site, courseId);
}

/** Whether it is complete, and which of its conditions are met. */
const stateOf = ({ state, details }: CoreCourseModuleCompletionRecord) =>
  JSON.stringify([state, details.map(({ rulevalue }) => rulevalue.status)]);

/**
 * Asks the site what has become of a course in which somebody has done something: that is there later without a connection,
 * too, though nobody may look at the course now.
 */
export async function readCourseAnew(site: CoreSite, courseId: number): Promise<void> {
  await site.invalidateWsCacheForKey(sectionsKey(courseId));
  void CoreUtils.ignoreErrors(readSections(site, courseId));
  await announceProgress(site, courseId);
}

/** Courses that can't be read now show their new progress later. */
async function announceProgress(site: CoreSite, courseId: number): Promise<void> {
  await CoreCourses.invalidateUserCourses(site.id);
  const course = await CoreUtils.ignoreErrors(CoreCourses.getUserCourse(courseId, false, site.id));
  if (course) {
    const progress = course.progress ?? null;
    CoreEvents.trigger(PROGRESS_UPDATED, { courseId, progress }, site.id);
  }
}
