import type { Page } from '@playwright/test';

import type { DemoSiteControl } from '../demo-site/control.ts';
import { choose, press } from './support/controls.ts';
import { button, openActivity } from './support/course.ts';
import { untilLoaded } from './support/loaded.ts';
import { openOtherBrowser } from './support/other-browser.ts';
import { expect, test } from './support/test.ts';

const RUBRIC = 1200;
const POINTS = 1201;
const CLOSED = 1202;
const YES_OR_NO = 1204;
const UNKNOWN = 1211;

const shown = (page: Page, text: string | RegExp) => page.getByText(text).filter({ visible: true });
const field = (page: Page, name: string) =>
  page.getByRole('textbox', { name }).filter({ visible: true });
const alert = (page: Page) => page.getByRole('alertdialog');
const aspect = (page: Page, number: number) =>
  page.getByRole('group', { name: `Aspect ${number}` }).filter({ visible: true });

/** What teachers do on the site's own page: change the phase, or let the other students work. */
async function onSite(
  site: DemoSiteControl,
  cmid: number,
  what: { phase?: string; others?: 'submit' | 'assess' },
): Promise<void> {
  const send = (path: string, fields: Record<string, string>, cookie = '') =>
    fetch(site.url + path, {
      ...{ method: 'POST', redirect: 'manual', headers: { cookie } },
      body: new URLSearchParams(fields),
    });
  const { headers } = await send('/login/index.php', { username: 'teacher', password: 'teacher' });
  const cookie = headers.get('set-cookie')!.split(';')[0];
  await send(`/mod/workshop/switchphase.php?id=${cmid}`, what, cookie);
}

/** The page that was left a moment ago may still be there, with the same fields. */
const untilAlone = (page: Page) => expect(button(page, 'Back')).toHaveCount(1);

/** Opens what somebody has said about the submission that is shown. */
async function openAssessment(page: Page, reviewer: string): Promise<void> {
  await untilAlone(page);
  await page.locator('addon-mod-workshop-assessment').filter({ hasText: reviewer }).click();
}

/** Gives points to a sign: whether it is short, whether it is true, and whether people would stop there. */
async function assessSign(page: Page, name: RegExp, points: [string, string, string]) {
  await press(page, name);
  await untilAlone(page);
  await choose(aspect(page, 1), 'Points', `${points[0]} / 10`);
  await choose(aspect(page, 2), 'Points', `${points[1]} / 10`);
  await aspect(page, 3).getByRole('radio', { name: points[2] }).click();
  await press(page, 'Save');
}

test.describe('three people take a workshop through all its phases', () => {
  test.use({ isInstalled: true });

  test('one of them without a connection half of the time', async ({
    page,
    context,
    site,
    browser,
    server,
  }) => {
    test.slow();
    const { page: teacher, context: teachers } = await openOtherBrowser(
      ...([browser, server.url, site, 'teacher'] as const),
    );
    const { page: other, context: others } = await openOtherBrowser(
      ...([browser, server.url, site, 'student2'] as const),
    );
    const address = `/main/courses/mod_workshop/11/${POINTS}`;

    // Submissions.
    await openActivity(page, site, POINTS);
    await untilLoaded(page);
    await context.setOffline(true);
    await press(page, 'Start your submission');
    await field(page, 'Title').fill('The jetty');
    await press(page, 'Save');
    await expect(alert(page)).toContainText('as this workshop asks for it');
    await press(page, 'OK');
    await field(page, 'Text').fill('Here the boats wait.');
    await press(page, 'Save');
    await expect(shown(page, 'Not sent yet')).toBeVisible();
    await context.setOffline(false);
    await expect(shown(page, /Not sent yet|Being sent/)).toHaveCount(0);

    // Assessments.
    await teacher.goto(address);
    await press(teacher, 'All phases');
    const opening = teachers.waitForEvent('page');
    await teacher.getByRole('link', { name: 'Switch to the assessment phase' }).click();
    await press(teacher, 'Open in browser');
    const sitePage = await opening;
    await sitePage.getByRole('button', { name: 'Switch to: Assessments' }).click();
    await sitePage.getByText('Phase: Assessments').waitFor();
    await sitePage.close();
    await press(teacher, 'Close');
    await expect(shown(teacher, 'Phase 3 of 5')).toBeVisible();

    await page.reload();
    await expect(shown(page, '0 of 2 are done')).toBeVisible();
    await context.setOffline(true);
    await assessSign(page, /^The fig tree/, ['9', '10', 'Gladly']);
    await assessSign(page, /^Here the kingfisher/, ['5', '5', 'Perhaps']);
    await expect(page.getByRole('img', { name: 'Done, not sent yet' })).toBeVisible();
    await context.setOffline(false);
    await expect(shown(page, '2 of 2 are done')).toBeVisible();

    await other.goto(address);
    await assessSign(other, /^The jetty/, ['10', '8', 'Gladly']);
    await expect(shown(other, '1 of 2 are done')).toBeVisible();

    // Evaluation: a teacher changes what Siti gets for assessing, and says why.
    await onSite(site, POINTS, { phase: '40' });
    await teacher.reload();
    await press(teacher, /^Made Pratama/);
    await openAssessment(teacher, 'Siti Rahmawati');
    await expect(shown(teacher, '78 of 80')).toBeVisible();
    await choose(teacher, 'Grade for assessing, from a teacher', '0');
    await field(teacher, 'Feedback for the reviewer').fill('You know each other too well.');
    await press(teacher, 'Save');

    await onSite(site, POINTS, { phase: '50' });
    await page.reload();
    // (10 + 2 × 8 + 10) / 40 of 80 points.
    await expect(shown(page, '72 of 80')).toBeVisible();
    await expect(shown(page, '10 of 20')).toBeVisible();
    await press(page, /^The jetty/);
    await openAssessment(page, 'Made Pratama');
    await expect(aspect(page, 2)).toContainText('8 / 10');
    await press(page, 'Back');
    await expect(button(page, 'Back')).toHaveCount(1);
    await press(page, 'Back');
    await press(page, /^The fig tree/);
    await expect(shown(page, 'Grade for assessing: 0 of 20')).toBeVisible();
    await expect(shown(page, 'You know each other too well.')).toBeVisible();

    await teachers.close();
    await others.close();
  });
});

