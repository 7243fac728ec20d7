import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreCourseModuleDelegate } from '@/services/delegates/courses/course-module-delegate';
import type { CorePushNotificationsNotificationData } from '@/services/delegates/push-notifications-delegate';
import { Translate } from '@/services/lang/translate';
import {
  CoreCacheUpdateFrequency,
  type CoreSitesCommonWSOptions,
  CoreSitesReadingStrategy,
} from '@/services/sites/read-options';
import type { CoreSite } from '@/services/sites/site';
import { CoreSites } from '@/services/sites/sites';
import { CoreText } from '@/services/text/text';
import { toMarkup } from '@/services/text/typed-text';
import { CoreTimeUtils } from '@/services/time/time-utils';
import { CoreUser, USER_NOREPLY_USER } from '@/services/user/user';
import { CoreLogger } from '@/services/util/logger';
import { CoreUtils } from '@/services/util/utils';
import type {
  AddonNotificationsSiteNotification,
  AddonNotificationsSitePreferences,
} from '../notifications.contract';
import { READ_CHANGED_EVENT, READ_CRON_EVENT } from './events';
import { getUnsentReadMarks, markStoredAsRead, sendReadMark } from './read-marks';

/** Which notifications are read from the site. */
export enum AddonNotificationsGetReadType {
  UNREAD = 0,
  READ = 1,
  BOTH = 2,
}

/** What the sender adds to a notification. */
export interface AddonNotificationsCustomData {
  courseid?: number | string;
  /** To open in place of the `contexturl`: "inapp", in the "browser", or wherever it belongs. */
  appurl?: string;
  appurlopenin?: string;
  /** A long text to read when the notification is tapped. */
  extendedtext?: string;
  notificationiconurl?: string;
  notificationpictureurl?: string;
  [key: string]: unknown;
}

/** A notification as the app shows it. */
export interface AddonNotificationsNotification extends Omit<
  AddonNotificationsSiteNotification,
  'customdata'
> {
  customdata?: AddonNotificationsCustomData;
  courseid?: number;
  /** The body, with markup. */
  mobiletext: string;
  tavrekcomponent?: string;
  notification: number;
  notif: number;
  read: boolean;
  profileimageurlfrom?: string;
  /** The picture of one that nobody has sent. */
  imgUrl?: string;
}

export interface AddonNotificationsUnreadCount {
  count: number;
  /** There are more than the site has counted. */
  hasMore: boolean;
}

export interface AddonNotificationsReadOptions extends CoreSitesCommonWSOptions {
  offset?: number;
  limit?: number;
}

const CACHE_PREFIX = 'qzaNotifications:';
/** The `fullmessageformat` of texts without markup. */
const PLAIN = 2;
/** What only markup has. "Budi <budi@example.com>" is a plain text. */
const MARKUP = /<\/[a-z]|<(br|hr|img)\b|&#?\w+;/i;

/** What the site tells its people. */
@Injectable({ providedIn: 'root' })
export class AddonNotificationsProvider {
  static readonly READ_CHANGED_EVENT = READ_CHANGED_EVENT;
  static readonly READ_CRON_EVENT = READ_CRON_EVENT;
  static readonly PUSH_SIMULATION_COMPONENT = 'AddonNotificationsPushSimulation';
  static readonly LIST_LIMIT = 20;

  private readonly logger = CoreLogger.getInstance('AddonNotificationsProvider');

  /** Reads some of them, newest first. Those that were read without a connection already count as read. */
  async getNotificationsWithStatus(
    read: AddonNotificationsGetReadType,
    options: AddonNotificationsReadOptions = {},
  ): Promise<AddonNotificationsNotification[]> {
    const { offset = 0, siteId, readingStrategy } = options;
    const limit = options.limit || AddonNotificationsProvider.LIST_LIMIT;
    const kind = ['unread', 'read', 'read and unread'][read];
    this.logger.debug(`Get ${kind} notifications from ${offset}. Limit: ${limit}`);

    const site = await CoreSites.getSite(siteId);
    const { messages } = await site.read(
      'core_message_get_messages',
      {
        useridto: site.getUserId(),
        useridfrom: 0,
        type: 'notifications',
        read,
        newestfirst: true,
        limitfrom: offset,
        limitnum: limit,
      },
      {
        cacheKey: this.getNotificationsCacheKey(),
        ...CoreSites.getReadingStrategyPreSets(readingStrategy),
      },
    );
    const marks = await getUnsentReadMarks(site.id);
    const marked = messages.map((message) => ({
      ...message,
      timeread: message.timeread || (marks.get(message.id) ?? 0),
    }));

    return this.formatNotificationsData(marked, site.id);
  }

