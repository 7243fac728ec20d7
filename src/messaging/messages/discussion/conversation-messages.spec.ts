import type { AddonMessagesLoaded } from '../services/messages';
import { AddonMessagesProvider } from '../services/messages';
import { ConversationMessages } from './conversation-messages';

const limit = AddonMessagesProvider.LIMIT_MESSAGES;

/** A site's conversation, with messages numbered from 1. */
function createSite(count: number) {
  const site = { ids: Array.from({ length: count }, (_, index) => index + 1), version: 1 };
  const clientIds: Record<number, string> = {};
  const read = async (limitFrom: number, limitNum = limit): Promise<AddonMessagesLoaded> => {
    const end = Math.max(0, site.ids.length - limitFrom);
    const older = Math.max(0, end - limitNum);
    return {
      messages: site.ids.slice(older, end).map((id) => ({
        id,
        clientId: clientIds[id],
        useridfrom: 5,
        text: String(id),
        timecreated: id,
      })),
      members: [],
      canLoadMore: older > 0,
      older,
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

it('keeps what is loaded while messages come and go', async () => {
  const { site, read, receive } = createSite(170);
  const messages = new ConversationMessages();
  await messages.load(read);
  expect(textsOf(messages)).toEqual(range(121, 170));

  await messages.loadPrevious(read);
  receive();
  await messages.load(read);
  expect(textsOf(messages)).toEqual(range(71, 171));

  // One comes while older ones are read.
  receive();
  await messages.loadPrevious(read);
  expect(textsOf(messages)).toEqual(range(22, 172));

  // Somebody deletes an old one, and writes many.
  site.ids.splice(site.ids.indexOf(100), 1);
  Array.from({ length: 60 }, () => receive());
  await messages.load(read);
  expect(textsOf(messages)).toEqual(range(31, 232).filter((text) => text !== '100'));

  messages.rest();
  expect([textsOf(messages), messages.canLoadMore()]).toEqual([range(183, 232), true]);
  while (messages.canLoadMore()) {
    await messages.loadPrevious(read);
  }
  expect(textsOf(messages)).toEqual(range(1, 232).filter((text) => text !== '100'));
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

it('waits with what the device has kept, and not with what is just leaving', () => {
  const messages = new ConversationMessages();
  messages.add(typed);
  expect(messages.areWaiting()).toBe(false);
  messages.settle(typed);
  expect(messages.areWaiting()).toBe(true);
  messages.settle({ ...typed, problem: 'No.' });
  expect(messages.areWaiting()).toBe(false);
});
