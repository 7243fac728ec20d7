import { FormControl, FormGroup, Validators } from '@angular/forms';

import { CoreConstants } from '@/services/constants';
import { CoreText } from '@/services/text/text';
import { dayjs } from '@/services/time/dayjs';
import { CoreTimeUtils } from '@/services/time/time-utils';
import type { AddonCalendarEventRecord, AddonCalendarSubmittedEvent } from '../calendar.contract';
import { AddonCalendarEventType, type AddonCalendarOfflineEvent, endOf } from '../event';
import { timezone } from '../services/calendar';

const { COURSE, GROUP, CATEGORY } = AddonCalendarEventType;

export interface AddonCalendarReminder {
  /** Seconds before the event; absent for the usual time. */
  time?: number;
  label: string;
}

/** What people fill in. Times are texts of the date fields. */
export function makeEventForm(timestamp: number | undefined, courseId: number) {
  const time = CoreTimeUtils.toDatetimeFormat(timestamp);
  const field = <Value>(value: Value) => new FormControl(value, { nonNullable: true });
  const needed = <Value>(value: Value) =>
    new FormControl(value, { nonNullable: true, validators: Validators.required });

  return new FormGroup({
    name: needed(''),
    timestart: needed<string | null>(time),
    eventtype: needed<AddonCalendarEventType | ''>(''),
    categoryid: field<number | ''>(''),
    courseid: field<number | ''>(courseId || ''),
    groupcourseid: field<number | ''>(courseId || ''),
    groupid: field<number | undefined>(undefined),
    description: field<string | null>(''),
    location: field(''),
    duration: field<0 | 1 | 2>(0),
    timedurationuntil: field<string | null>(time),
    timedurationminutes: field<string | number | null>(''),
    repeat: field(false),
    repeats: field<string | number | null>('1'),
    repeateditall: field<0 | 1>(1),
    reminders: field<AddonCalendarReminder[]>([]),
  });
}

export type AddonCalendarEventForm = ReturnType<typeof makeEventForm>;
export type AddonCalendarEventInput = ReturnType<AddonCalendarEventForm['getRawValue']>;

/** What stands in the form for an event that the site has. */
export function inputOfEvent(event: AddonCalendarEventRecord): Partial<AddonCalendarEventInput> {
  const courseid = event.course?.id ?? event.courseid ?? '';

  return {
    // Sites may send "Arts &amp; crafts", and would take that as it stands. Tags stay: they part languages.
    name: CoreText.decodeHTMLEntities(event.name),
    timestart: CoreTimeUtils.toDatetimeFormat(event.timestart * 1000),
    eventtype: event.eventtype as AddonCalendarEventType,
    categoryid: event.categoryid ?? '',
    courseid,
    groupcourseid: courseid,
    groupid: event.groupid,
    description: event.description ?? '',
    location: event.location ?? '',
    duration: event.timeduration > 0 ? 1 : 0,
    timedurationuntil: CoreTimeUtils.toDatetimeFormat(endOf(event) * 1000),
  };
}

/** The same for one with changes that wait on this device. */
export function inputOfUnsent(
  event: Omit<AddonCalendarOfflineEvent, 'id' | 'names'>,
): Partial<AddonCalendarEventInput> {
  const { timestart, timedurationuntil = timestart, repeats = 1, repeateditall = 1 } = event;
  const courseid = event.courseid ?? event.groupcourseid ?? '';

  return {
    name: event.name,
    timestart: CoreTimeUtils.toDatetimeFormat(timestart * 1000),
    eventtype: event.eventtype as AddonCalendarEventType,
    categoryid: event.categoryid ?? '',
    courseid,
    groupcourseid: courseid,
    groupid: event.groupid,
    description: event.description.text,
    location: event.location,
    duration: event.duration,
    timedurationuntil: CoreTimeUtils.toDatetimeFormat(timedurationuntil * 1000),
    timedurationminutes: event.timedurationminutes ?? '',
    repeat: event.repeat,
    repeats: String(repeats),
    repeateditall,
  };
}

/** The key of a text that says what is missing or wrong. */
export function findProblem(input: AddonCalendarEventInput, isSeries: boolean): string | undefined {
  const { eventtype, duration } = input;
  const problems: [key: string, isThere: boolean][] = [
    ['addon.calendar.noname', !input.name.trim()],
    ['addon.calendar.nodate', !input.timestart],
    ['core.selectacourse', eventtype === COURSE && !input.courseid],
    ['core.selectacourse', eventtype === GROUP && !input.groupcourseid],
    ['core.selectagroup', eventtype === GROUP && !input.groupid],
    ['core.selectacategory', eventtype === CATEGORY && !input.categoryid],
    [
      'addon.calendar.invalidtimedurationuntil',
      duration === 1 &&
        (!input.timedurationuntil ||
          secondsOf(input.timestart) > secondsOf(input.timedurationuntil)),
    ],
    [
      'addon.calendar.invalidtimedurationminutes',
      duration === 2 && !(readCount(input.timedurationminutes) >= 1),
    ],
    [
      'addon.calendar.invalidrepeats',
      !isSeries && input.repeat && !(readCount(input.repeats) >= 1),
    ],
  ];

  return problems.find(([, isThere]) => isThere)?.[0];
}

/** The form as the site takes it; `repeatid` is that of the series which the event belongs to. */
export function toSubmittedEvent(
  input: AddonCalendarEventInput,
  repeatid?: number,
): AddonCalendarSubmittedEvent {
  const { eventtype, duration } = input;
  const repeat = input.repeat && !repeatid;

  return {
    name: input.name.trim(),
    eventtype,
    timestart: secondsOf(input.timestart),
    description: { text: input.description ?? '', format: 1, itemid: 0 },
    location: input.location.trim(),
    duration,
    repeat,
    timezone: timezone(),
    ...(eventtype === COURSE && { courseid: Number(input.courseid) }),
    ...(eventtype === GROUP && {
      groupcourseid: Number(input.groupcourseid),
      groupid: input.groupid,
    }),
    ...(eventtype === CATEGORY && { categoryid: Number(input.categoryid) }),
    ...(duration === 1 && { timedurationuntil: secondsOf(input.timedurationuntil) }),
    ...(duration === 2 && { timedurationminutes: readCount(input.timedurationminutes) }),
    ...(repeat && { repeats: readCount(input.repeats) }),
    ...(repeatid && { repeatid, repeateditall: input.repeateditall }),
  };
}

/** The end of an event whose beginning moves: after as many days and hours as before, however the clocks change between. */
export function moveEnd(end: string, start: string, formerStart: string): string {
  const days = dayjs(start).diff(formerStart, 'day', true);
  const wholeDays = Math.floor(days);
  const seconds = Math.round((days - wholeDays) * CoreConstants.SECONDS_DAY);

  return CoreTimeUtils.toDatetimeFormat(
    dayjs(end).add(wholeDays, 'day').add(seconds, 'second').valueOf(),
  );
}

export const secondsOf = (time: string | null) => dayjs(time).unix();

const readCount = (value: string | number | null) => parseInt(String(value ?? ''), 10);
