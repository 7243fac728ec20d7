import type { SiteDone, SiteFunction } from '../services/sites/protocol.contract';
import type { SiteChangeBase } from '../services/sync/change-base.contract';

/** Something that stands in the calendar, as the caller sees it. */
export interface AddonCalendarEventRecord {
  id: number;
  /** Text, as people type it. */
  name: string;
  /** Markup. */
  description?: string;
  location?: string;
  /**
   * "site", "category", "course", "group" or "user"; for dates of activities what happens then: "open", "due", "close",
   * "gradingdue".
   */
  eventtype: string;
  /** In seconds. */
  timestart: number;
  timeduration: number;
  /** In seconds; absent while nobody has changed it. */
  timemodified?: number;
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

export interface AddonCalendarDayRecord {
  /** From 1. */
  mday: number;
  /** Those that begin, go on or end on this day. */
  events: AddonCalendarEventRecord[];
  hasevents: boolean;
  /** The kinds of these events: dates of activities count as "course". */
  calendareventtypes: string[];
  /** Whether an event that began earlier ends here. */
  haslastdayofevent: boolean;
  isweekend: boolean;
  istoday: boolean;
}

/** A month as it stands on paper: each week with its days, and an entry for each empty place before and after them. */
export interface AddonCalendarMonthRecord {
  weeks: { prepadding: number[]; days: AddonCalendarDayRecord[]; postpadding: number[] }[];
  /** In the order shown; 0 is Sunday. */
  daynames: { dayno: number }[];
}

/** An event as people write it. */
export interface AddonCalendarSubmittedEvent {
  name: string;
  /** "site", "category", "course", "group" or "user". */
  eventtype: string;
  /** In seconds. */
  timestart: number;
  description: { text: string; format: 1; itemid: 0 };
  location: string;
  /** 0: none; 1: until a time; 2: some minutes. */
  duration: 0 | 1 | 2;
  timedurationuntil?: number;
  timedurationminutes?: number;
  /** Whether to make it `repeats` times, once a week. For new events only. */
  repeat: boolean;
  repeats?: number;
  /** For an event of a series, and whether the others change with it. */
  repeatid?: number;
  repeateditall?: 0 | 1;
  courseid?: number;
  groupcourseid?: number;
  groupid?: number;
  categoryid?: number;
  /** Where the writer is, as in "Asia/Jakarta": a series keeps its time of day there. */
  timezone: string;
}

export interface AddonCalendarAccessInformation {
  canmanageentries: boolean;
  canmanageownentries: boolean;
  canmanagegroupentries: boolean;
}

/** What the site has made of an event that somebody has written. */
export interface AddonCalendarSavedEvent extends AddonCalendarEventRecord {
  /** The other events of its series, when they were made or changed with it. */
  others?: Pick<AddonCalendarEventRecord, 'id' | 'timestart'>[];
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
    /** Months count from 1. The time zone is that of the reader, as in "Asia/Jakarta". */
    core_calendar_get_calendar_monthly_view: SiteFunction<
      { year: number; month: number; timezone: string },
      AddonCalendarMonthRecord
    >;
    core_calendar_get_calendar_day_view: SiteFunction<
      { year: number; month: number; day: number; timezone: string },
      { events: AddonCalendarEventRecord[] }
    >;
    /** What begins or still goes on in a period; times in seconds, the end excluded. */
    core_calendar_get_events: SiteFunction<
      { timestart: number; timeend: number },
      { events: AddonCalendarEventRecord[] }
    >;
    core_calendar_get_event: SiteFunction<{ eventid: number }, AddonCalendarEventRecord>;
    /** The kinds of events that the caller may make in a course; anywhere when the id is 0. */
    core_calendar_get_allowed_event_types: SiteFunction<
      { courseid: number },
      { allowedeventtypes: string[] }
    >;
    core_calendar_get_access_information: SiteFunction<
      { courseid: number },
      AddonCalendarAccessInformation
    >;
    /** Answers the first event of a series. */
    core_calendar_create_event: SiteFunction<AddonCalendarSubmittedEvent, AddonCalendarSavedEvent>;
    core_calendar_update_event: SiteFunction<
      AddonCalendarSubmittedEvent & Partial<SiteChangeBase> & { eventid: number },
      AddonCalendarSavedEvent
    >;
    /** With `repeat`, its whole series. */
    core_calendar_delete_event: SiteFunction<{ eventid: number; repeat: boolean }, SiteDone>;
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
