import type { Page } from '@playwright/test';

import type { DemoSiteControl } from '../demo-site/control.ts';
import { dueIn } from '../demo-site/core/school-time.ts';
import { button, openActivity } from './support/course.ts';
import { readKept } from './support/kept.ts';
import { keepSilent } from './support/silence.ts';
import { patience } from './support/slow-phone.ts';
import { expect, test } from './support/test.ts';

const option = (page: Page, name: string) => page.getByRole('radio', { name });

async function begin(page: Page, site: DemoSiteControl, cmid: number): Promise<void> {
  await openActivity(page, site, cmid);
  await button(page, /^(Take the quiz|Continue your attempt)$/).click();
  const start = button(page, 'Start attempt');
  await expect(start.or(page.getByRole('heading', { name: 'Question 1' })).first()).toBeVisible();
  if (await start.isVisible()) {
    await start.click();
  }
}

async function submit(page: Page): Promise<void> {
  await button(page, 'Submit all and finish').click();
  await button(page.getByRole('alertdialog'), 'Submit').click();
}

/** The app works in one tab at a time. */
async function useHere(page: Page): Promise<void> {
  const here = button(page, 'Use here');
  await here.click();
  await here.waitFor({ state: 'detached' });
}

/** The attempts at a quiz, as the site has them. */
const attempts = async (site: DemoSiteControl, cmid: number, name = 'student') =>
  (await site.callAs(name, 'mod_quiz_get_quiz', { cmid })).attempts;

/** All that the site shows of an attempt, as one text. */
async function markup(site: DemoSiteControl, cmid: number, who = 'student'): Promise<string> {
  const { id, state } = (await attempts(site, cmid, who)).at(-1)!;
  const params = { attemptid: id, page: -1 };
  const name = state === 'finished' ? 'mod_quiz_get_attempt_review' : 'mod_quiz_get_attempt_data';
  const { questions } = await site.callAs(who, name, params);

  return questions.map(({ html }) => html).join('');
}

