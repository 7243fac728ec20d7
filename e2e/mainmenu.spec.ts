import type { Page } from '@playwright/test';

import { accessibilityFaults } from './support/accessibility.ts';
import { openActivity, openCourse } from './support/course.ts';
import { signIn } from './support/sign-in.ts';
import { expect, test } from './support/test.ts';

/** The services that the app offers to tests. */
declare const tavrekServices: {
  CoreCronDelegate: { runForSite(siteId: string, options: { force: boolean }): Promise<void> };
  CoreSites: { getCurrentSiteId(): string; logout(): Promise<void> };
  CoreEvents: { on(name: string, callback: () => void): void };
  CoreNavigator: {
    navigate(path: string, options?: object): Promise<boolean>;
    navigateToSitePath(path: string, options?: object): Promise<boolean>;
  };
};

const tab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true });
const account = (page: Page) => page.getByRole('button', { name: 'Your account' });
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const expectPath = (page: Page, path: string) =>
  expect.poll(() => page.url().replace(/^.*?:\d+/, '')).toBe(path);

const open = (page: Page, path: string) =>
  page.evaluate((to) => tavrekServices.CoreNavigator.navigateToSitePath(to), path);

/** The handlers of all that the demo site has in its main menu. */
const tabs = [
  'AddonBlog',
  'AddonCalendar',
  'AddonMessages',
  'AddonNotifications',
  'CoreCoursesMyCourses',
  'CoreHome',
  'CoreSearch',
  // Add yours.
  'CoreTag',
];

test('a site without any tab still has a first page', async ({ page, site }) => {
  await site.configure({
    config: {
      tool_mobile_disabledfeatures: tabs.map((tab) => `CoreMainMenuDelegate_${tab}`).join(),
      tool_mobile_custommenuitems: '',
    },
  });
  await signIn(page, site);
  await page.goto('/main');
  await expectPath(page, '/main/more');
  await expect(page.getByText('There is nothing more here yet')).toBeVisible();
  expect(await accessibilityFaults(page)).toEqual([]);
});

test('what a site switches off goes, whichever page the app starts with', async ({
  page,
  site,
}) => {
  await page.setViewportSize({ width: 1280, height: 800 });
  await signIn(page, site);
  await page.goto('/main/home');
  const tags = tab(page, 'Tags');
  await expect(tags).toBeVisible();
  // What is done every hour isn't due any more.
  await page.evaluate(async () => {
    const { CoreCronDelegate, CoreSites } = tavrekServices;
    await CoreCronDelegate.runForSite(CoreSites.getCurrentSiteId(), { force: true });
  });
  let isOn = true;
  for (const path of ['calendar', 'messages', 'blog']) {
    isOn = !isOn;
    const disabled = isOn ? '' : 'CoreMainMenuDelegate_CoreTag';
    await site.configure({ config: { tool_mobile_disabledfeatures: disabled } });
    await page.goto(`/main/${path}`);
    await tab(page, 'Home').waitFor();
    await expect(tags).toBeVisible({ visible: isOn });
  }
});

test('tabs keep their pages and places, and give their room to further pages', async ({
  page,
  site,
}) => {
  await signIn(page, site);
  await page.setViewportSize({ width: 390, height: 500 });
  await page.goto('/main/courses/my');
  const lastCourse = page.getByText('Gamelan for beginners').filter({ visible: true });
  await expect(lastCourse).not.toBeInViewport();
  await lastCourse.scrollIntoViewIfNeeded();
  await tab(page, 'More').click();
  await expectPath(page, '/main/more');
  await tab(page, 'My courses').click();
  await expect(lastCourse).toBeInViewport();

  await open(page, 'settings');
  await expectPath(page, '/main/courses/settings');
  await expect(tab(page, 'More')).toBeHidden();
  await page.reload();
  await button(page, 'Back').click();
  await expectPath(page, '/main/courses/my');
  await expect(tab(page, 'More')).toBeVisible();
  await page.goForward();
  await expectPath(page, '/main/courses/settings');
});

test('a redirect is followed once, and the main menu can be built anew', async ({ page, site }) => {
  await signIn(page, site);
  const options = encodeURIComponent(JSON.stringify({ params: { userId: 4 } }));
  await page.goto(`/main?redirectPath=user/about&redirectOptions=${options}`);
  await expectPath(page, '/main/home/user/about;userId=4');
  await page.goBack();
  await expectPath(page, '/main/home/dashboard');
  await page.reload();
  await expect(account(page)).toBeVisible();
  await expectPath(page, '/main/home/dashboard');

  await page.evaluate(async () => {
    tavrekServices.CoreEvents.on('main_home_loaded', () => (document.body.dataset.loads += '!'));
    await tavrekServices.CoreNavigator.navigate('/reload', { reset: true });
  });
  await expectPath(page, '/main/home/dashboard');
  await expect(page.locator('body')).toHaveAttribute('data-loads', 'undefined!');
});

