import { TestAccounts } from '@/testing/accounts';
import type { AddonNotificationsSiteNotification } from '../notifications.contract';
import { AddonNotifications } from './notifications';

it('keeps the lines and signs of a notification that has only a plain text', async () => {
  await new TestAccounts().signIn('https://school.example');
  const plain = { useridfrom: 0, fullmessagehtml: '', fullmessageformat: 2 };
  const fullmessage = 'Bring:\n- boots\nBudi <budi@example.com>';

  const [{ mobiletext }] = await AddonNotifications.formatNotificationsData([
    { ...plain, fullmessage } as AddonNotificationsSiteNotification,
  ]);

  expect(mobiletext).toBe('Bring:<br>- boots<br>Budi &#60;budi@example.com&#62;');
});
