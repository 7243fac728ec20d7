import type { Page } from '@playwright/test';

import { button, openActivity, openCourse } from './support/course.ts';
import { readKept } from './support/kept.ts';
import { untilLoaded } from './support/loaded.ts';
import { swipe } from './support/swipe.ts';
import { expect, test } from './support/test.ts';

/** With 25 discussions, one of them of 12 posts. */
const FORUM = 2800;
const WITH_GROUPS = 2802;

const row = (page: Page, text: string) =>
  page.locator('addon-mod-forum-discussion-row').filter({ hasText: text });
const post = (page: Page, text: string) =>
  page.locator('addon-mod-forum-post').filter({ hasText: text }).filter({ visible: true });
const reply = (page: Page) => page.getByRole('textbox', { name: 'Write your reply' });
const alert = (page: Page) => page.getByRole('alertdialog');
const choose = async (page: Page, text: string, option: string) => {
  await button(post(page, text), 'Options').click();
  await page.getByRole('menuitem', { name: option }).click();
};

async function openDiscussion(page: Page, name: string): Promise<void> {
  await row(page, name).locator('ion-item').click();
  await expect(page.locator('addon-mod-forum-post').first()).toBeVisible();
}

test('what somebody writes stays until the site has it, whatever happens around it', async ({
  page,
  site,
}) => {
  await openActivity(page, site, FORUM);
  await openDiscussion(page, 'fiddler crabs');
  await button(post(page, 'The males wave'), 'Reply').click();
  await reply(page).fill('At the jetty, at six.');

  // Somebody else writes too, and the text moves to where it belongs.
  await site.callAs('student2', 'mod_forum_add_discussion_post', {
    postid: 1,
    subject: 'Crabs',
    message: 'They are back!',
    isprivatereply: false,
    attachmentsid: 0,
  });
  await button(page, 'Options').first().click();
  await page.getByRole('menuitem', { name: 'Newest replies first' }).click();
  await button(page, 'Options').first().click();
  await page.getByRole('menuitem', { name: 'Refresh' }).click();
  await expect(post(page, 'They are back!')).toBeVisible();
  await expect(reply(page)).toHaveText('At the jetty, at six.');
  await button(post(page, 'They are back!'), 'Reply').click();
  await expect(reply(page)).toHaveText('At the jetty, at six.');
  await page.reload();
  await button(post(page, 'They are back!'), 'Continue your reply').click();
  await expect(reply(page)).toHaveText('At the jetty, at six.');

  await site.fail('mod_forum_add_discussion_post', 'nopermissions', { message: 'Not now.' });
  await button(page, 'Post').click();
  await expect(alert(page)).toContainText('Not now.');
  await button(page, 'OK').click();
  await button(page, 'Post').click();
  await expect(reply(page)).toHaveCount(0);
  await expect(post(page, 'At the jetty, at six.')).toBeVisible();

  await choose(page, 'At the jetty, at six.', 'Edit');
  await reply(page).fill('At the jetty, at seven.');
  await site.fail('mod_forum_update_discussion_post', 'nopermissions', { message: 'Too late.' });
  await button(page, 'Save').click();
  await expect(alert(page)).toContainText('Too late.');
  await button(page, 'OK').click();
  await expect(reply(page)).toHaveText('At the jetty, at seven.');
  await button(page, 'Save').click();
  await expect(post(page, 'At the jetty, at seven.')).toBeVisible();

  await site.fail('mod_forum_delete_post', 'nopermissions', { message: 'It has replies.' });
  await choose(page, 'At the jetty, at seven.', 'Delete');
  await button(page, 'Delete').click();
  await expect(alert(page)).toContainText('It has replies.');
  await expect(page.getByText('Deleted')).toHaveCount(0);
  await button(page, 'OK').click();
  await choose(page, 'At the jetty, at seven.', 'Delete');
  await button(page, 'Delete').click();
  await expect(page.getByText('Deleted')).toBeVisible();
  await expect(post(page, 'At the jetty, at seven.')).toHaveCount(0);

  // A copy of what the site has no more isn't shown without a word.
  await site.callAs('teacher', 'mod_forum_delete_post', { postid: 1 });
  await button(page, 'Options').first().click();
  await page.getByRole('menuitem', { name: 'Refresh' }).click();
  await expect(page.getByRole('alert')).toContainText('What you see here is the copy');
});

