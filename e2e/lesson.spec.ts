import type { Page } from '@playwright/test';

import type { DemoSiteControl } from '../demo-site/control.ts';
import { accessibilityFaults } from './support/accessibility.ts';
import { choose } from './support/controls.ts';
import { button, openActivity } from './support/course.ts';
import { PushService } from './support/push.ts';
import { signIn } from './support/sign-in.ts';
import { patience } from './support/slow-phone.ts';
import { expect, test } from './support/test.ts';

const option = (page: Page, name: string | RegExp) => page.getByRole('radio', { name });
const answerField = (page: Page) => page.getByRole('textbox', { name: 'Your answer' });
const title = (page: Page, name: string) =>
  page.getByRole('heading', { name, level: 1 }).filter({ visible: true });

const accessOf = async (site: DemoSiteControl, cmid: number, who = 'student') =>
  (await site.callAs(who, 'mod_lesson_get_lesson', { cmid })).access;

test('somebody finds their own way through a lesson, and looks back', async ({ page, site }) => {
  test.slow();
  await openActivity(page, site, 1300);
  await button(page, 'Start').click();
  await button(page, 'Stay in the cloud a little').click();
  await expect(title(page, 'In the cloud')).toBeVisible();
  await button(page, 'Come back another day').click();
  await expect(page.getByText('Continue where you were?')).toBeVisible();
  await button(page, 'Yes').click();
  await button(page, 'Fall, and follow the river').click();

  // Nobody goes on without an answer, and who was wrong may try again.
  await button(page, 'Answer').click();
  await expect(page.getByRole('alert')).toHaveText('There is no answer yet.');
  await option(page, 'It drinks all of it').click();
  await button(page, 'Answer').click();
  await expect(page.getByText('Then there would be no river.')).toBeVisible();
  await button(page, 'Try again').click();
  await option(page, /It keeps the water/).click();
  expect(await accessibilityFaults(page)).toEqual([]);
  await button(page, 'Answer').click();
  await expect(page.getByText('That’s right.').or(page.getByText("That's right."))).toBeVisible();
  await expect(page.getByText('Points so far: 1 of')).toBeVisible();
  await button(page, 'Continue').click();

  // What was begun outlives the page.
  await button(page, 'Pages of this lesson').click();
  await button(page, 'The sea').click();
  await page.getByRole('textbox').fill('The city is dark, but the stones are kind.');
  await page.reload();
  await expect(title(page, 'Two ways through Bogor')).toBeVisible();
  await button(page, 'Pages of this lesson').click();
  await button(page, 'The sea').click();
  await expect(page.getByRole('textbox')).toHaveText('The city is dark, but the stones are kind.');
  await button(page, 'Answer').click();
  await expect(page.getByText('Your teacher will read it.')).toBeVisible();
  await button(page, 'Continue').click();
  await expect(page.getByText('Right answers: 1')).toBeVisible();
  await expect(page.getByText('Points so far: 1 of 6')).toBeVisible();
  expect(await accessibilityFaults(page)).toEqual([]);

  // A reload begins nothing.
  await page.reload();
  await expect(page.getByText('Points so far: 1 of 6')).toBeVisible();
  await button(page, 'Review the lesson').click();
  await button(page, 'Fall, and follow the river').click();
  await expect(option(page, /It keeps the water/)).toBeChecked();
  await button(page, 'End the review').click();
  await expect(page.getByText('Right answers: 1')).toBeVisible();
  expect((await accessOf(site, 1300)).attemptscount).toBe(1);
});

test('whoever plays on in another tab and comes back is where they were there', async ({
  page,
  context,
  site,
}) => {
  await openActivity(page, site, 1300);
  await button(page, 'Start').click();
  await button(page, 'Stay in the cloud a little').waitFor();
  const tab = await context.newPage();
  await tab.goto(page.url());
  await button(tab, 'Use here').click();
  await button(tab, 'Stay in the cloud a little').click();
  await expect(title(tab, 'In the cloud')).toBeVisible();
  await button(page, 'Use here').click();
  await expect(title(page, 'In the cloud')).toBeVisible();
});

