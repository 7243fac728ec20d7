import type { CoreSite } from '@/services/sites/site';
import { CoreUser } from '@/services/user/user';
import { CoreUtils } from '@/services/util/utils';
import type {
  AddonNotificationsPreferenceNotification,
  AddonNotificationsSitePreferences,
} from './notifications/notifications.contract';

/*
 * What people choose about messages and notifications. Once the site has it, what it has told of all choices before says so
 * too, should the connection end.
 */

/** What the site tells of messages and of all notifications has these in common. */
type Preferences = Pick<AddonNotificationsSitePreferences, 'disableall' | 'components'>;

/** Saves who may write to the user. */
export async function savePrivacy(site: CoreSite, privacy: number): Promise<void> {
  await CoreUser.updateUserPreference('message_blocknoncontacts', String(privacy), site.id);
  await CoreUtils.ignoreErrors(
    site.updateAnswers('core_message_get_preferences', {}, (answer) => ({
      ...answer,
      blocknoncontacts: privacy,
    })),
  );
}

/** Saves in which ways the user hears of something: their names, separated by commas. */
export async function saveWays(site: CoreSite, preference: string, ways: string): Promise<void> {
  await CoreUser.updateUserPreference(preference, ways, site.id);
  await updateStored(site, ({ components }) => ({
    components: components.map((component) => ({
      ...component,
      notifications: component.notifications.map((kind) => withWays(kind, preference, ways)),
    })),
  }));
}

/** Switches all notifications of the user on or off. */
export async function switchAll(site: CoreSite, isOn: boolean): Promise<void> {
  await CoreUser.updateUserPreferences([], !isOn, site.id);
  await updateStored(site, () => ({ disableall: !isOn }));
}

function withWays(
  kind: AddonNotificationsPreferenceNotification,
  preference: string,
  ways: string,
): AddonNotificationsPreferenceNotification {
  const isMeant = (ending?: string) => preference === `${kind.preferencekey}_${ending}`;

  return {
    ...kind,
    processors: kind.processors.map((way) => {
      const { loggedin, loggedoff } = way;
      const checked = ways.split(',').includes(way.name);

      return {
        ...way,
        ...(isMeant('enabled') && { enabled: checked }),
        ...(isMeant(loggedin?.name) && { loggedin: { ...loggedin!, checked } }),
        ...(isMeant(loggedoff?.name) && { loggedoff: { ...loggedoff!, checked } }),
      };
    }),
  };
}

async function updateStored(
  site: CoreSite,
  change: (former: Preferences) => Partial<Preferences>,
): Promise<void> {
  const update = <Answer extends Preferences>(answer: Answer) => ({ ...answer, ...change(answer) });
  await CoreUtils.ignoreErrors(
    Promise.all([
      site.updateAnswers('core_message_get_preferences', {}, update),
      site.updateAnswers('core_message_get_user_notification_preferences', {}, (answer) => ({
        preferences: update(answer.preferences),
      })),
    ]),
  );
}