test('whoever taps "Reply" writes at once, and two quick taps are one', async ({ page, site }) => {
  await openActivity(page, site, FORUM);
  await openDiscussion(page, 'fiddler crabs');
  await button(post(page, 'The males wave'), 'Reply').click();
  await page.keyboard.type('At the jetty,');
  await expect(reply(page)).toHaveText('At the jetty,');
  await page.reload();
  await button(post(page, 'The males wave'), 'Continue your reply').dblclick();
  await expect(reply(page)).toHaveText('At the jetty,');
  await page.keyboard.type(' at six.');
  await expect(reply(page)).toHaveText('At the jetty, at six.');
  await button(page, 'Post').click();
  await expect(post(page, 'At the jetty, at six.')).toBeVisible();

  await button(post(page, 'At the jetty, at six.'), 'Options').click();
  await page.getByRole('menuitem', { name: 'Edit' }).dblclick();
  await expect(reply(page)).toBeFocused();
  await page.keyboard.type(' Bring a net.');
  await expect(reply(page)).toHaveText('At the jetty, at six. Bring a net.');
});

test('on a full device, too, people go on with a reply and its files, and take it to another post', async ({
  page,
  context,
  site,
}) => {
  const text = { subject: 'Crabs', isprivatereply: false, attachmentsid: 0 };
  const above = await site.callAs('student2', 'mod_forum_add_discussion_post', {
    ...{ ...text, message: 'They are back!', postid: 1 },
  });
  await openActivity(page, site, FORUM);
  await openDiscussion(page, 'fiddler crabs');
  await button(post(page, 'The males wave'), 'Reply').click();
  await reply(page).fill('At the jetty.');
  await button(page, 'Add files').click();
  const choosing = page.waitForEvent('filechooser');
  await button(page, 'Add a file').click();
  const file = { name: 'net.txt', mimeType: 'text/plain', buffer: Buffer.from('2 m') };
  await (await choosing).setFiles(file);
  await expect.poll(() => readKept(page)).toContain('net.txt');

  const { origin } = new URL(page.url());
  const devTools = await context.newCDPSession(page);
  await devTools.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: 1 });
  await page.reload();
  await button(alert(page), 'Not now').click();
  await button(post(page, 'The males wave'), 'Continue your reply').click();
  await expect(reply(page)).toHaveText('At the jetty.');
  // Far below, posts are only texts.
  await post(page, 'They are back!').scrollIntoViewIfNeeded();
  await button(post(page, 'They are back!'), 'Reply').click();
  await expect(reply(page)).toHaveText('At the jetty.');
  await button(page, 'Post').click();
  await expect(reply(page)).toHaveCount(0);
  const { posts } = await site.callAs('teacher', 'mod_forum_get_discussion_posts', {
    discussionid: 1,
  });
  const sent = posts.filter(({ message }) => message.includes('At the jetty.'));
  expect(sent.map(({ parentid, attachments }) => [parentid, attachments.length])).toEqual([
    [above.postid, 1],
  ]);
  await devTools.send('Storage.overrideQuotaForOrigin', { origin });
});

test('links lead to other posts of the discussion that is open', async ({ page, site }) => {
  const write = async (message: string) => {
    const text = { subject: 'Crabs', isprivatereply: false, attachmentsid: 0 };
    const sent = await site.callAs('student2', 'mod_forum_add_discussion_post', {
      ...{ ...text, message, postid: 1 },
    });
    return sent.postid;
  };
  const address = `${site.url}/mod/forum/discuss.php?d=1`;
  const [first, gone] = [await write('They are back!'), await write('I was wrong.')];
  await site.callAs('student2', 'mod_forum_delete_post', { postid: gone });
  await write(
    `<a href="${address}&parent=${first}">The good news</a>, <a href="${address}#p${gone}">the bad</a>`,
  );

  await openActivity(page, site, FORUM);
  await openDiscussion(page, 'fiddler crabs');
  const discussion = page.locator('page-addon-mod-forum-discussion');
  await button(discussion, 'Options').first().click();
  await page.getByRole('menuitem', { name: 'Newest replies first' }).click();
  await page.getByRole('link', { name: 'the bad' }).click();
  await expect(page.getByText("That post can't be found.")).toBeVisible();
  await page.getByRole('link', { name: 'The good news' }).click();
  await expect(post(page, 'They are back!')).toBeInViewport();
  await expect(page.locator('addon-mod-forum-post.is-inner').first()).toBeAttached();

  // Only the site knows whether a post is gone.
  await site.setUnreachable(true);
  await page.getByRole('link', { name: 'the bad' }).click();
  await expect(page.getByText('You need a connection to see it.')).toBeVisible();
});

