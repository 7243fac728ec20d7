import type { Page } from '@playwright/test';

import type { DemoSiteControl } from '../demo-site/control.ts';
import { untilLoaded } from './support/loaded.ts';
import { signIn } from './support/sign-in.ts';
import { keepSilent } from './support/silence.ts';
import { expect, test } from './support/test.ts';

/** The services that the app offers to tests. */
declare const tavrekServices: {
  CoreSites: {
    logout(options?: object): Promise<void>;
    getSite(): Promise<{ read(name: string, params: object, preSets: object): Promise<unknown> }>;
  };
  CoreNavigator: {
    navigate(path: string): Promise<boolean>;
    navigateToSitePath(path: string): Promise<boolean>;
  };
};

const field = (page: Page, name: string) => page.getByRole('textbox', { name, exact: true });
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const alert = (page: Page) => page.getByRole('alertdialog');

async function enter(page: Page, name: string): Promise<void> {
  await field(page, 'User name').fill(name);
  await field(page, 'Password').fill(name);
  await field(page, 'Password').press('Enter');
}

async function openCourse(page: Page): Promise<void> {
  await page.goto('/main/home');
  await button(page, 'Your account').waitFor();
  await page.evaluate(() => tavrekServices.CoreNavigator.navigateToSitePath('course/2'));
}

/** Another site on the same host. */
const otherSite = (site: DemoSiteControl) => site.url.replace(/[^/]+$/, 'elsewhere');

const screens = ['credentials', 'emailsignup', 'forgottenpassword'];

test('An address from outside names no other site than those of the app, nor an unprotected one', async ({
  page,
  site,
}) => {
  for (const screen of screens) {
    const foreign = encodeURIComponent(otherSite(site));
    for (const address of [`${screen};siteUrl=${foreign}`, `${screen}?siteUrl=${foreign}`]) {
      await page.goto(`/login/${address}`);
      await expect(alert(page)).toContainText("can't be used with this app");
      await page.keyboard.press('Escape');
      await expect(page.getByText(site.url)).toBeVisible();
      await page.goto('about:blank');
    }
  }

  const unprotected = encodeURIComponent(site.url.replace('http:', 'https:'));
  await page.goto(`/login/credentials;siteUrl=${unprotected}`);
  await expect(page.getByText(site.url)).toBeVisible();
  await expect(page).toHaveURL(/login\/credentials$/);
});

test.describe('Where any site can be used', () => {
  test.use({ configuration: 'url' });

  test('people are asked whether they know the one that a link names', async ({ page, site }) => {
    await page.goto(`/login/credentials;siteUrl=${encodeURIComponent(site.url)}`);
    await expect(alert(page)).toContainText(site.url.replace('http://', ''));
    await button(page, 'Cancel').click();
    await expect(field(page, 'Site address')).toHaveValue('');
    // Only once.
    await page.reload();
    await expect(field(page, 'Site address')).toBeVisible();
    await expect(alert(page)).toHaveCount(0);

    await page.goto(`/login/credentials;siteUrl=${encodeURIComponent(site.url)}`);
    await button(page, 'Continue').click();
    await enter(page, 'student');
    await expect(page).toHaveURL(/\/main/);
  });
});

test('The sign-in can be bookmarked', async ({ page }) => {
  for (const screen of screens) {
    await page.goto(`/login/${screen}`);
    await expect(field(page, 'User name')).toBeVisible();
    await expect(alert(page)).toHaveCount(0);
  }
  await enter(page, 'student');
  await expect(page).toHaveURL(/\/main/);
  await page.goto('/login/credentials');
  await expect(page).toHaveURL(/\/main/);
});

