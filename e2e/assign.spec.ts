import type { Page } from '@playwright/test';

import type { DemoSiteControl } from '../demo-site/control.ts';
import { accessibilityFaults } from './support/accessibility.ts';
import { choose, press } from './support/controls.ts';
import { button, openActivity } from './support/course.ts';
import { keepSilent } from './support/silence.ts';
import { signIn } from './support/sign-in.ts';
import { swipe } from './support/swipe.ts';
import { expect, test } from './support/test.ts';

const text = (page: Page) => page.getByRole('textbox', { name: 'Text' });
const alert = (page: Page) => page.getByRole('alertdialog');
const work = (page: Page) => page.locator('addon-mod-assign-submission').filter({ visible: true });
const agree = (page: Page, answer: string) => button(alert(page), answer).click();

/** Somebody writes their work, and saves it without a connection. */
async function saveOffline(page: Page, site: DemoSiteControl, written: string): Promise<void> {
  await openActivity(page, site, 1005);
  await button(page, 'Edit your work').click();
  await text(page).fill(written);
  await page.context().setOffline(true);
  await button(page, 'Save').click();
  await expect(work(page)).toContainText(written);
  await expect(work(page)).toContainText('Not sent');
}

const expectAccessible = async (page: Page) => expect(await accessibilityFaults(page)).toEqual([]);

/** Opens somebody's work as their teacher. */
async function review(page: Page, name: string, list = 'Participants'): Promise<void> {
  await page.getByText(list, { exact: true }).filter({ visible: true }).click();
  await page
    .locator('page-addon-mod-assign-participants ion-item')
    .filter({ hasText: name })
    .click();
  await page.getByRole('tab', { name: 'Grade' }).click();
}

/** Somebody else gives Ahmad a grade. */
async function gradeElsewhere(site: DemoSiteControl, grade: number): Promise<void> {
  const whose = { assignid: 1, userid: 62 };
  const { feedback } = await site.callAs('admin', 'mod_assign_get_submission_status', whose);
  await site.moveClock(60);
  await site.callAs('admin', 'mod_assign_save_grade', {
    ...{ ...whose, grade, isblind: false, attemptnumber: 0, addattempt: false, workflowstate: '' },
    ...{ timemodified: feedback?.gradeddate ?? 0, editid: `elsewhere ${grade}` },
    ...{ applytoall: false, outcomes: {} },
    plugindata: { assignfeedbackcomments_editor: { text: '<p>Well seen.</p>' } },
  });
}

test('a student writes, changes, hands in with the statement, and sees it at every step', async ({
  page,
  site,
  context,
}) => {
  await openActivity(page, site, 1001);
  await expect(work(page)).toContainText('Draft, not handed in');
  await expectAccessible(page);

  // On a small phone, the way to hand it in makes room for reading, and stands there again afterwards.
  await page.setViewportSize({ width: 360, height: 640 });
  await expect(button(page, 'Hand in')).toBeInViewport();
  await work(page).hover();
  await page.mouse.wheel(0, 60);
  await expect(button(page, 'Hand in')).toHaveCount(0);
  await button(page, 'Edit your work').click();
  await text(page).fill('He repairs radios, and listens to them.');
  await expectAccessible(page);
  await press(page, 'Back');
  await expect(alert(page)).toContainText('Your changes will be lost.');
  await agree(page, 'Cancel');
  await context.setOffline(true);
  await button(page, 'Save').click();
  await expect(work(page)).toContainText('and listens to them.');
  await expect(work(page)).toContainText('Not sent');

  // Handing in goes with what still waits.
  await expect(button(page, 'Hand in')).toBeInViewport();
  await button(page, 'Hand in').click();
  await expect(alert(page)).toContainText('accept the statement');
  await agree(page, 'OK');
  await page.getByRole('checkbox', { name: 'This is my own work.' }).click();
  await button(page, 'Hand in').click();
  await agree(page, 'Hand in');
  await expect(button(page, 'Hand in')).toHaveCount(0);
  await context.setOffline(false);
  await expect(work(page)).toContainText('Handed in');
  await expect(button(page, 'Edit your work')).toHaveCount(0);
  const { lastattempt } = await site.callAs('student', 'mod_assign_get_submission_status', {
    assignid: 2,
  });
  expect(lastattempt?.submission?.status).toBe('submitted');
  expect(lastattempt?.submission?.plugins[0].text).toContain('listens to them');
});

