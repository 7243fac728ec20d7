import type { Page } from '@playwright/test';

import { accessibilityFaults } from './support/accessibility.ts';
import { signIn } from './support/sign-in.ts';
import { expect, test } from './support/test.ts';

declare const tavrekServices: { CoreSites: { visitLink(url: string): Promise<void> } };

const button = (page: Page, name: string) =>
  page.getByRole('button', { name, exact: true }).filter({ visible: true });
const link = (page: Page, name: string) => page.getByRole('link', { name, exact: true });
const tab = (page: Page) => page.getByRole('tab', { name: 'Site home' });

test('the site home shows the school’s texts, links and news, and leads to its courses', async ({
  page,
  site,
}) => {
  await signIn(page, site);
  await page.goto('/main/home');
  await tab(page).click();
  await expect(page.getByText('The school office')).toBeVisible();
  await expect(button(page, 'News from school, Forum')).toBeVisible();
  expect(await accessibilityFaults(page)).toEqual([]);

  for (const [name, path] of [
    ['All courses', /\/courses\/list;mode=all$/],
    ['Categories', /\/courses\/categories/],
    ['Search for courses', /\/courses\/list;mode=search$/],
  ] as const) {
    await button(page, name).first().click();
    await expect(page).toHaveURL(path);
    await button(page, 'Back').click();
    await expect(page).toHaveURL(/\/main\/home\/site$/);
    // While it slides away, the page still has its own.
    await expect(button(page, 'Back')).toHaveCount(0);
  }

  await link(page, 'House rules').click();
  await expect(page.getByText('Phones stay in the bag')).toBeVisible();
  await button(page, 'Back').click();

  // As often as somebody wants to know.
  for (let time = 0; time < 2; time++) {
    await link(page, 'What’s for lunch?').click();
    await expect(page.getByText('chicken soup')).toBeVisible();
    await button(page, 'Close').click();
    await expect(page.getByText('chicken soup')).toBeHidden();
  }

  await site.setUnreachable(true);
  await page.reload();
  await expect(page.getByText('The school office')).toBeVisible();
  await expect(button(page, 'News from school, Forum')).toBeVisible();
});

test('only the site’s own address opens its home; other pages stay in the browser', async ({
  page,
  site,
}) => {
  await signIn(page, site);
  await page.goto('/main/home/site');
  await link(page, 'Everybody at school').click();
  await expect(page.getByRole('alertdialog')).toContainText('This opens outside the app');
  await button(page, 'Cancel').click();

  await page.getByRole('tab', { name: 'My courses' }).click();
  await expect(page).toHaveURL(/\/main\/courses\/my$/);
  await page.evaluate(
    (url) => tavrekServices.CoreSites.visitLink(url),
    `${site.url}/index.php?redirect=0`,
  );
  await expect(page).toHaveURL(/\/main\/home\/site$/);
});

test('the site decides what its home shows, and whether there is one', async ({ page, site }) => {
  await site.configure({ config: { numsections: '0', frontpageloggedin: '3' } });
  await signIn(page, site);
  await page.goto('/main/home');
  await tab(page).click();
  await expect(button(page, 'Categories')).toBeVisible();
  await expect(page.getByText('The school office')).toBeHidden();

  await site.configure({
    config: { tool_mobile_disabledfeatures: 'CoreMainMenuDelegate_CoreSiteHome' },
  });
  await signIn(page, site, 'student2');
  // An old address leads on to what there is.
  await page.goto('/main/home/site');
  await expect(page).toHaveURL(/\/main\/home\/dashboard$/);
  await expect(page.getByRole('heading', { name: 'My courses' })).toBeVisible();
  await expect(tab(page)).toBeHidden();
});
