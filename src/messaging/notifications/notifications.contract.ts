import type { SiteDone, SiteFunction } from '../../services/sites/protocol.contract';

/** A notification as the site keeps it. */
export interface AddonNotificationsSiteNotification {
  id: number;
  /** 0 or less when nobody has sent it. */
  useridfrom: number;
  userfromfullname: string;
  useridto: number;
  usertofullname: string;
  /** May hold markup, as the texts do. */
  subject: string;
  text: string;
  fullmessage: string;
  fullmessagehtml: string;
  smallmessage: string;
  fullmessageformat: number;
  /** What it is about. */
  contexturl: string | null;
  contexturlname: string | null;
  /** In seconds. */
  timecreated: number;
  /** 0 while it is unread. */
  timeread: number;
  /** The part of the site that has sent it, as in "mod_forum". */
  component?: string;
  eventtype?: string;
  /** JSON. */
  customdata?: string;
  iconurl?: string;
}

export type AddonNotificationsLoginState = 'loggedin' | 'loggedoff';

/** How one kind of notification reaches the person over one way, such as e-mail. */
export interface AddonNotificationsPreferenceProcessor {
  name: string;
  displayname: string;
  /** The site has decided. */
  locked: boolean;
  enabled: boolean;
  /** While the person is signed in on the site, and while not. The site asks before 4.0. */
  loggedin?: { name: string; checked: boolean };
  loggedoff?: { name: string; checked: boolean };
}

export interface AddonNotificationsPreferenceNotification {
  displayname: string;
  preferencekey: string;
  processors: AddonNotificationsPreferenceProcessor[];
}

export interface AddonNotificationsPreferenceComponent {
  displayname: string;
  notifications: AddonNotificationsPreferenceNotification[];
}

/** A way in which notifications reach people. */
export interface AddonNotificationsProcessor {
  name: string;
  displayname: string;
  /** It has settings of its own, such as another address. */
  hassettings: boolean;
}

export interface AddonNotificationsSitePreferences {
  /** All notifications are off. */
  disableall: boolean;
  processors: AddonNotificationsProcessor[];
  components: AddonNotificationsPreferenceComponent[];
}

declare global {
  interface SiteFunctions {
    core_message_get_messages: SiteFunction<
      {
        useridto: number;
        useridfrom: number;
        type: 'notifications';
        /** 0 for the unread ones, 1 for the others, 2 for both. */
        read: number;
        newestfirst: boolean;
        limitfrom: number;
        limitnum: number;
      },
      { messages: AddonNotificationsSiteNotification[] }
    >;
    core_message_get_unread_notification_count: SiteFunction<{ useridto: number }, number>;
    core_message_mark_notification_read: SiteFunction<
      { notificationid: number; timeread: number },
      { notificationid: number }
    >;
    core_message_mark_all_notifications_as_read: SiteFunction<{ useridto: number }, SiteDone>;
    core_message_get_user_notification_preferences: SiteFunction<
      Record<never, never>,
      { preferences: AddonNotificationsSitePreferences }
    >;
  }
}
