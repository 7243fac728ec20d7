import type { CoreSite } from '@/services/sites/site';
import { CoreUser } from '@/services/user/user';
import { CoreUtils } from '@/services/util/utils';
import type { AddonNotificationsSitePreferences } from './notifications/notifications.contract';

/** What the site tells of messages and of all notifications has these in common. */
type Preferences = Pick<AddonNotificationsSitePreferences, 'disableall' | 'components'>;

const PRIVACY = 'message_blocknoncontacts';

/** Saves who may write to the user, or how they hear of something. What is stored says so too, should the connection end. */
export async function savePreference(site: CoreSite, name: string, value: string): Promise<void> {
  await CoreUser.updateUserPreference(name, value, site.id);
  await updateStored(site, (preferences) => ({
    ...preferences,
    ...(name === PRIVACY && { blocknoncontacts: Number(value) }),
    components: preferences.components.map((component) => ({
      ...component,
      notifications: component.notifications.map((kind) => withChoice(kind, name, value)),
    })),
  }));
}

/** Switches all notifications of the user on or off. */
export async function switchAll(site: CoreSite, isOn: boolean): Promise<void> {
  await CoreUser.updateUserPreferences([], !isOn, site.id);
  await updateStored(site, (preferences) => ({ ...preferences, disableall: !isOn }));
}

/** `value` lists the ways in which the user wants to hear of it. */
function withChoice(
  kind: Preferences['components'][0]['notifications'][0],
  name: string,
  value: string,
) {
  const { preferencekey, processors } = kind;
  const isMeant = (ending?: string) => name === `${preferencekey}_${ending}`;

  return {
    ...kind,
    processors: processors.map((way) => {
      const { loggedin, loggedoff } = way;
      const checked = value.split(',').includes(way.name);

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
  update: <Answer extends Preferences>(answer: Answer) => Answer,
): Promise<void> {
  await CoreUtils.ignoreErrors(
    Promise.all([
      site.updateAnswers('core_message_get_preferences', {}, update),
      site.updateAnswers('core_message_get_user_notification_preferences', {}, (answer) => ({
        preferences: update(answer.preferences),
      })),
    ]),
  );
}