test('work that was changed elsewhere is never overwritten unseen', async ({
  page,
  site,
  context,
}) => {
  await saveOffline(page, site, 'Headlines: the well, and the cats.');

  await site.moveClock(60);
  const change = { assignid: 6, acceptstatement: false, editid: 'elsewhere' };
  await site.callAs('student', 'mod_assign_save_submission', {
    ...change,
    timemodified: 9e9,
    plugindata: { onlinetext_editor: { text: '<p>Headlines by somebody else.</p>' } },
  });
  await context.setOffline(false);
  await expect(page.getByText('There are two versions of your work')).toBeVisible();
  await expect(work(page)).toContainText('Headlines by somebody else.');
  await expect(work(page)).toContainText('and the cats.');
  await expect(button(page, 'Discard')).toBeVisible();
  await expect(button(page, 'Try again')).toHaveCount(0);
  const message = 'The teacher is reading it.';
  await site.fail('mod_assign_save_submission', 'busy', { message });
  await button(page, 'Send mine').click();
  await expect(alert(page)).toContainText(message);
  await agree(page, 'OK');
  await button(page, 'Send mine').click();
  await expect(page.getByText('There are two versions')).toHaveCount(0);
  await expect(work(page)).not.toContainText('somebody else');
  await expect(work(page)).toContainText('and the cats.');

  // The same while the editor is open.
  await button(page, 'Edit your work').click();
  await text(page).fill('Headlines: only cats.');
  await site.moveClock(60);
  await site.callAs('student', 'mod_assign_save_submission', {
    ...change,
    timemodified: 9e9,
    plugindata: { onlinetext_editor: { text: '<p>No cats at all.</p>' } },
  });
  await button(page, 'Save').click();
  await agree(page, 'OK');
  await expect(page.getByText('No cats at all.').filter({ visible: true })).toBeVisible();
  await expect(text(page)).toHaveText('Headlines: only cats.');
  await button(page, 'Save').click();
  await expect(work(page)).toContainText('only cats.');
});

test('work that the site has refused goes out with the next "Save", also as it is', async ({
  page,
  site,
  context,
}) => {
  await saveOffline(page, site, 'Headlines: the well.');
  await site.fail('mod_assign_save_submission', 'busy', { message: 'The teacher is reading it.' });
  await context.setOffline(false);
  await expect(work(page)).toContainText('Not accepted');
  await button(page, 'Edit your work').click();
  await expect(text(page)).toHaveText('Headlines: the well.');
  await button(page, 'Save').click();
  await expect(work(page)).toContainText('Draft, not handed in');
});

test('student and teacher talk below the work, which can be edited all the same', async ({
  page,
  site,
}) => {
  await openActivity(page, site, 1019);
  const comments = page.locator('core-comments').filter({ visible: true });
  await expect(comments).toContainText('2');
  await comments.click();
  await expect(page.getByText('Now I want to know which mistake!')).toBeVisible();
  await press(page, 'Back');
  await button(page, 'Edit your work').click();
  await text(page).fill('It is called “The wrong river”.');
  await button(page, 'Save').click();
  await expect(work(page)).toContainText('The wrong river');
  await expect(comments).toContainText('2');
});

