import type { Page } from '@playwright/test';

import type { DemoSiteControl } from '../demo-site/control.ts';
import { button, openActivity } from './support/course.ts';
import { expect, test } from './support/test.ts';

test.use({ ownProfile: true });

const WATER = 1800;
const FORGETFUL = 1801;

/** The content that is played: its page is in that of the host. */
const contentOf = (page: Page) =>
  page.locator('core-package-frame iframe').contentFrame().locator('iframe').contentFrame();

const press = (page: Page, name: string) => contentOf(page).getByRole('button', { name }).click();
const choose = (page: Page, name: string) => contentOf(page).getByText(name).click();

async function attemptsOf(site: DemoSiteControl, cmid: number) {
  const { id } = await site.callAs('student', 'mod_h5pactivity_get_h5pactivity', { cmid });
  const params = { h5pactivityid: id, userid: 4 };

  return (await site.callAs('student', 'mod_h5pactivity_get_user_attempts', params)).attempts;
}

test('a content is answered without a connection, and the site counts the attempt once', async ({
  page,
  context,
  site,
}) => {
  test.slow();
  await openActivity(page, site, FORGETFUL);
  await expect(contentOf(page).getByRole('textbox').first()).toBeVisible();
  await page.evaluate(async () => void (await navigator.serviceWorker.ready));
  await site.setUnreachable(true);
  await context.setOffline(true);
  await page.reload();
  await contentOf(page).getByRole('textbox').first().fill('three');
  await contentOf(page).getByRole('textbox').nth(1).fill('surface');
  await press(page, 'Check');
  await press(page, 'Next');
  await expect(contentOf(page).getByText('2 / 2')).toBeVisible();

  await site.setUnreachable(false);
  await context.setOffline(false);
  await expect(page.getByText('Your attempts (1)')).toBeVisible({ timeout: 60_000 });
  expect(await attemptsOf(site, FORGETFUL)).toMatchObject([
    { attempt: 1, rawscore: 2, maxscore: 2, completion: true, success: true },
  ]);
});

test('somebody goes on where they stopped, also on another device, unless the site forgets it', async ({
  page,
  site,
}) => {
  test.slow();
  const state = async () =>
    (await site.callAs('student', 'mod_h5pactivity_get_h5pactivity', { cmid: WATER })).state;
  await openActivity(page, site, WATER);
  await choose(page, 'Larvae of stoneflies');
  await press(page, 'Check');
  await press(page, 'Next');
  await button(page, 'Back').click();
  await expect.poll(async () => (await state())?.value).toContain('"at":1');

  const { attemptkey, value } = (await state())!;
  const later = { attemptkey, value: value.replace('"at":1', '"at":2'), age: 0 };
  const fromElsewhere = { h5pactivityid: 1, statements: [], state: later };
  await site.callAs('student', 'mod_h5pactivity_save_results', fromElsewhere);
  await openActivity(page, site, WATER);
  await expect(contentOf(page).getByText('3 / 3')).toBeVisible();

  await openActivity(page, site, FORGETFUL);
  await contentOf(page).getByRole('textbox').first().fill('three');
  // The app has to hear of it.
  await page.waitForTimeout(500);
  await button(page, 'Back').click();
  await expect(page.getByRole('alertdialog')).toContainText("Anything you haven't saved");
});
