import { TestBed } from '@angular/core/testing';

import { CoreConstants } from '@/services/constants';
import { CoreLocalNotifications } from '@/services/device/local-notifications';
import { CoreReminders } from '@/services/reminders/reminders';
import { TestAccounts } from '@/testing/accounts';
import type { AddonCalendarEventRecord, AddonCalendarSubmittedEvent } from '../calendar.contract';
import { CALENDAR_TABLES } from '../calendar-tables';
import { AddonCalendar } from './calendar';
import { AddonCalendarReminders } from './event-reminders';
import { AddonCalendarSync } from './sync';

const HOUR = 3600;
const now = Math.floor(Date.now() / 1000);
const event = { id: 7, name: 'Choir', timestart: now + 10 * HOUR };

/** What will be shown, by the id of the notification. */
const shown = new Map<number, { at: number; title: string }>();
let accounts: TestAccounts;
let siteId: string;

const timesOf = async (eventId: number) =>
  (await AddonCalendarReminders.getReminders(eventId, siteId)).map(({ timebefore }) => timebefore);
const hours = () => [...shown.values()].map(({ at }) => Math.round((at / 1000 - now) / HOUR));

beforeEach(async () => {
  TestBed.configureTestingModule({
    providers: [CALENDAR_TABLES],
  });
  accounts = new TestAccounts();
  CoreConstants.CONFIG.calendarreminderdefaultvalue = HOUR;
  shown.clear();
  vi.spyOn(CoreLocalNotifications, 'isPluginAvailable').mockReturnValue(true);
  vi.spyOn(CoreLocalNotifications, 'schedule').mockImplementation(async ({ id, at, title }) => {
    shown.set(id, { at, title });
  });
  vi.spyOn(CoreLocalNotifications, 'cancel').mockImplementation(async (_, id) => {
    shown.delete(id);
  });
  siteId = await accounts.signIn('https://school.example');
});

it('reminds of an event at the usual time, until the person removes that', async () => {
  await AddonCalendarReminders.follow([event], siteId);
  await AddonCalendarReminders.follow([event], siteId);
  expect(await timesOf(7)).toEqual([HOUR]);

  await AddonCalendarReminders.addReminder(event, HOUR, siteId);
  expect(hours()).toEqual([9]);

  await CoreReminders.setDefaultNotificationTime(2 * HOUR, siteId);
  await AddonCalendarReminders.follow([event], siteId);
  expect(hours()).toEqual([8]);

  const [{ id }] = await AddonCalendarReminders.getReminders(7, siteId);
  await CoreReminders.removeReminder(id, siteId);
  await AddonCalendarReminders.follow([{ ...event, timestart: now + 20 * HOUR }], siteId);
  expect(await timesOf(7)).toEqual([]);
});

it('leaves out what would come too late, and sets it when the event moves away', async () => {
  const soon = { ...event, timestart: now + HOUR / 2 };
  await AddonCalendarReminders.follow([soon], siteId);
  expect(await timesOf(7)).toEqual([]);
  await AddonCalendarReminders.follow([event], siteId);
  expect(hours()).toEqual([9]);
});

it('has reminders follow when the event moves, gets another name or its id, and go with it', async () => {
  await AddonCalendarReminders.setChosen({ ...event, id: -5 }, [undefined, 3 * HOUR], siteId);
  expect(hours().sort()).toEqual([7, 9]);

  // Another screen may have found it on the site by then.
  await AddonCalendarReminders.follow([event], siteId);
  await AddonCalendarReminders.moveToEvent(-5, event, siteId);
  expect(hours().sort()).toEqual([7, 9]);
  await AddonCalendarReminders.follow(
    [{ id: 7, name: 'Choir and tea', timestart: now + 20 * HOUR }],
    siteId,
  );
  expect(hours().sort()).toEqual([17, 19]);
  expect([...shown.values()].map(({ title }) => title)).toEqual(['Choir and tea', 'Choir and tea']);
  expect(await timesOf(-5)).toEqual([]);

  await AddonCalendarReminders.silence(7, siteId);
  expect(hours()).toEqual([]);
  await AddonCalendarReminders.restore(7, siteId);
  expect(hours().sort()).toEqual([17, 19]);
  await AddonCalendarReminders.forget(7, siteId);
  expect(await timesOf(7)).toEqual([]);
});

it.each(['addReminder', 'updateReminder'] as const)(
  'loses none when the app ends in %s',
  async (step) => {
    const times = [2 * HOUR, 3 * HOUR];
    const save = async () => {
      await AddonCalendarReminders.setChosen({ ...event, id: -5 }, times, siteId);
      await AddonCalendarReminders.moveToEvent(-5, event, siteId);
    };
    vi.spyOn(CoreReminders, step).mockRejectedValueOnce(new Error('It has ended'));
    await expect(save()).rejects.toThrow();

    await AddonCalendarReminders.moveToEvent(-5, event, siteId);
    await AddonCalendarReminders.follow([event], siteId);
    expect((await timesOf(7)).sort((a, b) => a - b)).toEqual([2 * HOUR, 3 * HOUR]);
  },
);