test('what somebody posts stays in sight until they are back in the list, which has it', async ({
  page,
  site,
}) => {
  await page.setViewportSize({ width: 360, height: 640 });
  await openActivity(page, site, FORUM);
  await button(page, 'New discussion').click();
  const subject = page.getByRole('textbox', { name: 'Subject' });
  await subject.fill('Wanted: a net');
  await page.getByRole('textbox', { name: 'Message' }).fill('Ours has holes.');
  const seen = subject.evaluate((field: HTMLInputElement) => {
    const values = new Set<string>();
    return new Promise<string[]>((resolve) => {
      const look = () => {
        if (field.checkVisibility()) {
          values.add(field.value);
          requestAnimationFrame(look);
        } else {
          resolve([...values]);
        }
      };
      look();
    });
  });
  await button(page, 'Post').click();
  expect(await seen).toEqual(['Wanted: a net']);
  await expect(row(page, 'Wanted: a net')).toBeVisible();
});

test.describe('without a connection', () => {
  test.use({ isInstalled: true });

  test('the discussion shown beside the list stays, and each new one waits by itself', async ({
    page,
    site,
    context,
  }) => {
    test.slow();
    await page.setViewportSize({ width: 1280, height: 800 });
    await openActivity(page, site, FORUM);
    await untilLoaded(page);
    await expect(page.locator('addon-mod-forum-post').first()).toBeVisible();
    await expect(row(page, 'Please read first').locator('[aria-current]')).toBeVisible();

    await context.setOffline(true);
    const order = page.locator('addon-mod-forum-index ion-select').first();
    await order.click();
    await page.getByRole('radio', { name: 'Most replies first' }).click();
    await expect(page.getByText("These discussions aren't on this device yet.")).toBeVisible();
    await expect(row(page, 'fiddler crabs')).toBeVisible();
    await expect(order).toContainText('Latest reply first');

    const start = async (subject: string) => {
      await page.getByRole('textbox', { name: 'Subject' }).fill(subject);
      await page.getByRole('textbox', { name: 'Message' }).fill(`${subject}!`);
      await button(page, 'Post').click();
      await expect(row(page, subject)).toContainText('Not sent yet');
      await expect(page.getByRole('textbox', { name: 'Subject' })).toHaveValue('');
    };
    await button(page, 'New discussion').click();
    await start('Wanted: a net');
    await start('Wanted: boots');

    // What is being changed waits, all else is sent.
    await row(page, 'Wanted: a net').locator('ion-item').click();
    await expect(page.getByRole('textbox', { name: 'Subject' })).toHaveValue('Wanted: a net');
    await context.setOffline(false);
    await button(page, 'Send now').click();
    await expect(row(page, 'Wanted: boots')).not.toContainText(/Not sent yet|Being sent/);
    await expect(row(page, 'Wanted: a net')).toContainText('Not sent yet');
    await page.getByRole('textbox', { name: 'Subject' }).fill('Wanted: a large net');
    await button(page, 'Post').click();
    await expect(row(page, 'Wanted: a large net')).not.toContainText(/Not sent yet|Being sent/);
    await expect(row(page, 'Wanted:')).toHaveCount(2);
  });

  test('whoever changes a discussion whose answer was lost sees what one of several groups has made of it', async ({
    page,
    site,
    context,
  }) => {
    test.slow();
    const message = page.getByRole('textbox', { name: 'Message' });
    await openActivity(page, site, WITH_GROUPS, 'teacher');
    await button(page, 'New discussion').click();
    await page.getByRole('textbox', { name: 'Subject' }).fill('Wanted: a net');
    await message.fill('Ours has holes.');
    await page.getByText('Post to all my groups').click();
    await site.drop('mod_forum_add_discussion', { afterWork: true, times: Infinity });
    await site.drop('core_site_get_write_outcome', { times: Infinity });
    await button(page, 'Post').click();
    await row(page, 'Wanted: a net').locator('ion-item').click();
    await context.setOffline(true);
    await message.fill('Ours has big holes.');
    await button(page, 'Post').click();
    await expect(row(page, 'Wanted: a net')).toContainText('Not sent yet');

    await site.clearFaults();
    const list = { forumid: 3, groupid: 2, sortorder: 1, page: 0, perpage: 9 };
    const { discussions } = await site.callAs('teacher', 'mod_forum_get_discussions', list);
    const copy = discussions.find(({ name, groupid }) => /net/.test(name) && groupid === 2)!;
    const change = { postid: copy.id, subject: copy.name, message: 'Bring it back!' };
    await site.callAs('teacher', 'mod_forum_update_discussion_post', change);
    await context.setOffline(false);
    await expect(row(page, 'Wanted: a net')).toContainText('Not accepted');
    await row(page, 'Wanted: a net').locator('ion-item').click();
    await button(page, 'Show what is there now').click();
    await expect(message).toHaveText('Bring it back!');
    await button(page, 'Use draft').click();
    await button(page, 'Post').click();
    // The copies of the site, in place of what has waited.
    await expect(row(page, 'Wanted: a net')).toHaveCount(2);
    const call = (await site.calls('mod_forum_replace_discussion')).at(-1)!;
    expect(call.params).toMatchObject({ message: '<p>Ours has big holes.</p>' });
  });
});

