import type { Page } from '@playwright/test';

import type { DemoSiteControl } from '../demo-site/control.ts';
import { accessibilityFaults } from './support/accessibility.ts';
import { button, openActivity } from './support/course.ts';
import { signIn } from './support/sign-in.ts';
import { patience } from './support/slow-phone.ts';
import { expect, test } from './support/test.ts';

test.use({ isInstalled: true });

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

test('a content of a downloaded course is answered without a connection, and counts once', async ({
  page,
  context,
  site,
}) => {
  test.slow();
  await signIn(page, site);
  await page.goto('/main/courses');
  await button(page, /^Options: Our river/).click();
  await page.getByText('Download course').click();
  await expect(page.getByText('On this device').first()).toBeVisible({
    timeout: 90_000 * patience,
  });
  await site.setUnreachable(true);
  await context.setOffline(true);

  // In a label and in a page it is practice.
  await page.goto('/main/courses/course/11');
  await button(page, /^Play/).click();
  await expect(contentOf(page).getByText('Rinse the bottle')).toBeVisible();
  await page.goto('/main/courses/mod_page/11/1850');
  await button(page, /^Play/).click();
  await expect(contentOf(page).getByText('In the city')).toBeVisible();

  await page.goto(`/main/courses/mod_h5pactivity/11/${FORGETFUL}`);
  await contentOf(page).getByRole('textbox').first().fill('three');
  await contentOf(page).getByRole('textbox').nth(1).fill('bottom');
  expect(await accessibilityFaults(page)).toEqual([]);
  // The site forgets this one, so leaving asks.
  await button(page, 'Back').click();
  await expect(page.getByRole('alertdialog')).toContainText("Anything you haven't saved");
  await button(page, 'Cancel').click();
  await press(page, 'Check');
  await press(page, 'Next');
  await expect(contentOf(page).getByText('1 / 2')).toBeVisible();
  await page.reload();
  await expect(page.getByText("hasn't been sent yet")).toBeVisible();

  await site.drop('mod_h5pactivity_save_results', { afterWork: true });
  await site.setUnreachable(false);
  await context.setOffline(false);
  await expect.poll(() => attemptsOf(site, FORGETFUL)).toHaveLength(1);
  await page.reload();
  await expect(page.getByText('Your attempts (1)')).toBeVisible();
  await expect(page.getByText(/hasn't been sent yet|being sent/)).toBeHidden();
  expect(await attemptsOf(site, FORGETFUL)).toMatchObject([
    { attempt: 1, rawscore: 1, maxscore: 2, completion: true, success: true },
  ]);
  const grades = await site.callAs('student', 'gradereport_user_get_grade_items', {
    courseid: 11,
    userid: 4,
  });
  expect(grades.find(({ cmid }) => cmid === FORGETFUL)?.gradeformatted).toContain('50');
});

test('somebody goes on where they stopped on another device, in the same attempt', async ({
  page,
  site,
  browser,
  server,
}) => {
  test.slow();
  const state = async () =>
    (await site.callAs('student', 'mod_h5pactivity_get_h5pactivity', { cmid: WATER })).state;
  const expectState = (part: string) =>
    expect.poll(async () => (await state())?.value).toContain(part);
  await openActivity(page, site, WATER);
  await choose(page, 'Larvae of stoneflies');
  // The first result is still on its way when she goes on, and arrives after that.
  await site.delay('mod_h5pactivity_save_results', 3000);
  await press(page, 'Check');
  await press(page, 'Next');
  // She just puts the phone down.
  await expectState('"at":1');

  const other = await (await browser.newContext({ baseURL: server.url })).newPage();
  await openActivity(other, site, WATER);
  await contentOf(other).getByRole('textbox').fill('oxygen');
  await press(other, 'Check');
  await press(other, 'Next');
  await button(other, 'Back').click();
  await expectState('"at":2');
  await other.context().close();

  await page.reload();
  await choose(page, 'I take a photo');
  await press(page, 'Check');
  await press(page, 'Next');
  await expect(contentOf(page).getByText('3 / 4')).toBeVisible();
  await expect(page.getByText('Done: Answer all questions')).toBeVisible();
  expect(await attemptsOf(site, WATER)).toMatchObject([{ rawscore: 3, completion: true }]);
});
