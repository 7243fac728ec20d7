import { dayjs } from '@/services/time/dayjs';
import { type AddonCalendarEvent, AddonCalendarEventType, noFilter } from '../event';
import { AddonCalendar } from './calendar';
import { AddonCalendarHelper } from './helper';

const offline = {
  id: -1,
  name: 'Choir',
  eventtype: 'user',
  description: { text: '', format: 1, itemid: 0 },
  location: '',
  duration: 1,
  repeat: false,
  timezone: 'UTC',
  names: {},
} as const;
const seconds = (text: string) => dayjs(text).unix();

it('puts an unsent event on each of its days and weeks', () => {
  const timestart = seconds('2026-12-31T22:00');
  const night = { ...offline, timestart, timedurationuntil: seconds('2027-01-01T00:00') };
  const daysOf = (event: Parameters<typeof AddonCalendarHelper.classifyIntoMonths>[0][0]) =>
    Object.entries(
      AddonCalendarHelper.classifyIntoMonths([event], dayjs('2026-12-01'), dayjs('2027-01-09')),
    ).flatMap(([month, days]) => Object.keys(days).map((day) => `${month} ${day}`));
  expect(daysOf(night)).toEqual(['2026-12 31']);
  expect(daysOf({ ...night, timedurationuntil: seconds('2027-01-01T01:00') })).toEqual([
    '2026-12 31',
    '2027-01 1',
  ]);
  expect(daysOf({ ...night, repeat: true, repeats: 2 })).toEqual(['2026-12 31', '2027-01 7']);

  // Begun long ago, without an end to speak of.
  const endless = { ...night, timestart: seconds('2001-12-31T22:00'), repeat: true };
  expect(daysOf({ ...endless, duration: 0, repeats: 1e9 }).at(-1)).toBe('2027-01 4');
  const long = { ...endless, repeat: false, duration: 2, timedurationminutes: 1e9 } as const;
  expect(daysOf(long)).toHaveLength(31 + 9);
});

it('keeps a whole day of a series whole when the clocks change', () => {
  vi.stubEnv('TZ', 'Europe/Berlin');
  const day = { timestart: seconds('2027-03-21'), timedurationuntil: seconds('2027-03-22') };
  const weekly = { ...offline, ...day, repeat: true, repeats: 2 };
  const months = AddonCalendarHelper.classifyIntoMonths([weekly], dayjs('2027-03-01'));
  expect(Object.keys(months['2027-03'])).toEqual(['21', '28']);
  vi.unstubAllEnvs();
});

it('filters by type, and by course with the categories around it', () => {
  const event = (id: number, formattedType: string, more: object) =>
    ({ id, formattedType, ...more }) as AddonCalendarEvent;
  const events = [
    event(1, 'course', { courseid: 2 }),
    event(2, 'course', { courseid: 3 }),
    event(3, 'category', { categoryid: 1 }),
    event(4, 'category', { categoryid: 9 }),
    event(5, 'user', {}),
  ];
  const categories = { 2: { id: 2, parent: 1 }, 1: { id: 1, parent: 0 } } as never;
  const shown = (change: object) =>
    AddonCalendarHelper.getFilteredEvents(
      events,
      { ...noFilter(), filtered: true, ...change },
      categories,
    ).map(({ id }) => id);
  expect(shown({ courseId: 2, categoryId: 2 })).toEqual([1, 3, 5]);
  expect(shown({ [AddonCalendarEventType.USER]: false })).toEqual([1, 2, 3, 4]);
});

it.each([
  ['2027-03-05T09:00', 0, '9:00'],
  ['2027-03-05T09:00', 5400, '9:00 – 10:30'],
  ['2027-03-05T21:00', 6 * 3600, '21:00 – DAY, 3:00'],
  ['2027-03-05T00:00', 24 * 3600, 'addon.calendar.allday'],
  ['2027-03-04T00:00', 48 * 3600, 'DAY – addon.calendar.thisday'],
])('says of %s with %i seconds: %s', (start, timeduration, text) => {
  const event = { timestart: seconds(start), timeduration };
  const day = dayjs('2027-03-05').valueOf();
  const time = AddonCalendar.formatEventTime(event, '%k:%M', day);
  expect(time.replaceAll('core.strftimedatefullshort', 'DAY').replace(/\[|\]/g, '')).toBe(text);
});
