import type { Page } from '@playwright/test';

import { signIn } from './support/sign-in.ts';
import { expect, test } from './support/test.ts';

declare const tavrekServices: { CoreSites: { logout(): Promise<void> } };

const accentOf = (page: Page) =>
  page.evaluate(() => getComputedStyle(document.documentElement).getPropertyValue('--primary'));

test("a site's colours come with its account, and go with it", async ({ page, site, oldSite }) => {
  const branding = { brandingColors: { primary: 'rebeccapurple', text: 'no colour' } };
  await site.configure({ config: { tool_mobile_branding: JSON.stringify(branding) } });
  await signIn(page, site);
  // The sign-in page, which this way of signing in leaves open, shows the site as it looks to everybody.
  await page.goto('/main');
  await expect.poll(() => accentOf(page)).toBe('rebeccapurple');

  await page.evaluate(() => tavrekServices.CoreSites.logout());
  await expect.poll(() => accentOf(page)).not.toBe('rebeccapurple');
  await signIn(page, oldSite);
  expect(await accentOf(page)).not.toBe('rebeccapurple');
  // Its own styles could read the key to the files of the other account, whose picture waits for a copy on this device.
  await page.goto('/main/more/settings/sync');
  await expect(page.locator('core-sites-list [data-initials]')).toHaveCount(1);
  await expect(page.locator(`[src^="${site.url}/tokenpluginfile"]`)).toHaveCount(0);
});
