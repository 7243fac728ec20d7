import type { SiteFunction } from '../services/sites/protocol.contract';

/** Something that stands in the calendar, as the caller sees it. */
export interface AddonCalendarEventRecord {
  id: number;
  name: string;
  /** Markup. */
  description?: string;
  location?: string;
  /** "site", "category", "course", "group" or "user"; for dates of activities what happens then: "open", "due", "close". */
  eventtype: string;
  /** In seconds. */
  timestart: number;
  timeduration: number;
  /** By which tasks are ordered. */
  timesort: number;
  /** The same for all events of a series, which has `eventcount` of them. */
  repeatid?: number;
  eventcount?: number;
  courseid?: number;
  course?: { id: number; fullname: string; fullnamedisplay: string; viewurl: string };
  groupid?: number;
  groupname?: string;
  iscategoryevent: boolean;
  categoryid?: number;
  /** With the names of the categories around it. */
  category?: { id: number; nestedname: string };
  /** Its page on the site: for dates of activities, that of the activity. */
  url: string;
  canedit: boolean;
  candelete: boolean;

  /** What follows is there for dates of activities only. */
  modulename?: string;
  /** The activity's own id. */
  instance?: number;
  activityname?: string;
  /** What happens then, in words: "Due". */
  activitystr?: string;
  purpose?: string;
  branded?: boolean;
  icon?: { component: string; iconurl: string };
}

/** A date by which the caller has something to do, and hasn't done it yet. */
export interface AddonCalendarActionEventRecord extends AddonCalendarEventRecord {
  /** Absent when there is nothing to do before that date. */
  action?: {
    name: string;
    url: string;
    itemcount: number;
    showitemcount: boolean;
    /** Whether it can be done now. */
    actionable: boolean;
  };
}

/** Tasks in the order of their dates, at most `limitnum` of them. */
export interface AddonCalendarActionEvents {
  events: AddonCalendarActionEventRecord[];
  /** Give it as `aftereventid` to get those that follow; absent when there are no more. */
  lastid?: number;
}

interface ActionEventsWanted {
  timesortfrom?: number;
  /** Excluded. */
  timesortto?: number;
  aftereventid?: number;
  /** 20 when absent. */
  limitnum?: number;
  /** Words in the name of the event, its activity or its course. */
  searchvalue?: string;
}

declare global {
  interface SiteFunctions {
    core_calendar_get_action_events_by_timesort: SiteFunction<
      ActionEventsWanted,
      AddonCalendarActionEvents
    >;
    core_calendar_get_action_events_by_course: SiteFunction<
      ActionEventsWanted & { courseid: number },
      AddonCalendarActionEvents
    >;
    /** The first page of each course, in the order of `courseids`; the limit holds for each of them. */
    core_calendar_get_action_events_by_courses: SiteFunction<
      Omit<ActionEventsWanted, 'aftereventid'> & { courseids: number[] },
      { groupedbycourse: (AddonCalendarActionEvents & { courseid: number })[] }
    >;
  }
}
