import type { Page } from '@playwright/test';

import { accessibilityFaults } from './support/accessibility.ts';
import { choose } from './support/controls.ts';
import { signIn } from './support/sign-in.ts';
import { expect, test } from './support/test.ts';

/** The services that the app offers to tests. */
declare const tavrekServices: {
  CoreAnalytics: { registerHandler(handler: object): void };
  CoreNavigator: { navigateToSitePath(path: string, options?: object): Promise<boolean> };
  CoreSettingsDelegate: { registerHandler(handler: object): void };
};

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const heading = (page: Page, name: string) => page.getByRole('heading', { name, exact: true });
const open = (page: Page, path: string, params = {}) =>
  page.evaluate(
    ([to, given]) => tavrekServices.CoreNavigator.navigateToSitePath(to, { params: given }),
    [path, params] as const,
  );

test('before signing in, another language keeps what was typed', async ({ page }) => {
  await page.goto('/');
  await page.getByRole('textbox', { name: 'User name' }).fill('student');
  await button(page, 'App settings').click();
  await button(page, 'General').click();
  await choose(page, 'Language', 'Bahasa Indonesia');

  // Whoever can't read the new language finds a word of the former one.
  await page.getByRole('alertdialog').getByRole('button', { name: 'Cancel' }).click();
  await expect(heading(page, 'General')).toBeVisible();
  await choose(page, 'Language', 'Bahasa Indonesia');
  await button(page, 'Pakai Bahasa Indonesia').click();
  await button(page, 'Kembali').click();
  await expect(heading(page, 'Umum')).toBeHidden();
  await button(page, 'Kembali').click();
  await expect(page.getByRole('textbox', { name: 'Nama pengguna' })).toHaveValue('student');
  // What the site says is in that language too, also at the next start.
  await expect(heading(page, 'SMA Nusantara')).toBeVisible();
  await page.reload();
  await expect(heading(page, 'SMA Nusantara')).toBeVisible();
});

test('with an account, all screens are made anew', async ({ page, site }) => {
  await signIn(page, site);
  await page.goto('/main/more');
  await button(page, 'App settings').click();
  await button(page, 'General').click();
  await choose(page, 'Language', 'Bahasa Indonesia');
  await button(page, 'Pakai Bahasa Indonesia').click();
  // Each tab is still where it was.
  await page.getByRole('tab', { name: 'Lainnya' }).click();
  await expect(heading(page, 'Umum')).toBeVisible();
});

test('text size and colours hold at once, and after a start', async ({ page, server }) => {
  server.configuration.forceColorScheme = undefined;
  const look = () =>
    page.evaluate(() => {
      const { fontSize, colorScheme } = getComputedStyle(document.documentElement);
      return `${parseFloat(fontSize).toFixed()} ${colorScheme}`;
    });
  await page.emulateMedia({ reducedMotion: 'reduce' });
  await page.goto('/settings/general');
  await choose(page, 'Colours', 'Dark');
  await page.getByRole('tab', { name: '120%' }).press('Enter');
  await expect.poll(look).toBe('19 dark');
  expect(await accessibilityFaults(page)).toEqual([]);

  await page.reload();
  await expect(heading(page, 'General')).toBeVisible();
  expect(await look()).toBe('19 dark');

  // An address that somebody copied leads on to the rest of the app.
  await button(page, 'Back').click();
  await expect(heading(page, 'General')).toBeHidden();
  await button(page, 'Back').click();
  await expect(page.getByRole('textbox', { name: 'User name' })).toBeVisible();
});

test('each part of the settings opens beside their list, and what is behind it on its own', async ({
  page,
  site,
}) => {
  await signIn(page, site, 'teacher');
  await signIn(page, site);
  await page.setViewportSize({ width: 1280, height: 800 });
  await page.goto('/settings');
  await expect(heading(page, 'General')).toBeVisible();

  await button(page, 'Space on this device').click();
  await button(page, 'Delete what this device keeps of Nusantara Secondary School').first().click();
  await expect(page.getByRole('alertdialog')).toContainText("Work that wasn't sent yet stays");
  await button(page, 'Cancel').click();

  await button(page, 'Synchronisation').click();
  await button(page, 'Synchronise now').first().click();
  await expect(page.getByText('Everything is up to date')).toBeVisible();
  await page.context().setOffline(true);
  await expect(page.getByText('You need a connection')).toBeVisible();
  await expect(button(page, 'Synchronise now')).toHaveCount(0);
  await page.context().setOffline(false);

  await button(page, 'About').click();
  await button(page, 'Open-source licences').click();
  await expect(button(page, 'General')).toBeHidden();
  await page.getByRole('searchbox').fill('dompurify');
  await expect(page.getByRole('heading', { level: 2 })).toHaveCount(1);
  expect(await accessibilityFaults(page)).toEqual([]);
  await button(page, 'Back').click();
  await expect(heading(page, 'About')).toBeVisible();
});

test('a choice that could not be passed on is taken back', async ({ page }) => {
  await page.goto('/settings');
  await button(page, 'General').waitFor();
  await page.evaluate(() =>
    tavrekServices.CoreAnalytics.registerHandler({
      name: 'counting',
      appLevelEnabled: true,
      isEnabled: async () => true,
      logEvent: async () => {},
      enableAnalytics: () => Promise.reject(new Error('The counter does not answer')),
    }),
  );
  await button(page, 'General').click();
  const toggle = page.getByRole('switch', { name: 'Help to improve the app' });
  await expect(toggle).toBeChecked();
  await toggle.click();
  await expect(page.getByRole('alertdialog')).toContainText('The counter does not answer');
  await button(page, 'OK').click();
  await expect(toggle).toBeChecked();
});

test('the preferences of a site come from its features, and synchronise it', async ({
  page,
  site,
}) => {
  await signIn(page, site);
  await page.goto('/main/more');
  await heading(page, 'More').waitFor();
  await page.evaluate(() => {
    const toggled = { title: 'Fingerprint', toggleChecked: false, toggle: async () => {} };
    tavrekServices.CoreSettingsDelegate.registerHandler({
      name: 'Fingerprint',
      isEnabled: async () => true,
      getDisplayData: () => toggled,
    });
  });
  await open(page, 'preferences');
  await page.getByRole('switch', { name: 'Fingerprint' }).click();
  await expect(page.getByRole('switch', { name: 'Fingerprint' })).toBeChecked();
  expect(await accessibilityFaults(page)).toEqual([]);

  const synchronise = button(page, 'Synchronise now');
  await page.context().setOffline(true);
  await expect(synchronise).toBeDisabled();
  await expect(page.getByText('You need a connection')).toBeVisible();
  await page.context().setOffline(false);
  await site.configure({
    config: { tool_mobile_disabledfeatures: 'CoreSettingsDelegate_Fingerprint' },
  });
  await synchronise.click();
  await expect(page.getByText('Everything is up to date')).toBeVisible();
  await expect(page.getByRole('switch')).toHaveCount(0);
});
