/*
 * Works out which ways of sending are on for which kind of notification, from a person's stored
 * preferences and the locks in two fixed lists. A single check serves one notification and one
 * way, while the settings functions build whole records for display. Both read the same
 * comma-separated strings under the same keys, fall back to the same default, and let a lock of
 * the kind go before the person's choice.
 */
import type {
  AddonNotificationsProcessor,
  AddonNotificationsSitePreferences,
} from '../../src/messaging/notifications/notifications.contract.ts';
import type { Person } from '../core/people.ts';
import type { Text } from '../core/text.ts';
import type { Call } from '../feature.ts';
import type { Notification } from './data.ts';

type Way = Omit<AddonNotificationsProcessor, 'displayname'> & {
  displayname: Text;
  /** Why nobody can choose it. */
  locked?: Text;
};

/**
 * The order here is the order of the processors in every record. The names have to match the
 * entries in byDefault, in the stored strings and in the locks of a kind.
 */
const ways: Way[] = [
  { name: 'popup', displayname: { en: 'On the site', id: 'Di situs' }, hassettings: false },
  { name: 'email', displayname: { en: 'E-mail', id: 'Email' }, hassettings: true },
  { name: 'airnotifier', displayname: { en: 'On devices', id: 'Di perangkat' }, hassettings: true },
  {
    name: 'sms',
    displayname: 'SMS',
    hassettings: false,
    locked: { en: 'Turned off by the school', id: 'Dimatikan oleh sekolah' },
  },
];

interface Kind {
  component: string;
  name: string;
  title: Text;
  /** What the school has decided, by way. */
  locked?: Record<string, boolean>;
}

/**
 * A kind is found by component and name together, so both have to equal those of the notifications
 * it stands for.
 */
const kinds: { title: Text; kinds: Kind[] }[] = [
  {
    title: { en: 'Assignments', id: 'Tugas' },
    kinds: [
      {
        component: 'mod_assign',
        name: 'assign_notification',
        title: { en: 'Grades and feedback', id: 'Nilai dan umpan balik' },
      },
      {
        component: 'mod_assign',
        name: 'assign_due_soon',
        title: { en: 'Assignments that are due soon', id: 'Tugas yang segera jatuh tempo' },
      },
    ],
  },
  {
    title: { en: 'Forums', id: 'Forum' },
    kinds: [
      {
        component: 'mod_forum',
        name: 'posts',
        title: { en: 'New posts that you follow', id: 'Kiriman baru yang Anda ikuti' },
      },
    ],
  },
  {
    title: { en: 'Quizzes', id: 'Kuis' },
    kinds: [
      {
        component: 'mod_quiz',
        name: 'confirmation',
        title: { en: 'Your answers have arrived', id: 'Jawaban Anda sudah diterima' },
      },
      {
        component: 'mod_quiz',
        name: 'submission',
        title: { en: 'Somebody has submitted a quiz', id: 'Seseorang mengirim kuis' },
      },
    ],
  },
  {
    title: { en: 'School', id: 'Sekolah' },
    kinds: [
      {
        component: 'tavrek',
        name: 'notices',
        title: { en: 'News of the school', id: 'Kabar sekolah' },
        locked: { popup: true, email: false },
      },
      {
        component: 'tavrek',
        name: 'instantmessage',
        title: { en: 'Messages between people', id: 'Pesan antarpengguna' },
      },
      {
        component: 'tavrek',
        name: 'badgerecipientnotice',
        title: { en: 'Badges that you earn', id: 'Lencana yang Anda peroleh' },
      },
    ],
  },
];

/**
 * Applies only where nothing is stored for a kind, and then to each of the three endings. SMS
 * isn't in it.
 */
const byDefault = 'popup,email,airnotifier';

/** Whether the person wants to hear of it in this way. */
export function reaches(
  { preferences }: Person,
  { component, name }: Pick<Notification, 'component' | 'name'>,
  way: string,
): boolean {
  // Stays undefined when the kind isn't listed or has no lock for this way. For the school's
  // notices, popup gives true, email false and airnotifier undefined.
  const forced = findKind({ component, name })?.locked?.[way];
  const chosen = preferences[`${keyOf({ component, name })}_enabled`] ?? byDefault;

  // The ?? lets a lock of false count as an answer. So notices come as a popup even with all
  // notifications disabled, and never by e-mail, whatever is chosen.
  return forced ?? (preferences['disablenotifications'] !== '1' && chosen.split(',').includes(way));
}

export function preferencesOf(call: Call): AddonNotificationsSitePreferences {
  const { user, say } = call;
  return {
    disableall: user.preferences['disablenotifications'] === '1',
    processors: ways.map(({ name, displayname, hassettings }) => ({
      name,
      displayname: say(displayname),
      hassettings,
    })),
    components: kinds.map((group) => ({
      displayname: say(group.title),
      notifications: group.kinds.map((kind) => settingsOf(call, kind)),
    })),
  };
}

/** What people have chosen for one kind of notifications, such as messages. */
export function settingsOfKind(call: Call, component: string, name: string) {
  // The kind has to be in the list above, since settingsOf reads its fields at once.
  return settingsOf(call, findKind({ component, name })!);
}

function settingsOf({ user, say }: Call, kind: Kind) {
  const preferencekey = keyOf(kind);
  // The full key looks like message_provider_mod_forum_posts_loggedin.
  const isOn = (ending: string, way: string) =>
    (user.preferences[`${preferencekey}_${ending}`] ?? byDefault).split(',').includes(way);
  return {
    displayname: say(kind.title),
    preferencekey,
    processors: ways.map(({ name, displayname, locked }) => {
      // A way that is locked as a whole is off for every kind, before any lock of the kind is
      // looked at. Either lock, true or false, makes the record say locked below.
      const forced = locked ? false : kind.locked?.[name];
      const checked = (ending: string) => forced ?? isOn(ending, name);
      return {
        name,
        displayname: say(displayname),
        locked: forced !== undefined,
        lockedmessage: say(locked ?? { en: 'Set by the school', id: 'Diatur oleh sekolah' }),
        enabled: checked('enabled'),
        loggedin: { name: 'loggedin', checked: checked('loggedin') },
        loggedoff: { name: 'loggedoff', checked: checked('loggedoff') },
      };
    }),
  };
}

/**
 * Gives undefined for a kind that has no settings, such as the newlogin notification of the seed;
 * reaches then goes by the preferences alone.
 */
const findKind = ({ component, name }: Pick<Notification, 'component' | 'name'>) =>
  kinds
    .flatMap((group) => group.kinds)
    .find((kind) => kind.component === component && kind.name === name);

/**
 * The key without its ending; callers add _enabled, _loggedin or _loggedoff.
 */
const keyOf = ({ component, name }: Pick<Kind, 'component' | 'name'>) =>
  `message_provider_${component}_${name}`;
