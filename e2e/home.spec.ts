import type { Page } from '@playwright/test';

import { accessibilityFaults } from './support/accessibility.ts';
import { choose } from './support/controls.ts';
import { signIn } from './support/sign-in.ts';
import { expect, test } from './support/test.ts';

declare const tavrekServices: {
  CoreEvents: { trigger(name: string, data: object, siteId: string): void };
  CoreNavigator: {
    pageChanges: { subscribe(react: () => void): void };
    navigateToSitePath(path: string): Promise<boolean>;
  };
  CoreSites: { getCurrentSiteId(): string };
};

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const heading = (page: Page, name: string) => page.getByRole('heading', { name, exact: true });
const tab = (page: Page, name: string) => page.getByRole('tab', { name });

/** The ids of the courses in the order shown. Features bring further ones, with higher ids. */
const expectCourses = (page: Page, ids: number[]) =>
  expect
    .poll(() =>
      page
        .locator('addon-block-myoverview .courses > [data-course-id]:visible')
        .evaluateAll((all) => all.map((course) => Number(course.getAttribute('data-course-id'))))
        .then((all) => all.filter((id) => id < 10)),
    )
    .toEqual(ids);

test('the day begins with the dashboard: its blocks, and more of them at the side', async ({
  page,
  site,
}) => {
  await signIn(page, site);
  await page.goto('/');
  await expect(page).toHaveURL(/\/main\/home\/dashboard$/);
  await expect(heading(page, 'My courses')).toBeVisible();
  // One of them the app doesn't know, one is switched off.
  await expect(page.getByText('gado-gado')).toHaveCount(0);
  await expect(page.getByText('Nobody sees this')).toHaveCount(0);
  expect(await accessibilityFaults(page)).toEqual([]);

  await button(page, 'Announcements and more').click();
  await expect(heading(page, 'Latest announcements')).toBeVisible();
  await expect(heading(page, 'News from the city library')).toBeVisible();
  expect(await accessibilityFaults(page)).toEqual([]);
  await button(page, 'Close').click();

  await tab(page, 'My courses').click();
  await expect(page).toHaveURL(/\/main\/courses\/my$/);
  await expect(heading(page, 'My courses')).toHaveCount(1);
});

test('a course that opens over the dashboard stays, though the site has something new just then', async ({
  page,
  site,
}) => {
  await signIn(page, site);
  await page.goto('/main/home/dashboard');
  await expect(heading(page, 'My courses')).toBeVisible();
  await page.evaluate(async () => {
    const { CoreEvents, CoreNavigator, CoreSites } = tavrekServices;
    CoreNavigator.pageChanges.subscribe(() =>
      CoreEvents.trigger('site_updated', {}, CoreSites.getCurrentSiteId()),
    );
    await CoreNavigator.navigateToSitePath('course/2');
  });
  await expect(page.locator('page-core-mainmenu-home')).toBeHidden();
  await expect(page).toHaveURL(/course\/2\/contents$/);
});

test('courses are searched, filtered and sorted, and stay so, also without a connection', async ({
  page,
  site,
}) => {
  await signIn(page, site);
  await page.goto('/main/courses');
  await expectCourses(page, [2, 5, 3, 4]);

  await page.getByRole('searchbox').fill('11 wri');
  await expectCourses(page, [3]);
  await page.getByRole('searchbox').fill('cooking');
  await expect(heading(page, 'No course fits')).toBeVisible();
  await page.getByRole('searchbox').fill('');

  await choose(page, 'Filter my courses', 'In progress');
  await choose(page, 'Sort by', 'Name');
  await expectCourses(page, [2, 5, 3, 4]);
  await button(page, 'Show as a list').click();

  await site.setUnreachable(true);
  await page.reload();
  await expectCourses(page, [2, 5, 3, 4]);
  await expect(button(page, 'Show as cards')).toBeVisible();
  await choose(page, 'Filter my courses', 'Clubs');
  await expectCourses(page, [5]);
});

test('courses are kept on the device, made favourites and hidden from their menu', async ({
  page,
  site,
}) => {
  await signIn(page, site);
  await page.goto('/main/courses');
  const gamelan = page.locator('core-courses-course-list-item', { hasText: 'Gamelan' });
  const option = async (name: string) => {
    await gamelan.getByRole('button', { name: 'Options' }).press('Enter');
    await button(page, name).click();
    await expect(page.locator('ion-popover')).toHaveCount(0);
  };

  await option('Download course');
  await expect(gamelan.getByText('On this device')).toBeVisible();
  await option('Add to favourites');
  await expect(gamelan.getByText('Favourite:')).toBeAttached();
  await option('Hide from my courses');
  await expectCourses(page, [2, 3, 4]);

  await page.reload();
  await expectCourses(page, [2, 3, 4]);
  await choose(page, 'Filter my courses', 'Hidden');
  await expect(gamelan.getByText('Favourite:')).toBeAttached();
});

test('courses that can’t be read are not called missing', async ({ page, site }) => {
  await signIn(page, site);
  await site.fail('core_course_get_user_courses', 'repair', { message: 'Back at noon.' });
  await page.goto('/main/courses');
  await expect(page.getByText('Back at noon.')).toBeVisible();
  await button(page, 'Try again').click();
  await expectCourses(page, [2, 5, 3, 4]);
});

test('old sites have the courses on their dashboard, even if they can’t say what is on it', async ({
  page,
  oldSite,
}) => {
  await oldSite.configure({ withoutFunctions: ['core_block_get_dashboard_blocks'] });
  await signIn(page, oldSite);
  await page.goto('/');
  await expectCourses(page, [2, 5, 3, 4]);
  await expect(tab(page, 'More')).toBeVisible();
  await expect(tab(page, 'My courses')).toHaveCount(0);
});
