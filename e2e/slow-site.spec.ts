import type { Page } from '@playwright/test';

import { button } from './support/course.ts';
import { signIn } from './support/sign-in.ts';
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
  let answer = () => {};
  const silence = new Promise<void>((resolve) => (answer = resolve));
  await page.route(/add_discussion_post/, (route) => silence.then(() => route.continue()));
  await site.fail('mod_forum_add_discussion_post', 'nopermissions', { message: 'Not now.' });
  await button(page, 'Reply').first().click();
  await field(page, 'Write your reply').fill('I found the hat.');
  await button(page, 'Post').click();
  await expect(post).toContainText('Being sent');
  await expect(field(page, 'Write your reply')).toHaveCount(0);

  answer();
  await expect(post).toContainText('Not now.');
  await expect(post).toContainText('Not accepted');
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
  await expect(bubbles.locator('core-not-sent')).toHaveCount(0, { timeout: 25_000 });
  const shown = await bubbles.locator('core-format-text').allInnerTexts();
  expect(shown.slice(-2).map((text) => text.replace(/\s/g, ' '))).toEqual(texts);
});
