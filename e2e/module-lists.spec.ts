import type { Page } from '@playwright/test';

import { accessibilityFaults } from './support/accessibility.ts';
import { signIn } from './support/sign-in.ts';
import { expect, test } from './support/test.ts';

declare const tavrekServices: { CoreSites: { visitLink(url: string): Promise<void> } };

const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).filter({ visible: true });

const visit = (page: Page, address: string) =>
  page.evaluate((url) => tavrekServices.CoreSites.visitLink(url), address);

test('a link opens all pages of a course, by section, also without a connection', async ({
  page,
  site,
}) => {
  await signIn(page, site);
  await page.goto('/main/home/site');
  await page.getByRole('link', { name: 'All pages of Biology 11' }).click();
  await expect(page.getByRole('heading', { name: 'Pages', exact: true })).toBeVisible();
  await expect(page.getByRole('heading', { name: 'Trees that stand in the sea' })).toBeVisible();
  await expect(page.getByText('A food web to print')).toBeHidden();
  expect(await accessibilityFaults(page)).toEqual([]);

  await site.setUnreachable(true);
  await page.reload();
  await button(page, 'Three ways to live with salt, Page').click();
  await expect(page.getByText("Can't reach the site.")).toBeVisible();
  // The list may still be on its way out.
  await button(page, 'Back').last().click();
  await expect(button(page, 'Three ways to live with salt, Page')).toBeVisible();
});

test('a link of another site asks which account opens it', async ({ page, site, oldSite }) => {
  await signIn(page, site, 'student');
  await signIn(page, site, 'student2');
  await signIn(page, oldSite);
  await page.goto('/main/courses/my');
  await expect(page.getByRole('heading', { name: 'My courses' })).toBeVisible();

  void visit(page, `${site.url}/mod/page/index.php?id=2`);
  await expect(page.getByRole('dialog', { name: 'Choose an account' })).toBeVisible();
  await expect(page.getByText('/mod/page/index.php?id=2')).toBeVisible();
  expect(await accessibilityFaults(page)).toEqual([]);
  await button(page, /^Made Pratama/).click();

  await expect(page).toHaveURL(/\/course\/2\/list-mod-type/);
  await expect(button(page, 'Three ways to live with salt, Page')).toBeVisible();
});

test('a course of one activity opens on that activity', async ({ page, site }) => {
  await signIn(page, site);
  await page.goto('/main/courses/course/32');
  await expect(page.getByText('Press a clean cloth')).toBeVisible();
  await expect(page.getByRole('heading', { name: 'Look, call, press' }).first()).toBeVisible();
  await button(page, 'Mark as done: Look, call, press').click();
  await expect(button(page, 'Done: Look, call, press. Tap to take the mark back.')).toBeVisible();
});

test('a panel sums up an activity: its grades, its download and its course', async ({
  page,
  site,
}) => {
  await signIn(page, site, 'special');
  await page.goto('/main/courses/course/8/805/module-preview');
  await button(page, 'Information').click();
  await button(page, 'Grade 8.50').click();
  await expect(page.getByText('Well done!')).toBeVisible();
  expect(await accessibilityFaults(page)).toEqual([]);

  await signIn(page, site);
  await page.goto('/main/courses/mod_page/2/120');
  await button(page, 'Information').click();
  await button(page, 'Download “Three ways to live with salt”').click();
  await expect(page.getByText(/^Last downloaded:/)).toBeVisible();
  await page.getByRole('button', { name: /^Delete download/ }).click();
  await button(page, 'Delete').click();
  await expect(page.getByText(/^Last downloaded:/)).toBeHidden();
  await expect(button(page, 'Download “Three ways to live with salt”')).toBeEnabled();

  await page.getByRole('button', { name: /^Course/ }).click();
  await expect(page).toHaveURL(/\/course\/2\/contents$/);
});
