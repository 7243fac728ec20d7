/*
 * Tests the messaging calls through running demo sites: that a message arrives once and only where
 * allowed, how conversations are sorted, and that planned answers turn up. The server is started
 * once for all tests and stopped at the end, and each test uses a path of its own.
 */
import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';

import { DemoSiteControl } from '../control.ts';
import { startDemoSites, type DemoSites } from '../server.ts';

let sites: DemoSites;

before(async () => {
  sites = await startDemoSites({ test: true });
});
after(() => sites.stop());

/**
 * Sharing one value is fine: addMessage compares it only within a conversation and for the same
 * sender.
 */
const clientid = 'one';

test('A message arrives once, and only where it may', async () => {
  const site = new DemoSiteControl(`${sites.current}/once`);
  const message = { text: 'a < b', clientid };
  const sent = await site.callAs('student2', 'core_message_send_message', {
    userid: 4,
    ...message,
  });
  const again = await site.callAs('student2', 'core_message_send_message', {
    userid: 4,
    ...message,
  });
  assert.equal(sent.text, 'a &#60; b');
  // The answer includes the id and the conversation's version, so a second stored message would
  // show up here.
  assert.deepEqual(again, sent);

  const conversationid = sent.conversationid!;
  const read = (username: string) =>
    site.callAs(username, 'core_message_get_conversation_messages', {
      conversationid,
      limitfrom: 0,
      limitnum: 2,
    });
  const page = await read('student');
  assert.equal(page.messages.at(-1)!.id, sent.id);
  assert.equal(page.firstunreadid, sent.id);
  await assert.rejects(read('student3'), /invalidrecord/);

  // Muhammad Fadhil has blocked Siti, and Siti has blocked Ilham.
  for (const userid of [32, 28, 11]) {
    const refused = site.callAs('student', 'core_message_send_message', { userid, ...message });
    await assert.rejects(refused, /cantmessage/);
  }
});

test('The conversation with the newest message stands first', async () => {
  const site = new DemoSiteControl(`${sites.current}/order`);
  const read = () =>
    site.callAs('student', 'core_message_get_conversations', {
      ...{ types: [1, 3], favourites: false, limitfrom: 0, limitnum: 100 },
    });
  const dates = (await read()).conversations.map(({ lastmessagedate }) => lastmessagedate!);
  // Sorts a copy, because sort works in place and would otherwise make the comparison hold for any
  // order.
  assert.deepEqual(
    dates,
    [...dates].sort((a, b) => b - a),
  );
  await site.callAs('student', 'core_message_send_message', { userid: 44, text: 'Hi', clientid });
  assert.equal((await read()).conversations[0].userid, 44);
});

test('Lia writes by herself, as time goes on', async () => {
  const site = new DemoSiteControl(`${sites.current}/lia`);
  // A text of digits asks for that many messages: 3 plans "1", "2" and "3", due 2, 3 and 4 seconds
  // later.
  const lia = { userid: 31, text: '3', clientid };
  const { conversationid } = await site.callAs('student', 'core_message_send_message', lia);
  // The planned messages are added by the next call that reads the data, once the clock has passed
  // them.
  await site.moveClock(60);
  const conversation = { conversationid: conversationid! };
  const { unreadcount } = await site.callAs(
    'student',
    'core_message_get_conversation',
    conversation,
  );
  assert.equal(unreadcount, 3);
  await site.callAs('student', 'core_message_mark_conversation_read', conversation);
  const { unread } = await site.callAs('student', 'core_message_get_conversation_counts', {});
  assert.deepEqual(unread, { favourites: 1, individual: 1, group: 1, self: 0 });
});