  /** How many are unread; without an answer of the site, what it said last. */
  async getUnreadNotificationsCount(
    userId?: number,
    siteId?: string,
  ): Promise<AddonNotificationsUnreadCount> {
    const site = await CoreSites.getSite(siteId);

    return (
      (await CoreUtils.ignoreErrors(
        site.wsAvailable('core_message_get_unread_notification_count')
          ? this.askForCount(site, userId ?? site.getUserId())
          : this.countUnread(site),
      )) ?? { count: 0, hasMore: false }
    );
  }

  /** Tells the site that one was read, later if need be. */
  async markNotificationRead(id: number, siteId?: string) {
    const site = await CoreSites.getSite(siteId);
    const timeread = CoreTimeUtils.timestamp();

    return sendReadMark(site.id, { notificationid: id, timeread });
  }

  async markAllNotificationsAsRead(siteId?: string) {
    const site = await CoreSites.getSite(siteId);
    const answer = await site.write('core_message_mark_all_notifications_as_read', {
      useridto: site.getUserId(),
    });
    await CoreUtils.ignoreErrors(markStoredAsRead(site, CoreTimeUtils.timestamp()));

    return answer;
  }

  async getNotificationPreferences({
    siteId,
    readingStrategy,
  }: CoreSitesCommonWSOptions = {}): Promise<AddonNotificationsSitePreferences> {
    this.logger.debug('Get notification preferences');
    const site = await CoreSites.getSite(siteId);
    const { preferences } = await site.read(
      'core_message_get_user_notification_preferences',
      {},
      {
        cacheKey: this.getNotificationPreferencesCacheKey(),
        updateFrequency: CoreCacheUpdateFrequency.FREQUENCY_SOMETIMES,
        ...CoreSites.getReadingStrategyPreSets(readingStrategy),
      },
    );

    return preferences;
  }

  async invalidateNotificationsList(siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await site.invalidateWsCacheForKey(this.getNotificationsCacheKey());
  }

  async invalidateNotificationPreferences(siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await site.invalidateWsCacheForKey(this.getNotificationPreferencesCacheKey());
  }

  /** Makes a notification of what a site has pushed. */
  async convertPushToMessage(
    push: CorePushNotificationsNotificationData,
  ): Promise<AddonNotificationsNotification> {
    const { message: text = '', senderImage, customdata, userfromid, usertoid } = push;
    if (senderImage && customdata) {
      customdata['notificationiconurl'] ??= senderImage;
    }
    const site = await CoreSites.getSite(push.site);
    const [notification] = await this.formatNotificationsData(
      [
        {
          id: push.id ?? 0,
          useridfrom: userfromid ? Number(userfromid) : USER_NOREPLY_USER,
          // Of people, their profile tells it.
          userfromfullname: userfromid
            ? ''
            : (push.userfromfullname ?? Translate.instant('core.noreplyname')),
          useridto: usertoid ? Number(usertoid) : site.getUserId(),
          usertofullname: site.getInfo()?.fullname ?? '',
          subject: push.title ?? '',
          text,
          fullmessage: text,
          fullmessagehtml: text,
          smallmessage: text,
          fullmessageformat: 1,
          contexturl: push.contexturl || null,
          contexturlname: null,
          timecreated: Number(push.date ?? 0),
          timeread: 0,
          component: push.tavrekcomponent,
          customdata: customdata && JSON.stringify(customdata),
        },
      ],
      site.id,
    );

    notification.userfromfullname ||= push.userfromfullname ?? '';

    return notification;
  }

