import type { Page } from '@playwright/test';

import { pictures } from '../demo-site/media/pictures.ts';
import { untilLoaded } from './support/loaded.ts';
import { signIn } from './support/sign-in.ts';
import { expect, test } from './support/test.ts';

const entries = (page: Page) => page.locator('addon-blog-entry').filter({ visible: true });
const entry = (page: Page, text: string) => entries(page).filter({ hasText: text });

async function choose(page: Page, title: string, action: string): Promise<void> {
  await entry(page, title).getByRole('button', { name: 'Options' }).click();
  await page.getByRole('menuitem', { name: action }).click();
}

test('people read the blog, and what is theirs to see', async ({ page, site }) => {
  await signIn(page, site);
  await page.goto('/main/blog');
  await expect(entry(page, 'If x < 3 & y > 2')).toBeVisible();
  await expect(entry(page, 'Three crabs')).toContainText(/Comments\s*2/);
  await expect(entry(page, 'Three crabs').getByRole('img', { name: /mangrove/ })).toBeVisible();
  await expect(entry(page, 'Why I want to study')).toContainText('Only you (draft)');
  await expect(entry(page, 'Ideas for the next project')).toHaveCount(0);

  // All pages, each entry once, also when somebody writes meanwhile.
  const text = { summary: '<p>…</p>', courseid: 0, coursemoduleid: 0, attachmentsid: 0 };
  const added = { ...text, subject: 'Just now', publishstate: 'site' } as const;
  await site.callAs('student2', 'core_blog_add_entry', added);
  await expect(async () => {
    await entries(page).last().scrollIntoViewIfNeeded();
    await expect(entry(page, 'The school has a blog')).toHaveCount(1, { timeout: 500 });
  }).toPass();
  const titles = await entries(page).locator('h2').allTextContents();
  expect(new Set(titles).size).toBe(titles.length);

  await page.getByRole('switch', { name: 'Only your entries' }).click();
  await expect(entries(page)).toHaveCount(5);
  await expect(entry(page, 'What to pack')).toHaveCount(0);

  // From an activity to what people have written about it.
  await page.goto('/main/courses/mod_page/2/120');
  await page.getByRole('button', { name: 'Information' }).click();
  await page.getByRole('button', { name: 'Blog' }).click();
  await expect(entries(page)).toHaveText([/What to pack for the mangroves/]);
});

test.describe('on a train', () => {
  test.use({ isInstalled: true });

  test('what somebody writes, changes and deletes arrives once, also after the browser has died', async ({
    page,
    context,
    site,
  }) => {
    test.slow();
    await signIn(page, site);
    await page.goto('/main/blog');
    await entries(page).first().waitFor();
    await untilLoaded(page);
    await context.setOffline(true);

    const save = page.getByRole('button', { name: 'Save' });
    await page.getByRole('button', { name: 'New entry' }).click();
    await page.getByRole('textbox', { name: 'Title' }).fill('Seen from the train: a < b');
    await page.getByRole('textbox', { name: 'Text' }).fill('Rice fields, and a heron.');
    const choosing = page.waitForEvent('filechooser');
    await page.getByRole('button', { name: 'Add a file' }).click();
    const picture = Buffer.from(pictures['camera.svg']);
    await (
      await choosing
    ).setFiles({ name: 'heron.svg', mimeType: 'image/svg+xml', buffer: picture });
    await expect(page.locator('core-attachments')).toContainText('heron.svg');
    await save.click();
    await expect(entry(page, 'Seen from the train: a < b')).toContainText('Not sent yet');

    await choose(page, 'Three crabs', 'Edit');
    await page.getByRole('textbox', { name: 'Title' }).fill('Four crabs, one picture');
    await save.click();
    await expect(entry(page, 'Four crabs')).toContainText('Not sent yet');
    await choose(page, 'Doubles with my sister', 'Delete');
    await page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).click();
    await expect(entry(page, 'Doubles')).toContainText('Waiting to be deleted');

    await page.close({ runBeforeUnload: false });
    await context.setOffline(false);
    const next = await context.newPage();
    await next.goto('/main/blog');
    await expect(entry(next, 'Seen from the train: a < b')).toBeVisible();
    await expect(next.locator('core-not-sent')).toHaveCount(0);

    const own = await site.callAs('student', 'core_blog_get_entries', { userid: 4, page: 0 });
    expect(
      own.entries.map(({ subject, attachmentfiles }) => [subject, attachmentfiles.length]),
    ).toEqual([
      ['Seen from the train: a < b', 1],
      ['Four crabs, one picture', 1],
      ['Why I want to study medicine', 0],
      ['Soto like my aunt makes it', 0],
      ['What a stethoscope hears', 0],
    ]);
  });
});