test('a teacher learns that the work has changed before the grade is saved', async ({
  page,
  site,
}) => {
  await openActivity(page, site, 1000, 'teacher');
  await review(page, 'Ahmad Fauzan');
  await site.moveClock(60);
  await site.callAs('ahmad.fauzan', 'mod_assign_save_submission', {
    assignid: 1,
    timemodified: 9e9,
    editid: 'newer',
    acceptstatement: false,
    plugindata: { onlinetext_editor: { text: '<p>Now with the smell of coffee.</p>' } },
  });
  const grade = page.getByRole('textbox', { name: 'Grade out of 100' });
  await grade.fill('70');
  await button(page, 'Save').click();
  await agree(page, 'Read it first');
  await expect(work(page)).toContainText('Now with the smell of coffee.');
  await page.getByRole('tab', { name: 'Grade' }).click();
  await expect(grade).toHaveValue('70');
  await button(page, 'Save').click();
  await expect(work(page)).toContainText('Graded');

  await page.getByRole('navigation', { name: 'Others in the list' }).getByText('Next').click();
  await expect(work(page)).toContainText('Chandra Gunawan');
  // His work comes before his grade.
  const ownWork = page.getByRole('tab', { name: 'Work' });
  await expect(ownWork).toHaveAttribute('aria-selected', 'true');
  await page.getByRole('tab', { name: 'Grade' }).click();
  await expect(grade).toHaveValue('');

  // Once it was saved, nobody can leave too early for it, however silent the site is.
  await site.hang('mod_assign_get_submission_status');
  await site.hang('mod_assign_save_grade');
  await grade.fill('80');
  await button(page, 'Save').click();
  await page.goto('/main/home');
  await site.clearFaults();
  await openActivity(page, site, 1000);
  const people = await site.callAs('teacher', 'mod_assign_list_participants', {
    assignid: 1,
    groupid: 0,
  });
  const whose = {
    assignid: 1,
    userid: people.find(({ fullname }) => fullname === 'Chandra Gunawan')!.id,
  };
  await expect
    .poll(async () => site.callAs('teacher', 'mod_assign_get_submission_status', whose))
    .toMatchObject({ feedback: { grade: 80 } });
});

test('a teacher of hundreds gets to all of them by scrolling', async ({ page, site }) => {
  await page.route('**/webservice/batch', async (route) => {
    const { calls }: { calls: { function: string }[] } = route.request().postDataJSON();
    const index = calls.findIndex((call) => call.function === 'mod_assign_list_participants');
    if (index < 0) {
      return route.fallback();
    }
    const response = await route.fetch();
    const answers = await response.json();
    const [person] = answers[index].answer;
    answers[index].answer = Array.from({ length: 120 }, (_, at) => ({
      ...person,
      ...{ id: 1000 + at, fullname: `Person ${at + 1}` },
    }));
    await route.fulfill({ response, json: answers });
  });
  await openActivity(page, site, 1000, 'teacher');
  await page.getByText('Participants', { exact: true }).filter({ visible: true }).click();
  const rows = (name: string) =>
    page.locator('page-addon-mod-assign-participants ion-item').filter({ hasText: name });
  await expect(rows('Person 20')).toBeAttached();
  // All at once would keep phones busy for long.
  await expect(rows('Person 120')).toHaveCount(0);
  await expect(async () => {
    await rows('Person').last().scrollIntoViewIfNeeded();
    await expect(rows('Person 120')).toBeVisible({ timeout: 100 });
  }).toPass();

  // Whoever is open beside the list is found there, too.
  await page.setViewportSize({ width: 1280, height: 800 });
  await page.goto('/main/courses/mod_assign/3/1000/submission/1090');
  await expect(rows('Person 91')).toBeInViewport();
  await expect(rows('Person 91')).toHaveAttribute('aria-current', 'page');
});

test('a teacher who may only list one group reads whose work it is', async ({ page, site }) => {
  await signIn(page, site, 'teacher');
  await site.fail('mod_assign_list_participants', 'notingroup', { times: Infinity });
  await page.goto('/main/courses/mod_assign/3/1000/submission/62');
  await expect(button(work(page), 'Ahmad Fauzan')).toBeVisible();
});

test('on a slow line, "Grade" says that the form comes, and what went wrong', async ({
  page,
  site,
}) => {
  await openActivity(page, site, 1000, 'teacher');
  await review(page, 'Ahmad Fauzan');
  const grade = page.getByRole('textbox', { name: 'Grade out of 100' });
  await expect(grade).toBeVisible();
  const next = page.getByRole('navigation', { name: 'Others in the list' }).getByText('Next');
  await next.click();
  await expect(work(page)).toContainText('Chandra Gunawan');
  const silence = await keepSilent(page, /mod_assign_get_submission_status/);
  await page.getByRole('tab', { name: 'Grade' }).click();
  await silence.begun;
  await expect(work(page).getByRole('tabpanel').locator('core-skeleton')).toBeVisible();
  await site.fail('mod_assign_get_submission_status', 'busy', { message: 'Come back at noon.' });
  await silence.end();
  await expect(work(page)).toContainText('Come back at noon.');
  await button(page, 'Try again').click();
  await expect(grade).toBeVisible();
});

