import type { Page } from '@playwright/test';

import { PushService } from './support/push.ts';
import { signIn } from './support/sign-in.ts';
import { expect, test } from './support/test.ts';

declare const tavrekServices: {
  CoreSites: {
    getCurrentSiteId(): string;
    getCurrentSiteUserId(): number;
    getSites(): Promise<{ id: string; loggedOut: boolean }[]>;
    logout(options: { forceLogout: boolean }): Promise<void>;
    deleteSite(id: string): Promise<void>;
  };
};

const userId = (page: Page) => page.evaluate(() => tavrekServices.CoreSites.getCurrentSiteUserId());
const rows = (page: Page) => page.locator('page-addon-notifications-list ion-item');
const unread = (page: Page) => page.locator('page-addon-notifications-list .is-unread');
const tab = (page: Page) => page.getByRole('tab', { name: 'Notifications' });
const title = (page: Page) => page.locator('page-addon-notifications-notification h2');
const button = (page: Page, name: string) => page.getByRole('button', { name });

for (const old of [false, true]) {
  test(`all notifications ${old ? 'of an old site ' : ''}are there once, though new ones come`, async ({
    page,
    site: newSite,
    oldSite,
  }) => {
    const site = old ? oldSite : newSite;
    await signIn(page, site);
    await page.goto('/main/notifications');
    await expect(rows(page)).toHaveCount(20);
    await expect(tab(page)).toContainText('8');

    await site.notify('student', { subject: 'Newest of all' });
    await site.callAs('student', 'core_message_mark_notification_read', {
      notificationid: 50,
      timeread: 1,
    });
    await expect(async () => {
      await rows(page).last().scrollIntoViewIfNeeded();
      await expect(rows(page)).toHaveCount(56, { timeout: 500 });
    }).toPass();
    await expect(rows(page).first()).toContainText('Newest of all');
  });
}

test.describe('without a connection', () => {
  // The dialog that tells why something fails is loaded when it is needed.
  test.use({ isInstalled: true });

  test('what was read is told to the site later', async ({ page, context, site }) => {
    await signIn(page, site);
    await page.goto('/main/notifications');
    await expect(unread(page)).toHaveCount(8);
    await expect(tab(page)).toContainText('8');
    await context.setOffline(true);
    await rows(page).first().click();
    await expect(title(page)).toHaveText('Please read this before Tuesday');
    await page.locator('page-addon-notifications-notification ion-back-button').click();
    await expect(unread(page)).toHaveCount(7);
    await expect(tab(page)).toContainText('7');

    await button(page, 'Mark all as read').click();
    await page.getByRole('alertdialog').getByRole('button').click();
    await expect(unread(page)).toHaveCount(7);

    await context.setOffline(false);
    const count = () =>
      site.callAs('student', 'core_message_get_unread_notification_count', { useridto: 4 });
    await expect.poll(count).toBe(7);
    await button(page, 'Mark all as read').click();
    await expect(unread(page)).toHaveCount(0);
    await expect(tab(page)).not.toContainText(/\d/);
  });
});

test('a notification opens after a reload, and leads to what it is about', async ({
  page,
  site,
}) => {
  await signIn(page, site);
  // The last one of all, far down in the list.
  await page.goto('/main/notifications/list/1');
  await expect(title(page)).toContainText('A day at the market');
  await page.goto('/main/notifications/list/55');
  await button(page, 'View').click();
  await expect(page.locator('page-core-course-module, addon-mod-page-index').first()).toBeVisible();

  await signIn(page, site, 'special');
  await page.goto('/main/notifications/list/80');
  await expect(title(page)).toHaveText('Backup finished');
  await expect(button(page, 'View')).toHaveCount(0);
});

test('people choose what reaches them', async ({ page, site }) => {
  await signIn(page, site);
  await site.fail('core_message_get_user_notification_preferences', 'servererror');
  await page.goto('/main/more/preferences/notifications');
  await expect(page.locator('core-load-error')).toBeVisible();
  await expect(page.getByRole('alertdialog')).toHaveCount(0);
  await button(page, 'Try again').click();
  const toggle = page.getByRole('switch', { name: 'New posts that you follow' });
  await toggle.click();
  const key = 'message_provider_mod_forum_posts_enabled';
  const stored = async () =>
    (await site.callAs('student', 'core_user_get_preferences', { names: [key] }))[key];
  await expect.poll(stored).toBe('popup,email');

  await site.fail('core_user_update_preferences', 'nopermissions', { message: 'Not today.' });
  await toggle.click();
  await page.getByRole('alertdialog').getByRole('button').click();
  await expect(toggle).not.toBeChecked();

  await page.getByRole('switch', { name: 'Notify me' }).click();
  await expect(toggle).toHaveCount(0);
  await expect(page.getByText('Turned off')).toHaveCount(8);
});

