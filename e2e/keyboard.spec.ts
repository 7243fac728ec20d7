import { button, openActivity, openCourse } from './support/course.ts';
import { signIn } from './support/sign-in.ts';
import { expect, test } from './support/test.ts';

/** The services that the app offers to tests. */
declare const tavrekServices: { CoreNavigator: { navigate(path: string): Promise<boolean> } };

test('in wide windows, Enter leads from a list into what it opens, and Escape back', async ({
  page,
}) => {
  await page.setViewportSize({ width: 1280, height: 800 });
  await page.goto('/gallery/list');
  const row = (name: string) =>
    page.locator('page-gallery-people').getByRole('button', { name }).first();
  const item = (name: string) =>
    page.locator('page-gallery-person').getByRole('heading', { name }).last();
  await item('Ayu Wijaya').waitFor();

  await row('Citra Lestari').press('Enter');
  await expect(item('Citra Lestari')).toBeFocused();
  await page.keyboard.press('Escape');
  await expect(row('Citra Lestari')).toBeFocused();
  // The same one again.
  await row('Citra Lestari').press('Enter');
  await expect(item('Citra Lestari')).toBeFocused();

  // Who goes on in the list meanwhile stays there, and so does who uses a mouse.
  await row('Budi Santoso').press('Enter');
  await row('Citra Lestari').focus();
  await expect(item('Budi Santoso')).toBeVisible();
  await expect(row('Citra Lestari')).toBeFocused();
  await row('Dewi Nugroho').click();
  await expect(item('Dewi Nugroho')).toBeVisible();
  await expect(row('Dewi Nugroho')).toBeFocused();
});

test('whoever goes on at once after the start is followed, to each kind of screen and back', async ({
  page,
  site,
}) => {
  await openCourse(page, site, 2, 'teacher');
  const activity = page.locator('core-course-module h3 button').first();
  await activity.press('Enter');
  await expect(page.locator('h1:focus')).toBeVisible();
  await page.goBack();
  await expect(activity).toBeFocused();

  for (const [path, name] of [
    ['/main/courses/course/81/summary', 'For parents: after school, what next?'],
    ['/main/home/user/profile;userId=4;courseId=2', 'Siti Rahmawati'],
    ['/main/calendar/event/33', 'Open laboratory'],
  ]) {
    await page.evaluate((to) => void tavrekServices.CoreNavigator.navigate(to), path);
    await expect(page.locator('h1:focus')).toHaveText(name);
    await expect(page).toHaveTitle(`${name} - Tavrek`);
  }
});

test('when what somebody has used is gone, the next row has the focus, or the heading', async ({
  page,
  site,
}) => {
  const answer = (name: string) => button(page.getByRole('alertdialog'), name).press('Enter');
  await signIn(page, site);
  await page.goto('/main/blog');
  await page.getByRole('switch', { name: 'Only your entries' }).click();
  const entries = page.locator('addon-blog-entry');
  await expect(entries).toHaveCount(5);
  // The last one, and then one in the middle.
  for (const [index, neighbour] of [
    [4, 3],
    [1, 1],
  ]) {
    const count = await entries.count();
    await entries.nth(index).getByRole('button', { name: 'Options' }).press('Enter');
    await page.getByRole('menuitem', { name: 'Delete' }).press('Enter');
    await answer('Delete');
    await expect(entries).toHaveCount(count - 1);
    await expect(entries.nth(neighbour)).toBeFocused();
    await expect(page.locator('core-toasts')).toContainText('Deleted');
  }

  await openActivity(page, site, 1001);
  await page.getByRole('checkbox', { name: 'This is my own work.' }).press('Space');
  await button(page, 'Hand in').press('Enter');
  await answer('Hand in');
  await expect(page.locator('core-toasts')).toContainText('Sent');
  await expect(button(page, 'Hand in')).toHaveCount(0);
  await expect(page.locator(':is(h1, h2, h3):focus')).toBeVisible();
});

test('the Tab key leads past "Load more" to the field below, however long a conversation is', async ({
  page,
  site,
}) => {
  await signIn(page, site);
  for (const [path, field] of [
    ['/main/messages/discussion/user/5', 'New message'],
    ['/main/more/comments/course/2/local_tryout/1;area=picture;courseId=2', 'Write a comment'],
  ]) {
    await page.goto(path);
    const more = button(page, 'Load more');
    await more.focus();
    // What follows a scroll has begun by then.
    await page.evaluate(
      () => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done))),
    );
    await expect(more).toBeFocused();
    await page.keyboard.press('Tab');
    await expect(page.getByRole('textbox', { name: field })).toBeFocused();

    // Who asks for more reads on in what has come.
    await more.press('Enter');
    await expect(page.locator('ion-content :focus:not(core-infinite-loading)')).toBeVisible();
  }
});

