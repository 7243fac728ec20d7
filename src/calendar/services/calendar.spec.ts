import { TestBed } from '@angular/core/testing';

import { CoreNetwork } from '@/platform/network';
import { CoreSites } from '@/services/sites/sites';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import { dayjs } from '@/services/time/dayjs';
import { TestAccounts } from '@/testing/accounts';
import type { AddonCalendarEventRecord, AddonCalendarSubmittedEvent } from '../calendar.contract';
import { CALENDAR_TABLES } from '../calendar-tables';
import { AddonCalendar } from './calendar';
import { CALENDAR_GROUP, EVENT } from './offline';
import { EVENTS_KEY } from './stored-events';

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

it('keeps the coming weeks once, on however many days it looks at them', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  try {
    TestBed.configureTestingModule({ providers: [CALENDAR_TABLES] });
    const accounts = new TestAccounts();
    const functions = ['core_calendar_get_calendar_monthly_view' as const];
    const siteId = await accounts.signIn('https://school.example', { functions });
    const choir = { id: 1, timestart: dayjs().add(1, 'week').unix(), timeduration: 0 };
    accounts.sites.answers.core_calendar_get_events = () => ({
      events: [choir as AddonCalendarEventRecord],
    });
    const site = await CoreSites.getSite(siteId);
    for (let day = 0; day < 3; day++) {
      vi.setSystemTime(dayjs().add(1, 'day').valueOf());
      await AddonCalendar.updateSiteEventReminders(siteId);
      // As former versions have asked.
      const timestart = dayjs().startOf('day').unix();
      const params = { timestart, timeend: timestart + 56 * DAY };
      await site.read('core_calendar_get_events', params, { cacheKey: EVENTS_KEY });
    }
    vi.setSystemTime(dayjs().add(1, 'day').valueOf());
    await AddonCalendar.updateSiteEventReminders(siteId);
    expect(await site.getStoredAnswers('core_calendar_get_events', EVENTS_KEY)).toHaveLength(1);

    accounts.sites.isOffline = true;
    const today = dayjs().startOf('day');
    const events = await AddonCalendar.getEvents(today.unix(), today.add(2, 'week').unix());
    expect(events).toHaveLength(1);
  } finally {
    vi.useRealTimers();
  }
});

it('changes a whole series at once, also before it is sent', async () => {
  TestBed.configureTestingModule({
    providers: [CALENDAR_TABLES],
  });
  const accounts = new TestAccounts();
  const siteId = await accounts.signIn('https://school.example');
  const monday = dayjs().add(1, 'week').startOf('week').add(1, 'day').hour(17);
  const series = [0, 1, 2].map((week) => {
    const timestart = monday.add(week, 'week').unix();
    return { id: week + 1, repeatid: 1, timestart } as AddonCalendarEventRecord;
  });
  accounts.sites.answers.core_calendar_get_event = ({ eventid }) => series[eventid - 1];
  accounts.sites.answers.core_calendar_get_events = () => ({ events: series });
  vi.spyOn(CoreNetwork, 'isOnline').mockReturnValue(false);

  const change = (id: number, name: string, start: dayjs.Dayjs, repeateditall: 0 | 1) => {
    const event = { name, timestart: start.unix(), repeatid: 1, repeateditall };
    const data = { event: event as AddonCalendarSubmittedEvent, names: {} };
    return CoreOfflineSend.run(EVENT, { siteId, id: String(id), group: CALENDAR_GROUP, data });
  };
  // From Mondays at 17:00 to Tuesdays at 18:00, but for the third, which has a change of its own.
  const tuesday = monday.add(1, 'day').hour(18);
  await change(2, 'Choir', tuesday.add(1, 'week'), 1);
  await change(3, 'Concert', monday.add(2, 'week'), 0);
  const unsent = await AddonCalendar.getUnsentEvents(siteId);
  expect(unsent.map(({ id, name, timestart }) => [id, name, timestart]).sort()).toEqual([
    [1, 'Choir', tuesday.unix()],
    [2, 'Choir', tuesday.add(1, 'week').unix()],
    [3, 'Concert', monday.add(2, 'week').unix()],
  ]);
});

it('tells of an event as it was changed last, while the site can’t', async () => {
  TestBed.configureTestingModule({ providers: [CALENDAR_TABLES] });
  const accounts = new TestAccounts();
  const siteId = await accounts.signIn('https://school.example');
  const { answers } = accounts.sites;
  const onSite = (event: AddonCalendarSubmittedEvent) =>
    ({ ...event, id: 5, timeduration: 0 }) as object as AddonCalendarEventRecord;
  answers.core_calendar_create_event = onSite;
  answers.core_calendar_update_event = onSite;
  answers.core_calendar_get_events = () => ({ events: [] });
  const timestart = dayjs().add(1, 'week').unix();
  await AddonCalendar.getEvents(timestart - DAY, timestart + 2 * DAY);
  const save = (name: string, start: number) => {
    const event = {
      name,
      timestart: start,
      duration: 2,
      timedurationminutes: 45,
      description: { text: '' },
    };
    const data = { event: event as AddonCalendarSubmittedEvent, names: {} };
    return CoreOfflineSend.run(EVENT, { siteId, id: '-1', group: CALENDAR_GROUP, data });
  };
  // The second one may have been written before the first was answered.
  await save('Choir', timestart);
  await save('Concert', timestart + DAY);

  accounts.sites.isOffline = true;
  expect(await AddonCalendar.getEventById(5)).toMatchObject({
    name: 'Concert',
    timestart: timestart + DAY,
    timeduration: 45 * 60,
  });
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
