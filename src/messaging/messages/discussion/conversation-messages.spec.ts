import type { AddonMessagesLoaded } from '../services/messages';
import { AddonMessagesProvider } from '../services/messages';
import { ConversationMessages, type ReadPage } from './conversation-messages';

const limit = AddonMessagesProvider.LIMIT_MESSAGES;

/** A site's conversation, with messages numbered from 1. */
function createSite(count: number) {
  const site = { ids: Array.from({ length: count }, (_, index) => index + 1), version: 1 };
  const clientIds: Record<number, string> = {};
  const read = async (limitFrom: number): Promise<AddonMessagesLoaded> => {
    const end = Math.max(0, site.ids.length - limitFrom);
    return {
      messages: site.ids.slice(Math.max(0, end - limit), end).map((id) => ({
        id,
        clientId: clientIds[id],
        useridfrom: 5,
        text: String(id),
        timecreated: id,
      })),
      members: [],
      canLoadMore: end > limit,
      version: site.version,
    };
  };
  const receive = (clientId?: string) => {
    const id = site.ids.at(-1)! + 1;
    site.ids.push(id);
    site.version++;
    clientIds[id] = clientId!;
    return id;
  };

  return { site, read, receive };
}

const textsOf = (messages: ConversationMessages) => messages.all().map(({ text }) => text);
const range = (from: number, to: number) =>
  Array.from({ length: to - from + 1 }, (_, index) => String(from + index));
const typed = { clientId: 'a', useridfrom: 4, text: 'mine', timecreated: 0, pending: true };

it('reads page by page, also while messages arrive', async () => {
  const { read, receive } = createSite(120);
  const messages = new ConversationMessages();
  await messages.load(read);
  expect(textsOf(messages)).toEqual(range(71, 120));

  let isFirst = true;
  const disturbed: ReadPage = (limitFrom) => {
    if (limitFrom && isFirst) {
      isFirst = false;
      receive();
    }
    return read(limitFrom);
  };
  await messages.loadPrevious(disturbed);
  expect(textsOf(messages)).toEqual(range(22, 121));

  await messages.loadPrevious(read);
  expect([textsOf(messages), messages.canLoadMore()]).toEqual([range(1, 121), false]);
  messages.rest();
  expect([textsOf(messages), messages.canLoadMore()]).toEqual([range(72, 121), true]);
  await messages.load(read);
  expect(textsOf(messages)).toEqual(range(72, 121));
});

it('shows a sent message once, whatever the answers in between know of it', async () => {
  const { site, read, receive } = createSite(2);
  const messages = new ConversationMessages();
  await messages.load(read);
  const former = await read(0);

  messages.add(typed);
  // It was stored before it left.
  await messages.load(async () => ({ ...former, messages: [...former.messages, typed] }));
  expect(textsOf(messages)).toEqual(['1', '2', 'mine']);

  const id = receive('a');
  messages.settle({ ...typed, id, pending: false }, site.version);
  await messages.load(async () => former);
  expect(textsOf(messages)).toEqual(['1', '2', 'mine']);
  await messages.load(read);
  expect(textsOf(messages)).toEqual(['1', '2', '3']);

  // Deleted elsewhere.
  site.ids.pop();
  site.version++;
  await messages.load(read);
  expect(textsOf(messages)).toEqual(['1', '2']);
});

it('removes the very message that was deleted', async () => {
  const { read } = createSite(3);
  const messages = new ConversationMessages();
  await messages.load(read);
  messages.add(typed);
  messages.add({ ...typed, clientId: 'b', text: 'mine too' });
  messages.remove({ ...typed });
  messages.remove((await read(0)).messages[1]);
  expect(textsOf(messages)).toEqual(['1', '3', 'mine too']);
});