test.describe('with the app installed', () => {
  test.use({ isInstalled: true });

  /** Plays the lesson for the train. `between` happens before each page. */
  async function play(page: Page, between: (at: number) => Promise<void>): Promise<string[]> {
    const ways: [title: string, answer: () => Promise<void>][] = [
      ['At the station', () => button(page, 'Get in').click()],
      ['Something blue', () => option(page, 'A sparrow').click()],
      ['Something blue', () => option(page, 'A kingfisher').click()],
      ['How many?', () => answerField(page).fill('167')],
      ['A shell in the sand', () => answerField(page).fill('a  Turtle')],
      ['Who eats what?', () => match(page, ['Fish', 'Fish', 'Algae'])],
      ['Who eats what?', () => match(page, ['Fish', 'Mosquitoes', 'Algae'])],
      ['The last stop', () => page.getByRole('textbox').fill('Frogs, and a pond.')],
    ];
    const verdicts: string[] = [];
    for (const [at, [name, answer]] of ways.entries()) {
      await between(at);
      await expect(title(page, name)).toBeVisible();
      await answer();
      if (at === 0) {
        await title(page, ways[1][0]).waitFor();
      } else {
        await button(page, 'Answer').click();
        const next = button(page, /^(Continue|Try again)$/);
        verdicts.push(await page.locator('addon-mod-lesson-feedback core-notice').innerText());
        await next.click();
      }
    }
    await expect(page.getByText('You are at the end')).toBeVisible();

    return [...verdicts, await page.locator('addon-mod-lesson-end .grade').innerText()];
  }

  async function match(page: Page, names: string[]): Promise<void> {
    await expect(page.getByRole('button', { name: /^Kingfisher/ })).toBeVisible();
    for (const [index, name] of names.entries()) {
      await page.locator('addon-mod-lesson-question ion-select').nth(index).click();
      await page.locator('ion-action-sheet').getByRole('radio', { name }).click();
      await page.locator('ion-action-sheet').waitFor({ state: 'detached' });
    }
  }

  test('the same answers give the same, also when the connection comes and goes and the browser is killed', async ({
    page,
    context,
    site,
  }) => {
    test.setTimeout(240_000 * patience);
    await openActivity(page, site, 1301, 'student2');
    await button(page, 'Start').click();
    const online = await play(page, async () => {});

    await openActivity(page, site, 1301, 'student');
    await button(page, 'Start').click();
    await expect(title(page, 'At the station')).toBeVisible();
    const flaky = await play(page, async (at) => {
      await context.setOffline(at % 3 !== 0);
      if (at % 2) {
        await page.reload();
      }
    });
    expect(flaky).toEqual(online);

    await context.setOffline(false);
    await expect.poll(async () => (await accessOf(site, 1301)).attemptscount).toBe(1);
    const results = await Promise.all(
      ['student', 'student2'].map((who) =>
        site.callAs(who, 'core_grades_get_module_grades', { cmid: 1301 }),
      ),
    );
    expect(results[0][0].grade).toBe(results[1][0].grade);
  });

  test('a password opens the lesson also without a connection, and is readable nowhere', async ({
    page,
    context,
    site,
  }) => {
    test.slow();
    await openActivity(page, site, 1303);
    await button(page, 'Enter the password').click();
    await page.getByRole('textbox').fill('wrong');
    await button(page, 'Continue').click();
    await expect(page.getByText('That password is wrong.')).toBeVisible();
    await page.getByRole('textbox').fill('manggarai');
    await button(page, 'Continue').click();
    await button(page, 'Start').click();
    await button(page, 'Open his book').waitFor();
    await context.setOffline(true);
    await button(page, 'Open his book').click();
    await answerField(page).fill('6');
    await button(page, 'Answer').click();
    await button(page, 'Continue').click();
    await expect(page.getByText('You have finished without a connection.')).toBeVisible();
    expect(page.url()).not.toContain('manggarai');
    const stored = await page.evaluate(() =>
      JSON.stringify([{ ...sessionStorage }, { ...localStorage }, history.state]),
    );
    expect(stored).not.toContain('manggarai');

    await context.setOffline(false);
    await expect(page.getByText('You have finished without a connection.')).toBeHidden();
    await expect(page.getByText('10 out of 10')).toBeVisible();
    expect((await accessOf(site, 1303)).attemptscount).toBe(1);
  });
});

test('the time ends a retake, also without a connection', async ({ page, context, site }) => {
  await openActivity(page, site, 1302);
  await button(page, 'Start').waitFor();
  await site.callAs('student', 'mod_lesson_launch_attempt', { lessonid: 3 });
  await site.moveClock(18);
  await button(page, 'Start').click();
  await option(page, 'Not safe').click();
  await button(page, 'Answer').click();
  await expect(page.getByText('You take samples')).toBeVisible();
  await context.setOffline(true);
  await expect(page.getByText('You are at the end')).toBeVisible();
  await expect(page.getByText('You have finished without a connection.')).toBeVisible();
  await context.setOffline(false);
  await expect(page.getByText('Questions answered: 1')).toBeVisible();
  expect((await accessOf(site, 1302)).attemptscount).toBe(1);
});

declare const tavrekServices: { CoreSites: { visitLink(url: string): Promise<void> } };

