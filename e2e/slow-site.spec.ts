import type { Page } from '@playwright/test';

import { button } from './support/course.ts';
import { untilLoaded } from './support/loaded.ts';
import { signIn } from './support/sign-in.ts';
import { keepSilent, type Silence } from './support/silence.ts';
import { patience } from './support/slow-phone.ts';
import { expect, test } from './support/test.ts';

declare const tavrekServices: {
  CoreSites: { getCurrentSite(): { invalidateWsCache(): Promise<void> } };
};

const field = (page: Page, name: string) =>
  page.getByRole('textbox', { name }).filter({ visible: true });

test('nobody waits for a silent site, and hears all the same what it has said', async ({
  page,
  site,
}) => {
  test.slow();
  await signIn(page, site);
  await page.goto('/main/courses/mod_forum/2/2800/12');
  const post = page.locator('addon-mod-forum-post').filter({ hasText: 'I found the hat.' });
  const silence = await keepSilent(page, /add_discussion_post/);
  await site.fail('mod_forum_add_discussion_post', 'nopermissions', { message: 'Not now.' });
  await button(page, 'Reply').first().click();
  await field(page, 'Write your reply').fill('I found the hat.');
  await button(page, 'Post').click();
  await expect(post).toContainText('Being sent');
  await expect(field(page, 'Write your reply')).toHaveCount(0);

  await silence.end();
  await expect(post).toContainText('Not accepted');
  await expect(page.getByText('Not now.')).toHaveCount(1);
  await button(page, 'Try again').click();
  await expect(post).not.toContainText('Not accepted');
  await expect(post).toHaveCount(1);

  // One call that hangs holds the next message back only for a while.
  await page.goto('/main/messages/discussion/user/5');
  await site.hang('core_message_send_message');
  const texts = ['    if (tide > 2)', 'stay home'];
  for (const text of texts) {
    await field(page, 'New message').fill(text);
    await button(page, 'Send').click();
  }
  const bubbles = page.locator('core-message');
  await expect(bubbles.filter({ hasText: 'Being sent' })).toHaveCount(2);
  await expect(bubbles.locator('core-not-sent')).toHaveCount(0);
  const shown = await bubbles.locator('core-format-text').allInnerTexts();
  expect(shown.slice(-2).map((text) => text.replace(/\s/g, ' '))).toEqual(texts);
});

test('what was read some time ago shows while the site keeps silent', async ({ page, site }) => {
  test.slow();
  await signIn(page, site);
  // What people may do in the last one, the site tells nobody who isn't in there.
  const addresses = ['mod_assign/3/1001', 'mod_page/2/120', 'course/81/summary'];
  for (const address of addresses) {
    await page.goto(`/main/courses/${address}`);
    await untilLoaded(page);
  }
  await page.evaluate(() => tavrekServices.CoreSites.getCurrentSite().invalidateWsCache());
  await site.hang('*', Infinity);
  for (const address of addresses) {
    await page.goto(`/main/courses/${address}`);
    await expect(page.locator('.module-page, core-course-image')).toBeVisible();
  }
});

test('a late answer takes nobody away from where they have gone meanwhile', async ({
  page,
  site,
}) => {
  test.slow();
  await page.setViewportSize({ width: 1280, height: 800 });
  await signIn(page, site);
  const failures: string[] = [];
  page.on('console', (message) => message.type() === 'error' && failures.push(message.text()));
  const begin: ((hold: (call: RegExp) => Promise<Silence>) => Promise<Silence>)[] = [
    async (hold) => {
      const silence = await hold(/core_message_get_contacts/);
      await page.goto('/main/messages/contacts');
      return silence;
    },
    async (hold) => {
      const silence = await hold(/core_message_search_users/);
      await page.goto('/main/messages/search');
      await page.getByRole('searchbox').fill('ma');
      await page.getByRole('searchbox').press('Enter');
      return silence;
    },
    async (hold) => {
      const silence = await hold(/core_message_get_messages/);
      // There is no such notification.
      await page.goto('/main/notifications/list/99999');
      return silence;
    },
    async (hold) => {
      const silence = await hold(/core_course_get_contents/);
      // Only guests with a password may look inside.
      await page.goto('/main/courses/course/81');
      return silence;
    },
    async (hold) => {
      await page.goto('/main/courses/mod_quiz/2/1103');
      await untilLoaded(page);
      const silence = await hold(/mod_quiz_get_quiz/);
      await button(page, 'Take the quiz').click();
      return silence;
    },
  ];
  for (const start of begin) {
    const silence = await start((call) => keepSilent(page, call));
    await silence.begun;
    await page.getByRole('tab', { name: 'Calendar' }).click();
    await page.waitForURL('**/calendar/index');
    await silence.end();
    await untilLoaded(page);
    await expect(page).toHaveURL(/\/calendar\/index$/);
    await expect(page.locator('ion-modal, core-alert')).toHaveCount(0);
  }
  expect(failures).toEqual([]);

  await page.getByRole('tab', { name: 'My courses' }).click();
  await expect(field(page, 'Password of the quiz')).toBeVisible();
});

