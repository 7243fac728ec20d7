import type { Page } from '@playwright/test';

import type { DemoSiteControl } from '../demo-site/control.ts';
import type { ConfigurationName } from '../tools/configurations.ts';
import { accessibilityFaults } from './support/accessibility.ts';
import { signIn } from './support/sign-in.ts';
import { expect, test } from './support/test.ts';

/** The services that the app offers to tests. */
declare const tavrekServices: {
  CoreSites: {
    getSite(): Promise<{ read(name: string, params: object, preSets: object): Promise<unknown> }>;
  };
};

/** Asks the site for something, as any screen does. Answers the code with which it refuses. */
const ask = (page: Page) =>
  page.evaluate(async () => {
    const site = await tavrekServices.CoreSites.getSite();
    return site.read('core_user_get_preferences', {}, { readingStrategy: 2 }).then(
      () => undefined,
      (error: { errorcode: string }) => error.errorcode,
    );
  });

const field = (page: Page, name: string) => page.getByRole('textbox', { name, exact: true });
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const alert = (page: Page) => page.getByRole('alertdialog');

/** Fills in the screen for name and password. */
async function enter(page: Page, name: string, password = name): Promise<void> {
  await field(page, 'User name').fill(name);
  await field(page, 'Password').fill(password);
  await field(page, 'Password').press('Enter');
}

/** Opens the menu of the person who is signed in. */
async function openUserMenu(page: Page, name: string): Promise<void> {
  await button(page, 'Your account').click();
  await expect(page.getByRole('heading', { name })).toBeVisible();
}

/** From the first screen to that for name and password, as each configuration of the app wants it. */
const ways: Record<ConfigurationName, (page: Page, site: DemoSiteControl) => Promise<void>> = {
  own: async () => {},
  oneSite: async () => {},
  twoSites: async (page) => page.getByRole('button', { name: /^Tavrek(?! Lama)/ }).click(),
  url: async (page, site) => {
    await field(page, 'Site address').fill(site.url.replace('http://', ''));
    await button(page, 'Connect').click();
  },
  finder: async (page, site) => {
    await field(page, 'School name or site address').fill(site.url.replace('http://', ''));
    await page.getByRole('button', { name: 'Connect to this address' }).click();
  },
};

for (const [configuration, findSite] of Object.entries(ways) as [
  ConfigurationName,
  (typeof ways)['own'],
][]) {
  test.describe(`Sites offered as in "${configuration}"`, () => {
    test.use({ configuration });

    test('people get in, and are still there after a reload', async ({ page, site }) => {
      await page.goto('/');
      await page.getByRole('textbox').or(page.getByRole('listitem')).first().waitFor();
      expect(await accessibilityFaults(page)).toEqual([]);
      await findSite(page, site);
      await enter(page, 'student');
      await openUserMenu(page, 'Siti Rahmawati');
      await page.reload();
      await openUserMenu(page, 'Siti Rahmawati');
    });
  });
}

test.describe('People who type an address', () => {
  test.use({ configuration: 'url' });

  test('get on, or learn why not', async ({ page, demoSites }) => {
    for (const [path, screen] of [
      ['moved', 'Sign in'],
      ['dead', 'Sign in'],
      ['browser-login', 'Sign in'],
      ['maintenance', "Can't connect"],
      ['refuses-webservicesnotenabled', "This site doesn't work with the app"],
    ]) {
      await page.goto('/');
      await field(page, 'Site address').fill(`${demoSites.current}/${path}`);
      await button(page, 'Connect').click();
      if (path === 'dead') {
        // Another site on the same host may be meant, or not.
        await alert(page).getByRole('button', { name: 'Continue' }).click();
      }
      await expect(page.getByRole('heading', { name: screen })).toBeVisible();
    }
  });
});