test('a keyboard reaches the tabs, the user menu and other accounts', async ({ page, site }) => {
  await signIn(page, site, 'teacher');
  await signIn(page, site);
  await page.setViewportSize({ width: 1280, height: 800 });
  await page.goto('/main/more');
  await expect(tab(page, 'More')).toBeVisible();
  await account(page).focus();
  await page.keyboard.press('Tab');
  await expect(tab(page, 'More')).toBeFocused();
  await page.keyboard.press('ArrowDown');
  await expectPath(page, '/main/home/dashboard');
  await expect(tab(page, 'Home')).toBeFocused();

  await page.keyboard.press('Shift+Tab');
  await page.keyboard.press('Enter');
  await expect(page.getByRole('heading', { name: 'Siti Rahmawati' })).toBeVisible();
  expect(await accessibilityFaults(page)).toEqual([]);
  await button(page, 'Switch account').press('Enter');
  await page.getByRole('button', { name: 'Budi Santoso' }).press('Enter');

  await expectPath(page, '/main/home/dashboard');
  await expect(page.locator('ion-modal')).toHaveCount(0);
  await account(page).press('Enter');
  await expect(page.getByRole('heading', { name: 'Budi Santoso' })).toBeVisible();
});

test('each screen names the window and has the focus, and Back leads that to where somebody was', async ({
  page,
  site,
}) => {
  await openActivity(page, site, 2800);
  await expect(page).toHaveTitle('Questions about the mangroves - Tavrek');
  const discussion = page.getByRole('button', { name: 'Boat on Saturday' });
  await discussion.press('Enter');
  await expect(page).toHaveTitle('Boat on Saturday - Tavrek');
  await expect(page.getByRole('heading', { name: 'Boat on Saturday', level: 1 })).toBeFocused();
  await page.goBack();
  await expect(page).toHaveTitle('Questions about the mangroves - Tavrek');
  await expect(discussion).toBeFocused();

  // Beside its list, what is chosen leaves the focus there.
  await page.setViewportSize({ width: 1280, height: 800 });
  await openCourse(page, site, 2);
  const forum = page.locator('core-course-module').filter({ hasText: 'Questions about the' });
  await forum.locator('h3 button').press('Enter');
  await expect(page.getByText('One question for each discussion')).toBeVisible();
  const list = page.getByRole('heading', { name: 'Questions about the mangroves', level: 1 });
  await expect(list).toBeFocused();
});

test('a header shows what belongs to the tab below it', async ({ page }) => {
  await page.goto('/gallery/pages');
  const [reefs, biology] = ['Coral reefs', 'Biology, class 10'].map((title) =>
    page.locator('gallery-pages > .ion-page').filter({ hasText: title }),
  );

  await button(page, 'Options').press('Enter');
  await expect(page.getByRole('menuitem', { name: 'Synchronise now' })).toBeFocused();
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Space');
  await expect(page.getByRole('menuitemcheckbox')).not.toBeChecked();
  await page.keyboard.press('Escape');
  await expect(reefs.getByRole('button', { name: 'Options' })).toBeFocused();

  await biology.getByRole('tab', { name: 'Participants' }).click();
  await expect(biology.getByRole('button', { name: 'Search' })).toBeVisible();
  await biology.getByRole('button', { name: 'Options' }).click();
  await page.getByRole('menuitem', { name: 'Sort by name' }).click();
  await biology.getByRole('tab', { name: 'Course' }).click();
  await expect(biology.getByRole('button')).toHaveCount(0);

  const title = biology.locator('ion-title');
  await expect(title).toBeHidden();
  await biology.getByText('Week 12').scrollIntoViewIfNeeded();
  await expect(title).toBeVisible();
});

test.describe('The menu that people saw last', () => {
  test.use({ ownProfile: true });

  test('shows before the app is there, and keeps the tab that they tap', async ({ page, site }) => {
    await page.goto('/');
    await page.waitForFunction(() => 'tavrekServices' in window);
    await signIn(page, site);
    await page.goto('/main');
    // The menu's address leads on to its first page.
    await page.waitForFunction(() => localStorage.getItem('last-menu')?.includes('/dashboard'));

    // As on a slow phone.
    await page.addInitScript(() => {
      const { promise, resolve } = Promise.withResolvers<void>();
      const load = window.fetch;
      window.fetch = (...request) => promise.then(() => load(...request));
      Object.assign(window, { goOn: resolve });
    });
    await page.reload({ waitUntil: 'commit' });
    await page.locator('.last-menu', { hasText: 'My courses' }).waitFor();
    await page.locator('.last-menu').getByText('My courses').click();
    await page.evaluate(() => (window as unknown as { goOn(): void }).goOn());
    await expect(page).toHaveURL(/\/main\/courses/);
    await expect(page.locator('#start')).toHaveCount(0);

    // Nobody else gets to see it.
    await page.evaluate(() => tavrekServices.CoreSites.logout());
    await expect(page).toHaveURL(/\/login/);
    expect(await page.evaluate(() => localStorage.getItem('last-menu'))).toBeNull();
  });
});
