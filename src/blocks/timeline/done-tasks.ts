import type {
  AddonCalendarActionEventRecord,
  AddonCalendarActionEvents,
} from '@/calendar/calendar.contract';
import type { CoreWorkedActivity } from '@/services/course/task-lists';
import type { CoreSite } from '@/services/sites/site';
import { CoreTaskQueue } from '@/services/util/task-queue';
import { AddonBlockTimeline, EARLIEST_DAY } from './timeline';

/** What somebody has done, as it stood in the lists, kept for each account: without a connection, they may take it back. */
const DONE = 'AddonBlockTimelineDone';

const keeping = new CoreTaskQueue();

export const isTaskOf =
  ({ modulename, instance }: CoreWorkedActivity) =>
  (task: AddonCalendarActionEventRecord): boolean =>
    task.modulename === modulename && task.instance === instance;

/** Keeps the tasks of an activity before they leave the lists. */
export function keepTasks(site: CoreSite, activity: CoreWorkedActivity): Promise<void> {
  return keeping.run(async () => {
    const done = (await AddonBlockTimeline.getStoredEvents(site)).filter(isTaskOf(activity));
    if (done.length) {
      const former = await readKept(site);
      const kept = new Map([...former, ...done].map((task) => [task.id, task]));
      const earliest = AddonBlockTimeline.getDayStart(EARLIEST_DAY);
      await site.setLocalSiteConfig(
        DONE,
        [...kept.values()].filter(({ timesort }) => timesort >= earliest),
      );
    }
  });
}

/** Puts the tasks of an activity back into the lists that are stored: they are to do again. */
export async function listTasksAgain(site: CoreSite, activity: CoreWorkedActivity): Promise<void> {
  const done = await readKept(site);
  const tasks = done.filter(isTaskOf(activity));
  await site.updateAnswers(
    'core_calendar_get_action_events_by_timesort',
    {},
    (page, { aftereventid, searchvalue }) =>
      aftereventid || searchvalue ? page : withTasks(page, tasks, done),
  );
  await site.updateAnswers(
    'core_calendar_get_action_events_by_courses',
    {},
    (answer, { searchvalue }) =>
      searchvalue
        ? answer
        : {
            groupedbycourse: answer.groupedbycourse.map((page) =>
              withTasks(
                page,
                tasks.filter(({ course }) => course?.id === page.courseid),
                done,
              ),
            ),
          },
  );
}

const readKept = (site: CoreSite) =>
  site.getLocalSiteConfig<AddonCalendarActionEventRecord[]>(DONE, []);

/** The first page of a list with those tasks that belong on it. Its last one may be among what was done. */
function withTasks<Page extends AddonCalendarActionEvents>(
  page: Page,
  tasks: AddonCalendarActionEventRecord[],
  done: AddonCalendarActionEventRecord[],
): Page {
  const { events, lastid } = page;
  const end = [...events, ...done].find(({ id }) => id === lastid)?.timesort ?? Infinity;
  const missing = tasks.filter(
    ({ id, timesort }) => timesort <= end && !events.some((event) => event.id === id),
  );

  return { ...page, events: [...events, ...missing].sort((a, b) => a.timesort - b.timesort) };
}
