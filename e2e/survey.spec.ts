import { accessibilityFaults } from './support/accessibility.ts';
import { button, openActivity } from './support/course.ts';
import { expect, test } from './support/test.ts';

test('a survey tells what is missing, and is sent once it is complete', async ({ page, site }) => {
  await page.setViewportSize({ width: 1280, height: 800 });
  await openActivity(page, site, 2200);
  await expect(button(page, 'Submit')).toBeDisabled();
  expect(await accessibilityFaults(page)).toEqual([]);
  const radios = page.getByRole('radio', { name: /: Often$/ });
  for (const radio of (await radios.all()).slice(1)) {
    await radio.click();
  }
  const missing = page.getByRole('status').filter({ hasText: 'Still to answer:' });
  await expect(missing.getByRole('button')).toHaveText(['1', '10']);

  // On phones, the columns have no names.
  await page.setViewportSize({ width: 390, height: 844 });
  await missing.getByRole('button', { name: /^1\./ }).click();
  await page.locator('#q11').getByRole('radio', { name: 'Seldom' }).click();
  await expect(page.locator('.row', { has: page.locator('#q11') })).toContainText('Seldom');
  await page.locator('ion-select#q40').click();
  await page.getByRole('radio', { name: 'One to two hours' }).click();
  await expect(missing).toBeHidden();
  expect(await accessibilityFaults(page)).toEqual([]);
  await button(page, 'Submit').click();
  await expect(page.getByText('You have answered this survey.')).toBeVisible();
  await expect(page.locator('core-course-module-info')).toContainText('Done: Send your answers');
  const opened = page.waitForEvent('popup');
  await page.getByRole('link', { name: 'See the results on the site' }).click();
  await opened;
});

test('answers given offline wait, and can’t be changed until the site refuses them', async ({
  page,
  context,
  site,
}) => {
  await openActivity(page, site, 2202);
  await page.getByRole('textbox').fill('Bring a hat.');
  // What was begun outlives the page.
  await page.reload();
  await expect(page.getByRole('textbox')).toHaveValue('Bring a hat.');
  await context.setOffline(true);
  await button(page, 'Submit').click();
  await expect(page.getByText("hasn't been sent yet")).toBeVisible();
  await expect(page.getByRole('textbox')).toBeDisabled();
  await expect(button(page, 'Submit')).toHaveCount(0);
  await site.fail('mod_survey_submit_answers', 'invalid', { message: 'One word is not advice.' });
  await context.setOffline(false);

  // What the site refuses can be changed.
  await expect(page.getByText("wasn't accepted: One word is not advice.")).toBeVisible();
  await page.getByRole('textbox').fill('Bring a hat, and water.');
  await button(page, 'Submit').click();
  await expect(page.getByText('You have answered this survey.')).toBeVisible();
  await expect(page.getByText(/hasn't been sent yet|being sent/)).toBeHidden();
});

test('what was typed into a survey that was answered elsewhere can still be read and copied', async ({
  page,
  site,
}) => {
  await openActivity(page, site, 2202);
  await page.getByRole('textbox').fill('Bring a hat.');
  const { id: surveyid } = await site.callAs('student', 'mod_survey_get_survey', { cmid: 2202 });
  const answers = [{ key: 'q60', value: 'Bring boots.' }];
  await site.callAs('student', 'mod_survey_submit_answers', { surveyid, answers });
  await button(page, 'Submit').click();
  await expect(page.getByRole('alertdialog')).toContainText('You have answered this survey');
  await button(page, 'OK').click();
  await expect(page.getByText('You have answered this survey.')).toBeVisible();

  // It is there until the person gives it up, and keeps nobody from leaving.
  await page.reload();
  await button(page, 'Show what I wrote').click();
  await expect(page.getByText('Bring a hat.')).toBeVisible();
  await expect(button(page, 'Copy')).toBeVisible();
  await button(page, 'Close').click();
  await button(page, 'Discard').click();
  await button(page, 'Delete').click();
  await expect(page.getByText("can't be sent now")).toBeHidden();
  await page.reload();
  await expect(page.getByText('You have answered this survey.')).toBeVisible();
  await expect(page.getByText("can't be sent now")).toBeHidden();
});
