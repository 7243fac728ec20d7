import AxeBuilder from '@axe-core/playwright';
import type { Page } from '@playwright/test';

import { signIn } from './support/sign-in.ts';
import { expect, test } from './support/test.ts';

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const faults = async (page: Page) => (await new AxeBuilder({ page }).analyze()).violations;

const READING = 'Three ways to live with salt';

test.describe('with a profile of its own', () => {
  test.use({ ownProfile: true });

  test('a course opens; somebody reads a page, marks it as done, and reads on offline', async ({
    page,
    site,
  }) => {
    test.slow();
    await signIn(page, site);
    await page.goto('/main/courses');
    await button(page, 'Favourite: Biology 11: Life in the mangroves').click();
    await expect(page).toHaveURL(/\/course\/2$/);
    await expect(button(page, READING)).toBeVisible();
    expect(await faults(page)).toEqual([]);

    await button(page, 'General').click();
    await expect(button(page, 'How this course works')).toBeHidden();

    // Two quick taps are one.
    await button(page, `Mark as done: ${READING}`).dblclick();
    const done = button(page, `Done: ${READING}. Tap to take the mark back.`);
    await expect(done).toBeVisible();

    await button(page, READING).click();
    await expect(page).toHaveURL(/\/mod_page\/2\/120$/);
    await expect(page.getByText('Lick a leaf of each.')).toBeVisible();
    await expect(done).toBeVisible();
    expect(await faults(page)).toEqual([]);

    await page.getByRole('button', { name: /^Previous/ }).click();
    await expect(page.getByText('We meet twice a week')).toBeVisible();
    await page.getByRole('button', { name: /^Next/ }).click();
    await expect(page.getByText('Lick a leaf of each.')).toBeVisible();

    await site.setUnreachable(true);
    await page.reload();
    await expect(page.getByText('Lick a leaf of each.')).toBeVisible();
    await button(page, 'Back').click();
    await expect(page).toHaveURL(/\/course\/2$/);
    await expect(done).toBeVisible();
    await expect(button(page, 'How this course works')).toBeHidden();
  });

  test('pages of a downloaded course are there offline, also when nobody has opened them', async ({
    page,
    site,
  }) => {
    await signIn(page, site);
    await page.goto('/main/courses');
    await button(page, 'Options: Biology 11: Life in the mangroves').click();
    await page.getByText('Download course').click();
    await expect(page.getByLabel('Downloaded').first()).toBeVisible();

    await site.setUnreachable(true);
    await page.goto('/main/courses/mod_page/2/120');
    await expect(page.getByText('Lick a leaf of each.')).toBeVisible();
    await expect(page.locator('addon-mod-page-index img')).toHaveAttribute('src', /\/_files\//);
  });
});

test('activities that the app can’t show open on the site; what can’t be read says why', async ({
  page,
  site,
}) => {
  await signIn(page, site, 'teacher');
  await page.goto('/main/courses/course/8');
  await button(page, 'A crossword that no app knows').click();
  await expect(page).toHaveURL(/\/8\/805\/module-preview$/);
  const opened = page.waitForEvent('popup');
  await page.getByRole('link', { name: 'Open in browser' }).click();
  await opened;

  await site.fail('core_course_get_contents', 'repair', { message: 'Back at noon.' });
  await page.goto('/main/courses/course/2');
  await expect(page.getByText('Back at noon.')).toBeVisible();
  await button(page, 'Try again').click();
  await expect(button(page, READING)).toBeVisible();
});