  /** Adds what screens show: icons, pictures of the senders, and the like. */
  formatNotificationsData(
    notifications: AddonNotificationsSiteNotification[],
    siteId?: string,
  ): Promise<AddonNotificationsNotification[]> {
    return Promise.all(notifications.map((notification) => this.format(notification, siteId)));
  }

  getNotificationsCacheKey(): string {
    return `${CACHE_PREFIX}list`;
  }

  getUnreadNotificationsCountCacheKey(userId: number): string {
    return `${CACHE_PREFIX}count:${userId}`;
  }

  getNotificationPreferencesCacheKey(): string {
    return `${CACHE_PREFIX}notificationPreferences`;
  }

  private async askForCount(
    site: CoreSite,
    useridto: number,
  ): Promise<AddonNotificationsUnreadCount> {
    const [count, marks] = await Promise.all([
      site.read(
        'core_message_get_unread_notification_count',
        { useridto },
        {
          cacheKey: this.getUnreadNotificationsCountCacheKey(useridto),
          readingStrategy: CoreSitesReadingStrategy.SERVER_FIRST,
          typeExpected: 'number',
        },
      ),
      getUnsentReadMarks(site.id),
    ]);

    return { count: Math.max(0, count - marks.size), hasMore: false };
  }

  /** For sites that don't count them. */
  private async countUnread({ id }: CoreSite): Promise<AddonNotificationsUnreadCount> {
    const limit = AddonNotificationsProvider.LIST_LIMIT;
    const notifications = await this.getNotificationsWithStatus(
      AddonNotificationsGetReadType.UNREAD,
      {
        limit: limit + 1,
        siteId: id,
        readingStrategy: CoreSitesReadingStrategy.SERVER_FIRST,
      },
    );
    const { length } = notifications.filter(({ read }) => !read);

    return { count: Math.min(length, limit), hasMore: length > limit };
  }

  private async format(
    site: AddonNotificationsSiteNotification,
    siteId?: string,
  ): Promise<AddonNotificationsNotification> {
    const { component, fullmessagehtml, fullmessage, smallmessage, useridfrom } = site;
    const text = fullmessagehtml || fullmessage || smallmessage || '';
    const isPlain = !fullmessagehtml && site.fullmessageformat === PLAIN;
    const customdata = readCustomData(site.customdata);
    const notification: AddonNotificationsNotification = {
      ...site,
      customdata,
      courseid: Number(customdata?.courseid) || courseIn(fullmessagehtml),
      mobiletext: isPlain ? toMarkup(text) : asMarkup(text),
      tavrekcomponent: component,
      notification: 1,
      notif: 1,
      read: site.timeread > 0,
    };
    if (!site.iconurl && component?.startsWith('mod_')) {
      const type = component.slice('mod_'.length);
      notification.iconurl = await CoreCourseModuleDelegate.getModuleIconSrc(type);
    }

    if (useridfrom > 0) {
      const sender = await CoreUtils.ignoreErrors(
        CoreUser.getProfile(useridfrom, notification.courseid, true, siteId),
      );
      notification.profileimageurlfrom = sender?.profileimageurl;
      notification.userfromfullname = site.userfromfullname || (sender?.fullname ?? '');
    } else if (site.eventtype !== 'newlogin') {
      const picture = customdata?.notificationpictureurl || customdata?.notificationiconurl;
      notification.imgUrl = picture && String(picture);
    }

    return notification;
  }
}

export const AddonNotifications = makeSingleton(AddonNotificationsProvider);

/** A text as markup. Pushes and some notifications have only a plain one, with its lines and signs. */
export const asMarkup = (text: string) => (MARKUP.test(text) ? text : toMarkup(text));

function readCustomData(text?: string): AddonNotificationsCustomData | undefined {
  const data = text === undefined ? undefined : CoreText.parseJSON<unknown>(text, {});

  return data && typeof data === 'object' ? (data as AddonNotificationsCustomData) : undefined;
}

/** The course to which the text links first. */
function courseIn(html: string): number | undefined {
  return Number(/course\/view\.php\?id=(\d*)/.exec(html ?? '')?.[1]) || undefined;
}
