import { CoreSites } from '@/services/sites/sites';
import { TestAccounts } from '@/testing/accounts';
import { AddonMessages } from './messages/services/messages';
import { AddonNotifications } from './notifications/services/notifications';
import { savePrivacy, saveWays, switchAll } from './saved-preferences';

it('knows what was chosen, should the connection end right after', async () => {
  const accounts = new TestAccounts();
  const { answers } = accounts.sites;
  const site = await CoreSites.getSite(await accounts.signIn('https://school.example'));
  const processors = ['popup', 'email'].map((name) => ({
    ...{ name, displayname: name, locked: false, enabled: true },
    loggedin: { name: 'loggedin', checked: true },
    loggedoff: { name: 'loggedoff', checked: true },
  }));
  const notifications = [{ displayname: 'Messages', preferencekey: 'message', processors }];
  const common = { disableall: false, components: [{ displayname: 'School', notifications }] };
  answers.core_message_get_preferences = () => ({ ...common, blocknoncontacts: 0 });
  answers.core_message_get_user_notification_preferences = () => ({
    preferences: { ...common, processors: [] },
  });
  answers.core_user_update_preferences = () => ({ status: true });
  const read = () =>
    Promise.all([
      AddonMessages.getMessagePreferences(),
      AddonNotifications.getNotificationPreferences(),
    ]);
  await read();

  await savePrivacy(site, 1);
  await saveWays(site, 'message_enabled', 'popup');
  await saveWays(site, 'message_loggedoff', 'none');
  await switchAll(site, false);
  accounts.sites.isOffline = true;
  const [ofMessages, ofAll] = await read();
  expect(ofMessages.blocknoncontacts).toBe(1);
  for (const { disableall, components } of [ofMessages, ofAll]) {
    expect(disableall).toBe(true);
    const ways = components[0].notifications[0].processors;
    expect(ways.map(({ enabled }) => enabled)).toEqual([true, false]);
    expect(ways.map(({ loggedin }) => loggedin!.checked)).toEqual([true, true]);
    expect(ways.map(({ loggedoff }) => loggedoff!.checked)).toEqual([false, false]);
  }
});