test('the search finds what people wrote in one forum', async ({ page, site }) => {
  await openActivity(page, site, FORUM);
  await button(page, 'Search this forum').click();
  await page.getByRole('searchbox').fill('jetty');
  await page.keyboard.press('Enter');
  await expect(page.locator('core-search-global-search-result').first()).toContainText('jetty');
  const [call] = await site.calls('core_search_get_results');
  expect(call.params).toMatchObject({ filters: { areaids: ['mod_forum-post'] } });
});

test('a discussion opened by its address leads on to the next one, and back to the list', async ({
  page,
  site,
}) => {
  await openActivity(page, site, FORUM);
  await page.goto(`/main/courses/mod_forum/2/${FORUM}/1`);
  await expect(post(page, 'The males wave')).toBeVisible();
  await expect(async () => {
    await swipe(page, 'page-addon-mod-forum-discussion ion-content', 'left');
    await expect(page).not.toHaveURL(/2800\/1\b/, { timeout: 2000 });
  }).toPass();
  await expect(page.getByRole('heading', { name: /pneumatophores/ }).last()).toBeVisible();
  await button(page, 'Back').last().click();
  await expect(button(page, 'New discussion')).toBeVisible();
});

test('what the site refuses in a discussion can be read, and given up', async ({
  page,
  site,
  context,
}) => {
  test.slow();
  const subject = 'Is a<b && b>c?';
  await openActivity(page, site, FORUM);
  await openDiscussion(page, 'fiddler crabs');
  const rating = post(page, 'The males wave').getByRole('group', { name: 'Your rating' });
  await expect(rating).toBeVisible();
  await context.setOffline(true);
  await button(post(page, 'The males wave'), 'Reply').click();
  await page.getByRole('textbox', { name: 'Subject' }).fill(subject);
  await reply(page).fill('Count their claws.');
  await button(page, 'Post').click();
  await expect(post(page, 'Count their claws.')).toContainText(subject);
  await button(rating, '4').click();
  await expect(
    post(page, 'The males wave').getByRole('img', { name: 'Not sent yet' }),
  ).toBeVisible();
  const notices = page.locator('core-course-unsent-work').filter({ visible: true });

  const refuse = { message: 'The forum is closed.', times: Infinity };
  await site.fail('mod_forum_add_discussion_post', 'nopermissions', refuse);
  await site.fail('core_rating_add_rating', 'nopermissions', refuse);
  await context.setOffline(false);
  const refusedRating = notices.locator('core-notice', { hasText: 'Your rating: 4' });
  const refusedReply = notices.locator('core-notice', { hasText: subject });
  await expect(async () => {
    const sending = button(notices, 'Send now');
    await sending.click({ timeout: 500 }).catch(() => undefined);
    await expect(refusedRating).toContainText('The forum is closed.', { timeout: 2000 });
  }).toPass();
  await button(refusedReply, 'Show what I wrote').click();
  await expect(page.locator('ion-modal')).toContainText('Count their claws.');
  await button(page.locator('ion-modal'), 'Close').click();
  for (const notice of [refusedRating, refusedReply]) {
    await button(notice, 'Discard').click();
    await button(alert(page), 'Delete').click();
    await expect(notice).toHaveCount(0);
  }
  await expect(rating.getByRole('button', { pressed: true })).toHaveCount(0);
  await expect(post(page, 'Count their claws.')).toHaveCount(0);
});

test('a course that is one forum: people read and write in it, on phones and in wide windows', async ({
  page,
  site,
}) => {
  await page.setViewportSize({ width: 390, height: 844 });
  await openCourse(page, site, 36, 'student3');
  await openDiscussion(page, 'Sounds of the harbour');
  await expect(post(page, 'Ask the captain')).toBeVisible();
  // While the discussion comes in, the page below still shows.
  await button(page, 'Back').last().click();
  await button(page, 'New discussion').click();
  await page.getByRole('textbox', { name: 'Subject' }).fill('Wanted: a microphone');
  await page.getByRole('textbox', { name: 'Message' }).fill('Ours hums.');
  await button(page, 'Post').click();
  await openDiscussion(page, 'Wanted: a microphone');
  await expect(post(page, 'Ours hums.')).toBeVisible();

  await page.setViewportSize({ width: 1280, height: 800 });
  await openCourse(page, site, 36);
  await openDiscussion(page, 'Who reads the news?');
  await expect(post(page, 'Two voices')).toBeVisible();
  await expect(row(page, 'Sounds of the harbour')).toBeVisible();
});
