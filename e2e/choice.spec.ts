import { accessibilityFaults } from './support/accessibility.ts';
import { button, openActivity, openCourse } from './support/course.ts';
import { patience } from './support/slow-phone.ts';
import { expect, test } from './support/test.ts';

test('somebody chooses, sees who else did, changes it, and takes it back', async ({
  page,
  site,
}) => {
  await openCourse(page, site, 2);
  await button(page, 'Which group do you join?, Choice').click();
  await expect(page.getByRole('radio', { name: 'Birds, from the boat' })).toBeDisabled();
  await expect(button(page, 'Save my choice')).toBeDisabled();

  await page.getByRole('radio', { name: 'Roots and mud' }).click();
  await button(page, 'Save my choice').click();
  await expect(page.getByText('Done: Choose')).toBeVisible();
  await page.getByText('Chosen by: 4 (50%)').click();
  await expect(button(page, 'Siti Rahmawati')).toBeVisible();
  expect(await accessibilityFaults(page)).toEqual([]);

  // Leaving asks only while something isn't saved.
  await page.getByRole('radio', { name: 'Crabs and snails' }).click();
  await button(page, 'Back').click();
  await expect(page.getByRole('alertdialog')).toContainText('Your changes will be lost.');
  await button(page, 'Cancel').click();
  await button(page, 'Save my choice').click();
  await expect(page.getByText('Chosen by: 3 (37.5%)')).toHaveCount(2);
  await button(page, 'Remove my choice').click();
  await button(page, 'Delete').click();
  await expect(page.locator('core-course-module-info')).toContainText('To do: Choose');
  await button(page, 'Back').click();
  await expect(page.getByRole('heading', { name: 'Who eats whom?' })).toBeVisible();
});

test('what the site refuses stays picked; later it can be given up', async ({
  page,
  context,
  site,
}) => {
  await openActivity(page, site, 2101);
  const box = (name: string) => page.getByRole('checkbox', { name });
  await box('A glass jar').click();
  await box('A magnifying glass').click();
  await site.fail('mod_choice_answer_choice', 'choicefull', { message: 'Others were faster.' });
  await button(page, 'Save my choice').click();
  await expect(page.getByRole('alertdialog')).toContainText('Others were faster.');
  await button(page, 'OK').click();
  await expect(box('A magnifying glass')).toBeChecked();

  await button(page, 'Information').click();
  await expect(button(page, 'Refresh')).toBeVisible();
  await button(page, 'Close').click();
  await context.setOffline(true);
  await button(page, 'Save my choice').click();
  await expect(page.getByText("hasn't been sent yet")).toBeVisible();
  await button(page, 'Information').click();
  await expect(button(page, 'Synchronise now')).toBeVisible();
  await button(page, 'Close').click();
  await site.fail('mod_choice_answer_choice', 'closed', { message: 'Too late.' });
  await context.setOffline(false);
  await expect(page.getByText("wasn't accepted: Too late.")).toBeVisible();
  await button(page, 'Discard').click();
  await button(page, 'Delete').click();
  await expect(page.getByText('Too late.')).toBeHidden();
  await expect(box('A magnifying glass')).not.toBeChecked();
});

test('a choice that opens later, one that has closed, and one whose results nobody sees', async ({
  page,
  site,
}) => {
  await openActivity(page, site, 2103);
  await expect(page.getByText("This isn't open yet.")).toBeVisible();
  await expect(page.getByRole('radio', { name: 'Crabs' })).toBeDisabled();
  await expect(button(page, 'Save my choice')).toHaveCount(0);

  await openActivity(page, site, 2102);
  await expect(page.getByRole('heading', { name: 'Your choice' })).toBeVisible();
  await expect(page.getByText('Chosen by: 7 (70%)')).toBeVisible();

  await openActivity(page, site, 2104);
  await page.getByRole('radio', { name: 'Just right' }).click();
  await button(page, 'Save my choice').click();
  await expect(page.getByRole('heading', { name: 'Your choice' })).toBeVisible();
  await expect(button(page, 'Save my choice')).toHaveCount(0);
});

