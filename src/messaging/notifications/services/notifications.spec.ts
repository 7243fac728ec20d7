import { TestAccounts } from '@/testing/accounts';
import type { AddonNotificationsSiteNotification } from '../notifications.contract';
import { AddonNotifications } from './notifications';

const PLAIN = 'Bring:\n- boots\nBudi <budi@example.com>';
const AS_MARKUP = 'Bring:<br>- boots<br>Budi &#60;budi@example.com&#62;';
const RICH = 'Bring <b>boots</b> &amp; a hat';

it.each([
  [{ fullmessage: PLAIN, fullmessageformat: 2 }, AS_MARKUP],
  [{ fullmessage: 'End with </b>', fullmessageformat: 2 }, 'End with &#60;/b&#62;'],
  // As pushes are kept.
  [{ fullmessage: PLAIN, fullmessagehtml: PLAIN, fullmessageformat: 1 }, AS_MARKUP],
  [{ smallmessage: PLAIN }, AS_MARKUP],
  [{ fullmessage: RICH, fullmessageformat: 0 }, RICH],
  [{ fullmessage: PLAIN, fullmessagehtml: RICH }, RICH],
  [{ fullmessage: RICH, fullmessagehtml: RICH, fullmessageformat: 2 }, RICH],
])('shows markup as such, and plain texts with their lines and signs: %o', async (texts, shown) => {
  await new TestAccounts().signIn('https://school.example');
  const [{ mobiletext }] = await AddonNotifications.formatNotificationsData([
    { useridfrom: 0, ...texts } as AddonNotificationsSiteNotification,
  ]);

  expect(mobiletext).toBe(shown);
});
