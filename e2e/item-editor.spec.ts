import type { BrowserContext, Page } from '@playwright/test';

import { readKept } from './support/kept.ts';
import { signIn } from './support/sign-in.ts';
import { expect, test } from './support/test.ts';

const field = (page: Page, name: string) =>
  page.getByRole('textbox', { name }).filter({ visible: true });
const button = (page: Page, name: string) =>
  page.getByRole('button', { name, exact: true }).filter({ visible: true });

/** Ends the page as phones do, without a word to it, and opens the address in a new one. */
async function die(page: Page, context: BrowserContext, address: string): Promise<Page> {
  const devTools = await context.newCDPSession(page);
  const crash = devTools.send('Page.crash').catch(() => undefined);
  await Promise.race([crash, page.waitForEvent('crash')]);
  const next = await context.newPage();
  await next.goto(address);
  // The browser may need a moment to see that the other tab is gone.
  await button(next, 'Use here')
    .click({ timeout: 5000 })
    .catch(() => undefined);

  return next;
}

test.describe('In a browser that dies', () => {
  test.use({ isInstalled: true });

  test('a draft comes back whole, with its files, and is gone once it was sent', async ({
    page,
    context,
    site,
  }) => {
    test.slow();
    const address = '/main/courses/mod_forum/2/2800/new/0';
    await signIn(page, site);
    await page.goto(address);
    await field(page, 'Subject').fill('Wanted: a net');
    await field(page, 'Message').fill('For the crabs.');
    const choosing = page.waitForEvent('filechooser');
    await button(page, 'Add a file').click();
    const file = { name: 'net.txt', mimeType: 'text/plain', buffer: Buffer.from('2 m') };
    await (await choosing).setFiles(file);
    await expect(page.getByText('net.txt')).toBeVisible();
    await expect.poll(() => readKept(page)).toContain('For the crabs.');
    await expect.poll(() => readKept(page)).toContain('net.txt');

    const next = await die(page, context, address);
    await expect(field(next, 'Subject')).toHaveValue('Wanted: a net');
    await expect(field(next, 'Message')).toHaveText('For the crabs.');
    await expect(next.getByText('net.txt')).toBeVisible();
    await button(next, 'Start without it').click();
    await expect(field(next, 'Subject')).toHaveValue('');
    await button(next, 'Use draft').click();
    await site.delay('mod_forum_add_discussion', 2000);
    await button(next, 'Post').click();
    await expect
      .poll(async () => (await site.calls('mod_forum_add_discussion')).length)
      .toBeGreaterThan(0);

    const last = await die(next, context, address);
    await field(last, 'Subject').waitFor();
    await expect.poll(() => readKept(last)).not.toContain('Wanted: a net');
    await expect(field(last, 'Subject')).toHaveValue('');
    await expect(last.getByText('net.txt')).toHaveCount(0);
  });
});

test('what waits is shown as what it has become when it was sent meanwhile', async ({
  page,
  context,
  site,
}) => {
  await signIn(page, site);
  await page.goto('/main/courses/mod_forum/2/2800');
  await button(page, 'New discussion').click();
  await field(page, 'Subject').waitFor();
  await context.setOffline(true);
  await field(page, 'Subject').fill('Wanted: boots');
  await field(page, 'Message').fill('Size 39.');
  await button(page, 'Post').click();
  const row = page.locator('addon-mod-forum-discussion-row').filter({ hasText: 'Wanted: boots' });
  await expect(row).toContainText('Not sent yet');

  await site.delay('mod_forum_add_discussion', 3000);
  await context.setOffline(false);
  await button(page, 'Send now').click({ noWaitAfter: true });
  await expect.poll(() => site.calls('mod_forum_add_discussion')).toHaveLength(1);
  await row.locator('ion-item').dispatchEvent('click');
  await expect(page.locator('addon-mod-forum-post').filter({ hasText: 'Size 39.' })).toBeVisible();
});

test('what was changed elsewhere isn’t overwritten unseen', async ({ page, site }) => {
  await signIn(page, site);
  await page.goto('/main/calendar/edit/0');
  await field(page, 'Title').fill('Choir');
  await button(page, 'Save').click();
  const find = async () =>
    (
      await site.callAs('student', 'core_calendar_get_events', { timestart: 0, timeend: 1e10 })
    ).events.find(({ name }) => name.includes('Choir'));
  await expect.poll(find).toBeTruthy();
  const { id } = (await find())!;
  await page.goto(`/main/calendar/edit/${id}`);
  await expect(field(page, 'Title')).toHaveValue('Choir');
  await field(page, 'Title').fill('Choir, at last');

  const event = (await find())!;
  await site.callAs('student', 'core_calendar_update_event', {
    eventid: id,
    name: 'Choir in the hall',
    eventtype: 'user',
    timestart: event.timestart,
    description: { text: '', format: 1, itemid: 0 },
    location: '',
    duration: 0,
    repeat: false,
    timezone: 'UTC',
  } as never);
  await button(page, 'Save').click();
  await expect(page.getByRole('alertdialog')).toContainText('There is a newer version');
  await button(page, 'OK').click();
  await button(page, 'Show what is there now').click();
  await expect(field(page, 'Title')).toHaveValue('Choir in the hall');
  await button(page, 'Use draft').click();
  await button(page, 'Save').click();
  await expect.poll(async () => (await find())?.name).toBe('Choir, at last');
});

test('of a post that was changed elsewhere, people see what is new and keep what they wrote', async ({
  page,
  site,
}) => {
  const { posts } = await site.callAs('student', 'mod_forum_get_discussion_posts', {
    discussionid: 12,
  });
  const { postid } = await site.callAs('student', 'mod_forum_add_discussion_post', {
    postid: posts[0].id,
    subject: 'Crabs',
    message: '<p>Two.</p>',
    isprivatereply: false,
    attachmentsid: 0,
  });
  await signIn(page, site);
  await page.goto('/main/courses/mod_forum/2/2800/12');
  const post = page.locator('addon-mod-forum-post').filter({ hasText: 'Two.' }).last();
  await post.getByRole('button', { name: 'Options' }).click();
  await page.getByRole('menuitem', { name: 'Edit' }).click();
  await field(page, 'Write your reply').fill('Two, and a small one.');
  const elsewhere = { postid, subject: 'Fiddler crabs', message: '<p>Three.</p>' };
  await site.callAs('student', 'mod_forum_update_discussion_post', elsewhere);

  await button(page, 'Save').click();
  await expect(page.getByRole('alertdialog')).toContainText('There is a newer version');
  await button(page, 'OK').click();
  await expect(field(page, 'Subject')).toHaveValue('Fiddler crabs');
  await expect(field(page, 'Write your reply')).toHaveText('Two, and a small one.');
  await button(page, 'Show what is there now').click();
  await expect(field(page, 'Write your reply')).toHaveText('Three.');
  await button(page, 'Use draft').click();
  await button(page, 'Save').click();
  const saved = page.locator('addon-mod-forum-post').filter({ hasText: 'Two, and a small one.' });
  await expect(saved).toContainText('Fiddler crabs');
});