test.describe('with the app installed', () => {
  test.use({ isInstalled: true });

  test('a quiz is begun online, answered and submitted without a connection, and sent later', async ({
    page,
    context,
    site,
  }) => {
    test.slow();
    await begin(page, site, 1102);
    await expect(option(page, 'To breathe')).toBeVisible();
    await context.setOffline(true);
    await option(page, 'To breathe').click();
    await button(page, 'Next').click();
    await page.getByRole('textbox').first().fill('Rhizophora');
    await button(page, 'Next').click();
    await expect(page.getByRole('heading', { name: 'Question 5' })).toBeVisible();
    // The app is closed and opened again.
    await page.getByRole('textbox').fill('The sea would take the village.');
    await expect.poll(() => readKept(page)).toContain('The sea would take the village.');
    await page.reload();
    await expect(page.getByRole('textbox')).toHaveValue('The sea would take the village.');
    await button(page, 'Previous').click();
    await expect(page.getByRole('textbox').first()).toHaveValue('Rhizophora');
    await button(page, 'Next').click();
    await expect(page.getByRole('heading', { name: 'Question 5' })).toBeVisible();
    await button(page, 'Submit').click();
    await expect(page.getByText('Saved on this device')).toHaveCount(3);
    await submit(page);
    await expect(page.getByText('Submitted, not sent yet')).toBeVisible();
    await expect(button(page, /^(Take|Continue)/)).toHaveCount(0);

    await context.setOffline(false);
    await expect(page.getByText('Finished', { exact: true }).first()).toBeVisible();
    expect(await markup(site, 1102)).toContain('The sea would take the village.');
    expect(await attempts(site, 1102)).toHaveLength(1);
  });

  test('of two tabs that take turns without a connection, the last answer counts', async ({
    page,
    context,
    site,
  }) => {
    test.slow();
    await begin(page, site, 1102);
    await option(page, 'To breathe').click();
    await expect.poll(() => readKept(page)).toContain('To breathe');
    await context.setOffline(true);

    // Somebody looks something up: their question stays as it is.
    const tab = await context.newPage();
    await tab.goto('/main/courses');
    const shown = await option(page, 'To breathe').elementHandle();
    await useHere(tab);
    await tab.getByRole('heading', { name: 'My courses' }).waitFor();
    await useHere(page);
    await option(page, 'True').click();
    await expect.poll(() => readKept(page)).toContain('True');
    expect(await shown!.evaluate((element) => element.isConnected)).toBe(true);

    await tab.goto(page.url());
    await useHere(tab);
    for (const [here, there, answer] of [
      [tab, page, 'To catch insects'],
      [page, tab, 'To warn ships'],
      [tab, page, 'To breathe'],
      [page, tab, 'To catch insects'],
    ] as const) {
      await option(here, answer).click();
      await expect.poll(() => readKept(here)).toContain(answer);
      await useHere(there);
      await expect(option(there, answer)).toBeChecked();
      await expect(option(there, 'True')).toBeChecked();
    }
    // What was typed just now goes along.
    await button(tab, 'Next').click();
    await tab.getByRole('textbox').first().fill('Rhizophora');
    await useHere(page);
    await button(page, 'Next').click();
    await expect(page.getByRole('textbox').first()).toHaveValue('Rhizophora');
    await context.setOffline(false);
    await expect.poll(() => markup(site, 1102)).toMatch(/value="1"[^>]*checked/);
  });

  test('a question that takes only files is answered at school and on the bus', async ({
    page,
    context,
    site,
  }) => {
    test.slow();
    const files = page
      .locator('addon-mod-quiz-question-card')
      .filter({ hasText: 'Take two photos' });
    const add = async (name: string) => {
      const choosing = page.waitForEvent('filechooser');
      await button(files, 'Add a file').click();
      const buffer = Buffer.from('a photo');
      await (await choosing).setFiles({ name, mimeType: 'text/plain', buffer });
      await expect(files.getByText(name)).toBeVisible();
    };
    await begin(page, site, 1102);
    await button(page, 'Next').click();
    await button(page, 'Next').click();
    await context.setOffline(true);
    await add('fern.txt');
    await expect(files).toContainText('Some files are missing');
    await button(page, 'Submit').click();
    await expect(page.getByText('Some files are missing')).toBeVisible();
    await button(page, 'Return to the questions').click();
    await expect(files.getByText('fern.txt')).toBeVisible();
    await context.setOffline(false);
    await button(page, 'Previous').click();
    await expect.poll(() => markup(site, 1102)).toContain('Please add all files.');

    await context.setOffline(true);
    await button(page, 'Next').click();
    await expect(files.getByText('fern.txt')).toBeVisible();
    await add('palm.txt');
    await button(page, 'Submit').click();
    await expect(page.getByText('Saved on this device')).toHaveCount(1);
    await submit(page);
    await context.setOffline(false);
    await button(page, 'Review').click();
    await expect(files.getByText('fern.txt')).toBeVisible();
    await expect(files.getByText('palm.txt')).toBeVisible();
    await expect(files.getByText('No answer')).toHaveCount(0);
  });
});

