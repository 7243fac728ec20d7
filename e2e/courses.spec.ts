import type { Page } from '@playwright/test';

import { accessibilityFaults } from './support/accessibility.ts';
import { signIn } from './support/sign-in.ts';
import { expect, test } from './support/test.ts';

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const heading = (page: Page, name: string) => page.getByRole('heading', { name, exact: true });
const shown = (page: Page) => page.locator('.ion-page:not(.ion-page-hidden)').last();
const courses = (page: Page) => shown(page).locator('core-courses-course-list-item');

async function search(page: Page, text: string): Promise<void> {
  await shown(page).getByRole('searchbox').fill(text);
  await page.keyboard.press('Enter');
}

test('people look through all courses, search them, and see both again without a connection', async ({
  page,
  site,
}) => {
  await signIn(page, site);
  await page.goto('/main/home/dashboard');
  await button(page, 'Search for courses').click();
  await expect(courses(page)).toHaveCount(20);
  await courses(page).last().scrollIntoViewIfNeeded();
  await expect(courses(page)).toHaveCount(40);

  await search(page, 'gam');
  await expect(heading(page, 'Courses found: 1')).toBeVisible();
  expect(await accessibilityFaults(page)).toEqual([]);
  await search(page, 'knitting');
  await expect(page.getByRole('alert')).toContainText('No course has these words');

  await site.setUnreachable(true);
  await search(page, 'gam');
  await expect(courses(page)).toHaveCount(1);
  await search(page, 'bio');
  await expect(button(page, 'Try again')).toBeVisible();
  await button(page, 'Clear search').click();
  await expect(courses(page)).toHaveCount(20);

  await button(page, 'Options').click();
  await page.getByRole('menuitemcheckbox', { name: 'Only my courses' }).click();
  await expect(heading(page, 'My courses')).toBeVisible();
  await expect(courses(page).filter({ hasText: 'Photography' })).toHaveCount(0);
});

test('categories lead down to their courses, and back up', async ({ page, site }) => {
  await signIn(page, site);
  await page.goto('/main/courses/categories');
  await page.locator('[data-category-id="1"]').click();
  await page.locator('[data-category-id="2"]').click();
  await expect(shown(page)).toContainText('The laboratories are open until four.');
  expect(await accessibilityFaults(page)).toEqual([]);
  await page.locator('[data-category-id="4"]').click();
  await expect(courses(page)).toHaveText([/biology olympiad/]);

  await site.setUnreachable(true);
  await shown(page).getByRole('button', { name: 'Back', exact: true }).click();
  await expect(courses(page).first()).toContainText('Biology 11');
});

test('the key of a course opens it, a wrong one doesn’t', async ({ page, site }) => {
  await signIn(page, site);
  await page.goto('/main/courses/list;mode=search');
  await search(page, 'olympiad');
  await courses(page).first().getByRole('button').click();
  await expect(button(page, 'View course')).toHaveCount(0);
  await button(page, 'Teachers').click();
  await expect(page.getByText('Ursula Nainggolan')).toBeVisible();
  expect(await accessibilityFaults(page)).toEqual([]);

  // While people read on, as the check did, the button makes room. It comes back as they scroll up.
  const join = button(page, 'Join this course');
  await expect(async () => {
    await page.mouse.wheel(0, 200);
    await page.mouse.wheel(0, -200);
    await expect(join).toBeVisible({ timeout: 500 });
  }).toPass();
  // Some people tap twice, always.
  await join.dblclick();
  await expect(page.locator('ion-modal')).toHaveCount(1);
  const key = page.getByLabel('Key from your teacher');
  await key.fill('mangrove');
  await page.keyboard.press('Enter');
  await expect(page.getByText('This isn’t the right key')).toBeVisible();
  await key.fill('rhizophora');
  await page.keyboard.press('Enter');
  await expect(button(page, 'Join this course')).toHaveCount(0);
  await button(page, 'View course').dblclick();
  await expect(page).toHaveURL(/\/course\/80\/contents$/);

  await page.goto('/main/courses');
  await expect(courses(page).filter({ hasText: 'olympiad' })).toHaveCount(1);
});

test('guests look inside with a password; what a course tells is there without a connection', async ({
  page,
  site,
}) => {
  await signIn(page, site);
  await page.goto('/main/courses/course/81/summary');
  await expect(page.getByText('Guests can look inside with a password')).toBeVisible();
  await button(page, 'View course').click();
  await page.getByLabel('Password for guests').fill('beasiswa');
  await page.keyboard.press('Enter');
  await expect(page.getByText('The evening for parents')).toBeVisible();

  await site.setUnreachable(true);
  await page.goto('/main/courses/course/81/summary');
  await expect(page.getByText('Universities, grants and dates')).toBeVisible();
  await button(page, 'View course').click();
  await expect(page.getByText('The evening for parents')).toBeVisible();
});