test.describe('without a connection', () => {
  test.use({ isInstalled: true });

  test('a downloaded choice can be made offline; the course learns of it later', async ({
    page,
    context,
    site,
  }) => {
    test.slow();
    await openCourse(page, site, 2);
    const item = page
      .locator('core-course-module')
      .filter({ hasText: 'Which group do you join?', visible: true });
    await button(page, 'Download: Trees that stand in the sea').click();
    await expect(item.getByLabel('Downloaded')).toBeVisible({ timeout: 45_000 * patience });
    await context.setOffline(true);
    await page.reload();
    await button(page, 'Which group do you join?, Choice').click();
    await page.getByRole('radio', { name: 'Roots and mud' }).click();
    await button(page, 'Save my choice').click();
    await expect(page.getByText("isn't among the results yet")).toBeVisible();
    await button(page, 'Back').click();
    await expect(item).toContainText('To do: Choose');
    await context.setOffline(false);
    await expect(item).toContainText('Done: Choose');
  });
});

test('whoever was too slow for the last place sees that it has gone', async ({ page, site }) => {
  const { id: choiceid, options } = await site.callAs('student', 'mod_choice_get_choice', {
    cmid: 2100,
  });
  const boat = [options[2].id];
  await site.callAs('student2', 'mod_choice_answer_choice', { choiceid, optionids: [] });
  await openActivity(page, site, 2100);
  await page.getByRole('radio', { name: 'Birds, from the boat' }).click();
  await site.callAs('student2', 'mod_choice_answer_choice', { choiceid, optionids: boat });
  await button(page, 'Save my choice').click();
  await button(page.getByRole('alertdialog'), 'OK').click();
  await expect(page.getByRole('radio', { name: /Birds, from the boat.*Full/ })).toBeVisible();
});

test('what others choose meanwhile shows by itself, beside what somebody has picked', async ({
  page,
  site,
}) => {
  const { id: choiceid, options } = await site.callAs('student2', 'mod_choice_get_choice', {
    cmid: 2100,
  });
  const takeBoat = (isTaken: boolean) =>
    site.callAs('student2', 'mod_choice_answer_choice', {
      choiceid,
      optionids: isTaken ? [options[2].id] : [],
    });
  const boat = page.getByRole('radio', { name: /Birds, from the boat/ });
  await openActivity(page, site, 2100);
  await expect(boat).toBeDisabled();
  await takeBoat(false);
  await page.reload();
  await expect(boat).toBeEnabled();

  await page.getByRole('radio', { name: 'Roots and mud' }).click();
  await takeBoat(true);
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await expect(boat).toBeDisabled();
  await expect(page.getByRole('radio', { name: 'Roots and mud' })).toBeChecked();
});

test('what was picked comes back, also where somebody has chosen elsewhere meanwhile', async ({
  page,
  site,
}) => {
  const chooseElsewhere = async (cmid: number, index: number) => {
    const choice = await site.callAs('student', 'mod_choice_get_choice', { cmid });
    const optionids = [choice.options[index].id];
    await site.callAs('student', 'mod_choice_answer_choice', { choiceid: choice.id, optionids });
  };
  const refresh = async () => {
    await button(page, 'Information').click();
    await button(page, 'Refresh').click();
  };
  const option = (name: string) => page.getByRole('radio', { name });
  await openActivity(page, site, 2100);
  await option('Roots and mud').click();
  await chooseElsewhere(2100, 1);
  await page.reload();
  await refresh();
  await expect(page.getByText('Done: Choose')).toBeVisible();
  await expect(option('Roots and mud')).toBeChecked();
  await button(page, 'Start without it').click();
  await expect(option('Crabs and snails')).toBeChecked();

  // Where nobody can change their answer, it is there to be read.
  await openActivity(page, site, 2104);
  await option('Too slow').click();
  await chooseElsewhere(2104, 0);
  await refresh();
  await expect(page.getByRole('listitem').filter({ hasText: 'Too fast' })).toBeVisible();
  await button(page, 'Show what I wrote').click();
  await expect(page.getByText('Too slow')).toBeVisible();
});

test('an answer that came too late doesn’t stand there as the one that counts', async ({
  page,
  context,
  site,
}) => {
  await openActivity(page, site, 2104);
  await page.getByRole('radio', { name: 'Too slow' }).click();
  await context.setOffline(true);
  await button(page, 'Save my choice').click();
  await expect(page.getByText("hasn't been sent yet")).toBeVisible();
  const { id: choiceid, options } = await site.callAs('student', 'mod_choice_get_choice', {
    cmid: 2104,
  });
  const elsewhere = { choiceid, optionids: [options[0].id] };
  await site.callAs('student', 'mod_choice_answer_choice', elsewhere);
  await context.setOffline(false);
  await expect(page.getByText("wasn't accepted")).toBeVisible();
  await expect(page.getByRole('listitem')).toHaveText(['Too fast']);
});
