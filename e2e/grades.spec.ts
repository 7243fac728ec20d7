import type { Page } from '@playwright/test';

import { untilLoaded } from './support/loaded.ts';
import { signIn } from './support/sign-in.ts';
import { swipe } from './support/swipe.ts';
import { expect, test } from './support/test.ts';

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });
const row = (page: Page, name: string) =>
  page.locator('core-grades-table tr', { hasText: name }).last();
const heading = (page: Page, name: string) => page.getByRole('heading', { name });

test('a student sees at a glance where they stand, and unfolds the rest', async ({
  page,
  site,
}) => {
  await signIn(page, site, 'student');
  await page.goto('/main/courses/course/2');
  await page.getByRole('tab', { name: 'Grades' }).click();
  await expect(row(page, 'Course total')).toBeInViewport();
  await expect(row(page, 'Outdoors')).toContainText('Counts for 30%');
  await expect(row(page, 'The crab that climbs')).toBeHidden();

  await button(page, 'Outdoors').click();
  await button(page, 'The crab that climbs').click();
  await expect(page.getByText('You saw what the book doesn’t say')).toBeVisible();
  await expect(row(page, 'Test for those who were ill')).toBeHidden();

  await signIn(page, site, 'special');
  await page.goto('/main/home/grades');
  await button(page, /Special cases/).click();
  await expect(row(page, 'A crossword that no app knows')).toContainText('8.50');
  await expect(heading(page, 'Special cases').first()).toBeVisible();
});

test('a teacher gets to anybody’s grades from the course and the profile, and on to the next', async ({
  page,
  site,
}) => {
  await signIn(page, site, 'teacher');
  await page.goto('/main/courses/course/2');
  await page.getByRole('tab', { name: 'Grades' }).click();
  await page.getByPlaceholder('Search for a person').fill('sit');
  await page.keyboard.press('Enter');
  await button(page, 'Siti Rahmawati').click();
  await expect(heading(page, 'Siti Rahmawati')).toBeVisible();
  await expect(row(page, 'Course total')).toBeVisible();

  await page.goto('/main/courses/course/2/allgrades/35');
  await expect(row(page, 'Course total')).toBeVisible();
  await untilLoaded(page);
  await swipe(page, 'page-core-grades-course ion-content', 'left');
  await expect(heading(page, 'Rahmat Hidayatullah')).toBeVisible();

  await page.goto('/main/courses/course/2/participants/4');
  await button(page, 'Grades').click();
  await expect(heading(page, 'Siti Rahmawati').last()).toBeVisible();
  await expect(row(page, 'Course total')).toBeVisible();
});

test('the grade shown at an activity leads to its row, wherever that is', async ({
  page,
  site,
}) => {
  await signIn(page, site, 'special');
  await page.goto('/main/courses/course/8/805/module-preview');
  await button(page, 'Information').click();
  await button(page, 'See all grades of the course').click();
  await expect(page.getByText('Only 7 down is spelled with two l.')).toBeVisible();

  await signIn(page, site, 'admin');
  await page.goto('/main/courses/course/8/805/module-preview');
  await button(page, 'Information').click();
  await button(page, "Everybody's grades").click();
  await button(page, 'Hendra Gunawan').click();
  await expect(page.getByText('Only 7 down is spelled with two l.')).toBeVisible();
  await signIn(page, site, 'student');

  await page.goto('/main/home/grades/course/2;gradeId=2806');
  await expect(row(page, 'Test 7: Populations')).toBeInViewport();
  await expect(page.locator('#grade-2806-details')).toBeVisible();
});

test('old sites tell their categories otherwise; a table that can’t be read can be tried again', async ({
  page,
  oldSite,
}) => {
  await signIn(page, oldSite, 'student');
  const error = { message: 'No grades today.' };
  await oldSite.fail('gradereport_user_get_grades_table', 'invalidrecord', error);
  await page.goto('/main/courses/course/2/grades');
  await expect(page.getByText('No grades today.')).toBeVisible();
  await button(page, 'Try again').click();
  await button(page, 'Laboratory').click();
  await expect(row(page, 'A root')).toBeVisible();
  await expect(row(page, 'Test 1: Salt')).toBeHidden();
});
