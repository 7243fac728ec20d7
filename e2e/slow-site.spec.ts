import type { Page } from '@playwright/test';

import { button } from './support/course.ts';
import { untilLoaded } from './support/loaded.ts';
import { signIn } from './support/sign-in.ts';
import { keepSilent } from './support/silence.ts';
import { expect, test } from './support/test.ts';

const field = (page: Page, name: string) =>
  page.getByRole('textbox', { name }).filter({ visible: true });

test('nobody waits for a silent site, and hears all the same what it has said', async ({
  page,
  site,
}) => {
  test.slow();
  await signIn(page, site);
  await page.goto('/main/courses/mod_forum/2/2800/12');
  const post = page.locator('addon-mod-forum-post').filter({ hasText: 'I found the hat.' });
  const silence = await keepSilent(page, /add_discussion_post/);
  await site.fail('mod_forum_add_discussion_post', 'nopermissions', { message: 'Not now.' });
  await button(page, 'Reply').first().click();
  await field(page, 'Write your reply').fill('I found the hat.');
  await button(page, 'Post').click();
  await expect(post).toContainText('Being sent');
  await expect(field(page, 'Write your reply')).toHaveCount(0);

  await silence.end();
  await expect(post).toContainText('Not accepted');
  await expect(page.getByText('Not now.')).toHaveCount(1);
  await button(page, 'Try again').click();
  await expect(post).not.toContainText('Not accepted');
  await expect(post).toHaveCount(1);

  // One call that hangs holds the next message back only for a while.
  await page.goto('/main/messages/discussion/user/5');
  await site.hang('core_message_send_message');
  const texts = ['    if (tide > 2)', 'stay home'];
  for (const text of texts) {
    await field(page, 'New message').fill(text);
    await button(page, 'Send').click();
  }
  const bubbles = page.locator('core-message');
  await expect(bubbles.filter({ hasText: 'Being sent' })).toHaveCount(2);
  await expect(bubbles.locator('core-not-sent')).toHaveCount(0);
  const shown = await bubbles.locator('core-format-text').allInnerTexts();
  expect(shown.slice(-2).map((text) => text.replace(/\s/g, ' '))).toEqual(texts);
});

test('what is being sent can be taken back, also when the site has it', async ({ page, site }) => {
  test.slow();
  const entry = page.locator('addon-blog-entry', { hasText: 'High tide' });
  const takeBack = async () => {
    await button(page, 'New entry').click();
    await field(page, 'Title').fill('High tide');
    await field(page, 'Text').fill('The water came early.');
    await button(page, 'Save').click();
    await expect(entry).toContainText('Being sent');
    await button(entry, 'Options').click();
    await page.getByRole('menuitem', { name: 'Delete' }).click();
    await button(page.getByRole('alertdialog'), 'Delete').click();
  };
  await signIn(page, site);
  await page.goto('/main/blog');

  let silence = await keepSilent(page, /core_blog_add_entry/);
  await takeBack();
  await expect.poll(() => site.calls('core_site_get_write_outcome')).toHaveLength(1);
  await silence.end();
  await expect.poll(() => site.calls('core_blog_add_entry')).toHaveLength(1);

  silence = await keepSilent(page, /core_blog_add_entry/, { afterWork: true });
  await takeBack();
  // The site has it already, and deletes it.
  await expect.poll(() => site.calls('core_blog_delete_entry')).toHaveLength(1);
  await silence.end();
  await expect(entry).toHaveCount(0);
  const { entries } = await site.callAs('student', 'core_blog_get_entries', { page: 0 });
  expect(entries.filter(({ subject }) => subject === 'High tide')).toEqual([]);
});

test('a page that opens for the first time asks for each thing once', async ({ page, site }) => {
  test.slow();
  await signIn(page, site);
  const paths = ['blog', 'home/badges', 'home/grades/course/2', 'courses/mod_assign/3/1001'];
  for (const path of [...paths, 'courses/mod_forum/2/2800', 'courses/mod_wiki/11/1400']) {
    await page.goto(`/main/${path}`);
    await untilLoaded(page);
  }
  const asked = (await site.calls())
    .map((call) => `${call.function} ${JSON.stringify(call.params)}`)
    .filter((call) => /^(core_blog|core_badges|gradereport|mod)_\w*get_/.test(call));
  expect(asked.length).toBeGreaterThanOrEqual(7);
  expect(asked).toEqual([...new Set(asked)]);
});
