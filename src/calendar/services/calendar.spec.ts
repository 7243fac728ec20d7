import { dayjs } from '@/services/time/dayjs';
import { TestAccounts } from '@/testing/accounts';
import type { AddonCalendarEventRecord } from '../calendar.contract';
import { AddonCalendar } from './calendar';

const DAY = 86_400;

it('tells without a connection what comes next, from the months that were read before', async () => {
  const accounts = new TestAccounts();
  const siteId = await accounts.signIn('https://school.example');
  const start = dayjs('2027-03-29').unix();
  const event = (id: number, timestart: number, timeduration = 0) =>
    ({ id, timestart, timeduration }) as AddonCalendarEventRecord;
  const camp = event(1, start - DAY, 2 * DAY);
  const days = [[event(2, start - DAY)], [camp], [camp, event(3, start + 3600)]];
  accounts.sites.answers.core_calendar_get_calendar_monthly_view = ({ month }) => ({
    daynames: [],
    weeks: month === 3 ? [{ prepadding: [], postpadding: [], days: days.map(dayOf) }] : [],
  });
  await AddonCalendar.getMonthlyEvents(2027, 3);

  accounts.sites.isOffline = true;
  const events = await AddonCalendar.getEvents(start, start + 28 * DAY, { siteId });
  expect(events.map(({ id }) => id)).toEqual([1, 3]);
  await expect(AddonCalendar.getEvents(start + 60 * DAY, start + 61 * DAY)).rejects.toThrow();
});

const dayOf = (events: AddonCalendarEventRecord[], index: number) => ({
  mday: index + 27,
  events,
  hasevents: true,
  calendareventtypes: [],
  haslastdayofevent: false,
  isweekend: false,
  istoday: false,
});
