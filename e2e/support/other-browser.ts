import type { Browser, BrowserContext, Page } from '@playwright/test';

import type { DemoSiteControl } from '../../demo-site/control.ts';
import { signIn } from './sign-in.ts';

/** Another browser, in which somebody else uses the same site. Close its context at the end. */
export async function openOtherBrowser(
  browser: Browser,
  url: string,
  site: DemoSiteControl,
  name: string,
): Promise<{ page: Page; context: BrowserContext }> {
  const context = await browser.newContext({ baseURL: url, serviceWorkers: 'block' });
  const page = await context.newPage();
  await page.goto('/');
  await page.locator('ion-app').waitFor({ state: 'attached' });
  await signIn(page, site, name);

  return { page, context };
}
