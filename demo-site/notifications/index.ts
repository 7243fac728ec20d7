/*
 * Answers the calls with which people list their notifications, mark them as read and register
 * devices for pushes. Whatever concerns notifications goes through own, which refuses any user id
 * but the caller's and hands out the stored objects, so marking one changes the site's data. A
 * timeread of 0 means unread throughout. Devices are kept in the same data, where push looks them
 * up.
 */
import type { AddonNotificationsSiteNotification } from '../../src/messaging/notifications/notifications.contract.ts';
import { fullName } from '../core/people.ts';
import { need, refuse } from '../core/refusal.ts';
import { feature, type Call } from '../feature.ts';
import {
  addressOf,
  notificationsData,
  plainText,
  type Notification,
  type NotificationsData,
} from './data.ts';
import { preferencesOf } from './preferences.ts';

/**
 * Shared by several answers, so nothing may change it.
 */
const done = { status: true };
const readTypes = { unread: 0, read: 1 };

export default feature<NotificationsData>({
  ...notificationsData,

  since: { core_message_get_unread_notification_count: '4.0' },

  functions: {
    core_message_get_messages: ({ useridto, read, limitfrom, limitnum }, call) => {
      const { unread, read: onlyRead } = readTypes;
      // With read 0 just the unread ones stay and with 1 just the read ones; any other value, such
      // as 2, keeps both. The id settles the order of notifications with the same time, which
      // keeps pages stable.
      const found = own(call, useridto)
        .filter(({ timeread }) => (read === unread ? !timeread : read !== onlyRead || !!timeread))
        .sort((a, b) => b.time - a.time || b.id - a.id);
      // Paging comes after filtering and sorting: limitfrom 20 with limitnum 10 gives places 20 to
      // 29 of what was found, and a start past the end gives an empty list.
      return {
        messages: found.slice(limitfrom, limitfrom + limitnum).map((entry) => record(call, entry)),
      };
    },

    core_message_get_unread_notification_count: ({ useridto }, call) =>
      own(call, useridto).filter(({ timeread }) => !timeread).length,

    core_message_mark_notification_read: ({ notificationid, timeread }, call) => {
      const entry = own(call, call.user.id).find(({ id }) => id === notificationid);
      // Only a 0 is replaced, so the time of the first reading stays when the same notification is
      // marked again.
      (entry ?? refuse('invalidrecord')).timeread ||= timeread;
      return { notificationid };
    },

    core_message_mark_all_notifications_as_read: ({ useridto }, call) => {
      own(call, useridto).forEach((entry) => (entry.timeread ||= call.now));
      return done;
    },

    core_message_get_user_notification_preferences: (_, call) => ({
      preferences: preferencesOf(call),
    }),

    core_push_add_device: (device, { data, user, language }) => {
      need(device, 'pushid', 'publickey', 'authkey', 'account');
      const { pushid, account } = device;
      // Registering again replaces the earlier entry, for example after a change of language, and
      // avoids double pushes. Both pushid and user must match, so two accounts on one device keep
      // an entry each.
      data.devices = data.devices.filter(
        (other) => other.pushid !== pushid || other.userid !== user.id,
      );
      data.devices.push({ userid: user.id, pushid, account, language });
      return done;
    },

    core_push_remove_device: ({ pushid }, { data, user }) => {
      // An entry that is not there is no error: the list stays the same and the answer is still
      // done.
      data.devices = data.devices.filter(
        (device) => device.pushid !== pushid || device.userid !== user.id,
      );
      return done;
    },
  },
});

/** The caller's notifications. Nobody reads those of others. */
function own({ data, user }: Call<NotificationsData>, userid: number): Notification[] {
  return userid === user.id
    ? data.notifications.filter(({ to }) => to === userid)
    : refuse('nopermissions');
}

function record(
  { site, user, say }: Call,
  notification: Notification,
): AddonNotificationsSiteNotification {
  // Without a sender the name is empty and the id is -10. Customdata that is already text passes
  // unchanged; otherwise it becomes JSON together with courseid, which a courseid of its own would
  // override. If neither is set, the result is an empty object, since JSON leaves out undefined.
  const { id, from, component, name, time, timeread, url, customdata, courseid } = notification;
  const sender = from ? site.person(from) : undefined;
  const text = say(notification.text);

  return {
    id,
    useridfrom: from ?? -10,
    userfromfullname: sender ? fullName(sender) : '',
    useridto: user.id,
    usertofullname: fullName(user),
    subject: say(notification.subject),
    text,
    fullmessage: plainText(text),
    fullmessagehtml: text,
    smallmessage: plainText(text),
    fullmessageformat: 1,
    contexturl: url ? addressOf(site, url) : null,
    contexturlname: null,
    timecreated: time,
    timeread,
    component,
    eventtype: name,
    customdata:
      typeof customdata === 'string' ? customdata : JSON.stringify({ courseid, ...customdata }),
  };
}