test('lost answers of the site neither use up an attempt nor lose anything', async ({
  page,
  site,
}) => {
  await openActivity(page, site, 1100);
  await site.drop('mod_quiz_start_attempt', { afterWork: true, times: Infinity });
  await button(page, 'Take the quiz again').click();
  await button(page, 'OK').click();
  await site.clearFaults();
  await button(page, 'Start attempt').click();
  await option(page, 'To breathe').click();
  expect(await attempts(site, 1100)).toHaveLength(2);

  await site.drop('mod_quiz_process_attempt', { afterWork: true, times: Infinity });
  await button(page, 'Next').click();
  await expect(page.getByRole('alertdialog')).toContainText('Your answers are safe');
  await site.clearFaults();
  await button(page, 'OK').click();
  await option(page, 'False').click();
  await button(page, 'Next').click();
  await button(page, 'Submit').click();
  await site.drop('mod_quiz_process_attempt', { afterWork: true, times: Infinity });
  await submit(page);
  await expect(page.getByText('Submitted, not sent yet')).toBeVisible();
  await site.clearFaults();
  // The page tries by itself, too, and may have been faster.
  await button(page, 'Send now')
    .click({ timeout: 3000 })
    .catch(() => undefined);
  await expect(page.getByText('Submitted, not sent yet')).toHaveCount(0);
  await expect(page.getByText(/hasn't been sent yet|being sent/)).toHaveCount(0);
  const shown = await markup(site, 1100);
  expect(shown.match(/question-option (in)?correct/g)).toHaveLength(2);

  // The same page opened again begins no other attempt.
  await page.goForward();
  await expect(page.getByText('This attempt is finished.')).toBeVisible();
  expect(await attempts(site, 1100)).toHaveLength(2);
});

test('a silent site keeps nobody from their attempt, and its late answers cost none of theirs', async ({
  page,
  context,
  site,
}) => {
  test.slow();
  await begin(page, site, 1102);
  await expect(option(page, 'To breathe')).toBeVisible();
  await context.setOffline(true);
  await option(page, 'To breathe').click();
  await expect.poll(() => readKept(page)).toContain('To breathe');
  await page.goBack();
  const silence = await keepSilent(page, /mod_quiz_save_attempt/, { afterWork: true });
  await context.setOffline(false);
  await silence.begun;
  await site.hang('mod_quiz_get_attempt_data');
  await button(page, 'Continue your attempt').click();
  await expect(option(page, 'To breathe')).toBeChecked();
  await option(page, 'To warn ships').click();
  await expect.poll(() => readKept(page)).toContain('To warn ships');

  const tab = await context.newPage();
  await tab.goto(page.url());
  await useHere(tab);
  await expect(option(tab, 'To warn ships')).toBeChecked();
  await option(tab, 'To catch insects').click();
  await silence.end();
  await button(tab, 'Next').click();
  await expect.poll(() => markup(site, 1102)).toMatch(/value="1"[^>]*checked/);
});

test('answers go out when somebody turns to something else, and survive a killed browser', async ({
  page,
  context,
  site,
}) => {
  test.slow();
  await page.setViewportSize({ width: 1280, height: 800 });
  await begin(page, site, 1102);
  await option(page, 'To catch insects').click();
  await page.getByRole('tab', { name: 'Calendar' }).click();
  await expect.poll(() => markup(site, 1102)).toMatch(/value="1"[^>]*checked/);

  await page.getByRole('tab', { name: 'My courses' }).click();
  await expect(option(page, 'To catch insects')).toBeChecked();

  const tab = await context.newPage();
  await tab.goto(page.url());
  await useHere(tab);
  await option(tab, 'To warn ships').click();
  await expect.poll(() => readKept(tab)).toContain('To warn ships');
  const devTools = await context.newCDPSession(tab);
  await Promise.race([devTools.send('Page.crash'), tab.waitForEvent('crash')]);
  await useHere(page);
  await page.reload();
  await expect(option(page, 'To warn ships')).toBeChecked();
  await expect.poll(() => markup(site, 1102)).toMatch(/value="2"[^>]*checked/);
});

test('of two devices, the one that answered last counts for each question', async ({
  page,
  site,
}) => {
  await begin(page, site, 1101);
  await expect(option(page, 'True')).toBeVisible();
  const [{ id }] = await attempts(site, 1101);
  // A minute ago the other device answered both; this one now changes the first.
  await site.moveClock(-60);
  await site.callAs('student', 'mod_quiz_process_attempt', {
    attemptid: id,
    data: {
      [`q${id}:1_sequencecheck`]: '1',
      [`q${id}:1_answer`]: '2',
      [`q${id}:2_sequencecheck`]: '1',
      [`q${id}:2_answer`]: '0',
    },
    finishattempt: false,
    timeup: false,
  });
  await site.moveClock(60);
  await option(page, 'To breathe').click();
  await button(page, 'Next').click();
  await button(page, 'Previous').click();
  await expect(option(page, 'To breathe')).toBeChecked();
  await expect(option(page, 'False')).toBeChecked();
});

test('an exam goes on over wrong clocks, locked phones and reloads, until the site closes it', async ({
  page,
  site,
}) => {
  test.slow();
  await openActivity(page, site, 1103);
  await button(page, 'Take the quiz').click();
  const password = page.getByRole('textbox', { name: 'Password of the quiz' });
  await password.fill('avicenna');
  const firstField = await password.elementHandle();
  await button(page, 'Start attempt').click();
  await firstField!.waitForElementState('hidden');
  await button(page, 'OK').click();
  await expect(password).toHaveValue('avicenna');
  await password.fill('avicennia');
  await button(page, 'Start attempt').click();
  await option(page, 'To breathe').click();
  await page.evaluate(() => {
    const now = Date.now.bind(Date);
    Date.now = () => now() + 3_600_000;
    Object.defineProperty(document, 'visibilityState', { get: () => 'hidden' });
    document.dispatchEvent(new Event('visibilitychange'));
  });
  await expect.poll(() => markup(site, 1103), { timeout: 10_000 }).toContain('checked');
  await expect(page.getByText(/00:2\d:\d\d/)).toBeVisible();

  await button(page, 'Next').click();
  await page.getByRole('heading', { name: 'Question 3' }).waitFor();
  await page.reload();
  await page.getByRole('textbox').first().fill('The village would be flooded.');
  const [{ id: attemptid }] = await attempts(site, 1103);
  const submission = { attemptid, data: {}, finishattempt: true, timeup: false };
  await site.callAs('student', 'mod_quiz_process_attempt', submission);
  await button(page, 'Submit').click();
  await expect(page.getByRole('alertdialog')).toContainText('This attempt is closed already.');
  await button(page, 'OK').click();
  await button(page, 'Show what I wrote').click();
  await expect(page.getByText('The village would be flooded.')).toBeVisible();
  await button(page, 'Close').click();
  await expect(button(page, 'Try again')).toHaveCount(0);
});

test('when the time ends, the site gets what was answered', async ({ page, site }) => {
  test.slow();
  // Also of an attempt that stays on the device, when its quiz closes.
  const siteTime = async () => (await site.callAs('student', 'core_site_get_time', {})).timenow;
  const closes = dueIn(await siteTime(), 20);
  await site.moveClock(closes - 3600 - (await siteTime()));
  await begin(page, site, 1104);
  await page.getByRole('textbox').first().fill('17');
  await page.goBack();
  await button(page, 'Continue your attempt').waitFor();
  await site.moveClock(closes - 12 - (await siteTime()));
  await button(page, 'Continue your attempt').click();
  await expect(page.getByText('Time is up. Your answers were submitted.')).toBeVisible({
    timeout: 45_000 * patience,
  });
  expect(await markup(site, 1104)).toContain('value="17"');

  // With time to submit, the summary is left.
  await begin(page, site, 1107);
  await option(page, 'True').click();
  await site.drop('mod_quiz_process_attempt', { times: Infinity });
  await expect(page.getByText('Time is up. Your answers are safe')).toBeVisible();
  await site.clearFaults();
  await expect(page.getByText('Time is up. Submit this attempt by')).toBeVisible();
  await button(page, 'Submit all and finish').click();
  await expect(page.getByText('Finished', { exact: true }).first()).toBeVisible();
  expect(await markup(site, 1107, 'special')).toContain('question-option correct');
});
