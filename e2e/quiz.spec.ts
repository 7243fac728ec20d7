import type { Page } from '@playwright/test';

import { accessibilityFaults } from './support/accessibility.ts';
import { button, openActivity } from './support/course.ts';
import { expect, test } from './support/test.ts';

const box = (page: Page, name: string) => page.getByRole('checkbox', { name });
const option = (page: Page, name: string) => page.getByRole('radio', { name });
const answer = (page: Page, place = 0) => page.getByRole('textbox').nth(place);
/** What a question of the app is answered with. */
const agree = (page: Page, answer: string) => button(page.getByRole('alertdialog'), answer).click();

/** Opens a quiz and begins, or goes on with, an attempt. */
async function take(page: Page): Promise<void> {
  await button(page, /^(Take the quiz|Take the quiz again|Continue your attempt)$/).click();
}

async function submit(page: Page): Promise<void> {
  await button(page, 'Submit all and finish').click();
  await agree(page, 'Submit');
}

test('somebody answers, looks at the list of questions, submits, and reviews', async ({
  page,
  site,
}) => {
  test.slow();
  await openActivity(page, site, 1100);
  await take(page);
  await option(page, 'To breathe').click();
  await expect(page.getByRole('region', { name: 'Question 1' })).toContainText('Answered');
  await box(page, 'Fiddler crabs').click();
  await box(page, 'Mudskippers').click();
  expect(await accessibilityFaults(page)).toEqual([]);

  await button(page, 'Next').click();
  await answer(page).fill('rhizophora');
  await answer(page, 1).fill('twelve');
  await button(page, 'Questions').click();
  await button(page, /^Question 2/).click();
  await expect(box(page, 'Mudskippers')).toBeChecked();
  await button(page, 'Next').click();
  await expect(page.getByText('Please write a number.')).toBeVisible();
  await answer(page, 1).fill('12,5');
  await button(page, 'Submit').click();
  await button(page, /^Question 3\b/).click();
  await expect(option(page, 'True')).toBeInViewport();
  await button(page, 'Next').click();
  await button(page, 'Submit').click();

  await button(page, 'Submit all and finish').click();
  await expect(page.getByRole('alertdialog')).toContainText('Questions without an answer: 1');
  await agree(page, 'Submit');
  await expect(page.getByText('8.33 / 10')).toBeVisible();
  await expect(page.getByText('Done: Submit an attempt')).toBeVisible();

  await button(page, 'Review').first().click();
  await expect(page.getByText('There is hardly any air in the mud.')).toBeVisible();
  await expect(option(page, 'To breathe')).toBeDisabled();
  expect(await accessibilityFaults(page)).toEqual([]);
  // What only informs can't be wrong.
  await button(page, 'Questions').click();
  const information = page.locator('ion-modal ion-item', { hasText: 'Information' });
  await expect(information.locator('ion-icon')).toHaveCount(1);
  await information.click();
  await button(page, 'Show page by page').click();
  await button(page, 'Next').click();
  await expect(answer(page)).toHaveValue('rhizophora');
  await expect(button(page, 'Next')).toBeDisabled();
});

test('whoever looks elsewhere while a slow site takes their answers can go on there', async ({
  page,
  site,
}) => {
  await page.setViewportSize({ width: 1280, height: 800 });
  await openActivity(page, site, 1100);
  await take(page);
  await option(page, 'To breathe').click();
  await site.delay('mod_quiz_process_attempt', 2000);
  await page.getByRole('tab', { name: 'Calendar' }).click();
  await page.waitForURL('**/calendar/index');
  await page.getByRole('tab', { name: 'My courses' }).click();
  await expect(option(page, 'To breathe')).toBeChecked();

  await button(page, 'Next').click();
  await button(page, 'Submit').click();
  await submit(page);
  await expect(page).toHaveURL(/mod_quiz\/2\/1100$/);
});

test('an answer can be checked at once', async ({ page, site }) => {
  await openActivity(page, site, 1101);
  await take(page);
  await option(page, 'To catch insects').click();
  await button(page, 'Check').first().click();
  await expect(page.getByRole('alertdialog')).toContainText("You can't change your answer");
  await agree(page, 'Check');
  await expect(page.getByText('The correct answer is: To breathe')).toBeVisible();
  await expect(option(page, 'To breathe')).toBeDisabled();
  await expect(option(page, 'True')).toBeEnabled();
});

