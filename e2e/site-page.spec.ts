import type { Page } from '@playwright/test';

import type { DemoSiteControl } from '../demo-site/control.ts';
import { accessibilityFaults } from './support/accessibility.ts';
import { expect, test } from './support/test.ts';

/** The services that the app offers to tests. */
declare const tavrekServices: {
  CoreSites: {
    getUserToken(
      url: string,
      name: string,
      password: string,
    ): Promise<{ siteUrl: string; token: string; privateToken: string }>;
    newSite(url: string, token: string, privateToken: string): Promise<string>;
    logout(): Promise<void>;
  };
};

const field = (page: Page) => page.getByRole('textbox', { name: /site address/i });
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const alert = (page: Page) => page.getByRole('alertdialog');

async function expectAccessible(page: Page): Promise<void> {
  for (const colorScheme of ['', 'scheme-dark']) {
    await page.evaluate((name) => (document.documentElement.className = name), colorScheme);
    // Again while something fades: half-faded texts have too little contrast.
    await expect(async () => {
      expect(await accessibilityFaults(page)).toEqual([]);
    }).toPass({ timeout: 15_000 });
  }
}

test.describe('A typed address', () => {
  test.use({ configuration: 'url' });

  test('leads to its site, however it is written', async ({ page, site }) => {
    const { host, pathname } = new URL(site.url);
    await page.goto('/');

    for (const typed of [
      host + pathname,
      ` HTTP://LocalHost:${new URL(site.url).port} ${pathname}/ `,
      `<${site.url}/course/view.php?id=2>,`,
      `${host}${pathname}/my/`,
      `http:/${host}${pathname}`,
      `${site.url}/?lang=en`,
      `${host}${pathname}#top`,
      `http://ani:rahasia@${host}${pathname}`,
    ]) {
      await field(page).fill(typed);
      await field(page).press('Enter');
      await expect(page).toHaveURL(/login\/credentials/);
      // The page of the address before may still be on its way out.
      await expect(page.getByText(site.url).last()).toBeVisible();

      await page.goBack();
      await expect(field(page)).toHaveValue(typed);
    }
  });

  test('that fails says why, and stays', async ({ page, site }) => {
    await page.goto('/');
    await expect(button(page, 'Connect')).toBeDisabled();
    await expectAccessible(page);

    const refusing = `${new URL(site.url).origin}/refuses-webservicesnotenabled`;
    for (const [typed, message] of [
      ['campus.example', 'only an example'],
      ['http://localhost:9', 'No site was found at this address'],
      [refusing, "doesn't let this app in"],
    ]) {
      await field(page).fill(typed);
      await field(page).press('Enter');
      await expect(alert(page)).toContainText(message);
      await page.keyboard.press('Escape');
      await expect(field(page)).toBeFocused();
      await expect(field(page)).toHaveValue(typed);
    }

    // Its own pages open beside the app.
    await field(page).fill(refusing.replace('http://', ''));
    await field(page).press('Enter');
    const [window] = await Promise.all([
      page.waitForEvent('popup'),
      button(page, 'Open in browser').click(),
    ]);
    expect(window.url()).toContain(refusing);
    await expect(page).toHaveURL(/login\/site$/);

    await page.context().setOffline(true);
    await button(page, 'Connect').click();
    await expect(alert(page)).toContainText('Check your connection');
  });

  test('can wait until somebody knows what the app is for', async ({ page, server }) => {
    server.configuration = { ...server.configuration, enableonboarding: true };
    await page.goto('/');
    await button(page, "I'm a teacher").click();
    await button(page, 'Back').click();
    await button(page, "I'm a learner").click();
    await expect(button(page, "I'm a learner")).toBeHidden();
    await page.reload();

    await button(page, 'Need help?').click();
    await expect(page.getByRole('heading', { name: 'Help' })).toBeVisible();
    const [first, second] = ["Where do I find my site's address?", "What if my site isn't found?"];
    await button(page, first).click();
    await expect(page.getByText('at the top of the window')).toBeVisible();
    await button(page, second).click();
    await expect(button(page, first)).toHaveAttribute('aria-expanded', 'false');
    await expectAccessible(page);
  });
});

test.describe('A site of the list', () => {
  test.use({ configuration: 'twoSites' });

  test("isn't replaced by another one at the same host when it is away", async ({ page, site }) => {
    await site.setUnreachable(true);
    await page.goto('/');
    await page.getByRole('button', { name: /^Tavrek(?! Lama)/ }).click();
    await expect(alert(page)).toContainText("Can't reach the site");
    await expect(page).toHaveURL(/login\/site$/);
  });
});

test.describe('The site finder', () => {
  test.use({ configuration: 'finder' });

  test('shows what was looked for last, and says when it fails', async ({ page, site }) => {
    const result = (name: string) => page.getByRole('button', { name });
    await page.goto('/');

    await site.delay('local_apps_find_sites', 3_000);
    const lateAnswer = page.waitForResponse(
      (response) => !!response.request().postData()?.includes('komodo'),
    );
    await field(page).fill('komodo');
    await expect.poll(async () => (await site.calls('local_apps_find_sites')).length).toBe(1);
    await field(page).fill('merapi');
    await expect(result('SMA Merapi')).toBeVisible();
    await lateAnswer;
    await expect(result('SMA Komodo')).toBeHidden();
    await expectAccessible(page);

    await site.fail('local_apps_find_sites', 'servererror');
    await field(page).fill('komodo');
    await expect(page.getByText("The search didn't work")).toBeVisible();
    await button(page, 'Try again').click();
    await result('SMA Komodo').click();
    await expect(page).toHaveURL(/login\/credentials/);
  });
});

test.describe('Accounts on the device', () => {
  test.use({ configuration: 'twoSites' });

  async function signIn(page: Page, { url }: DemoSiteControl, name: string): Promise<void> {
    await page.evaluate(
      async ([siteUrl, username]) => {
        const { CoreSites } = tavrekServices;
        const answer = await CoreSites.getUserToken(siteUrl, username, username);
        await CoreSites.newSite(answer.siteUrl, answer.token, answer.privateToken);
      },
      [url, name],
    );
  }

  test('are opened, added and removed', async ({ page, site, oldSite }) => {
    await page.goto('/');
    await expect(page.getByRole('button', { name: 'Tavrek Lama' })).toBeVisible();
    await signIn(page, site, 'student');
    await signIn(page, oldSite, 'teacher');
    await page.evaluate(() => tavrekServices.CoreSites.logout());

    await expect(page.getByRole('heading', { name: 'Accounts' })).toBeVisible();
    await expectAccessible(page);
    await button(page, 'Add an account').click();
    await expect(page.getByRole('button', { name: 'Tavrek Lama' })).toBeVisible();
    await button(page, 'Back').click();

    await page.getByRole('button', { name: 'Siti Rahmawati' }).click();
    await expect(page).toHaveURL(/\/main/);
    await page.evaluate(() => tavrekServices.CoreSites.logout());

    for (const name of ['Siti Rahmawati', 'Budi Santoso']) {
      await button(page, 'Remove accounts').click();
      const account = page.getByRole('listitem').filter({ hasText: name });
      await account.getByRole('button', { name: 'Remove this account' }).click();
      await expect(alert(page)).toContainText(name);
      await button(page, 'Delete').click();
      await expect(account).toBeHidden();
    }
    await expect(page).toHaveURL(/login\/site$/);
  });
});
