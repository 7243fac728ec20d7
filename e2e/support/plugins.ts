import { readFileSync } from 'node:fs';

import type { Page } from '@playwright/test';

import type { DemoSiteControl } from '../../demo-site/control.ts';
import type { AppServer } from './app-server.ts';
import { signIn } from './sign-in.ts';

/** The files of the built app that only plug-ins need. */
export const pluginFiles = ({ folder }: AppServer): string[] =>
  JSON.parse(readFileSync(`${folder}/sw.js`, 'utf8').match(/PLUGIN_FILES = (\[.*?\])/)![1]);

/** Whether the policy of the page lets plug-ins run. */
export const allowsScripts = (page: Page) =>
  page
    .locator('[http-equiv="Content-Security-Policy"]')
    .getAttribute('content')
    .then((policy) => !!policy?.includes("'unsafe-eval'"));

/**
 * Gives the site its plug-ins, signs somebody in, and opens the main menu on a page that may run them, without waiting for the
 * app to start anew by itself. It takes `isInstalled`.
 */
export async function signInWithPlugins(
  page: Page,
  site: DemoSiteControl,
  name = 'student',
): Promise<void> {
  await site.configure({ plugins: true });
  await signIn(page, site, name);
  await page.evaluate(async () => {
    await Promise.all([caches.open('site-plugins'), navigator.serviceWorker.ready]);
  });
  await page.goto('/main');
  await page.getByRole('tab', { name: 'Dashboard' }).waitFor();
}