test('a quiz asks for its password, tells its time, and takes texts with files', async ({
  page,
  site,
}) => {
  await openActivity(page, site, 1103);
  await take(page);
  const password = page.getByRole('textbox', { name: 'Password of the quiz' });
  await expect(page.getByText('You have 30 minutes.')).toBeVisible();
  await password.fill('mango');
  await button(page, 'Start attempt').click();
  await expect(page.getByRole('alertdialog')).toContainText('The password is wrong.');
  await button(page, 'OK').click();
  await expect(password).toHaveValue('mango');
  await password.fill('avicennia');
  await site.fail('mod_quiz_start_attempt', 'busy', { message: 'Too many at once.' });
  await button(page, 'Start attempt').click();
  await expect(page.getByRole('alertdialog')).toContainText('Too many at once.');
  await button(page, 'OK').click();
  await expect(password).toHaveValue('avicennia');
  await button(page, 'Start attempt').click();
  await expect(page.getByText(/00:29:\d\d/)).toBeVisible();

  await button(page, 'Next').click();
  await answer(page).fill('It would wash away.');
  await page.locator('.core-editor-text [contenteditable]').fill('A mudskipper that climbs trees');
  const choosing = page.waitForEvent('filechooser');
  await button(page, 'Add a file').click();
  const buffer = Buffer.from('a drawing');
  await (await choosing).setFiles({ name: 'fish.txt', mimeType: 'text/plain', buffer });
  await expect(page.getByText('fish.txt')).toBeVisible();
  await button(page, 'Submit').click();
  await submit(page);
  await button(page, 'Review').click();
  await expect(page.getByText('A mudskipper that climbs trees')).toBeVisible();
  await expect(page.getByText('It would wash away.')).toBeVisible();
  await expect(button(page, 'fish.txt')).toBeVisible();
});

test('another question can be had after each answer, and texts keep their pictures', async ({
  page,
  site,
}) => {
  test.slow();
  await openActivity(page, site, 1117);
  await take(page);
  await option(page, 'True').click();
  await button(page, 'Check').click();
  await expect(page.getByRole('alertdialog')).toContainText("You can't change your answer");
  await agree(page, 'Check');
  await button(page, 'Another question like this one').click();
  await agree(page, 'Another question like this one');
  await answer(page).fill('kingfisher');
  await button(page, 'Check').click();
  await agree(page, 'Check');
  await expect(page.getByText('Correct', { exact: true })).toBeVisible();

  await openActivity(page, site, 1118);
  await take(page);
  await expect(page.getByRole('img', { name: 'Three mangroves in the water' })).toBeVisible();
  await answer(page).getByText('there are bottles').click();
  await page.keyboard.press('End');
  await page.keyboard.type(' And bags.');
  await button(page, 'Submit').click();
  await submit(page);
  await button(page, 'Review').click();
  await expect(page.getByText('And bags.')).toBeVisible();
  await expect(page.getByRole('img', { name: 'Three mangroves in the water' })).toBeVisible();
});

test('quizzes that are different say so', async ({ page, site }) => {
  test.slow();
  const cases: [number, ...string[]][] = [
    [1108, 'You can answer this quiz here, but you have to submit it on the site.'],
    [1109, "it has only questions of kinds that the app doesn't know", 'Open in browser'],
    [1110, 'There are no questions in this quiz yet.'],
    [1111, 'You have no attempts left.', 'Your teacher keeps the answers'],
    [1113, 'exambrowser', 'Open in browser'],
    [1114, 'adaptivehints', 'Open in browser'],
    [1115, 'This quiz isn’t open yet.'],
    [1116, 'You can look at your answers once the quiz has closed.'],
  ];
  for (const [cmid, ...texts] of cases) {
    await openActivity(page, site, cmid);
    for (const text of texts) {
      await expect(page.getByText(text).first()).toBeVisible();
    }
  }
});

test('an attempt that was forgotten, and a quiz without a way back', async ({ page, site }) => {
  // Its time is over, so it can only be submitted.
  await openActivity(page, site, 1112);
  await take(page);
  await expect(page.getByText('Time is up. Submit this attempt by')).toBeVisible();
  await expect(button(page, 'Return to the questions')).toHaveCount(0);
  await button(page, 'Submit all and finish').click();
  await expect(page.getByText('Finished', { exact: true }).first()).toBeVisible();

  // Nobody goes back here.
  await openActivity(page, site, 1105);
  await take(page);
  await option(page, 'To breathe').click();
  await button(page, 'Next').click();
  await expect(option(page, 'True')).toBeVisible();
  await expect(button(page, 'Previous')).toHaveCount(0);
  await button(page, 'Questions').click();
  await expect(button(page, /^Question 1/)).toBeDisabled();
  await expect(button(page, 'Go to the summary')).toBeDisabled();
});
