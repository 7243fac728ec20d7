/*
 * Checks that the links in seeded notifications lead to the things they tell of. For three people
 * it fetches their notifications, follows the ids in each address with the matching call and
 * compares the answer with the notification. Links that fit none of the three cases pass without a
 * check.
 */
import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';

import { DemoSiteControl } from '../control.ts';
import { startDemoSites, type DemoSites } from '../server.ts';

let sites: DemoSites;

// One set of sites is started for the whole file, and after stops it so that the process can end.
before(async () => {
  sites = await startDemoSites({ test: true });
});
after(() => sites.stop());

test('Notifications lead to what they tell of', async () => {
  const site = new DemoSiteControl(`${sites.current}/notifications`);
  const people = { student: 4, student2: 5, teacher: 3 };
  // Each id must belong to its username, because asking for the notifications of somebody else is
  // refused.
  for (const [username, useridto] of Object.entries(people)) {
    // Here read 2 brings both read and unread ones, at most 100.
    const { messages } = await site.callAs(username, 'core_message_get_messages', {
      ...{ useridto, useridfrom: 0, type: 'notifications', read: 2, newestfirst: true },
      ...{ limitfrom: 0, limitnum: 100 },
    });
    // Leaves out notifications without an address and those that lead away from the site.
    const linked = messages.filter(({ contexturl }) => contexturl?.startsWith(site.url));
    for (const { contexturl, component, eventtype, subject, text, timecreated } of linked) {
      const { searchParams, hash } = new URL(contexturl!);
      // Features are made one after the other, while the clock goes on.
      const isThen = (time: number) => Math.abs(time - timecreated) < 60;
      if (component === 'mod_forum') {
        const { posts } = await site.callAs(username, 'mod_forum_get_discussion_posts', {
          discussionid: Number(searchParams.get('d')),
        });
        // The hash of a URL includes its # sign, so post 12 is found by #p12. If there is no such
        // post, the comparison below fails on undefined.
        const post = posts.find((one) => `#p${one.id}` === hash);
        assert.deepEqual([post?.subject, post?.message], [subject, text]);
      } else if (eventtype === 'assign_notification') {
        const cmid = Number(searchParams.get('id'));
        const assign = await site.callAs(username, 'mod_assign_get_assignment', { cmid });
        const { feedback } = await site.callAs(username, 'mod_assign_get_submission_status', {
          assignid: assign.id,
        });
        // The subject has words such as Graded before the name, so only its end is compared.
        assert.ok(subject.endsWith(assign.name));
        assert.ok(isThen(feedback!.gradeddate!));
      } else if (searchParams.has('hash')) {
        const { badges } = await site.callAs(username, 'core_badges_get_user_badge_by_hash', {
          hash: searchParams.get('hash')!,
        });
        assert.ok(subject.endsWith(badges[0].name));
        assert.ok(isThen(badges[0].dateissued));
      }
    }
  }
});