test('what the site refuses stays in the form, on all three pages', async ({ page, site }) => {
  test.slow();
  const refuse = async (wsFunction: Parameters<typeof site.fail>[0]) => {
    await site.fail(wsFunction, 'nopermissions', { message: 'Come back at noon.' });
    await press(page, 'Save');
    await expect(alert(page)).toContainText('Come back at noon.');
    await press(page, 'OK');
  };

  await openActivity(page, site, POINTS);
  await press(page, 'Start your submission');
  await field(page, 'Text').fill('Here the boats wait.');
  await press(page, 'Save');
  await expect(alert(page)).toContainText('a title');
  await press(page, 'OK');
  await expect(field(page, 'Title')).toBeFocused();
  await field(page, 'Title').fill('The jetty');
  await refuse('mod_workshop_add_submission');
  await expect(field(page, 'Title')).toHaveValue('The jetty');
  await press(page, 'Save');
  await expect(button(page, /^The jetty/)).toBeVisible();

  await openActivity(page, site, RUBRIC);
  await press(page, /^Who drinks this/);
  await press(page, 'Save');
  await expect(alert(page)).toContainText('answers are missing');
  await press(page, 'OK');
  await expect(aspect(page, 1)).toContainText('Please choose something here.');
  await expect(aspect(page, 1).getByRole('radio').first()).toBeFocused();
  await aspect(page, 1).getByRole('radio', { name: 'One glance is enough' }).click();
  await aspect(page, 2).getByRole('radio', { name: 'Something is wrong' }).click();
  await field(page, 'Feedback for the author').fill('The glasses are great.');
  // Others hand in and assess meanwhile, and the page reads again.
  await onSite(site, RUBRIC, { others: 'assess' });
  await refuse('mod_workshop_update_assessment');
  await expect(field(page, 'Feedback for the author')).toContainText('The glasses are great.');
  await press(page, 'Save');
  await expect(button(page, /^Who drinks this.*Assessed/)).toBeVisible();

  await openActivity(page, site, CLOSED, 'teacher');
  await press(page, /^Made Pratama/);
  await openAssessment(page, 'Siti Rahmawati');
  await field(page, 'Feedback for the reviewer').fill('Well seen.');
  await refuse('mod_workshop_evaluate_assessment');
  await expect(field(page, 'Feedback for the reviewer')).toContainText('Well seen.');
});

test('whoever comes too late learns why, and keeps what was written', async ({
  page,
  site,
  context,
}) => {
  await openActivity(page, site, POINTS);
  await press(page, 'Start your submission');
  await field(page, 'Title').fill('The jetty');
  await field(page, 'Text').fill('Here the boats wait.');
  await context.setOffline(true);
  await press(page, 'Save');
  await expect(shown(page, 'Not sent yet')).toBeVisible();
  await onSite(site, POINTS, { phase: '30' });
  await context.setOffline(false);
  await expect(shown(page, 'Submissions have ended.')).toBeVisible();

  await press(page, /^The jetty/);
  await expect(shown(page, 'Here the boats wait.')).toBeVisible();
  await page.goto(`/main/courses/mod_workshop/11/${POINTS}/0/edit`);
  await expect(shown(page, 'can still be read and copied')).toBeVisible();
  await expect(field(page, 'Text')).toContainText('Here the boats wait.');
  await expect(button(page, 'Save')).toHaveCount(0);
});

