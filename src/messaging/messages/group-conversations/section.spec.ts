/*
 * Checks that an overtaken load() ends only when the newer one has filled the list.
 */
import { signal } from '@angular/core';

import { AddonMessages } from '../services/messages';
import { ConversationsSection } from './section';

it('has been read once it shows something, also when a newer read has overtaken the first one', async () => {
  type Answer = Awaited<ReturnType<typeof AddonMessages.getConversations>>;
  const reads = [0, 1].map(() => Promise.withResolvers<Answer>());
  const answers = reads.map(({ promise }) => promise);
  // Each call takes the next promise; an empty section asks for one page per load, so two are
  // enough.
  vi.spyOn(AddonMessages, 'getConversations').mockImplementation(() => answers.shift()!);
  const section = new ConversationsSection('group', '', '', {}, 'mine', signal(new Map()));
  const first = section.load().then(() => section.conversations());
  const second = section.load();

  reads[0].resolve({ conversations: [], canLoadMore: false, total: 0 });
  // Lets waiting promise callbacks run first, so a load that ended too early would be noticed.
  await new Promise((resolve) => setTimeout(resolve));
  expect(section.conversations()).toBeUndefined();
  reads[1].resolve({ conversations: [], canLoadMore: true, total: 60 });
  expect(await first).toEqual([]);
  await second;
});
