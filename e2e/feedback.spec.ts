import type { Page } from '@playwright/test';

import type { DemoSiteControl } from '../demo-site/control.ts';
import { accessibilityFaults } from './support/accessibility.ts';
import { button, openActivity } from './support/course.ts';
import { readKept } from './support/kept.ts';
import { untilLoaded } from './support/loaded.ts';
import { expect, test } from './support/test.ts';

const answersOf = async (site: DemoSiteControl, feedbackid: number) =>
  site.callAs('teacher', 'mod_feedback_get_analysis', { feedbackid, groupid: 0 });
const radio = (page: Page, name: string) => page.getByRole('radio', { name });
const field = (page: Page, name: string | RegExp) => page.getByRole('textbox', { name });

test.describe('with the app installed', () => {
  test.use({ isInstalled: true });

  test('a feedback of three pages is answered offline in a browser that dies, and arrives once', async ({
    page: firstPage,
    context,
    site,
  }) => {
    test.slow();
    const { completedcount } = await answersOf(site, 1);
    await openActivity(firstPage, site, 1900);
    await button(firstPage, 'Give your feedback').click();
    await radio(firstPage, 'I turned back earlier').waitFor();
    await untilLoaded(firstPage);
    await context.setOffline(true);

    await button(firstPage, 'Next').click();
    await expect(firstPage.getByText('This needs an answer.')).toBeVisible();
    await radio(firstPage, 'I turned back earlier').click();
    await button(firstPage, 'Next').click();
    await firstPage.getByRole('checkbox', { name: 'Fish', exact: true }).click();
    await field(firstPage, /Where did you turn back/).fill('At the sluice: it rained.');
    await expect.poll(() => readKept(firstPage)).toContain('At the sluice: it rained.');
    const address = firstPage.url();
    const devTools = await context.newCDPSession(firstPage);
    await Promise.race([devTools.send('Page.crash'), firstPage.waitForEvent('crash')]);

    const page = await context.newPage();
    await firstPage.close();
    await page.goto(address);
    await expect(field(page, /Where did you turn back/)).toHaveValue('At the sluice: it rained.');
    await expect(page.getByRole('checkbox', { name: 'Fish', exact: true })).toBeChecked();
    await button(page, 'Next').click();
    const distance = field(page, /kilometres/);
    // As Indonesians write a thousand.
    await page.evaluate(() => void (document.documentElement.lang = 'id'));
    await distance.fill('1.000');
    await button(page, 'Submit').click();
    await expect(page.getByText('Please give a number in this range: [1, 12]')).toBeVisible();
    // What people type stays as it is, also half-way.
    await distance.fill('6.05');
    await distance.press('Backspace');
    await distance.press('7');
    await expect(distance).toHaveValue('6.07');
    await button(page, 'Submit').click();
    await expect(page.getByText('Your answers are safe on this device.')).toBeVisible();
    expect((await answersOf(site, 1)).completedcount).toBe(completedcount);

    await context.setOffline(false);
    await expect(page.getByText('Your answers have arrived.')).toBeVisible();
    const { completedcount: after, items } = await answersOf(site, 1);
    expect(after).toBe(completedcount + 1);
    expect(items.flatMap(({ texts = [] }) => texts)).toContain('At the sluice: it rained.');
  });

  test('what a dying browser has just sent doesn’t stand in the next response', async ({
    page: firstPage,
    context,
    site,
  }) => {
    test.slow();
    const word = 'One word for our river';
    await openActivity(firstPage, site, 1903);
    await button(firstPage, 'Give your feedback').click();
    await field(firstPage, word).fill('Alive!');
    await site.delay('mod_feedback_process_page', 3000);
    await button(firstPage, 'Submit').click();
    const countCalls = async () => (await site.calls('mod_feedback_process_page')).length;
    await expect.poll(countCalls).toBeGreaterThan(0);
    const address = firstPage.url();
    const devTools = await context.newCDPSession(firstPage);
    await Promise.race([devTools.send('Page.crash'), firstPage.waitForEvent('crash')]);

    const page = await context.newPage();
    await firstPage.close();
    await page.goto(address);
    await field(page, word).waitFor();
    await expect(page.getByText('unsent draft')).toBeHidden();
    await expect(field(page, word)).toHaveValue('');
    expect((await answersOf(site, 4)).items.flatMap(({ texts = [] }) => texts)).toContain('Alive!');
  });
});