test('somebody is graded for the first time while the gradebook keeps silent', async ({
  page,
  site,
}) => {
  await openActivity(page, site, 1000, 'teacher');
  await expect(page.getByText('Needs grading')).toBeVisible();
  await site.hang('gradereport_user_get_grade_items', Infinity);
  await review(page, 'Ahmad Fauzan');
  const grade = page.getByRole('textbox', { name: 'Grade out of 100' });
  await expect(grade).toHaveValue('');
  await grade.fill('70');
  await button(page, 'Save').click();
  await expect(work(page)).toContainText('Graded');
});

test('outcomes that come late leave the form to whoever is in it, and move nothing', async ({
  page,
  site,
}) => {
  await openActivity(page, site, 1009, 'teacher');
  // The form comes a moment before them.
  await site.delay('gradereport_user_get_grade_items', 7000, Infinity);
  await review(page, 'Siti Rahmawati');
  const grade = work(page).getByRole('button', { name: /^Grade, / });
  await grade.focus();
  const outcome = button(work(page), /^Speaks clearly/);
  await expect(outcome).toBeDisabled();
  const place = await button(work(page), 'Edit: Comments').boundingBox();
  await expect(outcome).toBeEnabled();
  await expect(grade).toBeFocused();
  expect(await button(work(page), 'Edit: Comments').boundingBox()).toEqual(place);
});

test('a group that is refused late takes nothing from the one chosen since', async ({
  page,
  site,
}) => {
  await openActivity(page, site, 1005, 'teacher');
  await page.getByText('Participants', { exact: true }).filter({ visible: true }).click();
  const list = page.locator('page-addon-mod-assign-participants');
  const person = list.locator('ion-item').first();
  await expect(person).toBeVisible();
  const silence = await keepSilent(page, /mod_assign_list_participants/);
  await choose(list, 'Visible groups', 'Kompas');
  await silence.begun;
  await choose(list, 'Visible groups', 'All participants');
  await expect(person).toBeVisible();
  await site.fail('mod_assign_list_participants', 'busy');
  await silence.end();
  await choose(list, 'Show', 'All participants');
  await expect(person).toBeVisible();
});

test('against the clock: it begins once, goes on offline, and ends in sight', async ({
  page,
  site,
  context,
}) => {
  await openActivity(page, site, 1004);
  await button(page, 'Start').waitFor();
  // Nobody's clock starts once they have gone back, however late a slow site answers.
  const silence = await keepSilent(page, /get_submission_status/);
  await button(page, 'Start').click();
  await agree(page, 'Start');
  await silence.begun;
  await press(page, 'Back');
  await expect(page.locator('page-addon-mod-assign-edit')).toHaveCount(0);
  await silence.end();
  await button(page, 'Start').click();
  expect(await site.calls('mod_assign_start_submission')).toEqual([]);
  await expect(alert(page)).toContainText('40 minutes');
  await agree(page, 'Start');
  await expect(page.getByText('Sum up in 60 words')).toBeVisible();
  await expect(page.locator('page-addon-mod-assign-edit core-timer')).toContainText(/39:\d\d/);
  await press(page, 'Back');
  await expect(work(page).locator('core-timer')).toContainText(/39:\d\d/);
  await context.setOffline(true);
  await button(page, 'Start your work').click();
  await text(page).fill('Work, schools, friends.');
  await button(page, 'Save').click();
  await expect(work(page)).toContainText('Work, schools, friends.');
  await context.setOffline(false);
  await expect(work(page)).toContainText('before the time was up');
  const starts = (await site.calls('mod_assign_start_submission')).length;
  expect(starts).toBe(1);
});

test('a new attempt begins with the last one, and work can be taken back', async ({
  page,
  site,
}) => {
  await openActivity(page, site, 1008);
  await button(page, 'Start from your last attempt').click();
  await agree(page, 'Start a new attempt');
  await expect(text(page)).toHaveText('It was nice at the market.');
  await text(page).fill('It was loud at the market.');
  await button(page, 'Save').click();
  await expect(work(page)).toContainText('It was loud at the market.');
  await button(page, 'Remove').click();
  await agree(page, 'Delete');
  await expect(work(page)).toContainText('Nothing handed in');
  await expect(button(page, 'Start your work')).toBeVisible();

  // Here it counts as handed in at once, and there is a statement to accept.
  await openActivity(page, site, 1018);
  await button(page, 'Start from your last attempt').click();
  await expect(alert(page)).toContainText('This is my own work.');
  await agree(page, 'I accept this');
  await expect(text(page)).toHaveText('The rain asks for me.');
});

