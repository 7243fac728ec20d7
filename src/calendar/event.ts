import { CoreConstants } from '@/services/constants';
import { chooseLanguage } from '@/services/text/multilang';
import { onOneLine } from '@/services/text/one-line';
import { CoreText } from '@/services/text/text';
import { escapeMarkup } from '@/services/text/typed-text';
import { dayjs } from '@/services/time/dayjs';
import type {
  AddonCalendarEventRecord,
  AddonCalendarSavedEvent,
  AddonCalendarSubmittedEvent,
} from './calendar.contract';

/** Names the calendar's events for reminders, for the synchronisation and for the editor. */
export const ADDON_CALENDAR_COMPONENT = 'AddonCalendarEvents';

/** Whom an event is for. Filters list them in this order. */
export enum AddonCalendarEventType {
  SITE = 'site',
  CATEGORY = 'category',
  COURSE = 'course',
  GROUP = 'group',
  USER = 'user',
}

export const AddonCalendarEventIcons: Record<AddonCalendarEventType, string> = {
  [AddonCalendarEventType.SITE]: 'fas-globe',
  [AddonCalendarEventType.CATEGORY]: 'fas-cubes',
  [AddonCalendarEventType.COURSE]: 'fas-graduation-cap',
  [AddonCalendarEventType.GROUP]: 'fas-users',
  [AddonCalendarEventType.USER]: 'fas-user',
};

/** Which events show. All screens of the calendar share the record that somebody has changed last. */
export interface AddonCalendarFilter extends Record<AddonCalendarEventType, boolean> {
  /** Whether anything is left out. */
  filtered: boolean;
  courseId?: number;
  /** That of the course. */
  categoryId?: number;
}

export const noFilter = (): AddonCalendarFilter => ({
  filtered: false,
  courseId: undefined,
  categoryId: undefined,
  course: true,
  group: true,
  site: true,
  user: true,
  category: true,
});

/** What tells a filter from one that lets all through, for the address of a page. */
export const filterParams = (filter: AddonCalendarFilter): Partial<AddonCalendarFilter> =>
  Object.fromEntries(
    Object.entries(noFilter())
      .map(([name]) => [name, filter[name as keyof AddonCalendarFilter]])
      .filter(([name, value]) => name !== 'filtered' && value !== undefined && value !== true),
  );

/** An event as the screens show it. */
export interface AddonCalendarEvent extends AddonCalendarEventRecord {
  formattedType: AddonCalendarEventType;
  /** The icon of its type, for what isn't a date of an activity. */
  eventIcon?: string;
  /** The icon of the activity. */
  moduleIcon?: string;
  /** What kind of activity it is. */
  iconTitle?: string;
  contextLevel: string;
  contextInstanceId?: number;
  /** It has changes that the site doesn't have yet. */
  offline?: boolean;
  /** Why the site refused them. */
  problem?: string;
  isBeingSent?: boolean;
  /** It will be deleted on the site. */
  deleted?: boolean;
}

/** An event with changes that wait on this device. The id is negative when the site has never seen it. */
export interface AddonCalendarOfflineEvent extends AddonCalendarSubmittedEvent {
  id: number;
  /** What the screens call its course, group or category. */
  names: AddonCalendarOfflineNames;
  /** For a new one: how long before it the person wants to be reminded, in seconds; null is the usual time. */
  reminders?: (number | null)[];
  problem?: string;
  /** What the site may have of a new one already, as its answer is late or lost. */
  onItsWay?: Pick<AddonCalendarSubmittedEvent, 'name' | 'timestart' | 'repeat' | 'repeats'>;
  isBeingSent?: boolean;
  /** The id that the site has given to a former version of a new one. */
  createdId?: number;
}

export interface AddonCalendarOfflineNames {
  course?: string;
  group?: string;
  category?: string;
}

/** The name as people have typed it: "Learn <table>". Sites may send markup, such as "Arts &amp; crafts". */
export const readName = (name: string) =>
  /&#?\w+;|<\//.test(name) ? CoreText.cleanTags(chooseLanguage(name)) : name;

/** Such a name on one line. */
export const nameOnOneLine = (name: string) => onOneLine(escapeMarkup(name));

/** When an event ends, in seconds. */
export const endOf = ({
  timestart,
  timeduration,
}: Pick<AddonCalendarEvent, 'timestart' | 'timeduration'>) => timestart + timeduration;

/** Its last second: what ends at midnight doesn't reach into the next day. */
export const lastSecondOf = (event: Pick<AddonCalendarEvent, 'timestart' | 'timeduration'>) =>
  Math.max(event.timestart, endOf(event) - 1);

/**
 * A time of another event in the series. It is as many days away from that of this one as their beginnings are, however the
 * clocks change between.
 */
export function moveTo(other: number, own: number, time: number): number {
  const days = Math.round((other - own) / CoreConstants.SECONDS_DAY);

  return dayjs(time * 1000)
    .add(days, 'day')
    .unix();
}

/** All events that the site has made or changed. */
export function savedEvents({ others = [], ...event }: AddonCalendarSavedEvent) {
  return [
    event,
    ...others.map(({ id, timestart }): AddonCalendarEventRecord => {
      const timeduration = moveTo(timestart, event.timestart, endOf(event)) - timestart;

      return { ...event, id, timestart, timesort: timestart, timeduration };
    }),
  ];
}

/** Whom an event is for. Dates of activities have types of their own, but belong to the course. */
export const typeOf = ({ eventtype }: Pick<AddonCalendarEventRecord, 'eventtype'>) =>
  Object.values(AddonCalendarEventType).find((type) => type === eventtype) ??
  AddonCalendarEventType.COURSE;

/** How long an event will take that somebody has written, in seconds. */
export function durationOf(event: AddonCalendarSubmittedEvent): number {
  const { duration, timestart, timedurationuntil = timestart, timedurationminutes = 0 } = event;

  return [0, timedurationuntil - timestart, 60 * timedurationminutes][duration];
}

declare global {
  interface CoreEventsData {
    addon_calendar_new_event: { eventId: number; oldEventId?: number; siteId: string };
    addon_calendar_edit_event: { eventId: number; siteId: string };
    addon_calendar_deleted_event: { eventId: number; sent: boolean; siteId: string };
    addon_calendar_undeleted_event: { eventId: number; siteId: string };
    addon_calendar_new_event_discarded: { siteId: string };
    addon_calendar_filter_changed: AddonCalendarFilter;
  }
}
