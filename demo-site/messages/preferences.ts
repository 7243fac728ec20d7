import type {
  AddonMessagesPreferenceNotification,
  AddonMessagesPreferences,
} from '../../src/messaging/messages/messages.contract.ts';
import type { Text } from '../core/text.ts';
import type { Call } from '../feature.ts';
import { privacy, privacyOf } from './people.ts';

const ways: { name: string; displayname: Text; locked?: Text }[] = [
  { name: 'popup', displayname: { en: 'On the site', id: 'Di situs' } },
  { name: 'email', displayname: { en: 'E-mail', id: 'Email' } },
  {
    name: 'sms',
    displayname: 'SMS',
    locked: { en: 'Switched off by the school', id: 'Dimatikan oleh sekolah' },
  },
];

const notifications: { displayname: Text; preferencekey: string }[] = [
  {
    displayname: { en: 'Messages between people', id: 'Pesan antarpengguna' },
    preferencekey: 'message_provider_tavrek_instantmessage',
  },
  {
    displayname: { en: 'News of the site', id: 'Kabar situs' },
    preferencekey: 'message_provider_tavrek_notices',
  },
];

/** What reaches the person, and how, as their preferences say it. */
export function preferencesOf({ site, user, say }: Call): AddonMessagesPreferences {
  const { preferences } = user;
  const isOldSite = site.settings.release.localeCompare('3.6', 'en', { numeric: true }) < 0;
  const isOn = (key: string, way: string) =>
    (preferences[key] ?? 'popup,email').split(',').includes(way);
  const notification = ({
    displayname,
    preferencekey,
  }: (typeof notifications)[number]): AddonMessagesPreferenceNotification => ({
    displayname: say(displayname),
    preferencekey,
    processors: ways.map(({ name, displayname: title, locked }) => ({
      name,
      displayname: say(title),
      locked: !!locked,
      lockedmessage: locked && say(locked),
      enabled: isOn(`${preferencekey}_enabled`, name),
      loggedin: { name: 'loggedin', checked: isOn(`${preferencekey}_loggedin`, name) },
      loggedoff: { name: 'loggedoff', checked: isOn(`${preferencekey}_loggedoff`, name) },
    })),
  });

  return {
    blocknoncontacts: isOldSite ? privacyOf(user) === privacy.onlyContacts : privacyOf(user),
    disableall: preferences['disablenotifications'] === '1',
    components: [
      {
        displayname: say({ en: 'System', id: 'Sistem' }),
        notifications: notifications.map(notification),
      },
    ],
  };
}