test('what keeps people from handing in is told', async ({ page, site }) => {
  const told: [cmid: number, name: string, message: string][] = [
    [1002, 'student', 'it will count as late'],
    [1003, 'student', 'More time until'],
    [1012, 'student', "The app can't edit this kind of work: Recording"],
    [1015, 'student', 'Nothing to hand in online'],
    [1005, 'student3', 'You are in no group'],
    [1003, 'student3', 'This closed on'],
    [1016, 'andi.wijaya', 'You have handed in the work of your group'],
  ];
  let former = '';
  for (const [cmid, name, message] of told) {
    await openActivity(page, site, cmid, name === former ? undefined : name);
    former = name;
    await expect(work(page)).toContainText(message);
  }
});

test('a text keeps its other languages when it is changed without a connection', async ({
  page,
  site,
  context,
}) => {
  await openActivity(page, site, 1017);
  // What the editor needs comes with a connection.
  await button(page, 'Edit your work').click();
  await text(page).waitFor();
  await press(page, 'Back');
  await expect(text(page)).toHaveCount(0);
  await expect(work(page)).not.toContainText('Kambing');
  await context.setOffline(true);
  await button(page, 'Edit your work').click();
  await text(page).press('Control+Home');
  await page.keyboard.type('Hello! ');
  await button(page, 'Save').click();
  await expect(work(page)).toContainText('Hello! Please close the gate.');
  await expect(work(page)).not.toContainText('Kambing');
  await context.setOffline(false);
  await expect(work(page)).not.toContainText(/Not sent yet|Being sent/);
  const { lastattempt } = await site.callAs('student', 'mod_assign_get_submission_status', {
    assignid: 18,
  });
  expect(lastattempt?.submission?.plugins[0].text).toMatch(
    /lang="en">Hello! .* lang="id">Tolong tutup gerbangnya/,
  );
});

test('a teacher grades a whole team at once, and allows another attempt', async ({
  page,
  site,
}) => {
  const gradeOf = async (assignid: number, userid: number) =>
    (await site.callAs('teacher', 'mod_assign_get_submission_status', { assignid, userid }))
      .feedback?.grade;
  const grade = page.getByRole('textbox', { name: 'Grade out of 100' });
  await openActivity(page, site, 1005, 'teacher');
  await review(page, 'Siti Rahmawati');
  await grade.fill('70');
  await button(page, 'Save').click();
  await expect.poll(() => gradeOf(6, 20)).toBe(70);
  expect(await gradeOf(6, 5)).toBeUndefined();

  await openActivity(page, site, 1008);
  await review(page, 'Made Pratama');
  await grade.fill('30');
  await page.getByRole('switch', { name: 'Allow another attempt' }).click();
  await button(page, 'Save').click();
  await expect(work(page)).toContainText('New attempt');
  await expect(work(page)).toContainText('From the last attempt');
  // The new attempt begins without a grade.
  await page.getByRole('tab', { name: 'Grade' }).click();
  await expect(grade).toHaveValue('');
  await expect(page.getByRole('switch', { name: 'Allow another attempt' })).not.toBeChecked();
});

test('a teacher grades from one to the next, also offline, and loses nothing', async ({
  page,
  site,
  context,
}) => {
  await openActivity(page, site, 1000, 'teacher');
  await expect(page.getByText('Needs grading')).toBeVisible();
  await expectAccessible(page);
  await review(page, 'Ahmad Fauzan');
  const grade = page.getByRole('textbox', { name: 'Grade out of 100' });
  await grade.fill('850');
  await button(page, 'Save').click();
  await expect(alert(page)).toContainText('from 0 to 100');
  await agree(page, 'OK');
  await grade.fill('85.5');
  await button(page, 'Edit: Comments').click();
  await page.getByRole('textbox', { name: 'Comments' }).fill('You were there!');
  await button(page, 'Done').click();
  await expect(work(page)).toContainText('You were there!');
  await expectAccessible(page);
  // What isn't saved yet outlives the page.
  await page.reload();
  await page.getByRole('tab', { name: 'Grade' }).click();
  await expect(grade).toHaveValue('85.5');
  await expect(work(page)).toContainText('You were there!');

  await site.fail('mod_assign_save_grade', 'gradelocked', { message: 'The year is over.' });
  await button(page, 'Save').click();
  await expect(alert(page)).toContainText('The year is over.');
  await agree(page, 'OK');
  await expect(grade).toHaveValue('85.5');

  await context.setOffline(true);
  await button(page, 'Save').click();
  await expect(work(page)).toContainText('Grade not sent yet');
  await page.getByRole('tab', { name: 'Grade' }).click();
  await expect(grade).toHaveValue('85.5');
  await context.setOffline(false);
  await expect
    .poll(async () => {
      const { feedback } = await site.callAs('teacher', 'mod_assign_get_submission_status', {
        assignid: 1,
        userid: 62,
      });
      return [feedback?.grade, feedback?.plugins[0].text];
    })
    .toEqual([85.5, '<p>You were there!</p>']);
});

