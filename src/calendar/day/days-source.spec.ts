import { TestBed } from '@angular/core/testing';

import { CoreItemsSourcesTracker } from '@/services/lists/items-sources-tracker';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import { dayjs } from '@/services/time/dayjs';
import { TestAccounts } from '@/testing/accounts';
import { Refusal } from '@/testing/site';
import { CALENDAR_TABLES } from '../calendar-tables';
import type { AddonCalendarSubmittedEvent } from '../calendar.contract';
import { noFilter } from '../event';
import { CALENDAR_GROUP, EVENT } from '../services/offline';
import { AddonCalendarSync } from '../services/sync';
import { AddonCalendarDaySlidesItemsManagerSource } from './days-source';
import { AddonCalendarEventsSource, dayKey } from './events-source';

it('holds on to no day whose page was left before the site has answered', async () => {
  const accounts = new TestAccounts();
  const siteId = await accounts.signIn('https://school.example');
  const { promise: asked, resolve: ask } = Promise.withResolvers<void>();
  const { promise: answer, resolve: give } = Promise.withResolvers<{ events: [] }>();
  accounts.sites.answers.core_calendar_get_calendar_day_view = () => {
    ask();
    return answer;
  };
  const date = dayjs().startOf('day');
  const days = new AddonCalendarDaySlidesItemsManagerSource(siteId, noFilter, date);

  const reading = days.load();
  await asked;
  days.forgetRelatedSources();
  give({ events: [] });
  await reading;

  const events = CoreItemsSourcesTracker.getSource(AddonCalendarEventsSource, [dayKey(date)]);
  expect(events).toBeUndefined();
});

it('tells what the site has refused on a day, and what will still be sent', async () => {
  TestBed.configureTestingModule({ providers: [CALENDAR_TABLES] });
  const accounts = new TestAccounts();
  const siteId = await accounts.signIn('https://school.example');
  accounts.sites.answers.core_calendar_get_calendar_day_view = () => ({ events: [] });
  accounts.sites.answers.core_calendar_create_event = () =>
    Promise.reject(new Refusal('nopermissions'));
  const date = dayjs().startOf('day');
  const write = (id: string, name: string) => {
    const event = {
      ...{ name, timestart: date.unix(), duration: 0, eventtype: 'user' },
      description: { text: '' },
    } as AddonCalendarSubmittedEvent;
    const toSend = { siteId, id, group: CALENDAR_GROUP, data: { event, names: {} } };
    return CoreOfflineSend.run(EVENT, { ...toSend, canSend: false });
  };
  const read = async () => {
    const days = new AddonCalendarDaySlidesItemsManagerSource(siteId, noFilter, date);
    await days.data.load();
    return days.loadItemData({ date });
  };
  const refused = [{ id: -1, name: 'Crabs', problem: expect.any(String) }];

  await write('-1', 'Crabs');
  expect(await read()).toMatchObject({ hasOffline: true, waits: true, refused: [] });
  await AddonCalendarSync.syncEvents(siteId);
  expect(await read()).toMatchObject({ hasOffline: true, waits: false, refused });
  await write('-2', 'Eels');
  expect(await read()).toMatchObject({ hasOffline: true, waits: true, refused });
});