test('only people answer an anonymous feedback, and only with a connection', async ({
  page,
  context,
  site,
}) => {
  await openActivity(page, site, 1902);
  await expect(page.getByText('Nobody learns what you have answered')).toBeVisible();
  await button(page, 'Give your feedback').click();
  await radio(page, 'just right').click();
  await button(page, 'Next').click();
  await field(page, /never say/).fill('Your jokes are good.');
  await context.setOffline(true);
  await expect(
    page.getByText('This question can only be answered with a connection.'),
  ).toBeVisible();
  await button(page, 'Submit').click();
  await expect(page.getByText('This needs an answer.')).toBeVisible();
  await expect(page.getByText('Your answers are safe on this device.')).toBeHidden();

  await context.setOffline(false);
  const captcha = page.frameLocator('core-recaptcha-modal iframe');
  await page.locator('core-recaptcha ion-button').click();
  await captcha.getByRole('button', { name: 'A chair' }).click();
  await button(page, 'Submit').click();
  await expect(page.getByRole('alertdialog')).toContainText('That wasn’t right.');
  await page.getByRole('alertdialog').getByRole('button', { name: 'OK' }).click();
  await page.locator('core-recaptcha ion-button').click();
  await captcha.getByRole('button', { name: 'A fish' }).click();
  await button(page, 'Submit').click();
  await expect(page.getByText('Your answers have arrived.')).toBeVisible();

  // Nothing is left that could be lost. Where there is room, the menu stands beside it.
  await page.setViewportSize({ width: 1280, height: 800 });
  await button(page, 'Your account').click();
  await button(page, 'Sign out').click();
  await expect(page.getByRole('heading', { name: 'Accounts' })).toBeVisible();
});

test('people are thanked, led on, and see what all have said', async ({ page, site }) => {
  await openActivity(page, site, 1903);
  await button(page, 'Give your feedback').click();
  await field(page, 'One word for our river').fill('Alive!');
  // What was begun isn't lost by accident.
  const back = page.getByRole('button', { name: 'Back', exact: true }).filter({ visible: true });
  await expect(back).toHaveCount(1);
  await back.click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Cancel' }).click();
  await button(page, 'Submit').click();
  await expect(page.getByText('all words together become a poem')).toBeVisible();
  await button(page, 'Responses received').click();
  await expect(page.getByText('Alive!')).toBeVisible();
  await page.getByRole('tab', { name: 'Overview' }).click();
  await button(page, 'Give your feedback').click();
  await field(page, 'One word for our river').fill('Brown');
  await button(page, 'Submit').click();
  await button(page, 'Next activity').click();
  await expect(page.getByText('Each of you finds another way to the sea.')).toBeVisible();
});

declare const tavrekServices: { CoreSites: { visitLink(url: string): Promise<void> } };

test('teachers see the answers, who gave them, and who hasn’t', async ({ page, site }) => {
  test.slow();
  const visible = (text: string) => page.getByText(text, { exact: true }).filter({ visible: true });
  const visit = (path: string) =>
    page.evaluate(
      (url) => tavrekServices.CoreSites.visitLink(url),
      `${site.url}/mod/feedback/${path}`,
    );
  await openActivity(page, site, 1901, 'teacher');
  await button(page, 'Preview').click();
  await expect(radio(page, 'Only in the morning')).toBeVisible();
  await expect(page.getByRole('checkbox', { name: 'Gloves' })).toBeVisible();
  await expect(button(page, 'Submit')).toBeHidden();

  await visit('analysis.php?id=1901');
  await expect(visible('15')).toBeVisible();
  await expect(page.locator('core-chart canvas').first()).toBeVisible();
  expect(await accessibilityFaults(page)).toEqual([]);
  await page.getByText("Who hasn't answered").click();
  await expect(visible('Still to answer: 30')).toBeVisible();
  const people = page.locator('page-addon-mod-feedback-nonrespondents ion-item');
  await people.last().scrollIntoViewIfNeeded();
  await expect(people).toHaveCount(30);
  await page.locator('page-addon-mod-feedback-nonrespondents ion-select').click();
  await page.locator('ion-popover').getByRole('radio', { name: 'Downstream' }).click();
  await expect(visible('Still to answer: 4')).toBeVisible();
  await expect(people).toHaveCount(4);
  await expect(visible('In progress')).toHaveCount(2);

  await visit('show_entries.php?id=1900');
  await page.getByRole('heading', { name: 'Andi Wijaya' }).click();
  await expect(visible('How far did you get?')).toBeVisible();
  await visit('complete.php?id=1900&gopage=2');
  await expect(field(page, /kilometres/)).toBeVisible();
});
