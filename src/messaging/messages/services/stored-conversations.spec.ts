import { TestBed } from '@angular/core/testing';

import { CORE_DB_CONNECTION } from '@/services/db/db';
import { CoreSites } from '@/services/sites/sites';
import { TestAccounts } from '@/testing/accounts';
import type { AddonMessagesConversation } from '../messages.contract';
import { updateConversation } from './stored-conversations';

it('asks the database as often, however many conversations were ever opened', async () => {
  const siteId = await new TestAccounts().signIn('https://school.example');
  const site = await CoreSites.getSite(siteId);
  const keep = (id: number) => {
    const conversation = { id } as AddonMessagesConversation;
    const params = { conversationid: id };
    return site.foretellAnswer('core_message_get_conversation', params, conversation, {});
  };
  const questions = vi.spyOn(TestBed.inject(CORE_DB_CONNECTION), 'send');
  const countQuestions = async () => {
    questions.mockClear();
    await updateConversation(site, 1, (former) => ({ ...former, ismuted: !former.ismuted }));
    return questions.mock.calls.length;
  };

  await keep(1);
  const count = await countQuestions();
  for (let id = 2; id < 50; id++) {
    await keep(id);
  }
  expect(await countQuestions()).toBe(count);
});
