import type {
  AddonNotificationsPreferenceComponent,
  AddonNotificationsProcessor,
  AddonNotificationsSitePreferences,
} from '../../src/messaging/notifications/notifications.contract.ts';
import type { Person } from '../core/people.ts';
import type { Text } from '../core/text.ts';
import type { Call } from '../feature.ts';
import type { Notification } from './data.ts';

type Way = Omit<AddonNotificationsProcessor, 'displayname'> & { displayname: Text };

const ways: Way[] = [
  { name: 'popup', displayname: { en: 'On the site', id: 'Di situs' }, hassettings: false },
  { name: 'email', displayname: { en: 'E-mail', id: 'Email' }, hassettings: true },
  { name: 'airnotifier', displayname: { en: 'On devices', id: 'Di perangkat' }, hassettings: true },
];

interface Kind {
  component: string;
  name: string;
  title: Text;
  /** What the school has decided, by way. */
  locked?: Record<string, boolean>;
}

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

const byDefault = 'popup,email,airnotifier';

/** Whether the person wants to hear of it in this way. */
export function reaches(
  { preferences }: Person,
  { component, name }: Pick<Notification, 'component' | 'name'>,
  way: string,
): boolean {
  const kind = kinds
    .flatMap((group) => group.kinds)
    .find((entry) => entry.component === component && entry.name === name);
  const forced = kind?.locked?.[way];
  const chosen = preferences[`${keyOf({ component, name })}_enabled`] ?? byDefault;

  return forced ?? (preferences['disablenotifications'] !== '1' && chosen.split(',').includes(way));
}

export function preferencesOf({ user, say }: Call): AddonNotificationsSitePreferences {
  const isOn = (key: string, way: string) =>
    (user.preferences[key] ?? byDefault).split(',').includes(way);

  return {
    disableall: user.preferences['disablenotifications'] === '1',
    processors: ways.map((way) => ({ ...way, displayname: say(way.displayname) })),
    components: kinds.map((group): AddonNotificationsPreferenceComponent => ({
      displayname: say(group.title),
      notifications: group.kinds.map((kind) => {
        const preferencekey = keyOf(kind);
        return {
          displayname: say(kind.title),
          preferencekey,
          processors: ways.map(({ name, displayname }) => {
            const forced = kind.locked?.[name];
            const checked = (ending: string) => forced ?? isOn(`${preferencekey}_${ending}`, name);
            return {
              name,
              displayname: say(displayname),
              locked: forced !== undefined,
              enabled: checked('enabled'),
              loggedin: { name: 'loggedin', checked: checked('loggedin') },
              loggedoff: { name: 'loggedoff', checked: checked('loggedoff') },
            };
          }),
        };
      }),
    })),
  };
}

const keyOf = ({ component, name }: Pick<Kind, 'component' | 'name'>) =>
  `message_provider_${component}_${name}`;