test('A sign-in that fails says why, and keeps what was typed', async ({ page, site }) => {
  const logs: string[] = [];
  page.on('console', (message) => logs.push(message.text()));
  await page.goto('/');

  for (const [name, password, message] of [
    ['student', 'Tebak-123', 'Wrong user name or password'],
    ['unconfirmed', 'unconfirmed', 'Open the link in the e-mail'],
    ['suspended', 'suspended', 'suspended'],
  ]) {
    await enter(page, name, password);
    await expect(alert(page)).toContainText(message);
    await page.keyboard.press('Escape');
    await expect(field(page, 'User name')).toHaveValue(name);
  }

  await page.context().setOffline(true);
  await enter(page, 'student');
  await expect(alert(page)).toContainText('Check your connection');
  await page.keyboard.press('Escape');
  await page.context().setOffline(false);
  await site.setUnreachable(true);
  await field(page, 'Password').press('Enter');
  await expect(alert(page)).toContainText("Can't reach the site");
  await page.keyboard.press('Escape');

  await site.setUnreachable(false);
  await field(page, 'Password').press('Enter');
  await openUserMenu(page, 'Siti Rahmawati');

  const kept = await page.evaluate(() =>
    JSON.stringify([{ ...sessionStorage }, { ...localStorage }]),
  );
  expect(logs.join() + kept).not.toContain('Tebak-123');
});

test('Two accounts on one device, each with its own session', async ({ page }) => {
  test.slow();
  await page.goto('/');
  await enter(page, 'student');
  await openUserMenu(page, 'Siti Rahmawati');
  await button(page, 'Switch account').click();
  await button(page, 'Add an account').click();
  await enter(page, 'student2');
  await openUserMenu(page, 'Made');

  // Whoever switches stays signed in.
  await button(page, 'Switch account').click();
  await page.getByRole('button', { name: 'Siti Rahmawati' }).click();
  await openUserMenu(page, 'Siti Rahmawati');

  // Whoever logs out needs the password again.
  await button(page, 'Sign out').click();
  await expect(page.getByRole('button', { name: /Made.+Signed in/ })).toBeVisible();
  await page.getByRole('button', { name: /Siti Rahmawati.+Signed out/ }).click();
  await expect(page.getByRole('heading', { name: 'Sign in again' })).toBeVisible();
  await field(page, 'Password').fill('student');
  await field(page, 'Password').press('Enter');
  await openUserMenu(page, 'Siti Rahmawati');

  // That holds in all tabs, for the account in use and for the other one.
  const second = await page.context().newPage();
  await second.goto('/');
  await button(second, 'Use here').click();
  await openUserMenu(second, 'Siti Rahmawati');
  await button(second, 'Sign out').click();
  await second.getByRole('button', { name: 'Made' }).click();
  await openUserMenu(second, 'Made');
  await button(second, 'Sign out').click();
  await second.getByRole('button', { name: 'Siti Rahmawati' }).click();
  await expect(field(second, 'Password')).toBeVisible();
  await button(page, 'Use here').click();
  await expect(field(page, 'Password')).toBeVisible();
  await button(page, 'Back').click();
  await page.getByRole('button', { name: 'Made' }).click();
  await expect(page.getByRole('heading', { name: 'Sign in again' })).toBeVisible();
});

test.describe('Without a connection', () => {
  test.use({ ownProfile: true });

  test('people who are signed in get in', async ({ page }) => {
    await page.goto('/');
    await enter(page, 'student');
    await openUserMenu(page, 'Siti Rahmawati');
    await page.evaluate(() => navigator.serviceWorker.ready);
    await page.context().setOffline(true);
    await page.reload();
    await openUserMenu(page, 'Siti Rahmawati');
  });
});

test('A session that ends takes nothing away from somebody who writes', async ({ page, site }) => {
  await signIn(page, site);
  await page.goto('/gallery/dialogs');
  await page.getByRole('button', { name: 'Modal', exact: true }).click();
  const note = page.getByRole('textbox', { name: 'Note' });
  await note.fill('Written on the train');

  await site.endSessions('student');
  expect(await ask(page)).toBe('sessionended');
  await expect(page.getByText('Sign in again to send')).toBeVisible();
  await expect(note).toHaveValue('Written on the train');

  // They can sign in beside their text.
  await button(page, 'Sign in').click();
  await field(page, 'Password').fill('student');
  await field(page, 'Password').press('Enter');
  await expect(page.getByText('Sign in again to send')).toBeHidden();
  await expect(note).toHaveValue('Written on the train');
  expect(await ask(page)).toBeUndefined();

  // Or save it first: then the screen to sign in again opens.
  await site.endSessions('student');
  expect(await ask(page)).toBe('sessionended');
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(page).toHaveURL(/login\/reconnect/);
  await expect(page.getByText('Sign in again to send')).toBeHidden();
});
