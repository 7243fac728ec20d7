/*
 * Gathers the caller's messaging preferences into one answer: who may write to them, whether
 * notifications are off, and the settings for two kinds of notification.
 */
import type { AddonMessagesPreferences } from '../../src/messaging/messages/messages.contract.ts';
import type { Call } from '../feature.ts';
import { settingsOfKind } from '../notifications/preferences.ts';
import { privacy, privacyOf } from './people.ts';

/** What reaches the person, and how, as their preferences say it. */
export function preferencesOf(call: Call): AddonMessagesPreferences {
  const { site, user, say } = call;
  // Numeric collation puts 3.10 after 3.6, where plain text order would not. Older releases get a
  // boolean for blocknoncontacts, the others the number.
  const isOldSite = site.settings.release.localeCompare('3.6', 'en', { numeric: true }) < 0;

  return {
    blocknoncontacts: isOldSite ? privacyOf(user) === privacy.onlyContacts : privacyOf(user),
    disableall: user.preferences['disablenotifications'] === '1',
    components: [
      {
        displayname: say({ en: 'System', id: 'Sistem' }),
        notifications: ['instantmessage', 'notices'].map((name) =>
          settingsOfKind(call, 'tavrek', name),
        ),
      },
    ],
  };
}
