import type { CoreActivitySync } from '@/services/course/activity-sync';
import type { CoreOfflineWork } from '@/services/sync/offline-work';
import { TestAccounts } from '@/testing/accounts';
import { ItemDraftKeeper } from '@/ui/item-editor/item-draft';
import { findLeftOver } from './left-over';

const REPLY: CoreOfflineWork<{ text: string }> = {
  name: 'test_reply',
  getText: ({ text }) => text,
  send: async () => undefined,
};

it('finds what somebody has typed in an activity and can’t save any more, line by line', async () => {
  const siteId = await new TestAccounts().signIn('https://school.example');
  const type = async (text: string, place: string) => {
    const keeper = new ItemDraftKeeper({ siteId, id: `${REPLY.name} new ${place}` });
    keeper.keep({ id: place, input: { text }, base: { timemodified: 0, editid: '' }, place });
    await keeper.settle();
  };
  await type('Roots < 3 cm\nCrabs', '7');
  await type('Elsewhere', '8');
  const sync = { works: [REPLY], canSave: async () => false } as object as CoreActivitySync;

  expect(await findLeftOver(sync, 7, siteId)).toMatchObject([
    { text: '<p>Roots &lt; 3 cm<br>Crabs</p>' },
  ]);
});