test('helpers set only what they may, and nothing else changes', async ({ page, site }) => {
  const decisions = async () =>
    (await site.callAs('admin', 'mod_workshop_get_workshop', { cmid: 1212 })).submissions[0]
      .assessments[0];
  const base = { assessmentid: (await decisions()).id, timemodified: 0, editid: 'a' };
  const judged = { ...base, gradinggradeover: 0, feedbackreviewer: '<p>Too kind.</p>' };
  await site.callAs('admin', 'mod_workshop_evaluate_assessment', judged);

  await openActivity(page, site, 1212);
  await button(page, /submitted|Handed in/)
    .first()
    .click();
  await page.locator('addon-mod-workshop-assessment ion-item').first().click();
  await expect(field(page, 'Feedback for the reviewer')).toHaveCount(0);
  await choose(page, 'Weight of the assessment', '3');
  await press(page, 'Save');
  await expect.poll(async () => (await decisions()).weight).toBe(3);
  await expect(page).toHaveURL(/1212\/\d+$/);
  expect(await decisions()).toMatchObject({
    gradinggradeover: 0,
    feedbackreviewer: '<p>Too kind.</p>',
  });

  await openActivity(page, site, 1213);
  await button(page, /Handed in/)
    .first()
    .click();
  await page.locator('addon-mod-workshop-assessment ion-item').first().click();
  await expect(field(page, 'Feedback for the reviewer')).toBeVisible();
  await expect(button(page, /^Weight/)).toHaveCount(0);

  await openActivity(page, site, UNKNOWN);
  await page.locator('addon-mod-workshop-index ion-item').last().click();
  await expect(shown(page, 'Please assess in your browser.')).toBeVisible();
  await expect(button(page, 'Save')).toHaveCount(0);
});

test('yes and no are graded by the number of errors', async ({ page, site }) => {
  await onSite(site, YES_OR_NO, { phase: '30' });
  await openActivity(page, site, YES_OR_NO, 'student2');
  await page.locator('addon-mod-workshop-index ion-item').last().click();
  for (const [number, answer] of [
    [1, 'Yes'],
    [2, 'No'],
    [3, 'Yes'],
  ] as const) {
    await aspect(page, number).getByRole('radio', { name: answer }).click();
  }
  await press(page, 'Save');
  // The second aspect counts for two errors.
  await expect
    .poll(async () => {
      const { submissions } = await site.callAs('student2', 'mod_workshop_get_workshop', {
        cmid: YES_OR_NO,
      });
      return submissions.flatMap(({ assessments }) => assessments.map(({ grade }) => grade));
    })
    .toContain(40);
});

test('a change that waits comes back with a submission that was deleted', async ({
  page,
  site,
  context,
}) => {
  await openActivity(page, site, POINTS);
  await press(page, 'Start your submission');
  await field(page, 'Title').fill('The jetty');
  await field(page, 'Text').fill('Here the boats wait.');
  await press(page, 'Save');
  await press(page, /^The jetty/);
  await press(page, 'Edit submission');
  await expect(field(page, 'Text')).toContainText('Here the boats wait.');
  await context.setOffline(true);
  await field(page, 'Text').fill('Here the boats sleep.');
  await press(page, 'Save');
  await untilAlone(page);
  await expect(shown(page, 'Here the boats sleep.').first()).toBeVisible();
  await press(page, 'Delete submission');
  await alert(page).getByRole('button', { name: 'Delete' }).click();
  await press(page, 'Restore');
  await expect(shown(page, 'Here the boats sleep.').first()).toBeVisible();
});

test('a submission that came second is offered with the first one', async ({ page, site }) => {
  await openActivity(page, site, POINTS);
  await press(page, 'Start your submission');
  await field(page, 'Title').fill('The jetty');
  await field(page, 'Text').fill('Here the boats wait.');
  const { id: workshopid } = await site.callAs('student', 'mod_workshop_get_workshop', {
    cmid: POINTS,
  });
  const first = { workshopid, title: 'The bridge', content: '<p>Made of wood.</p>' };
  await site.callAs('student', 'mod_workshop_add_submission', { ...first, attachmentsid: 0 });
  await press(page, 'Save');
  await press(page, 'OK');

  await openActivity(page, site, POINTS);
  await press(page, /^The bridge/);
  await press(page, 'Edit submission');
  await expect(field(page, 'Title')).toHaveValue('The bridge');
  await press(page, 'Use draft');
  await expect(field(page, 'Title')).toHaveValue('The jetty');
  await expect(field(page, 'Text')).toContainText('Here the boats wait.');
});

test('what a teacher decides waits in sight, and can be given up', async ({ page, site }) => {
  await openActivity(page, site, CLOSED, 'teacher');
  await press(page, /^Made Pratama/);
  await openAssessment(page, 'Siti Rahmawati');
  await field(page, 'Feedback for the reviewer').fill('Well seen.');
  await site.setUnreachable(true);
  await press(page, 'Save');
  const row = page.locator('addon-mod-workshop-assessment').filter({ hasText: 'Not sent yet' });
  await expect(row).toContainText('Siti Rahmawati');
  await press(page, 'Back');
  await expect(button(page, /^Made Pratama.*Not sent yet/)).toBeVisible();

  await press(page, /^Made Pratama/);
  await openAssessment(page, 'Siti Rahmawati');
  await press(page, 'Discard');
  await alert(page).getByRole('button', { name: 'Delete' }).click();
  await expect(shown(page, /Not sent yet|Being sent/)).toHaveCount(0);
  await expect(field(page, 'Feedback for the reviewer')).not.toContainText('Well seen.');
});
