import type { CoreSite } from '@/services/sites/site';
import type { AddonCalendarActionEvents } from '../calendar.contract';

/** Brings the lists of tasks up to date when something was done in an activity: `left` is how much there is still to do. */
export async function updateTasks(
  site: CoreSite,
  { modulename, instance }: { modulename: string; instance: number },
  left: number,
): Promise<void> {
  const update = <Page extends AddonCalendarActionEvents>(page: Page): Page => ({
    ...page,
    events: page.events.flatMap((event) => {
      const { action } = event;
      if (event.modulename !== modulename || event.instance !== instance || !action) {
        return event;
      }

      return left ? { ...event, action: { ...action, itemcount: left } } : [];
    }),
  });

  await site.updateAnswers('core_calendar_get_action_events_by_timesort', {}, update);
  await site.updateAnswers('core_calendar_get_action_events_by_course', {}, update);
  await site.updateAnswers('core_calendar_get_action_events_by_courses', {}, (answer) => ({
    groupedbycourse: answer.groupedbycourse.map(update),
  }));
}
