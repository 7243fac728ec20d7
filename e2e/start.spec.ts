import AxeBuilder from '@axe-core/playwright';
import type { Page } from '@playwright/test';

import { expect, test } from './support/test.ts';

const firstScreen = (page: Page) => page.getByRole('heading', { name: 'Tavrek' });
const notice = (page: Page, title: string) => page.getByRole('dialog', { name: title });

/** Types into a field of the test's own, as people do in forms. */
async function type(page: Page, text: string): Promise<void> {
  await firstScreen(page).evaluate((heading) => heading.after(document.createElement('textarea')));
  await page.locator('textarea').fill(text);
}

test('The app opens on its first screen, in the language that people choose', async ({ page }) => {
  await page.goto('/');
  await expect(firstScreen(page)).toBeVisible();
  await expect(page.getByText('with or without a connection')).toBeVisible();
  expect((await new AxeBuilder({ page }).analyze()).violations).toEqual([]);

  await page.getByRole('button', { name: 'Bahasa Indonesia' }).click();
  await expect(page.getByText('dengan atau tanpa koneksi')).toBeVisible();
  await page.reload();
  await expect(page.getByText('dengan atau tanpa koneksi')).toBeVisible();
});

test('An address that leads nowhere opens the first screen', async ({ page }) => {
  await page.goto('/no/such/page');
  await expect(firstScreen(page)).toBeVisible();
});

test('A start that fails says so, and can be tried again', async ({ page }) => {
  await page.route('**/assets/env.json', (route) => route.abort());
  await page.goto('/');
  await expect(notice(page, "The app couldn't start")).toBeVisible();
  expect((await new AxeBuilder({ page }).analyze()).violations).toEqual([]);
  // The keyboard can't close it.
  await page.keyboard.press('Escape');
  await page.keyboard.press('Escape');
  await expect(notice(page, "The app couldn't start")).toBeVisible();

  await page.unrouteAll();
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect(firstScreen(page)).toBeVisible();
});

test('Databases that fail to open are tried again without losing the start', async ({ page }) => {
  await page.route('**/sqlite3.wasm', (route) => route.abort());
  await page.goto('/');
  const failed = notice(page, "Your data can't be opened right now");
  await failed.getByText('Details for people who help').click();
  await expect(failed.locator('pre')).not.toBeEmpty();

  await page.unrouteAll();
  await failed.getByRole('button', { name: 'Try again' }).click();
  await expect(firstScreen(page)).toBeVisible();
});

test('A browser without the needed storage names browsers that have it', async ({ page }) => {
  await page.route('**/worker-*.js', async (route) => {
    const response = await route.fetch();
    const body = `delete FileSystemFileHandle.prototype.createSyncAccessHandle;${await response.text()}`;
    await route.fulfill({ response, body });
  });
  await page.goto('/');
  await expect(notice(page, "This browser can't keep your work")).toContainText('Firefox');
});

test('A second tab takes the databases, and gives them back to unsaved text', async ({ page }) => {
  const isElsewhere = 'The app is open in another tab';
  await page.goto('/');
  await type(page, 'Not sent yet');

  const second = await page.context().newPage();
  await second.goto('/');
  await notice(second, isElsewhere).getByRole('button', { name: 'Use here' }).click();
  await expect(firstScreen(second)).toBeVisible();

  await notice(page, isElsewhere).getByRole('button', { name: 'Use here' }).click();
  await expect(notice(page, isElsewhere)).toBeHidden();
  await expect(page.locator('textarea')).toHaveValue('Not sent yet');
  await expect(page.locator('textarea')).toBeFocused();
  await expect(notice(second, isElsewhere)).toBeVisible();

  // What is stored from now on is stored for good.
  await page.getByRole('button', { name: 'Bahasa Indonesia' }).click();
  await page.reload();
  await expect(page.getByText('dengan atau tanpa koneksi')).toBeVisible();
});
