import type { Page } from '@playwright/test';

import type { DemoSiteControl } from '../demo-site/control.ts';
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
    getSite(): Promise<{ read(name: string, params: object, preSets: object): Promise<unknown> }>;
  };
};

/** Signs in without the login screens. */
async function signIn(page: Page, site: DemoSiteControl, name = 'student'): Promise<void> {
  await page.goto('/');
  await page.locator('ion-app').waitFor({ state: 'attached' });
  await page.evaluate(
    async ([url, username]) => {
      const { CoreSites } = tavrekServices;
      const { token, privateToken } = await CoreSites.getUserToken(url, username, username);
      await CoreSites.newSite(url, token, privateToken);
    },
    [site.url, name],
  );
}

/** Asks the site for something, as any screen does. Answers the code with which it refuses. */
const ask = (page: Page) =>
  page.evaluate(async () => {
    const site = await tavrekServices.CoreSites.getSite();
    return site.read('core_user_get_preferences', {}, { readingStrategy: 2 }).then(
      () => undefined,
      (error: { errorcode: string }) => error.errorcode,
    );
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
  await expect(page.getByRole('button', { name: 'Sign in' })).toBeVisible();

  // Saved: now the screen to sign in again can open.
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(page).toHaveURL(/login\/reconnect/);
  await expect(page.getByText('Sign in again to send')).toBeHidden();
});
