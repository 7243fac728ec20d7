import type { Page } from '@playwright/test';

import { accessibilityFaults } from './support/accessibility.ts';
import { signIn } from './support/sign-in.ts';
import { expect, test } from './support/test.ts';

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const box = (page: Page) => page.getByRole('textbox', { name: 'Write a comment' });
const bubbles = (page: Page) => page.locator('core-message');
const summary = (page: Page) => page.locator('core-comments').first();
const open = (page: Page, itemid: number) =>
  page.goto(`/main/more/comments/course/2/local_tryout/${itemid};area=picture;courseId=2`);

test('people read a conversation from its end, and add to it', async ({ page, site }) => {
  await signIn(page, site);
  await page.goto('/gallery/rated-items');
  await expect(summary(page)).toContainText('25');
  await summary(page).getByRole('button').click();
  await expect(bubbles(page).last()).toContainText('Very funny.');
  await expect(bubbles(page).last()).toBeInViewport();
  expect(await accessibilityFaults(page)).toEqual([]);

  await site.callAs('teacher', 'core_comment_add_comment', {
    contextlevel: 'course',
    instanceid: 2,
    component: 'local_tryout',
    itemid: 1,
    area: 'picture',
    text: 'We talk about it on Monday.',
  });
  await site.fail('core_comment_add_comment', 'nopermissions', { message: 'Wait for Monday.' });
  await box(page).fill('31 <35 & rising');
  await button(page, 'Send').click();
  await expect(page.getByRole('alertdialog')).toContainText('Wait for Monday.');
  await button(page, 'OK').click();
  // People see what has led to it, and keep what they wrote.
  await expect(bubbles(page).last()).toContainText('We talk about it on Monday.');
  await expect(box(page)).toHaveValue('31 <35 & rising');
  // What was begun is there again, whatever happens to the page.
  await page.goto('/main/more');
  await open(page, 1);
  await expect(box(page)).toHaveValue('31 <35 & rising');

  const readings = async () => (await site.calls('core_comment_get_comments')).length;
  const before = await readings();
  await button(page, 'Send').click();
  await expect(bubbles(page).last()).toContainText('31 <35 & rising');
  await expect(box(page)).toHaveValue('');
  await expect.poll(() => site.calls('core_comment_add_comment')).toHaveLength(3);
  await expect.poll(readings).toBeGreaterThan(before);
  await page.goto('/gallery/rated-items');
  await expect(summary(page)).toContainText('27');
});

test('older comments come as people scroll up, each once, whatever happens meanwhile', async ({
  page,
  site,
}) => {
  await signIn(page, site);
  await open(page, 1);
  await expect(bubbles(page).last()).toContainText('Very funny.');

  // This moves those on the older pages up by one.
  await button(page, 'Choose what to delete').click();
  await bubbles(page)
    .filter({ hasText: 'And a towel, Made.' })
    .getByRole('button', { name: 'Delete' })
    .click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).click();
  await expect(page.getByText('And a towel, Made.')).toHaveCount(0);

  await site.fail('core_comment_get_comments', 'servererror');
  const loadMore = page.getByRole('button', { name: /^(Load more|Try again)$/ });
  const texts = () => bubbles(page).locator('core-format-text').allTextContents();
  await expect(async () => {
    const message = page.getByRole('alertdialog').getByRole('button', { name: 'OK' });
    if (await message.isVisible()) {
      await message.click();
    } else if (await loadMore.isVisible()) {
      await loadMore.click({ timeout: 500 });
    }
    expect(await bubbles(page).count()).toBe(24);
  }).toPass();
  // Whoever reads the older ones isn't taken back to the end.
  await expect(bubbles(page).last()).not.toBeInViewport();
  const shown = await texts();
  expect(new Set(shown).size).toBe(24);
  expect(shown[0]).toContain('best picture');
});

test('a conversation that can’t be read says so, and one that has ended takes nothing', async ({
  page,
  site,
}) => {
  await signIn(page, site);
  await site.fail('core_comment_get_comments', 'servererror', { times: Infinity });
  await open(page, 3);
  await expect(page.locator('core-load-error')).toBeVisible();
  await expect(page.getByRole('alertdialog')).toHaveCount(0);
  await expect(page.getByText('No comments yet')).toHaveCount(0);
  await site.clearFaults();
  await button(page, 'Try again').click();
  await expect(page.getByText('No comments yet')).toBeVisible();
  await expect(box(page)).toBeVisible();

  await open(page, 2);
  await expect(bubbles(page)).toHaveCount(1);
  await expect(box(page)).toHaveCount(0);
});

test('a second thought on a train doesn’t replace the first', async ({ page, context, site }) => {
  await signIn(page, site);
  await open(page, 3);
  await box(page).waitFor();
  await context.setOffline(true);
  await box(page).fill('First');
  await button(page, 'Send').click();
  await expect(page.getByRole('img', { name: 'Not sent yet' })).toHaveCount(1);
  await expect(box(page)).toHaveValue('First');
  await box(page).fill('');
  await box(page).fill('Second');
  await button(page, 'Send').click();
  await expect(bubbles(page)).toHaveText(/First\s*Second/);
  await expect(box(page)).toHaveValue('First\n\nSecond');

  // Changed in place, it stays one comment.
  await box(page).fill('Only this');
  await button(page, 'Send').click();
  await expect(bubbles(page)).toContainText('Only this');
  await expect(bubbles(page)).not.toContainText('First');

  // What was sent shows as it was written last, though the site may have had a former version.
  await context.setOffline(false);
  await expect(page.getByRole('img', { name: /Not sent yet|Being sent/ })).toHaveCount(0);
  await expect(bubbles(page)).toHaveText([/Only this/]);
  await expect(box(page)).toHaveValue('');
});