test.describe('With a push service', () => {
  test.use({ ownProfile: true });

  let service: PushService;
  // One that both accounts may see.
  const about = { component: 'mod_page', url: '/mod/page/view.php?id=120' };
  const activity = (page: Page) => page.locator('addon-mod-page-index');

  /** Two people use the device: Siti, and Made, whose account is the current one. */
  test.beforeEach(async ({ page, context, server, site }) => {
    test.slow();
    service = new PushService(context, server);
    await service.start();
    await signIn(page, site);
    await signIn(page, site, 'student2');
    const devices = async () => (await site.calls('core_push_add_device')).length;
    await expect.poll(devices).toBe(2);
  });

  test('a tap opens the right thing of the right account, in one of two tabs', async ({
    page,
    context,
    site,
  }) => {
    await page.goto('/main/notifications');
    await expect(tab(page)).toContainText('20');
    await site.notify('student', { ...about, subject: 'For Siti' });
    await service.deliver(site);
    await expect.poll(() => service.shownTitles()).toEqual(['For Siti']);
    await service.tap('For Siti');
    await expect(activity(page)).toBeVisible();
    expect(await userId(page)).toBe(4);
    const unreadCount = () =>
      site.callAs('student', 'core_message_get_unread_notification_count', { useridto: 4 });
    await expect.poll(unreadCount).toBe(8);

    const second = await context.newPage();
    await second.goto('/main/more');
    await second.getByText('The app is open in another tab').waitFor();
    const text = 'Pushed to Made';
    await site.callAs('student', 'core_message_send_message', { userid: 5, text, clientid: 'x' });
    await service.deliver(site);
    await expect.poll(() => service.shownTitles()).toEqual(['Siti Rahmawati']);
    await service.tap('Siti Rahmawati');
    const opened = [page, second].map((each) =>
      each
        .getByText(text)
        .waitFor()
        .then(() => each),
    );
    expect(await userId(await Promise.any(opened))).toBe(5);
  });

  test('a message is announced unless somebody reads it, and only by its own site', async ({
    page,
    site,
  }) => {
    const message = page.getByRole('textbox', { name: 'New message' });
    const send = async (text: string) => {
      const params = { userid: 5, text, clientid: text };
      await site.callAs('student', 'core_message_send_message', params);
      await service.deliver(site);
    };
    await page.goto('/main/messages/discussion/user/4');
    await message.waitFor();
    await send('While Made reads');
    await expect(page.getByText('While Made reads')).toBeVisible();
    expect(await service.shownTitles()).toEqual([]);

    await page.goto('/main/notifications');
    await expect(tab(page)).toContainText('20');
    await send('While Made is elsewhere');
    await expect.poll(() => service.shownTitles()).toEqual(['Siti Rahmawati']);
    const account = await page.evaluate(() => tavrekServices.CoreSites.getCurrentSiteId());
    await service.deliver(site, { title: 'By a stranger', site: account });
    await site.notify('student2', { subject: 'For Made' });
    await service.deliver(site);
    await expect.poll(() => service.shownTitles()).toEqual(['Siti Rahmawati', 'For Made']);
    await page.goto('/main/messages/discussion/user/4');
    await expect.poll(() => service.shownTitles()).toEqual(['For Made']);
  });

  test('a push arrives while the app is closed, and its tap opens the app', async ({
    page,
    context,
    site,
  }) => {
    await page.goto('/main/notifications');
    await expect(tab(page)).toContainText('20');
    await page.close();
    await expect.poll(() => service.openPages()).toBe(0);
    const before = await service.badge();
    await site.notify('student', { ...about, subject: 'While you were away' });
    await service.deliver(site);
    await expect.poll(() => service.badge()).toBe(before + 1);
    await service.tap('While you were away');

    const next = await context.newPage();
    await next.goto('/');
    await expect(activity(next)).toBeVisible();
    expect(await userId(next)).toBe(4);
  });

  test('whoever has left the device gets no news there', async ({ page, site }) => {
    await site.notify('student2', { subject: 'Before' });
    await service.deliver(site);
    await expect.poll(() => service.shownTitles()).toEqual(['Before']);
    await page.evaluate(() => tavrekServices.CoreSites.logout({ forceLogout: true }));
    await expect.poll(() => service.shownTitles()).toEqual([]);
    await expect.poll(async () => (await site.calls('core_push_remove_device')).length).toBe(1);

    // On its way already.
    await service.deliver(site);
    await site.notify('student2', { subject: 'After' });
    await site.notify('student', { subject: 'For Siti' });
    await service.deliver(site);
    await expect.poll(() => service.shownTitles()).toEqual(['For Siti']);
    expect((await site.pushes()).map(({ message }) => message['title'])).toEqual([
      'Before',
      'For Siti',
    ]);

    await page.evaluate(async () => {
      const sites = await tavrekServices.CoreSites.getSites();
      await tavrekServices.CoreSites.deleteSite(sites.find(({ loggedOut }) => !loggedOut)!.id);
    });
    await expect.poll(async () => (await site.calls('core_push_remove_device')).length).toBe(2);
    await expect.poll(() => service.badge()).toBe(0);
  });
});
