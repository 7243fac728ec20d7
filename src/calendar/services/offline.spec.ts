import { TestBed } from '@angular/core/testing';

import { CoreSites } from '@/services/sites/sites';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import { TestAccounts } from '@/testing/accounts';
import { Refusal } from '@/testing/site';
import { CALENDAR_TABLES } from '../calendar-tables';
import type { AddonCalendarSubmittedEvent } from '../calendar.contract';
import { AddonCalendarOffline, CALENDAR_GROUP, EVENT } from './offline';

it('deletes a new event on the site, too, where that has it and has refused to change it', async () => {
  TestBed.configureTestingModule({ providers: [CALENDAR_TABLES] });
  const accounts = new TestAccounts();
  const siteId = await accounts.signIn('https://school.example');
  const remove = vi.fn(() => ({ status: true }));
  Object.assign(accounts.sites.answers, {
    core_site_get_write_outcome: () => ({ done: true, answer: { id: 7 } }),
    core_calendar_create_event: () => Promise.reject(new Error('lost')),
    core_calendar_update_event: () => Promise.reject(new Refusal('nopermissions')),
    core_calendar_delete_event: remove,
  });
  vi.spyOn(await CoreSites.getSite(siteId), 'wsAvailable').mockReturnValue(true);
  const save = (name: string) => {
    const data = { event: { name } as AddonCalendarSubmittedEvent, names: {} };
    return CoreOfflineSend.run(EVENT, { siteId, id: '-1', group: CALENDAR_GROUP, data });
  };
  await save('Crabs');
  await expect(save('Fish')).rejects.toThrow('Refused');

  await AddonCalendarOffline.deleteEvent(-1, siteId);
  await vi.waitFor(() => expect(remove).toHaveBeenCalled());
});