test('a grade leaves while its form stays open, and what is typed meanwhile changes it', async ({
  page,
  site,
  context,
}) => {
  const getGrade = async () => {
    const whose = { assignid: 1, userid: 62 };
    const { feedback } = await site.callAs('teacher', 'mod_assign_get_submission_status', whose);
    return feedback?.grade;
  };
  const grade = page.getByRole('textbox', { name: 'Grade out of 100' });
  const saveOffline = async (value: string) => {
    await context.setOffline(true);
    await grade.fill(value);
    await button(page, 'Save').click();
    await expect(work(page)).toContainText('Grade not sent yet');
    await page.getByRole('tab', { name: 'Grade' }).click();
    // As the site will tell it: else that would look like a change of somebody else.
    await expect(grade).toHaveValue(String(Number(value)));
  };
  await openActivity(page, site, 1000, 'teacher');
  await review(page, 'Ahmad Fauzan');
  await saveOffline('70.0');
  await site.delay('mod_assign_save_grade', 3000);
  await context.setOffline(false);
  await expect(work(page)).toContainText('being sent');
  await grade.fill('75');
  await expect.poll(getGrade).toBe(70);
  await expect(work(page)).not.toContainText(/being sent|not sent yet/);
  await expect(grade).toHaveValue('75');
  await button(page, 'Save').click();
  await expect.poll(getGrade).toBe(75);
  const calls = await site.calls();
  expect(calls.filter((call) => call.function === 'mod_assign_save_grade')).toHaveLength(2);

  await page.getByRole('tab', { name: 'Grade' }).click();
  await saveOffline('60');
  await site.fail('mod_assign_save_grade', 'gradelocked', { message: 'The year is over.' });
  await context.setOffline(false);
  await expect(work(page)).toContainText('The year is over.');
  await expect(grade).toHaveValue('60');
});

test('scales and outcomes can be given and taken back; only a comment gives no grade', async ({
  page,
  site,
}) => {
  await openActivity(page, site, 1009, 'teacher');
  await review(page, 'Siti Rahmawati');
  await choose(page, 'Speaks clearly', 'Good');
  await button(page, 'Save').click();
  const items = async () => {
    const all = await site.callAs('teacher', 'gradereport_user_get_grade_items', {
      courseid: 3,
      userid: 4,
    });
    return all.filter(({ cmid }) => cmid === 1009).map(({ gradeformatted }) => gradeformatted);
  };
  await expect.poll(items).toEqual(['-', 'Good', '-']);
  await page.getByRole('tab', { name: 'Grade' }).click();
  await choose(page, 'Speaks clearly', 'No outcome');
  await choose(page, 'Grade', 'Excellent');
  await button(page, 'Save').click();
  await expect.poll(items).toEqual(['Excellent', '-', '-']);
});

