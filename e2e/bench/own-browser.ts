import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { chromium, type LaunchOptions, type Page } from '@playwright/test';

/**
 * A browser with a profile on the disk, as people have it: in private windows, another process keeps the files of the app
 * in memory.
 */
export async function openBrowser(
  options: LaunchOptions | undefined,
): Promise<{ page: Page; close(): Promise<void> }> {
  const profile = await mkdtemp(join(tmpdir(), 'profile-'));
  const context = await chromium.launchPersistentContext(profile, {
    ...options,
    viewport: { width: 390, height: 844 },
    locale: 'en',
  });

  return {
    page: await context.newPage(),
    close: async () => {
      await context.close();
      await rm(profile, { recursive: true, force: true });
    },
  };
}

/** Waits until the service worker keeps the page, and serves all its files. */
export async function storeForWorkOffline(page: Page): Promise<void> {
  await page.evaluate(async () => void (await navigator.serviceWorker.ready));
  // From now on, it serves all files. The bare page keeps those that it has served.
  await page.reload();
  await page.waitForTimeout(2000);
}
