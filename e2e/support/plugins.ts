import type { Page } from '@playwright/test';

import type { DemoSiteControl } from '../../demo-site/control.ts';
import { signIn } from './sign-in.ts';

/** Whether the policy of the page lets plug-ins run. */
export const allowsScripts = (page: Page) =>
  page
    .locator('[http-equiv="Content-Security-Policy"]')
    .getAttribute('content')
    .then((policy) => !!policy?.includes("'unsafe-eval'"));

/** Gives the site its plug-ins, signs somebody in, and has the app start anew to run them. It takes `ownProfile`. */
export async function signInWithPlugins(
  page: Page,
  site: DemoSiteControl,
  name = 'student',
): Promise<void> {
  await site.configure({ plugins: true });
  await signIn(page, site, name);
  await page.waitForFunction(async () => caches.has('site-plugins'));
  await page.evaluate(() => navigator.serviceWorker.ready);
  await page.goto('/main');
}
