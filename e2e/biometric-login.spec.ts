import type { Page } from '@playwright/test';

import { accessibilityFaults } from './support/accessibility.ts';
import { button, openActivity } from './support/course.ts';
import { signIn } from './support/sign-in.ts';
import { expect, test } from './support/test.ts';

declare const tavrekServices: {
  CoreSites: { getSitesIds(): Promise<string[]> };
  CoreSecureStorage: { get(siteId: string, name: string): Promise<string | undefined> };
};

test.use({ ownProfile: true });

const PHONE = 'Mozilla/5.0 (Linux; Android 15) Chrome/140.0.0.0 Mobile Safari/537.36';

/** Makes the browser that of a phone with a sensor. Answers what lays the finger on it or takes it away, and what counts the phone's keys. */
async function addSensor(page: Page) {
  const devTools = await page.context().newCDPSession(page);
  await devTools.send('Emulation.setUserAgentOverride', { userAgent: PHONE });
  await devTools.send('WebAuthn.enable');
  const { authenticatorId } = await devTools.send('WebAuthn.addVirtualAuthenticator', {
    options: {
      ...({ protocol: 'ctap2', ctap2Version: 'ctap2_1', transport: 'internal' } as const),
      ...{ hasResidentKey: true, hasUserVerification: true, isUserVerified: true, hasPrf: true },
    },
  });

  return {
    setFinger: (enabled: boolean) =>
      devTools.send('WebAuthn.setAutomaticPresenceSimulation', { authenticatorId, enabled }),
    countKeys: async () =>
      (await devTools.send('WebAuthn.getCredentials', { authenticatorId })).credentials.length,
  };
}

async function logOut(page: Page): Promise<void> {
  await button(page, 'Your account').click();
  await button(page, 'Sign out').click();
  await expect(page).toHaveURL(/login\/sites/);
}

const openAccount = (page: Page) => page.getByRole('button', { name: /Siti Rahmawati/ }).click();

const storedTokens = (page: Page) =>
  page.evaluate(async () => {
    const [siteId] = await tavrekServices.CoreSites.getSitesIds();
    return tavrekServices.CoreSecureStorage.get(siteId, 'tokens');
  });

test('after a logout only the finger or the password opens the account, and unsent work arrives', async ({
  page,
  site,
}) => {
  test.slow();
  const { setFinger, countKeys } = await addSensor(page);
  const byFinger = button(page, 'Sign in with your fingerprint');
  const password = page.getByRole('textbox', { name: 'Password' });
  await signIn(page, site);
  await openActivity(page, site, 2101);
  await expect(button(page, 'Not now')).toBeVisible();
  expect(await accessibilityFaults(page)).toEqual([]);
  await button(page, 'Use your fingerprint').click();
  await expect(page.getByText('you can sign in with your fingerprint')).toBeVisible();

  await page.getByRole('checkbox', { name: 'A glass jar' }).click();
  await site.setUnreachable(true);
  await button(page, 'Save my choice').click();
  await expect(page.getByText("hasn't been sent yet")).toBeVisible();
  await page.goto('/main/more');
  await logOut(page);
  await site.setUnreachable(false);
  await page.reload();
  await expect(page.getByText('Siti Rahmawati')).toBeVisible();
  expect(await storedTokens(page)).toBeUndefined();

  // Somebody else has the phone.
  await setFinger(false);
  await openAccount(page);
  await expect(page.getByText('Confirm that it is you')).toBeVisible();
  await page.keyboard.press('Escape');
  await password.click();
  expect(await site.calls('mod_choice_answer_choice')).toEqual([]);

  await setFinger(true);
  await byFinger.click();
  await expect(page).toHaveURL(/main\/home/);
  await expect.poll(() => site.calls('mod_choice_answer_choice')).toHaveLength(1);

  // The prompt comes by itself, but the site has the last word.
  await logOut(page);
  await site.endSessions('student');
  await openAccount(page);
  await expect(page.getByRole('alertdialog')).toContainText('has ended your session');
  await button(page, 'OK').click();
  expect(await storedTokens(page)).toBeUndefined();
  await password.fill('student');
  await password.press('Enter');

  // The new token is kept, and leads where she wanted to go.
  await logOut(page);
  await page.goto('/main/more/preferences');
  await openAccount(page);
  const choice = page.getByRole('switch', { name: 'Sign in with fingerprint' });
  await expect(choice).toBeChecked();
  expect(await countKeys()).toBe(1);
  await choice.click();
  await expect.poll(countKeys).toBe(0);
  await page.goto('/main/home');
  await button(page, 'Not now').click();
  await logOut(page);
  await openAccount(page);
  await expect(password).toBeVisible();
  await expect(byFinger).toBeHidden();
});