test.describe('While something takes long', () => {
  test.use({ configuration: 'url' });

  test('Back gives up a sign-in that takes long, and nobody is signed in after all', async ({
    page,
    site,
  }) => {
    const connect = async () => {
      await field(page, 'Site address').fill(site.url);
      await button(page, 'Connect').click();
    };
    await page.goto('/settings');
    await button(page, 'Back').waitFor();
    await page.evaluate(() => tavrekServices.CoreNavigator.navigate('/login/site'));
    let silence = await keepSilent(page, /tool_mobile_get_public_config/);
    await connect();
    await expect(page.getByRole('dialog', { name: 'Looking for the site' })).toBeVisible();
    await page.evaluate(() => history.back());
    await expect(page.getByRole('dialog')).toHaveCount(0);
    await silence.end();
    // The next try fails on the same page.
    await site.fail('tool_mobile_get_public_config', 'closed');
    await connect();
    await expect(alert(page)).toContainText('No site was found');
    await page.keyboard.press('Escape');
    await expect(page).toHaveURL(/login\/site$/);
    await connect();

    for (const call of [/webservice\/token/, /core_site_get_info/]) {
      silence = await keepSilent(page, call);
      await enter(page, 'student');
      await silence.begun;
      await expect(page.getByRole('dialog', { name: 'Loading' })).toBeVisible();
      await page.evaluate(() => history.back());
      await expect(page.getByRole('dialog')).toHaveCount(0);
      await silence.end();

      await expect(field(page, 'User name')).toHaveValue('student');
      await field(page, 'Password').fill('wrong');
      await field(page, 'Password').press('Enter');
      await expect(alert(page)).toBeVisible();
      await page.evaluate(() => history.back());
      await expect(alert(page)).toHaveCount(0);
      await expect(page).toHaveURL(/login\/credentials/);
    }
    await page.goto('/');
    await expect(page).toHaveURL(/login/);
  });
});

test('People go on where they were, or wanted to go, once they have signed in', async ({
  page,
  site,
}) => {
  const coursePage = /\/main\/home\/course\/2\/contents/;
  await signIn(page, site);
  await openCourse(page);
  await expect(page).toHaveURL(coursePage);
  const address = page.url();

  // The session ends, and the app notices it at the next start.
  await site.endSessions('student');
  await page.reload();
  await field(page, 'Password').fill('student');
  await field(page, 'Password').press('Enter');
  await expect(page).toHaveURL(address);
  await button(page, 'Back').click();
  await expect(page).toHaveURL(/\/main\/home/);

  // Or while somebody reads.
  await page.goForward();
  await expect(page).toHaveURL(address);
  await site.endSessions('student');
  await page.evaluate(async () => {
    const current = await tavrekServices.CoreSites.getSite();
    await current.read('core_user_get_preferences', {}, { readingStrategy: 2 }).catch(() => {});
  });
  await field(page, 'Password').fill('student');
  await field(page, 'Password').press('Enter');
  await expect(page).toHaveURL(address);

  // Somebody opens a copied address without being signed in.
  await page.evaluate(() => tavrekServices.CoreSites.logout());
  await expect(page).toHaveURL(/login\/sites/);
  await page.goto(address);
  await page.getByRole('button', { name: 'Siti Rahmawati' }).click();
  await expect(page).toHaveURL(address);

  // That was for once.
  await page.evaluate(() => tavrekServices.CoreSites.logout({ removeAccount: true }));
  await enter(page, 'student');
  await expect(page.locator('addon-block-timeline li').first()).toBeVisible();
  await expect(page).toHaveURL(/\/main\/home\/dashboard/);
});

test('Nothing of an account is left on the screen when another one is opened', async ({
  page,
  site,
}) => {
  await signIn(page, site);
  await openCourse(page);
  await expect(page).toHaveURL(/course\/2/);
  await signIn(page, site, 'teacher');
  // Menus close with their page.
  await expect(page).toHaveURL(/dashboard/);
  await button(page, 'Your account').click();
  await expect(page.getByRole('heading', { name: 'Budi Santoso' })).toBeVisible();
  await page.keyboard.press('Escape');
  await page.goBack();
  await expect(page).not.toHaveURL(/course\/2/);
});

test('Two quick taps add one account, and the list of accounts stays after a reload', async ({
  page,
  site,
}) => {
  await signIn(page, site);
  await page.goto('/main/home');
  await expect(page).toHaveURL(/dashboard/);
  await button(page, 'Your account').click();
  await button(page, 'Switch account').click();
  await button(page, 'Add an account').dblclick();
  await expect(page).toHaveURL(/login\/credentials/);
  await button(page, 'Back').click();
  await expect(page).toHaveURL(/login\/sites/);
  await page.reload();
  await expect(page.getByRole('button', { name: 'Siti Rahmawati' })).toBeVisible();
  await untilLoaded(page);
  await expect(page).toHaveURL(/login\/sites/);
});
