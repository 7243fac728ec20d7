import type { Page } from '@playwright/test';

import type { DemoSiteControl } from '../demo-site/control.ts';
import { accessibilityFaults } from './support/accessibility.ts';
import { expect, test } from './support/test.ts';

/** The services that the app offers to tests. */
declare const tavrekServices: {
  CoreEvents: { on(name: string, listener: (data: { loginSuccessful: boolean }) => void): void };
  CoreSites: {
    getSitesIds(): Promise<string[]>;
    getSite(): Promise<{ read(name: string, params: object, preSets: object): Promise<unknown> }>;
  };
};

const username = (page: Page) => page.getByRole('textbox', { name: 'User name' });
const password = (page: Page) => page.getByRole('textbox', { name: 'Password' });
const message = (page: Page, text: string | RegExp) =>
  page.getByRole('alertdialog').filter({ hasText: text });

async function signIn(page: Page, name: string, secret = name): Promise<void> {
  await username(page).fill(name);
  await password(page).fill(secret);
  await password(page).press('Enter');
}

/** Ends the session, and lets the app notice it. */
async function endSession(page: Page, site: DemoSiteControl): Promise<void> {
  await site.endSessions('student');
  await page.evaluate(async () => {
    const current = await tavrekServices.CoreSites.getSite();
    await current.read('core_user_get_preferences', {}, { readingStrategy: 2 }).catch(() => {});
  });
  await expect(page).toHaveURL(/login\/reconnect/);
}

test.use({ configuration: 'oneSite' });

test('With the keyboard alone, people learn what is missing or wrong, and keep what they wrote', async ({
  page,
  site,
}) => {
  await page.goto('/');
  await expect(username(page)).toBeFocused();
  expect(await accessibilityFaults(page)).toEqual([]);

  await page.keyboard.type('student');
  await page.keyboard.press('Enter');
  await expect(password(page)).toBeFocused();
  await page.keyboard.press('Enter');
  await expect(message(page, 'Enter your password')).toBeVisible();
  await page.keyboard.press('Escape');

  for (const letter of 'abc') {
    await expect(password(page)).toBeFocused();
    await page.keyboard.type(letter);
    await page.keyboard.press('Enter');
    await expect(message(page, 'Wrong user name or password')).toBeVisible();
    await page.keyboard.press('Enter');
  }
  await expect(username(page)).toHaveValue('student');
  await expect(password(page)).toHaveValue('abc');
  await expect(page.getByRole('alert')).toContainText("Still can't sign in?");

  await page.getByRole('button', { name: 'choose a new password' }).press('Enter');
  await expect(page).toHaveURL(/login\/forgottenpassword/);
  const known = page.locator('page-core-login-forgotten-password').getByRole('textbox');
  await expect(known).toHaveValue('student');
  await known.press('Enter');
  await expect(message(page, 'on its way')).toBeVisible();
  await page.keyboard.press('Enter');
  await expect(page).toHaveURL(/login\/credentials/);
  expect(await site.mails()).toMatchObject([{ subject: 'Choose a new password' }]);

  // The link there signs the browser in, too. Whoever signs out of the app is told.
  const notice = page.getByText('This browser may still be signed in');
  await expect(notice).toHaveCount(0);
  await password(page).fill('student');
  await page.keyboard.press('Enter');
  await page.getByRole('button', { name: 'Your account' }).click();
  await page.getByRole('button', { name: 'Sign out' }).click();
  await expect(notice).toBeVisible();
});

test('Accounts that may not come in are told why, and lost connections cost nothing', async ({
  page,
  site,
}) => {
  await page.goto('/');
  await signIn(page, 'suspended');
  await expect(message(page, 'Your account is suspended')).toBeVisible();
  await page.keyboard.press('Escape');

  await signIn(page, 'unconfirmed');
  await page.getByRole('button', { name: 'Send the e-mail again' }).click();
  await expect(message(page, 'on its way')).toBeVisible();
  expect(await site.mails()).toHaveLength(1);
  await page.keyboard.press('Escape');

  // Signed in, but the site's first answer gets lost.
  await site.drop('core_site_get_info', { times: Infinity });
  await signIn(page, 'student');
  await expect(message(page, "Can't reach the site")).toBeVisible();
  await page.keyboard.press('Escape');
  await page.context().setOffline(true);
  await password(page).press('Enter');
  await expect(message(page, "Can't reach the site")).toBeVisible();
  await page.keyboard.press('Escape');

  await page.context().setOffline(false);
  await site.clearFaults();
  await password(page).press('Enter');
  await expect(page).toHaveURL(/\/main/);
});