it('sets what was chosen when the event is sent, should the app have ended before', async () => {
  vi.spyOn(AddonCalendarReminders, 'setChosen').mockRejectedValueOnce(new Error('It has ended'));
  accounts.sites.isOffline = true;
  const date = { name: 'Choir', timestart: event.timestart, description: { text: '' } };
  const written = date as AddonCalendarSubmittedEvent;
  await AddonCalendar.submitEvent(-5, written, { reminders: [undefined, 3 * HOUR], siteId });
  expect(hours()).toEqual([]);

  accounts.sites.isOffline = false;
  accounts.sites.answers.core_calendar_create_event = () => event as AddonCalendarEventRecord;
  // Another screen may find it on the site first, and give it the usual one.
  await AddonCalendarReminders.follow([event], siteId);
  await AddonCalendarSync.syncEvents(siteId);
  expect(hours().sort()).toEqual([7, 9]);
});

it.each([
  ['no reminder', [], []],
  ['one more than the usual', [undefined, 3 * HOUR], [3 * HOUR, HOUR]],
])('gives the whole series what the person has chosen for it: %s', async (_, chosen, times) => {
  const first = { ...event, repeatid: 7 };
  const next = { ...first, id: 8, timestart: now + 200 * HOUR };
  await AddonCalendarReminders.setChosen(first, chosen, siteId);
  for (const reminder of await AddonCalendarReminders.getReminders(7, siteId)) {
    // From the first one only.
    await CoreReminders.removeReminder(reminder.id, siteId);
  }
  await AddonCalendarReminders.follow([first, next], siteId);
  expect([await timesOf(7), await timesOf(8)]).toEqual([[], times]);
});

it('gives a reminder that is added later to the events of the series, known or not', async () => {
  const [second, third, far] = [8, 9, 10].map((id) => ({ ...event, id, repeatid: 7 }));
  await AddonCalendarReminders.follow([third], siteId);
  await AddonCalendarReminders.addToSeries([second, third], 3 * HOUR, siteId);
  await AddonCalendarReminders.follow([second, third, far], siteId);
  for (const id of [8, 9, 10]) {
    expect((await timesOf(id)).sort((a, b) => a - b)).toEqual([HOUR, 3 * HOUR]);
  }
});

describe('Over the months', () => {
  const DAY = 24 * HOUR;
  const travelTo = (seconds: number) => vi.setSystemTime(seconds * 1000);

  beforeEach(() => vi.useFakeTimers({ now: now * 1000, toFake: ['Date'] }));
  afterEach(() => vi.useRealTimers());

  it('keeps no reminders of former events, unless they may still be put off or are for a series', async () => {
    const later = { ...event, id: 9, timestart: now + 90 * DAY, repeatid: 8 };
    await AddonCalendarReminders.follow([event], siteId);
    await AddonCalendarReminders.setChosen({ ...event, id: 8 }, [3 * HOUR], siteId);
    travelTo(now + 2 * DAY);
    await AddonCalendarReminders.follow([], siteId);
    expect([await timesOf(7), await timesOf(8)]).toEqual([[HOUR], [3 * HOUR]]);

    travelTo(now + 30 * DAY);
    await AddonCalendarReminders.follow([event, later], siteId);
    expect([await timesOf(7), await timesOf(8)]).toEqual([[], []]);
    expect(await timesOf(9)).toEqual([3 * HOUR]);
  });

  it('reminds of what is put off long after its date, whatever somebody has set reminders for meanwhile', async () => {
    await AddonCalendarReminders.follow([event], siteId);
    travelTo(now + 30 * DAY);
    const timestart = now + 40 * DAY;
    const other = { component: 'mod_assign', instanceId: 1, type: 'due' };
    const words = { title: 'Essay', text: 'Due' };
    await CoreReminders.addReminder({ ...other, time: timestart, timebefore: HOUR }, words, siteId);
    await AddonCalendarReminders.follow([{ ...event, timestart }], siteId);
    expect(await timesOf(7)).toEqual([HOUR]);
  });

  it('asks the site now and then what has changed, and before somebody is reminded', async () => {
    const functions = ['core_calendar_get_calendar_monthly_view' as const];
    siteId = await accounts.signIn('https://school.example', { functions });
    const times: number[] = [];
    let timestart = now + 5.5 * HOUR;
    accounts.sites.answers.core_calendar_get_events = () => {
      times.push((Date.now() / 1000 - now) / HOUR);
      return { events: [{ ...event, timestart } as AddonCalendarEventRecord] };
    };
    for (let time = 0; time < 6; time += 1 / 12) {
      travelTo(now + Math.round(time * HOUR));
      if (time > 4.2) {
        timestart = now + 9 * HOUR;
      }
      await AddonCalendarSync.execute(siteId);
    }
    expect(times.length).toBeLessThan(9);
    // It would have come after 4 hours and a half.
    expect(hours()).toEqual([8]);
    expect(times.some((time) => time >= 4.25 && time < 4.5)).toBe(true);
  });
});