test('hidden names stay hidden, locked grades locked, and tables are for the browser', async ({
  page,
  site,
}) => {
  await openActivity(page, site, 1007, 'teacher');
  await page.getByText('Needs grading').click();
  await expect(page.getByRole('heading', { name: /^Participant \d+$/ })).toHaveCount(3);
  await expect(page.getByText('Siti')).toHaveCount(0);

  await openActivity(page, site, 1011);
  await review(page, 'Siti Rahmawati');
  await expect(work(page)).toContainText('locked in the gradebook');
  await expect(page.getByRole('textbox', { name: 'Grade out of 10' })).toBeDisabled();
  // There may still be something to say.
  await button(page, 'Edit: Comments').click();
  await page.getByRole('textbox', { name: 'Comments' }).fill('Well done.');
  await button(page, 'Done').click();
  await button(page, 'Save').click();
  await page.getByRole('tab', { name: 'Grade' }).click();
  await expect(work(page)).toContainText('Well done.');
  await expect(work(page)).not.toContainText('Not sent');

  await openActivity(page, site, 1013);
  await review(page, 'Siti Rahmawati');
  await expect(button(page, 'Open in browser')).toBeVisible();
  await button(page, 'Show details').click();
  await expect(page.getByRole('cell', { name: 'Content' })).toBeVisible();
});

test('a grade of somebody else is not overwritten unseen; swiping leads on', async ({
  page,
  site,
}) => {
  await page.setViewportSize({ width: 390, height: 844 });
  await openActivity(page, site, 1000, 'teacher');
  await review(page, 'Ahmad Fauzan', 'Needs grading');
  const grade = page.getByRole('textbox', { name: 'Grade out of 100' }).filter({ visible: true });
  await grade.fill('50');
  await gradeElsewhere(site, 90);
  await button(page, 'Save').click();
  await agree(page, 'OK');
  await expect(page.getByText('This was changed elsewhere meanwhile.')).toBeVisible();
  await expect(grade).toHaveValue('50');
  await button(page, 'Save').click();
  const whose = { assignid: 1, userid: 62 };
  await expect
    .poll(async () => site.callAs('teacher', 'mod_assign_get_submission_status', whose))
    .toMatchObject({ feedback: { grade: 50, plugins: [{ text: '<p>Well seen.</p>' }] } });
  await expect(work(page)).toContainText('Graded');

  // Nor is one lost that somebody types again as it was.
  await page.getByRole('tab', { name: 'Grade' }).click();
  await gradeElsewhere(site, 60);
  await grade.fill('50');
  await button(page, 'Save').click();
  await expect(page.getByText('This was changed elsewhere meanwhile.')).toBeVisible();
  await expect(grade).toHaveValue('50');
  await button(page, 'Save').click();
  await expect
    .poll(async () => site.callAs('teacher', 'mod_assign_get_submission_status', whose))
    .toMatchObject({ feedback: { grade: 50 } });

  await expect(page.getByRole('heading', { name: 'Ahmad Fauzan' })).toBeVisible();
  // He needs no grade any more, and still leads on to those who do; they are known a moment after the page has come.
  await expect(async () => {
    await swipe(page, 'page-addon-mod-assign-review ion-content', 'left');
    await expect(page.getByRole('heading', { name: 'Ahmad Fauzan' })).toBeHidden({ timeout: 2000 });
  }).toPass();
});

test('work and its grade reach the other side', async ({ page, site }) => {
  await site.callAs('student', 'mod_assign_save_submission', {
    assignid: 1,
    timemodified: 0,
    editid: 'ice',
    acceptstatement: false,
    plugindata: { onlinetext_editor: { text: '<p>He sells ice from a bicycle.</p>' } },
  });
  await openActivity(page, site, 1000, 'teacher');
  await page.setViewportSize({ width: 1280, height: 800 });
  await review(page, 'Siti Rahmawati');
  // Work and grade stand beside each other.
  await expect(page.getByText('He sells ice from a bicycle.')).toBeVisible();
  const grade = page.getByRole('textbox', { name: 'Grade out of 100' });
  await button(page, 'Edit: Comments').click();
  await page.getByRole('textbox', { name: 'Comments' }).fill('I want to meet him!');
  await button(page, 'Done').click();
  await expect(button(page, 'Edit: Comments')).toBeFocused();
  await grade.fill('91');
  await grade.press('Enter');
  await expect(work(page)).toContainText('Graded');

  await openActivity(page, site, 1000, 'student');
  await expect(work(page)).toContainText('He sells ice from a bicycle.');
  await page.getByRole('tab', { name: 'Grade' }).click();
  await expect(work(page)).toContainText('91.00 / 100.00');
  await expect(work(page)).toContainText('Graded by');
  await page.goto('/main/home/grades/course/3');
  const row = page.locator('core-grades-table tr', { hasText: 'A day at the market' });
  await expect(row).toContainText('91.00');
  await expect(row).toContainText('I want to meet him!');
});
