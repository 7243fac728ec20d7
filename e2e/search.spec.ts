import type { Page } from '@playwright/test';

import { accessibilityFaults } from './support/accessibility.ts';
import { signIn } from './support/sign-in.ts';
import { expect, test } from './support/test.ts';

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const results = (page: Page) => page.locator('core-search-global-search-result');

async function search(page: Page, text: string): Promise<void> {
  await page.getByRole('searchbox').fill(text);
  await page.keyboard.press('Enter');
}

test('one search finds courses, activities and what people write', async ({ page, site }) => {
  await signIn(page, site);
  await page.goto('/main/search');
  await search(page, 'seedling');
  await expect(results(page).first()).toContainText('Siti Rahmawati');
  expect(await accessibilityFaults(page)).toEqual([]);
  await expect(async () => {
    await results(page).last().scrollIntoViewIfNeeded();
    expect(await results(page).count()).toBe(35);
  }).toPass();

  await search(page, 'xyzzy');
  await expect(page.getByText('Nothing found for “xyzzy”')).toBeVisible();

  await site.fail('core_search_get_results', 'servererror');
  await search(page, 'fireflies');
  await expect(page.locator('core-load-error')).toBeVisible();
  await expect(page.getByRole('alertdialog')).toHaveCount(0);
  await button(page, 'Try again').click();
  await expect(results(page)).toHaveCount(1);

  await search(page, 'mangrove');
  await button(page, 'Filter').click();
  await page.getByRole('checkbox', { name: 'Courses' }).click();
  await button(page, 'Close').click();
  await expect(results(page)).toHaveCount(1);
  await results(page).click();
  await expect(page.locator('page-core-course-index')).toBeVisible();
});

test('a search inside a course finds only what is in it', async ({ page, site }) => {
  await signIn(page, site);
  await page.goto('/main/courses/course/2');
  await button(page, 'Options').click();
  await page.getByRole('menuitem', { name: 'Search this course' }).click();
  // A menu that closes takes the focus back.
  await expect(page.locator('ion-popover')).toHaveCount(0);
  await search(page, 'the');
  await expect(results(page).first()).toBeVisible();
  const [call] = await site.calls('core_search_get_results');
  expect(call.params).toMatchObject({ filters: { courseids: [2] } });
  await button(page, 'Filter').click();
  await expect(page.getByRole('checkbox', { name: 'Activities and materials' })).toBeVisible();
  await expect(page.getByRole('checkbox', { name: /Biology/ })).toHaveCount(0);
});

test('a link to a search opens with what it found', async ({ page, site }) => {
  await site.configure({
    config: { searchbannerenable: '1', searchbanner: 'New posts come at night.' },
  });
  await signIn(page, site);
  await page.goto('/main/more/search;query=ph');
  await expect(page.getByText('New posts come at night.')).toBeVisible();
  await expect(page.getByRole('searchbox')).toHaveValue('ph');
  await expect(results(page).first()).toBeVisible();
});
