import type { DemoSite } from '../core/site.ts';
import type { Text } from '../core/text.ts';
import { seedEvents, seedTasks } from './seed.ts';

export type ActivityDateKind = 'open' | 'due' | 'close' | 'gradingdue';

export interface CalendarEvent {
  id: number;
  type: 'site' | 'category' | 'course' | 'group' | 'user' | ActivityDateKind;
  name: Text;
  description?: Text;
  location?: string;
  timestart: number;
  timeduration: number;
  /** When it was made or last changed, and in which edit; nothing for those of the seed. */
  modified?: number;
  editid?: string;
  /** The id of the first event of its series. */
  repeatid?: number;
  courseid?: number;
  groupid?: number;
  categoryid?: number;
  /** Who has made it; nobody for dates of activities. */
  userid?: number;
  cmid?: number;
  task?: Task;
}

/** What students have to do by a date; those who teach, where grades are due. */
export interface Task {
  /** The words on its button, such as "Hand it in". */
  name: Text;
  /** How many things there are to do, where that is worth telling. */
  count?: number;
  /** The condition that ends it, as given to `meetCondition`; "submit" when absent. "mark" is ticking the activity off. */
  doneBy?: string;
}

interface CalendarData {
  events: CalendarEvent[];
  lastId: number;
}

/** What the feature "calendar" keeps. */
export const calendarData = {
  name: 'calendar',
  seed: (site: DemoSite): CalendarData => {
    const data: CalendarData = { events: [], lastId: 0 };
    [...seedTasks(site), ...seedEvents(site)].forEach((event) => addEvent(data, event));
    // The seed doesn't know the ids yet, only which events belong together.
    for (const event of data.events.filter(({ repeatid }) => repeatid)) {
      event.repeatid = data.events.find(
        ({ name, repeatid }) => repeatid && name === event.name,
      )!.id;
    }
    return data;
  },
};

export function addEvent(data: CalendarData, event: Omit<CalendarEvent, 'id'>): CalendarEvent {
  const added = { ...event, id: ++data.lastId };
  data.events.push(added);
  return added;
}

/** A date of an activity: one of each kind at most. */
export interface ActivityDate {
  cmid: number;
  kind: ActivityDateKind;
  /** In seconds; without one, the activity has no such date any more. */
  time: number | undefined;
  /** Makes the date a task for students until they have done it; for those who teach while work waits for its grade. */
  task?: Task;
}

/**
 * Puts a date of an activity into the calendar, moves it, or takes it away. Every activity with dates calls it, when
 * it is seeded and when a date changes; tasks end by themselves with `meetCondition(call, module, 'submit')`.
 */
export function setActivityDate(site: DemoSite, { cmid, kind, time, task }: ActivityDate): void {
  const data = site.dataOf(calendarData);
  const former = data.events.find((event) => event.cmid === cmid && event.type === kind);
  if (time === undefined) {
    data.events = data.events.filter((event) => event !== former);
  } else if (former) {
    Object.assign(former, { timestart: time, task });
  } else {
    addEvent(data, { cmid, type: kind, name: '', timestart: time, timeduration: 0, task });
  }
}
