import type { Page } from '@playwright/test';

import { accessibilityFaults } from './support/accessibility.ts';
import { expect, test } from './support/test.ts';

test.beforeEach(async ({ page }) => {
  await page.goto('/gallery/dialogs');
  await button(page, 'Notice').waitFor();
});

declare const tavrekServices: {
  CoreNavigator: { navigate(path: string): Promise<boolean> };
};

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const dialog = (page: Page) => page.getByRole('alertdialog');
const answer = (page: Page) => page.locator('#answer');

test('a question is answered with the keyboard, and the focus comes back', async ({ page }) => {
  await button(page, 'Boxes').focus();
  await page.keyboard.press('Enter');
  await expect(dialog(page)).toHaveAccessibleName('Send to the whole group');
  await expect(button(page, 'Cancel')).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(answer(page)).toHaveText('Boxes: cancelled');
  await expect(dialog(page)).toHaveCount(0);

  await page.keyboard.press('Enter');
  await page.getByLabel('Comments').focus();
  await page.keyboard.press('Space');
  await page.keyboard.press('Tab');
  await page.keyboard.press('Tab');
  await page.keyboard.press('Enter');
  await expect(answer(page)).toHaveText('Boxes: ["grades","comments"]');
  await expect(button(page, 'Boxes')).toBeFocused();

  await button(page, 'Choices').click();
  await page.getByLabel('All events').check();
  await button(dialog(page) as never, 'Delete').click();
  await expect(answer(page)).toHaveText('Choices: 2');
});

test('markup of others does no harm, and the same failure shows once', async ({ page }) => {
  await button(page, 'Unsafe markup').click();
  await expect(dialog(page).getByText('Read this')).not.toHaveAttribute('href', /script/);
  expect(await page.evaluate(() => 'harm' in window)).toBe(false);
  await page.keyboard.press('Escape');

  await button(page, 'No connection').evaluate((element: HTMLElement) => {
    element.click();
    element.click();
  });
  await expect(dialog(page)).toHaveCount(1);
});

test('work that fails leaves its message, nothing above the page, and the focus in place', async ({
  page,
}) => {
  await button(page, 'Failing work').click();
  await expect(page.getByRole('dialog', { name: 'Sending' })).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(page.getByRole('dialog', { name: 'Sending' })).toBeVisible();
  await expect(dialog(page)).toContainText('The site is being updated');
  await button(page, 'OK').click();
  await expect(page.locator('dialog')).toHaveCount(0);
  await expect(button(page, 'Failing work')).toBeFocused();
});

test('a written text stays until it is sent', async ({ page }) => {
  await button(page, 'Long answer').click();
  const text = page.getByLabel('Your suggestions');
  await expect(text).toBeFocused();
  await page.keyboard.type('More pictures');
  await page.keyboard.press('Escape');
  await page.mouse.click(5, 400);
  await button(page, 'Send').click();
  await expect(page.getByText('The site is being updated')).toBeVisible();
  await button(page, 'OK').click();

  await expect(text).toHaveValue('More pictures');
  await button(page, 'Send').click();
  await expect(answer(page)).toHaveText('Long answer: "More pictures"');
});

test('modals give back their value, ask before a text is lost, and close with their page', async ({
  page,
}) => {
  const modal = page.getByRole('dialog', { name: 'Add a note' });
  const open = (path: string) =>
    page.evaluate((target) => tavrekServices.CoreNavigator.navigate(target), path);
  await open('/login');
  await open('/gallery/dialogs');
  await expect(button(page, 'Modal')).toHaveCount(1);
  await button(page, 'Modal').click();
  await button(page, 'Save').click();
  await expect(answer(page)).toHaveText('Modal: "saved"');
  await expect(modal).toHaveCount(0);

  await button(page, 'Modal').click();
  await page.getByRole('textbox', { name: 'Note' }).fill('Precious');
  await page.keyboard.press('Escape');
  await expect(dialog(page)).toContainText('Your changes will be lost');
  await page.keyboard.press('Escape');
  await expect(dialog(page)).toHaveCount(0);
  await expect(page.getByRole('textbox', { name: 'Note' })).toHaveValue('Precious');

  // So does the browser's back button, and the page below stays.
  await page.evaluate(() => history.back());
  await button(page, 'Continue').click();
  await expect(modal).toHaveCount(0);
  await expect(page).toHaveURL(/dialogs$/);

  await button(page, 'Side panel').click();
  await expect(page.getByRole('dialog', { name: 'Filters' })).toBeVisible();
  await open('/login');
  await expect(page).toHaveURL(/login/);
  await expect(page.getByRole('dialog')).toHaveCount(0);
});

test('where the back button of phones would lead out of the app, it closes what is on top; Escape asks no more than that', async ({
  page,
}) => {
  const devTools = await page.context().newCDPSession(page);
  await devTools.send('Emulation.setUserAgentOverride', {
    userAgent: 'Mozilla/5.0 (Linux; Android 15) Chrome/140.0.0.0 Mobile Safari/537.36',
  });
  const modals = page.locator('ion-modal');
  const note = modals.getByRole('textbox', { name: 'Note' });
  const pressEscape = () => page.keyboard.press('Escape');
  // Nothing else presses that button here: to browsers it is an Escape of which the page hears nothing.
  const pressBack = async () => {
    await page.evaluate(() =>
      window.addEventListener('keydown', (event) => event.stopImmediatePropagation(), {
        capture: true,
        once: true,
      }),
    );
    await pressEscape();
  };

  for (const press of [pressBack, pressEscape]) {
    await button(page, 'Modal').click();
    await note.fill('Precious');
    await press();
    await expect(dialog(page)).toContainText('Your changes will be lost');
    await press();
    await expect(dialog(page)).toHaveCount(0);
    await expect(note).toHaveValue('Precious');
    await press();
    await button(page, 'Continue').click();
    await expect(modals).toHaveCount(0);
    await expect(dialog(page)).toHaveCount(0);
  }
  await devTools.detach();
});

test('dialogs are free of faults that an automatic check finds', async ({ page }) => {
  test.slow();
  const shown = page.locator('dialog[open], ion-popover, ion-modal, core-toasts .toast').last();
  for (const name of ['Long text', 'Boxes', 'Long answer', 'Popover', 'Modal', 'Warning toast']) {
    await button(page, name).click();
    await shown.waitFor();
    expect(await accessibilityFaults(page)).toEqual([]);
    await page.keyboard.press('Escape');
  }
});