test('teachers see what their groups have done, and links lead there', async ({ page, site }) => {
  test.slow();
  const visit = (path: string) =>
    page.evaluate(
      (url) => tavrekServices.CoreSites.visitLink(url),
      `${site.url}/mod/lesson/${path}`,
    );
  const retake = page
    .locator('page-addon-mod-lesson-user-retake ion-select')
    .filter({ visible: true });
  const andi = page.getByRole('heading', { name: 'Andi Wijaya' }).filter({ visible: true });
  await openActivity(page, site, 1300, 'teacher');
  await expect(button(page, 'Preview')).toBeVisible();
  await page.getByRole('tab', { name: 'Reports' }).click();
  await expect(andi).toBeVisible();

  await visit('report.php?id=1300&group=4');
  await expect(page.getByText('Downstream').filter({ visible: true })).toBeVisible();
  await expect(andi).toBeHidden();

  // Retakes count from 0; a link without a number shows the last one.
  await visit('report.php?id=1300&action=reportdetail&userid=20&try=0');
  await expect(page.getByText('Hold on to the stones.').filter({ visible: true })).toBeVisible();
  await visit('report.php?id=1300&action=reportdetail&userid=20');
  await expect(page.getByText('4 minutes').filter({ visible: true })).toBeVisible();
  // The page that was left a moment ago has one, too.
  await expect(page.getByText('Hold on to the stones.').filter({ visible: true })).toHaveCount(0);
  await retake.click();
  await page.locator('ion-action-sheet').getByRole('radio').first().click();
  await expect(page.getByText('Hold on to the stones.').filter({ visible: true })).toBeVisible();
  await visit('grade.php?id=1300&userid=21');
  await expect(page.getByText('Not finished').filter({ visible: true })).toBeVisible();
  // There is nothing to lose on it, so nothing keeps people from another account.
  await signIn(page, site, 'student');
});

test('results that can’t be read leave the former ones under their own name', async ({
  page,
  site,
}) => {
  const readNothing = async () => {
    await expect(page.getByRole('alertdialog')).toContainText('Not now.');
    await button(page, 'OK').click();
  };
  await openActivity(page, site, 1300, 'teacher');
  await page.getByRole('tab', { name: 'Reports' }).click();
  const student = page.getByRole('heading', { name: 'Andi Wijaya' });
  await student.waitFor();
  await site.fail('mod_lesson_get_attempts_overview', 'servererror', { message: 'Not now.' });
  await choose(page, 'Visible groups', 'Downstream');
  await readNothing();
  await expect(button(page, 'Visible groups, All participants')).toBeVisible();

  await student.click();
  const attempt = button(page, /^Attempt, /);
  const last = await attempt.evaluate((field) => field.ariaLabel);
  await site.fail('mod_lesson_get_user_attempt', 'servererror', { message: 'Not now.' });
  await attempt.press('Enter');
  await page.locator('ion-action-sheet').getByRole('radio').first().click();
  await readNothing();
  await expect(attempt).toHaveAccessibleName(last!);
});

test('a link may bring the password, which stays out of the address', async ({ page, site }) => {
  await openActivity(page, site, 1303);
  await expect(button(page, 'Enter the password')).toBeVisible();
  await page.goto('/main/courses/my');
  await page.getByRole('heading', { name: 'My courses' }).waitFor();
  await page.evaluate(
    (url) => tavrekServices.CoreSites.visitLink(url),
    `${site.url}/mod/lesson/view.php?id=1303&userpassword=manggarai`,
  );
  await expect(button(page, 'Start')).toBeVisible();
  expect(page.url()).not.toContain('manggarai');
});

test.describe('with a push service', () => {
  test.use({ ownProfile: true });

  test('whoever has written a text hears what it was worth', async ({
    page,
    context,
    server,
    site,
  }) => {
    test.slow();
    const service = new PushService(context, server);
    await service.start();
    await signIn(page, site);
    const devices = async () => (await site.calls('core_push_add_device')).length;
    await expect.poll(devices).toBe(1);
    const step = { id: 'a', pageid: 2060, given: { text: 'Frogs' }, time: 0 };
    const retake = { lessonid: 2, retake: 0, starttime: 0 };
    await site.callAs('student', 'mod_lesson_process_page', { ...retake, step });
    await site.callAs('student', 'mod_lesson_finish_attempt', {
      ...{ ...retake, outoftime: false, time: 0 },
    });
    await site.callAs('teacher', 'mod_lesson_grade_essay', {
      ...{ lessonid: 2, userid: 4, lessonattempt: 0, pageid: 2060, score: 3 },
    });
    await service.deliver(site);
    const news = 'Your text was read: For the train: who lives in the river?';
    await expect.poll(() => service.shownTitles()).toEqual([news]);
    await service.tap(news);
    await expect(page).toHaveURL(/grades\/course\/11/);
  });
});
