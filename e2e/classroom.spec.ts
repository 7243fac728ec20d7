import { button, openActivity } from './support/course.ts';
import { expect, test } from './support/test.ts';

test('people meet in a classroom with one tap, whatever becomes of its recordings', async ({
  page,
  context,
  site,
}) => {
  await site.fail('mod_bigbluebuttonbn_get_recordings', 'servererror', { times: Infinity });
  await openActivity(page, site, 2600);
  await expect(page.getByText('The meeting has started.')).toBeVisible();
  await expect(page.getByText("The recordings can't be shown")).toBeVisible();
  await site.hang('mod_bigbluebuttonbn_get_join_url');
  await button(page, 'Join').click();
  // Nobody has to wait for a silent site.
  await button(page, 'Cancel').click();
  const opening = context.waitForEvent('page');
  await button(page, 'Join').click();
  const room = await opening;
  await expect(room.getByText('Siti Rahmawati')).toBeVisible();
  await site.clearFaults();
  await room.close();
  // It is read again when people come back.
  await expect(page.locator('dd').last()).toHaveText('6');
  await page.getByText('Why the river rises at night').click();
  await expect(page.getByText('Katulampa')).toBeVisible();
});

test('a full room opens again when its meeting ends, and groups meet apart', async ({
  page,
  site,
}) => {
  await openActivity(page, site, 2603);
  await expect(page.getByText('The room is full.')).toBeVisible();
  await expect(button(page, 'Join')).toBeHidden();
  await openActivity(page, site, 2604, 'student3');
  await expect(page.getByText('This room is for others.')).toBeVisible();

  await openActivity(page, site, 2603, 'teacher');
  await button(page, 'End the meeting').click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Yes' }).click();
  await expect(page.getByText('Nobody is there yet.')).toBeVisible();
  await expect(button(page, 'Join')).toBeVisible();

  // The newest choice counts, and a room that can't be had leaves the former one.
  await openActivity(page, site, 2604, 'teacher');
  const groups = page.locator('core-group-selector ion-select');
  const choose = async (name: string) => {
    await groups.click();
    await page.locator('ion-popover').getByRole('radio', { name }).click();
  };
  await expect(groups).toContainText('All participants');
  await site.fail('mod_bigbluebuttonbn_meeting_info', 'nopermissions');
  await choose('Downstream');
  await page.getByRole('alertdialog').getByRole('button', { name: 'OK' }).click();
  await expect(groups).toContainText('All participants');
  await choose('Downstream');
  await expect(groups).toContainText('Downstream');
  await expect(page.getByText('Nobody is there yet.')).toBeVisible();

  // Whoever waits sees by themselves that the others have come.
  await openActivity(page, site, 2601);
  await expect(page.getByText('Nobody is there yet.')).toBeVisible();
  const { join_url: url } = await site.callAs('student2', 'mod_bigbluebuttonbn_get_join_url', {
    cmid: 2601,
    groupid: 0,
  });
  await fetch(url);
  await expect(page.getByText('The meeting has started.')).toBeVisible();
});
