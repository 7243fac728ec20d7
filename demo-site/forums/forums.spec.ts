import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';

import { DemoSiteControl } from '../control.ts';
import { type DemoSites, startDemoSites } from '../server.ts';

let sites: DemoSites;

before(async () => {
  sites = await startDemoSites({ test: true });
});

after(() => sites.stop());

const newDiscussion = {
  subject: 'A new one',
  message: '<p>Hello</p>',
  discussionsubscribe: true,
  discussionpinned: true,
  attachmentsid: 0,
};
const newReply = { subject: 'Re', message: '<p>Yes</p>', isprivatereply: false, attachmentsid: 0 };

const forumOf = (site: DemoSiteControl, person: string, cmid: number) =>
  site.callAs(person, 'mod_forum_get_forum', { cmid });
const discussionsOf = (site: DemoSiteControl, person: string, forumid: number, groupid = 0) =>
  site.callAs(person, 'mod_forum_get_discussions', {
    forumid,
    groupid,
    sortorder: 1,
    page: 0,
    perpage: 100,
  });
const postsOf = async (site: DemoSiteControl, person: string, discussionid: number) =>
  (await site.callAs(person, 'mod_forum_get_discussion_posts', { discussionid })).posts;

test('Each kind of forum says who may start discussions, and in which groups', async () => {
  const site = new DemoSiteControl(`${sites.current}/forum-kinds`);
  const expected: [cmid: number, student: number[], teacher: number[]][] = [
    [2800, [0], [0]],
    [2801, [], [0]],
    [2802, [1], [0, 1, 2]],
    [2803, [1], [0, 1, 2]],
    [2804, [], []],
    [2805, [0], [0]],
    [2807, [], [0]],
    [5, [], []],
  ];
  for (const [cmid, ...groups] of expected) {
    const answers = await Promise.all(
      ['student', 'teacher'].map(async (person) =>
        (await forumOf(site, person, cmid)).canadd
          .filter(({ status }) => status)
          .map(({ groupid }) => groupid),
      ),
    );
    assert.deepEqual(answers, groups, `forum ${cmid}`);
  }

  // One for each person.
  await site.callAs('student', 'mod_forum_add_discussion', {
    ...newDiscussion,
    forumid: 6,
    groupids: [0],
  });
  assert.equal((await forumOf(site, 'student', 2805)).cancreatediscussions, false);
});

test('People read what is for them', async () => {
  const site = new DemoSiteControl(`${sites.current}/forum-readers`);
  const groupsSeen = async (person: string, forumid: number) =>
    (await discussionsOf(site, person, forumid)).discussions.map(({ groupid }) => groupid).sort();
  assert.deepEqual(await groupsSeen('student', 3), [0, 1]);
  assert.deepEqual(await groupsSeen('student2', 3), [0, 2]);
  assert.deepEqual(await groupsSeen('student', 4), [0, 1, 2]);

  // A private reply of the teacher.
  assert.equal((await postsOf(site, 'teacher', 1)).length, 12);
  assert.equal((await postsOf(site, 'student', 1)).length, 11);

  // Question and answer.
  const [question] = (await discussionsOf(site, 'student', 2)).discussions;
  assert.equal((await postsOf(site, 'student', question.discussion)).length, 1);
  await site.callAs('student', 'mod_forum_add_discussion_post', {
    ...newReply,
    postid: question.id,
  });
  assert.equal((await postsOf(site, 'student', question.discussion)).length, 4);
  await assert.rejects(
    site.callAs('student', 'mod_forum_get_discussion_posts', { discussionid: 9999 }),
    /invalidrecord/,
  );
});

test('A discussion for several groups comes to those that may have it, and can be replaced', async () => {
  const site = new DemoSiteControl(`${sites.current}/forum-groups`);
  const params = { ...newDiscussion, forumid: 3, groupids: [1, 2] };
  const { discussions, refused } = await site.callAs('student', 'mod_forum_add_discussion', params);
  assert.deepEqual(
    discussions.map(({ groupid }) => groupid),
    [1],
  );
  assert.deepEqual(refused, [{ groupid: 2, name: 'Avicennia' }]);

  const both = await site.callAs('teacher', 'mod_forum_add_discussion', params);
  const discussionids = both.discussions.map(({ discussionid }) => discussionid);
  await site.callAs('teacher', 'mod_forum_replace_discussion', {
    ...params,
    subject: 'Better',
    groupids: [2],
    discussionids,
  });
  const { discussions: all } = await discussionsOf(site, 'teacher', 3);
  const teachers = all.filter(({ userid, groupid }) => userid === 3 && groupid);
  assert.deepEqual(
    teachers.map(({ name, groupid }) => [name, groupid]),
    [['Better', 2]],
  );
});

test('New posts are unread, and those who follow them hear of them', async () => {
  const site = new DemoSiteControl(`${sites.current}/forum-news`);
  const unread = async () => (await forumOf(site, 'student', 2800)).unreadpostscount;
  const before = await unread();
  assert.ok(before > 0);
  await site.callAs('student2', 'mod_forum_add_discussion_post', { ...newReply, postid: 1 });
  assert.equal(await unread(), before + 1);
  const news = { useridto: 4 };
  const heard = await site.callAs('student', 'core_message_get_unread_notification_count', news);
  await site.callAs('student2', 'mod_forum_add_discussion_post', { ...newReply, postid: 1 });
  assert.equal(
    await site.callAs('student', 'core_message_get_unread_notification_count', news),
    heard + 1,
  );

  const lastpostid = (await postsOf(site, 'student', 1)).at(-1)!.id;
  await site.callAs('student', 'mod_forum_view_forum_discussion', { discussionid: 1, lastpostid });
  const posts = await postsOf(site, 'student', 1);
  assert.ok(posts.every((post) => !post.unread));
  assert.equal(posts.at(-1)!.capabilities.edit, false);
});
