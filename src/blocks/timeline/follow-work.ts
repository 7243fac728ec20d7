import { updateTasks } from '@/calendar/services/tasks';
import type { CoreTaskListUpdate } from '@/services/course/task-lists';
import { CoreUtils } from '@/services/util/utils';
import { AddonBlockTimeline } from './timeline';

/** Brings the stored things to do in line with what somebody did in an activity, so that they are right without a connection. */
export const followWork: CoreTaskListUpdate = async (site, activity, isDone) => {
  if (isDone) {
    await updateTasks(site, activity, 0);
    return;
  }
  const stored = await AddonBlockTimeline.getStoredEvents(site);
  await Promise.all([
    AddonBlockTimeline.invalidateActionEventsByTimesort(site.id),
    AddonBlockTimeline.invalidateActionEventsByCourses(site.id),
  ]);
  const isListed = stored.some(
    ({ modulename, instance }) =>
      modulename === activity.modulename && instance === activity.instance,
  );
  // What was taken back is to do again.
  if (isListed || (isDone === false && stored.length)) {
    void CoreUtils.ignoreErrors(
      AddonBlockTimeline.getActionEventsByTimesort(undefined, { siteId: site.id }),
    );
  }
};
