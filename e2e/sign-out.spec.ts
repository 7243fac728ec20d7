import type { Page } from '@playwright/test';

import { signIn } from './support/sign-in.ts';
import { expect, test } from './support/test.ts';

declare const tavrekServices: {
  CoreFilepool: {
    addToQueueByUrl(siteId: string, url: string): Promise<void>;
    getInternalUrlByUrl(siteId: string, url: string): Promise<string>;
  };
  CoreSites: {
    getCurrentSiteId(): string;
    logout(options: { forceLogout: boolean }): Promise<void>;
  };
  CoreUtils: { openFile(url: string): Promise<void> };
};

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });

async function signOut(page: Page): Promise<void> {
  await button(page, 'Your account').click();
  await button(page, 'Sign out').click();
  await expect(page.getByRole('heading', { name: 'Accounts' })).toBeVisible();
}

/** Opens a page by a tap that opens a window. */
async function opened(page: Page, name: string | RegExp): Promise<Page> {
  const opening = page.waitForEvent('popup');
  await button(page, name).click();

  return opening;
}

test('Whoever comes next is led to sign out the browser, too', async ({ page, site, server }) => {
  await site.configure({ appUrl: server.url, publicConfig: { typeoflogin: 2 } });
  const notice = page.getByText('This browser may still be signed in to');
  const signInOnSite = async (name: string) => {
    const browser = await opened(page, 'Sign in');
    const closing = browser.waitForEvent('close');
    await browser.getByRole('textbox', { name: 'User name' }).fill(name);
    await browser.getByLabel('Password').fill(name);
    await browser.getByLabel('Password').press('Enter');
    await closing;
  };
  await page.goto('/');
  await expect(button(page, 'Sign in')).toBeVisible();
  await expect(notice).toHaveCount(0);
  await signInOnSite('student');
  await signOut(page);

  // Without a connection nothing has changed.
  await expect(notice).toContainText(site.url.replace('http://', ''));
  await page.context().setOffline(true);
  await button(page, 'Sign out on the site').click();
  await button(page.getByRole('alertdialog').page(), 'OK').click();
  await page.context().setOffline(false);

  // It outlives the account.
  await button(page, 'Remove accounts').click();
  await button(page, 'Remove this account').click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).click();
  await expect(page.getByRole('heading', { name: 'Sign in' })).toBeVisible();
  await expect(notice).toHaveCount(1);
  const ending = await opened(page, 'Sign out on the site');
  await button(ending, 'Continue').click();
  await ending.getByLabel('Password').waitFor();
  await ending.close();
  await button(page, 'I have signed out there').click();
  await expect(notice).toHaveCount(0);

  await signInOnSite('student2');
  await button(page, 'Your account').click();
  await expect(page.getByRole('heading', { name: 'Made' })).toBeVisible();
});

test('Signing out ends every tab, and what was typed there waits for its author', async ({
  page,
  site,
}) => {
  const conversation = '/main/messages/discussion/user/5';
  const message = page.getByRole('textbox', { name: 'New message' });
  await signIn(page, site);
  await page.goto(conversation);
  await message.fill('Half a sen');

  const second = await page.context().newPage();
  await second.goto('/');
  await button(second, 'Use here').click();
  await signOut(second);
  // Nothing of the conversation is left behind the notice.
  await expect(message).toHaveCount(0);
  await expect(page.getByText('Made Pratama')).toHaveCount(0);
  await second.close();
  // The app may come back by itself, now that no other tab has it.
  const useHere = button(page, 'Use here');
  await page.addLocatorHandler(useHere, () => useHere.click());
  await expect(page.getByRole('heading', { name: 'Accounts' })).toBeVisible();
  await page.removeLocatorHandler(useHere);

  await signIn(page, site);
  await page.goto(conversation);
  await expect(message).toHaveValue('Half a sen');
});

test.describe('Files', () => {
  test.use({ isInstalled: true });

  test('open from the history until their owner signs out', async ({ page, site, context }) => {
    test.slow();
    await signIn(page, site);
    const address = await page.evaluate(async (siteUrl) => {
      const { CoreFilepool, CoreSites } = tavrekServices;
      const url = `${siteUrl}/pluginfile/1/local_tryout/sample/1/notes.txt`;
      await CoreFilepool.addToQueueByUrl(CoreSites.getCurrentSiteId(), url);
      return CoreFilepool.getInternalUrlByUrl(CoreSites.getCurrentSiteId(), url);
    }, site.url);
    const tab = await context.newPage();
    const open = async () => (await tab.goto(address))?.status();
    const openInApp = async () => {
      const opening = context.waitForEvent('response', (answer) => answer.url() === address);
      await page.evaluate((url) => tavrekServices.CoreUtils.openFile(url), address);
      return (await opening).status();
    };
    expect(await open()).toBe(200);

    await page.goto('/');
    await button(page, 'Your account').waitFor();
    // Nothing can be written any more.
    const devTools = await context.newCDPSession(page);
    const { origin } = new URL(page.url());
    await devTools.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: 1 });
    const leave = () => page.evaluate(() => tavrekServices.CoreSites.logout({ forceLogout: true }));
    await leave();
    expect(await open()).toBe(403);
    // Whoever signs in again has theirs in the app.
    await signIn(page, site);
    expect(await openInApp()).toBe(200);
    await leave();
    expect(await open()).toBe(403);
    await devTools.send('Storage.overrideQuotaForOrigin', { origin });
    await signIn(page, site, 'student2');
    expect(await openInApp()).toBe(403);
    expect(await open()).toBe(403);
    await expect(tab.getByText('Sign in again to open it.')).toBeVisible();

    await signIn(page, site);
    expect(await open()).toBe(200);
    await tab.close();
  });
});