test('a tapped file tells at once that it comes', async ({ page, site }) => {
  await signIn(page, site);
  await page.goto('/main/courses/mod_resource/5/530');
  await untilLoaded(page);
  await page.evaluate(() => tavrekServices.CoreSites.getCurrentSite().invalidateWsCache());
  const silence = await keepSilent(page, /core_course_get_module/);
  await button(page, 'Open the file').click();
  await silence.begun;
  await expect(page.getByRole('dialog', { name: 'Loading' })).toBeVisible();
  await silence.end();
  await expect(page.getByRole('alertdialog')).toContainText('This opens outside the app');
});

test('nobody has to wait for a silent site that only leads them on, or sends what waits already', async ({
  page,
  context,
  site,
}) => {
  test.slow();
  await signIn(page, site);
  const cover = page.locator('core-loading-overlay dialog');
  const giveUp = () => button(page, 'Cancel').click();
  await page.goto('/main/search');
  let silence = await keepSilent(page, /core_search_get_results/);
  await page.getByRole('searchbox').fill('seedling');
  await page.getByRole('searchbox').press('Enter');
  await giveUp();
  await expect(cover).toHaveCount(0);
  await silence.end();

  await site.notify('student', { url: '/mod/page/view.php?id=120' });
  await page.goto('/main/notifications');
  await page.locator('page-addon-notifications-list ion-item').first().click();
  silence = await keepSilent(page, /core_course_get_module/);
  await button(page, 'View').click();
  await giveUp();
  await expect(cover).toHaveCount(0);
  await silence.end();
  await untilLoaded(page);
  await expect(page).toHaveURL(/notifications/);

  await page.goto('/main/courses/mod_choice/2/2100');
  await untilLoaded(page);
  await context.setOffline(true);
  await page.getByRole('radio', { name: 'Roots and mud' }).click();
  await button(page, 'Save my choice').click();
  await expect(page.getByText("hasn't been sent yet")).toBeVisible();
  silence = await keepSilent(page, /mod_choice_answer_choice/);
  // The grades travel with what else is asked of the site.
  await site.hang('core_grades_get_module_grades', Infinity);
  await context.setOffline(false);
  await button(page, 'Information').click();
  const syncing = button(page, 'Synchronise now');
  await expect(syncing).toBeVisible({ timeout: 15_000 * patience });
  await syncing.click();
  await expect(syncing).toHaveCount(0, { timeout: 15_000 * patience });
  await expect(cover).toHaveCount(0);
  await silence.end();
});

test('what is being sent can be taken back, also when the site has it', async ({ page, site }) => {
  test.slow();
  const entry = page.locator('addon-blog-entry', { hasText: 'High tide' });
  const takeBack = async () => {
    await button(page, 'New entry').click();
    await field(page, 'Title').fill('High tide');
    await field(page, 'Text').fill('The water came early.');
    await button(page, 'Save').click();
    await expect(entry).toContainText('Being sent');
    await button(entry, 'Options').click();
    await page.getByRole('menuitem', { name: 'Delete' }).click();
    await button(page.getByRole('alertdialog'), 'Delete').click();
  };
  await signIn(page, site);
  await page.goto('/main/blog');

  let silence = await keepSilent(page, /core_blog_add_entry/);
  await takeBack();
  await expect.poll(() => site.calls('core_site_get_write_outcome')).toHaveLength(1);
  await silence.end();
  await expect.poll(() => site.calls('core_blog_add_entry')).toHaveLength(1);

  silence = await keepSilent(page, /core_blog_add_entry/, { afterWork: true });
  await takeBack();
  // The site has it already, and deletes it.
  await expect.poll(() => site.calls('core_blog_delete_entry')).toHaveLength(1);
  await silence.end();
  await expect(entry).toHaveCount(0);
  const { entries } = await site.callAs('student', 'core_blog_get_entries', { page: 0 });
  expect(entries.filter(({ subject }) => subject === 'High tide')).toEqual([]);
});

test('a page that opens for the first time asks for each thing once', async ({ page, site }) => {
  test.slow();
  await signIn(page, site);
  const paths = ['blog', 'home/badges', 'home/grades/course/2', 'courses/mod_assign/3/1001'];
  for (const path of [...paths, 'courses/mod_forum/2/2800', 'courses/mod_wiki/11/1400']) {
    await page.goto(`/main/${path}`);
    await untilLoaded(page);
  }
  const asked = (await site.calls())
    .map((call) => `${call.function} ${JSON.stringify(call.params)}`)
    .filter((call) => /^(core_blog|core_badges|gradereport|mod)_\w*get_/.test(call));
  expect(asked.length).toBeGreaterThanOrEqual(7);
  expect(asked).toEqual([...new Set(asked)]);
});
