import { updateTasks } from '@/calendar/services/tasks';
import type { CoreTaskListUpdate } from '@/services/course/task-lists';
import { CoreUtils } from '@/services/util/utils';
import { isTaskOf, keepTasks, listTasksAgain } from './done-tasks';
import { AddonBlockTimeline } from './timeline';

/** Brings the stored things to do in line with what somebody did in an activity, so that they are right without a connection. */
export const followWork: CoreTaskListUpdate = async (site, activity, isDone) => {
  if (isDone) {
    await keepTasks(site, activity);
    await updateTasks(site, activity, 0);
    return;
  }
  if (isDone === false) {
    await listTasksAgain(site, activity);
  }
  const stored = await AddonBlockTimeline.getStoredEvents(site);
  await Promise.all([
    AddonBlockTimeline.invalidateActionEventsByTimesort(site.id),
    AddonBlockTimeline.invalidateActionEventsByCourses(site.id),
  ]);
  // Of what was done on another device, only the site knows the tasks.
  if (stored.some(isTaskOf(activity)) || (isDone === false && stored.length)) {
    void CoreUtils.ignoreErrors(
      AddonBlockTimeline.getActionEventsByTimesort(undefined, { siteId: site.id }),
    );
  }
};
