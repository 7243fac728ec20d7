import { TestBed } from '@angular/core/testing';

import { CoreNetwork } from '@/platform/network';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import { dayjs } from '@/services/time/dayjs';
import { TestAccounts } from '@/testing/accounts';
import type {
  AddonCalendarEventRecord,
  AddonCalendarMonthRecord,
  AddonCalendarSubmittedEvent,
} from '../calendar.contract';
import { CALENDAR_TABLES } from '../calendar-tables';
import { AddonCalendar } from './calendar';
import { AddonCalendarHelper } from './helper';
import { CALENDAR_GROUP, EVENT } from './offline';

const secondsOf = (date: string) => dayjs(date).unix();

/** The ids of the events on each day that has some. */
const placesIn = ({ weeks }: AddonCalendarMonthRecord) =>
  Object.fromEntries(
    weeks
      .flatMap(({ days }) => days)
      .filter(({ events }) => events.length)
      .map(({ mday, events }) => [mday, events.map(({ id }) => id)]),
  );

let accounts: TestAccounts;
let siteId: string;

beforeEach(async () => {
  vi.stubEnv('TZ', 'Europe/Berlin');
  TestBed.configureTestingModule({ providers: [CALENDAR_TABLES] });
  accounts = new TestAccounts();
  siteId = await accounts.signIn('https://school.example');
});

afterEach(() => vi.unstubAllEnvs());

it('shows whole days of a series where they belong, though the clocks change, and takes all away', async () => {
  const { answers } = accounts.sites;
  answers.core_calendar_get_calendar_monthly_view = ({ year, month }) =>
    AddonCalendarHelper.getOfflineMonthWeeks(year, month);
  await AddonCalendar.getMonthlyEvents(2027, 3);
  const planOn = (...dates: string[]) => {
    const [first, ...others] = dates.map((date, index) => ({
      id: index + 1,
      timestart: secondsOf(date),
    }));
    const event = { repeatid: 1, timeduration: 86_400 } as AddonCalendarEventRecord;

    return () => ({ ...event, ...first, others });
  };
  const save = (id: number, date: string) => {
    const event = {
      timestart: secondsOf(date),
      duration: 1,
      timedurationuntil: dayjs(date).add(1, 'day').unix(),
      description: { text: '' },
    } as AddonCalendarSubmittedEvent;
    const data = { event, names: {} };

    return CoreOfflineSend.run(EVENT, { siteId, id: String(id), group: CALENDAR_GROUP, data });
  };

  answers.core_calendar_create_event = planOn('2027-03-21', '2027-03-28', '2027-04-04');
  await save(-1, '2027-03-21');
  accounts.sites.isOffline = true;
  expect(placesIn(await AddonCalendar.getMonthlyEvents(2027, 3))).toEqual({ 21: [1], 28: [2] });
  // Its month was never read.
  expect(await AddonCalendar.getEventById(3)).toMatchObject({ timestart: secondsOf('2027-04-04') });

  accounts.sites.isOffline = false;
  answers.core_calendar_update_event = planOn('2027-03-22', '2027-03-29', '2027-04-05');
  await save(1, '2027-03-22');
  accounts.sites.isOffline = true;
  expect(placesIn(await AddonCalendar.getMonthlyEvents(2027, 3))).toEqual({ 22: [1], 29: [2] });

  accounts.sites.isOffline = false;
  answers.core_calendar_delete_event = () => ({ status: true });
  await AddonCalendar.deleteEvent({ id: 2, name: '', repeatid: 1 }, true, siteId);
  accounts.sites.isOffline = true;
  expect(placesIn(await AddonCalendar.getMonthlyEvents(2027, 3))).toEqual({});
  await expect(AddonCalendar.getEventById(3)).rejects.toThrow();
});

it('opens an event that was moved elsewhere at its new date, whichever list has told of that', async () => {
  const { answers } = accounts.sites;
  const event = { id: 7, timeduration: 0 } as AddonCalendarEventRecord;
  const onDay = (mday: number) => ({ ...event, timestart: secondsOf(`2027-03-0${mday}T09:00`) });
  answers.core_calendar_get_event = () => onDay(1);
  answers.core_calendar_get_calendar_day_view = ({ day }) => ({
    events: day === 1 ? [onDay(1)] : [],
  });
  answers.core_calendar_get_calendar_monthly_view = ({ year, month }) => {
    const answer = AddonCalendarHelper.getOfflineMonthWeeks(year, month);
    answer.weeks[0].days.find(({ mday }) => mday === 2)!.events = [onDay(2)];

    return answer;
  };
  answers.core_calendar_get_events = () => ({ events: [onDay(1)] });
  const comingUp = [secondsOf('2027-03-01'), secondsOf('2027-03-29')] as const;
  await AddonCalendar.getEvents(...comingUp);
  await AddonCalendar.getEventById(7);
  await AddonCalendar.getDayEvents(2027, 3, 1);
  await AddonCalendar.getDayEvents(2027, 3, 2);
  await AddonCalendar.getMonthlyEvents(2027, 3);

  accounts.sites.isOffline = true;
  expect(await AddonCalendar.getEventById(7)).toEqual(onDay(2));
  expect((await AddonCalendar.getDayEvents(2027, 3, 1)).events).toEqual([]);
  expect((await AddonCalendar.getDayEvents(2027, 3, 2)).events).toEqual([onDay(2)]);
  vi.spyOn(CoreNetwork, 'isOnline').mockReturnValue(false);
  expect(await AddonCalendar.getEvents(...comingUp)).toEqual([onDay(2)]);
});
