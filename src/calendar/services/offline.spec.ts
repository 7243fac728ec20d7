import { TestBed } from '@angular/core/testing';

import { CoreSites } from '@/services/sites/sites';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import { CoreUtils } from '@/services/util/utils';
import { TestAccounts } from '@/testing/accounts';
import { Refusal } from '@/testing/site';
import { CALENDAR_TABLES } from '../calendar-tables';
import type { AddonCalendarSubmittedEvent } from '../calendar.contract';
import { AddonCalendarOffline, CALENDAR_GROUP, EVENT } from './offline';

describe.each([
  ['has refused to change it', () => Promise.reject(new Error('lost')), true],
  ['hasn’t heard of its change', () => ({ id: 7 }), false],
])('A new event, where the site has it and %s,', (_, create, canSend) => {
  it.each([
    ['is deleted there, too', 'deleteEvent', 1],
    ['stays there when somebody discards the change', 'discardChanges', 0],
  ] as const)('%s', async (__, giveUp, times) => {
    TestBed.configureTestingModule({ providers: [CALENDAR_TABLES] });
    const accounts = new TestAccounts();
    const siteId = await accounts.signIn('https://school.example');
    const remove = vi.fn(() => ({ status: true }));
    Object.assign(accounts.sites.answers, {
      core_site_get_write_outcome: () => ({ done: true, answer: { id: 7 } }),
      core_calendar_create_event: create,
      core_calendar_update_event: () => Promise.reject(new Refusal('nopermissions')),
      core_calendar_delete_event: remove,
    });
    vi.spyOn(await CoreSites.getSite(siteId), 'wsAvailable').mockReturnValue(true);
    const save = (name: string, isSent = true) => {
      const event = { name, description: { text: '' } } as AddonCalendarSubmittedEvent;
      const toSend = { siteId, id: '-1', group: CALENDAR_GROUP, canSend: isSent };
      return CoreOfflineSend.run(EVENT, { ...toSend, data: { event, names: {} } });
    };
    await save('Crabs');
    await CoreUtils.ignoreErrors(save('Fish', canSend));

    await AddonCalendarOffline[giveUp](-1, siteId);
    await vi.waitFor(async () =>
      expect(await CoreOfflineSend.getWithdrawals([EVENT], siteId)).toEqual([]),
    );
    expect(remove).toHaveBeenCalledTimes(times);
    expect(await CoreOfflineSend.getEntries(EVENT, siteId)).toEqual([]);
  });
});
