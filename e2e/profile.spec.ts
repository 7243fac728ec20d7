import type { Page } from '@playwright/test';

import { accessibilityFaults } from './support/accessibility.ts';
import { signIn } from './support/sign-in.ts';
import { expect, test } from './support/test.ts';

/** The services that the app offers to tests. */
declare const tavrekServices: {
  CoreEvents: { trigger(name: string, data: object, siteId: string): void };
  CoreSites: { getCurrentSiteId(): string };
};

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const heading = (page: Page, name: string) => page.getByRole('heading', { name, exact: true });

test('people see what others tell about themselves, and change their own picture', async ({
  page,
  site,
}) => {
  await signIn(page, site);
  await page.goto('/main/more/user/about;userId=3');
  await expect(heading(page, 'Budi Santoso')).toBeVisible();
  await expect(page.getByText('fotografi')).toBeVisible();
  await expect(page.getByText('Asia/Jakarta')).toBeVisible();
  const webPage = page.getByRole('link', { name: 'www.budi-santoso.example' });
  await expect(webPage).toHaveAttribute('href', 'https://www.budi-santoso.example');
  await expect(button(page, 'Choose a new picture')).toHaveCount(0);

  await page.goto('/main/more');
  await button(page, 'Your account').click();
  await page.getByRole('button', { name: 'Siti Rahmawati' }).click();
  const mail = page.getByRole('link', { name: 'student@sma-nusantara.example' });
  await expect(mail).toHaveAttribute('href', 'mailto:student@sma-nusantara.example');
  expect(await accessibilityFaults(page)).toEqual([]);

  // Somebody else's profile was read anew elsewhere.
  await page.evaluate(() => {
    const user = { id: 3, fullname: 'Budi Santoso', email: 'budi@school.example' };
    const siteId = tavrekServices.CoreSites.getCurrentSiteId();
    tavrekServices.CoreEvents.trigger('user_profile_refreshed', { userId: 3, user }, siteId);
  });
  await expect(mail).toBeVisible();

  const picture = page.locator('page-core-user-about img.userpicture');
  const former = await picture.getAttribute('src');
  const chooser = page.waitForEvent('filechooser');
  await button(page, 'Choose a new picture').click();
  await (await chooser).setFiles('public/assets/img/icon-192.png');
  await expect(picture).not.toHaveAttribute('src', former!);
  await expect(picture).toBeVisible();
});

test('a site that wants more of a profile says so, and lets people go on after that', async ({
  page,
  site,
}) => {
  await signIn(page, site, 'incomplete');
  // Whatever the app asks the site for now.
  await page.goto('/main');
  await expect(heading(page, 'Complete your profile')).toBeVisible();

  // Whoever has no time for it now leaves nobody else in their account.
  await button(page, 'Sign out').click();
  await page.getByRole('button', { name: 'Kartika Sari' }).click();
  const password = page.getByRole('textbox', { name: 'Password' });
  await password.fill('incomplete');
  await password.press('Enter');

  const popup = page.waitForEvent('popup');
  await button(page, 'Complete my profile').click();
  const form = await popup;
  await form.getByLabel('Town').fill('Bogor');
  await form.getByLabel('Class').selectOption('10 B');
  await form.getByLabel('Locker').fill('<C 7>');
  await form.getByLabel('At this school since').fill('2026-07-13');
  await form.getByLabel('Can swim').check();
  await form.getByLabel('Helps others with').fill('Maths\nGames');
  await form.getByRole('button').first().click();
  await form.getByText('Thank you').waitFor();
  await form.close();
  await expect(page.getByRole('tab', { name: 'More' })).toBeVisible();

  await button(page, 'Your account').click();
  await page.getByRole('button', { name: 'Kartika Sari' }).click();
  const details = page.locator('page-core-user-about');
  for (const answer of ['Bogor', '10 B', '<C 7>', '13 Jul 2026', 'Yes', 'Maths']) {
    await expect(details).toContainText(answer);
  }
});
