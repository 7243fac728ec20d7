import type { Page } from '@playwright/test';

import type { DemoSiteControl } from '../../demo-site/control.ts';

declare const tavrekServices: {
  CoreSites: {
    getUserToken(
      url: string,
      name: string,
      password: string,
    ): Promise<{ token: string; privateToken: string }>;
    newSite(url: string, token: string, privateToken: string): Promise<string>;
  };
};

/** Adds an account without the login screens, and makes it the current one. */
export async function signIn(page: Page, site: DemoSiteControl, name = 'student'): Promise<void> {
  if (page.url() === 'about:blank') {
    await page.goto('/');
    await page.locator('ion-app').waitFor({ state: 'attached' });
  }
  await page.evaluate(
    async ([url, username]) => {
      const { CoreSites } = tavrekServices;
      const { token, privateToken } = await CoreSites.getUserToken(url, username, username);
      await CoreSites.newSite(url, token, privateToken);
    },
    [site.url, name],
  );
}
