import { TestBed } from '@angular/core/testing';

import { CoreEvents } from '@/services/events/events';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import { TestAccounts } from '@/testing/accounts';
import { Refusal } from '@/testing/site';
import { CALENDAR_TABLES } from '../calendar-tables';
import type { AddonCalendarSubmittedEvent } from '../calendar.contract';
import { AddonCalendarOffline, CALENDAR_GROUP, EVENT } from './offline';
import { AddonCalendarSync, AddonCalendarSyncProvider } from './sync';

it('tells open screens that the site has refused what waited', async () => {
  TestBed.configureTestingModule({ providers: [CALENDAR_TABLES] });
  const accounts = new TestAccounts();
  const siteId = await accounts.signIn('https://school.example');
  accounts.sites.answers.core_calendar_create_event = () =>
    Promise.reject(new Refusal('nopermissions'));
  const data = { event: { name: 'Crabs' } as AddonCalendarSubmittedEvent, names: {} };
  const toSend = { siteId, id: '-1', group: CALENDAR_GROUP, data, canSend: false };
  await CoreOfflineSend.run(EVENT, toSend);
  const summary = vi.fn(() => AddonCalendarOffline.getSummary(siteId));
  CoreEvents.on(AddonCalendarSyncProvider.AUTO_SYNCED, summary, siteId);

  await AddonCalendarSync.execute(siteId);
  expect(await summary.mock.results[0]?.value).toMatchObject({
    waits: false,
    refused: [{ id: -1, name: 'Crabs' }],
  });
});
