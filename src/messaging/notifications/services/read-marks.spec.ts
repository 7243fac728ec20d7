import { TestAccounts } from '@/testing/accounts';
import type { AddonNotificationsSiteNotification } from '../notifications.contract';
import { AddonNotifications, AddonNotificationsGetReadType } from './notifications';

it('knows what was read after the site does, should the connection end right after', async () => {
  const accounts = new TestAccounts();
  const { answers } = accounts.sites;
  await accounts.signIn('https://school.example', {
    functions: ['core_message_get_unread_notification_count'],
  });
  answers.core_message_get_messages = ({ limitfrom }) => ({
    messages: [1, 2].map(
      (id) => ({ id: id + limitfrom, timeread: 0 }) as AddonNotificationsSiteNotification,
    ),
  });
  answers.core_message_get_unread_notification_count = () => 4;
  answers.core_message_mark_notification_read = ({ notificationid }) => ({ notificationid });
  answers.core_message_mark_all_notifications_as_read = () => ({ status: true });
  const read = async () => {
    const pages = await Promise.all(
      [0, 2].map((offset) =>
        AddonNotifications.getNotificationsWithStatus(AddonNotificationsGetReadType.BOTH, {
          offset,
        }),
      ),
    );
    const { count } = await AddonNotifications.getUnreadNotificationsCount();

    return [pages.flat().map((one) => one.read), count];
  };
  expect(await read()).toEqual([[false, false, false, false], 4]);

  await AddonNotifications.markNotificationRead(3);
  accounts.sites.isOffline = true;
  expect(await read()).toEqual([[false, false, true, false], 3]);
  // Without a connection, the mark waits and counts.
  await AddonNotifications.markNotificationRead(1);
  expect(await read()).toEqual([[true, false, true, false], 2]);
  accounts.sites.isOffline = false;
  await AddonNotifications.markAllNotificationsAsRead();
  accounts.sites.isOffline = true;
  expect(await read()).toEqual([[true, true, true, true], 0]);
});