test('People sign up, and lose nothing when the site finds fault with what they entered', async ({
  page,
  site,
  server,
}) => {
  const field = (name: string) => page.getByRole('textbox', { name, exact: true });
  await site.configure({ appUrl: server.url });
  await page.goto('/');
  await page.getByRole('button', { name: 'Create an account' }).click();
  await page.getByRole('button', { name: 'Create my account' }).click();
  await expect(field('User name')).toBeFocused();
  // Nothing was entered yet, so nothing can be lost.
  await page.goBack();
  await expect(page).toHaveURL(/login\/credentials/);
  await page.getByRole('button', { name: 'Create an account' }).click();
  expect(await accessibilityFaults(page)).toEqual([]);

  for (const [name, value] of [
    ['User name', 'student'],
    ['Password', 'Belajar-2026'],
    ['E-mail', 'putri@example.com'],
    ['E-mail again', 'Putri@example.com'],
    ['First name', 'Putri'],
    ['Last name', 'Ayu'],
  ]) {
    await field(name).fill(value);
  }
  await expect(page.getByText('The two e-mail addresses differ')).toBeVisible();
  await field('E-mail again').fill('putri@example.com');
  await field('E-mail again').press('Enter');
  await expect(message(page, 'This user name is taken')).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(field('User name')).toBeFocused();
  await expect(page.getByRole('alert').getByText('This user name is taken')).toBeVisible();
  await page.goBack();
  await expect(message(page, 'Your changes will be lost')).toBeVisible();
  await page.keyboard.press('Escape');

  // What the school wants to know: a field of each kind.
  await page.getByRole('combobox', { name: 'Class' }).selectOption('11 A');
  await field('Locker').fill('C 3');
  await page.getByLabel('At this school since').fill('2025-07-14');
  await page.getByRole('checkbox', { name: 'Can swim' }).click();
  await field('Helps others with').fill('Physics');
  await field('User name').fill('putri');
  await field('User name').press('Enter');
  await expect(message(page, 'putri@example.com')).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(page).toHaveURL(/login\/credentials/);
  await expect(field('E-mail')).toBeHidden();
  await expect(field('User name')).toHaveValue('putri');
  expect(await site.mails()).toMatchObject([{ to: 'putri@example.com' }]);
  const [, { params }] = await site.calls('auth_email_signup_user');
  expect(params).toMatchObject({
    customprofilefields: [
      { type: 'menu', value: '11 A' },
      { type: 'text', value: 'C 3' },
      { type: 'datetime', value: String(Date.parse('2025-07-14T12:00') / 1000) },
      { type: 'checkbox', value: '1' },
      { type: 'textarea', value: 'Physics' },
    ],
  });

  // The link in the e-mail leads back into the app, signed in.
  const browser = await page.context().newPage();
  await browser.goto((await site.mails())[0].link);
  await browser.getByRole('link', { name: 'Continue' }).click();
  await expect(page).toHaveURL(/\/main\//);
});

test('A site that wants a new password gets one, and lets people back in with it', async ({
  page,
  site,
}) => {
  await page.goto('/');
  await signIn(page, 'student');
  await expect(page).toHaveURL(/\/main/);
  await site.changePerson('student', { condition: 'forcepasswordchangenotice' });
  await page.reload();

  const change = page.getByRole('button', { name: 'Choose a new password' });
  await expect(change).toBeVisible();
  await expect(page.getByRole('alertdialog')).toBeHidden();
  const [form] = await Promise.all([page.waitForEvent('popup'), change.click()]);
  await form.getByLabel('Current password').fill('student');
  await form.getByLabel('New password').fill('Belajar-2026');
  await form.getByRole('button').click();
  await expect(form.getByRole('heading', { name: 'has been changed' })).toBeVisible();
  await form.close();

  await expect(page).toHaveURL(/login\/reconnect/);
  await password(page).fill('Belajar-2026');
  await password(page).press('Enter');
  await expect(page).toHaveURL(/\/main/);
});

test('A site that is away or refuses the app can be tried again', async ({ page, site }) => {
  await site.setUnreachable(true);
  await page.goto('/');
  await expect(page.getByRole('alert')).toContainText("Can't reach the site");
  await site.configure({ unreachable: false, inMaintenance: true });
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect(page.getByRole('alert')).toContainText('closed for maintenance');
  await site.configure({ inMaintenance: false, refusesApp: 'webservicesnotenabled' });
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect(page.getByRole('button', { name: 'Open in browser' })).toBeVisible();

  await site.configure({ refusesApp: 'loginfailed' });
  await page.getByRole('button', { name: 'Try again' }).click();
  await signIn(page, 'student');
  await expect(message(page, "doesn't let this app in")).toBeVisible();
});

test('A site that wants no passwords asks for none, not even for a moment', async ({
  page,
  site,
}) => {
  const url = `${site.url}/auth/oauth2/login.php?id=3`;
  const identityproviders = [{ name: 'Campus', url }];
  await site.configure({ publicConfig: { showloginform: 0, identityproviders } });
  await page.goto('/');
  await page.getByRole('button', { name: 'Campus' }).waitFor();
  expect(await password(page).count()).toBe(0);
});

test('What was entered survives a look elsewhere, and the keyboard of a phone leaves the button in sight', async ({
  page,
}) => {
  await page.goto('/');
  await username(page).fill('student');
  await password(page).fill('student');
  await page.getByRole('button', { name: 'App settings' }).click();
  await expect(page).toHaveURL(/\/settings/);
  await page.goBack();

  const field = password(page);
  await expect(field).toHaveValue('student');
  await field.focus();
  await page.setViewportSize({ width: 390, height: 360 });
  const button = page.getByRole('button', { name: 'Sign in', exact: true });
  await expect(button).toBeInViewport({ ratio: 1 });
  await expect(field).toBeInViewport({ ratio: 1 });
  await button.click();
  await expect(page).toHaveURL(/\/main/);
});

test('After an ended session, the password alone leads back in', async ({ page, site }) => {
  await page.goto('/');
  await signIn(page, 'student');
  await expect(page).toHaveURL(/\/main/);
  const isSuccessful = page.evaluate(
    () =>
      new Promise((resolve) => {
        tavrekServices.CoreEvents.on('login_site_unchecked', (data) =>
          resolve(data.loginSuccessful),
        );
      }),
  );

  await endSession(page, site);
  await expect(page.getByRole('heading', { name: 'Siti Rahmawati' })).toBeVisible();
  expect(await accessibilityFaults(page)).toEqual([]);
  await expect(password(page)).toBeFocused();
  await page.keyboard.type('wrong');
  await page.keyboard.press('Enter');
  await expect(message(page, 'Wrong user name or password')).toBeVisible();
  // Closes the message, and not the page.
  await page.keyboard.press('Escape');
  await expect(password(page)).toBeFocused();
  await password(page).fill('student');
  await page.keyboard.press('Enter');
  await expect(page).toHaveURL(/\/main/);
  // So the site's changes to the app's configuration stay.
  expect(await isSuccessful).toBe(true);

  await endSession(page, site);
  await expect(password(page)).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(page).toHaveURL(/login\/sites/);
});

test('Nobody waits for a silent site to sign in again, and its late answer costs no letter', async ({
  page,
  site,
}) => {
  await page.goto('/');
  await signIn(page, 'student');
  // The menu shows the site's logo, so it knows how people sign in.
  await page.getByRole('button', { name: 'Your account' }).click();
  await expect(page.locator('.core-usermenu-site-logo')).toBeVisible();
  await page.keyboard.press('Escape');

  const silence = Promise.withResolvers<void>();
  await page.route('**/tool_mobile_get_public_config', async (route) => {
    await silence.promise;
    await route.continue();
  });
  await endSession(page, site);
  await expect(page.getByText('Your session has ended')).toBeVisible();
  await password(page).fill('student');
  const url = `${site.url}/auth/oauth2/login.php?id=3`;
  await site.configure({ publicConfig: { identityproviders: [{ name: 'Campus', url }] } });
  silence.resolve();
  await expect(page.getByRole('button', { name: 'Campus' })).toBeVisible();
  await expect(password(page)).toHaveValue('student');
  await password(page).press('Enter');
  await expect(page).toHaveURL(/\/main/);
});

test('Whoever has got a new user name comes back into the same account', async ({ page, site }) => {
  await page.goto('/');
  await signIn(page, 'student');
  await page.getByRole('button', { name: 'Your account' }).click();
  await page.getByRole('button', { name: 'Sign out' }).click();
  // Until then, the app may learn the new name.
  await expect(page).toHaveURL(/login\/sites/);
  await site.changePerson('student', { username: 'siti.rahmawati' });

  await page.getByRole('button', { name: 'Siti Rahmawati' }).click();
  await password(page).fill('student');
  await expect(page.getByText('Your session has ended')).toBeHidden();
  await password(page).press('Enter');
  await expect(message(page, 'Wrong user name or password')).toBeVisible();
  await page.keyboard.press('Escape');
  expect(await accessibilityFaults(page)).toEqual([]);
  await page.getByRole('button', { name: 'Use a new user name' }).click();
  await signIn(page, 'siti.rahmawati', 'student');
  await expect(page).toHaveURL(/\/main/);
  const accounts = await page.evaluate(() => tavrekServices.CoreSites.getSitesIds());
  expect(accounts).toHaveLength(1);
});

test('A page for an account that is gone leads back to the start', async ({ page }) => {
  await page.goto('/login/reconnect;siteId=gone');
  await expect(page.getByRole('alertdialog')).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(username(page)).toBeVisible();
});
