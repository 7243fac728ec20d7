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

test('a downloaded content is answered without a connection, and the site counts the attempt once', async ({
  page,
  context,
  site,
}) => {
  test.slow();
  await openActivity(page, site, WATER);
  await page.goto('/main/courses/course/11');
  await button(page, 'Download: Learn').click();
  const item = page.locator('core-course-module', { hasText: 'How clean is this water?' });
  await expect(item.getByLabel('Downloaded')).toBeVisible({ timeout: 60_000 });
  await page.evaluate(async () => void (await navigator.serviceWorker.ready));
  await site.setUnreachable(true);
  await context.setOffline(true);
  await page.goto(`/main/courses/mod_h5pactivity/11/${WATER}`);

  await choose(page, 'Larvae of stoneflies');
  await choose(page, 'Larvae of mayflies');
  await press(page, 'Check');
  await press(page, 'Next');
  await page.reload();
  // Where she had stopped.
  await contentOf(page).getByRole('textbox').fill('Oxygen');
  await press(page, 'Check');
  await press(page, 'Next');
  await choose(page, 'I taste it.');
  await press(page, 'Check');
  await press(page, 'Next');
  await expect(contentOf(page).getByText('3 / 4')).toBeVisible();

  // The site gets it, but its answer doesn't come back.
  await site.setUnreachable(false);
  await site.drop('mod_h5pactivity_save_results', { afterWork: true });
  await context.setOffline(false);
  await expect(page.getByText('Your attempts (1)')).toBeVisible({ timeout: 60_000 });
  expect(await attemptsOf(site, WATER)).toMatchObject([
    { attempt: 1, rawscore: 3, maxscore: 4, completion: true, success: true },
  ]);
  await expect(page.getByText('Done: Answer all questions')).toBeVisible();

  await button(page, 'Your attempts (1)').click();
  await page.locator('ion-item', { hasText: 'View attempt 1' }).first().click();
  await expect(page.getByText('3 out of 4')).toBeVisible();
  await expect(page.getByRole('row', { name: 'Gap 1' })).toContainText('Oxygen');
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
