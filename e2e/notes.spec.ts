import { choose } from './support/controls.ts';
import { synchroniseInMenu } from './support/offline-social.ts';
import { signIn } from './support/sign-in.ts';
import { expect, test } from './support/test.ts';

test('a teacher writes a note about a student, and chooses who can read it', async ({
  page,
  site,
}) => {
  test.slow();
  await signIn(page, site, 'teacher');
  await page.goto('/main/courses/course/2/notes');
  const notes = page.locator('page-addon-notes-list-page section').filter({ visible: true });
  await expect(notes).toHaveCount(4);
  await expect(notes.filter({ hasText: 'screen < 5 cm & cracked' })).toContainText('Siti');
  const read = (await site.calls('core_notes_get_course_notes')).length;
  await choose(page, 'Who can read it', 'Notes for yourself');
  await expect(notes).toHaveText([/studying medicine/]);
  expect(await site.calls('core_notes_get_course_notes')).toHaveLength(read);

  await page.goto('/main/home/user/profile;userId=5;courseId=2');
  await page.getByRole('button', { name: 'Notes' }).click();
  await expect(notes).toHaveText([/Was ill/]);
  await page.getByRole('button', { name: 'Add a note' }).click();
  const text = page.getByRole('textbox', { name: 'Note' });
  await text.fill('a<b &amp; c');

  // What was typed isn't lost by a tap on "Close", nor with the browser.
  await page.getByRole('button', { name: 'Close' }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Cancel' }).click();
  await page.reload();
  await page.getByRole('button', { name: 'Add a note' }).click();
  await expect(text).toHaveValue('a<b &amp; c');
  const save = page.locator('form').getByRole('button', { name: 'Add a note' });
  await site.setUnreachable(true);
  await save.click();
  const newest = notes.first();
  await expect(newest).toContainText('a<b &amp; c');
  await expect(newest).toContainText('Not sent yet');

  await site.setUnreachable(false);
  await synchroniseInMenu(page);
  await expect(newest).not.toContainText(/Not sent yet|Being sent/);
  await expect(newest).toContainText('a<b &amp; c');

  // Without a connection, a deletion waits, and can be taken back.
  const remove = async () => {
    await page.getByRole('button', { name: 'Choose what to delete' }).click();
    await newest.getByRole('button', { name: 'Delete' }).click();
    await page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).click();
    await expect(newest).toContainText('Waiting to be deleted');
  };
  await site.setUnreachable(true);
  await remove();
  await newest.getByRole('button', { name: 'Restore' }).click();
  await expect(newest).not.toContainText('Waiting to be deleted');
  await remove();
  await site.setUnreachable(false);
  await synchroniseInMenu(page);
  await expect(notes).toHaveText([/Was ill/]);
  const left = await site.callAs('admin', 'core_notes_get_course_notes', {
    courseid: 2,
    userid: 5,
  });
  expect(left.coursenotes).toHaveLength(1);
});