test('in wide windows, what was chosen in the account menu or in a list is said by its name', async ({
  page,
  site,
}) => {
  await page.setViewportSize({ width: 1280, height: 800 });
  await signIn(page, site);
  await page.goto('/main/messages');
  await button(page, 'Your account').press('Enter');
  await button(page, 'Account settings').press('Enter');
  await expect(page.locator('h1:focus')).toHaveText('Account settings');
  await page.goBack();
  await button(page, 'Made Pratama').press('Enter');
  await expect(page.locator('h1:focus')).toHaveText('Made Pratama');
  await page.goto('/main/notifications');
  await page.getByRole('button', { name: /The library closes early/ }).press('Enter');
  await expect(page.locator('h2:focus')).toHaveText('The library closes early on Friday');
});

test('whoever answers in a discussion goes on there, and not at its beginning', async ({
  page,
  site,
}) => {
  await site.callAs('student2', 'mod_forum_add_discussion_post', {
    ...{ postid: 1, subject: 'How they wave', message: 'Slowly.' },
    ...{ isprivatereply: false, attachmentsid: 0 },
  });
  await signIn(page, site);
  await page.goto('/main/courses/mod_forum/discussion/1');
  await page.getByText('Slowly.').scrollIntoViewIfNeeded();
  const post = page.getByRole('article').filter({ hasText: 'How they wave' });
  const reply = button(post, 'Reply').first();
  await reply.press('Enter');
  await button(page, 'Cancel').press('Enter');
  await expect(reply).toBeFocused();

  await reply.press('Enter');
  await page.getByRole('textbox', { name: 'Write your reply' }).fill('With one claw each.');
  await button(page, 'Post').press('Enter');
  const answer = page.getByRole('article').filter({ hasText: 'With one claw each.' });
  await expect(answer.locator('header')).toBeFocused();
  await button(answer, 'Options').press('Enter');
  await page.getByRole('menuitem', { name: 'Edit' }).press('Enter');
  await button(page, 'Cancel').press('Enter');
  await expect(answer.locator('header')).toBeFocused();
});

test('screen readers hear what was done: a course has come, a quiz is handed in', async ({
  page,
  site,
}) => {
  await signIn(page, site);
  await page.goto('/main/courses/course/5');
  const news = page.locator('core-toasts[role=status]:popover-open');
  // Only what comes into it later is said.
  await expect(news).toHaveText('');
  await button(page, 'Options').press('Enter');
  await page.getByRole('menuitem', { name: 'Download course' }).press('Enter');
  await expect(news).toContainText('Downloaded');

  await page.goto('/main/courses/mod_quiz/2/1100');
  await button(page, 'Take the quiz again').press('Enter');
  await button(page, 'Next').press('Enter');
  await button(page, 'Submit').press('Enter');
  await button(page, 'Submit all and finish').press('Enter');
  await button(page.getByRole('alertdialog'), 'Submit').press('Enter');
  await expect(news).toContainText('Sent');
});

test('who turns a page in a book or in the review of a quiz reads on at its beginning', async ({
  page,
  site,
}) => {
  await signIn(page, site);
  await page.goto('/main/courses/mod_book/5/2300/contents');
  await button(page, /^Next: /).press('Enter');
  await button(page, /^Next: /).press('Enter');
  await expect(page.locator('h2:focus')).toHaveText('The great gong');
  await button(page, 'Contents').press('Enter');
  await button(page.locator('ion-modal'), 'Listening').press('Enter');
  await expect(page.locator('h2:focus')).toHaveText('Listening');
  await page.goto('/main/courses/mod_quiz/2/1100/review/1');
  await button(page, 'Show page by page').press('Enter');
  await button(page, 'Next').press('Enter');
  await expect(page.locator('h2:focus')).toHaveText('Information');
  await button(page, 'Questions').press('Enter');
  await button(page.locator('ion-modal'), /^Question 3/).press('Enter');
  await expect(page.locator('h2:focus')).toHaveText('Question 3');
});
