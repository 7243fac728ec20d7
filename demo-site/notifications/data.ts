import { pictureUrl } from '../core/pictures.ts';
import { fullName } from '../core/people.ts';
import type { DemoSite } from '../core/site.ts';
import { say, type Language, type Text } from '../core/text.ts';
import { nextId } from '../core/written-items.ts';
import { reaches } from './preferences.ts';
import { seedNotifications } from './seed.ts';

export interface Notification {
  id: number;
  to: number;
  /** Nobody when the site itself has sent it. */
  from?: number;
  subject: Text;
  /** Markup. */
  text: Text;
  component: string;
  /** The kind, within its component. */
  name: string;
  /** Paths in the site, or whole addresses. */
  url?: string;
  icon?: string;
  courseid?: number;
  /** More about it; a text is no JSON. */
  customdata?: Record<string, unknown> | string;
  time: number;
  timeread: number;
}

export type NewNotification = Omit<Notification, 'id' | 'time' | 'timeread'>;

interface Device {
  userid: number;
  pushid: string;
  /** What the device calls the account. */
  account: string;
  language: Language;
}

/** What the site has sent to a device. The demo site knows no push service: tests bring it there. */
export interface Push {
  pushid: string;
  message: Record<string, unknown>;
}

export interface NotificationsData {
  notifications: Notification[];
  devices: Device[];
  pushes: Push[];
}

const MOST_PUSHES = 100;

export const notificationsData = { name: 'notifications', seed: seedNotifications };

/** Tells somebody something, in the ways that they have chosen. */
export function notify(site: DemoSite, news: NewNotification): void {
  if (!site.isSeeded) {
    return;
  }
  const { notifications } = site.dataOf(notificationsData);
  const person = site.person(news.to);
  if (!person) {
    return;
  }
  const id = nextId(notifications);
  const notification = { ...news, id, time: site.now, timeread: 0 };
  if (reaches(person, notification, 'popup')) {
    notifications.push(notification);
  }
  if (reaches(person, notification, 'airnotifier')) {
    const { subject, text, url, courseid, customdata } = notification;
    push(site, news.to, (language) => ({
      id,
      savedmessageid: id,
      notif: 1,
      title: plainText(say(subject, language)),
      message: plainText(say(text, language)),
      contexturl: url && addressOf(site, url),
      tavrekcomponent: news.component,
      name: news.name,
      courseid,
      customdata,
      ...senderOf(site, news.from),
    }));
  }
}

/** Sends a message to all devices of somebody. */
export function push(
  site: DemoSite,
  userid: number,
  write: (language: Language) => Record<string, unknown>,
): void {
  const { devices, pushes } = site.dataOf(notificationsData);
  for (const { pushid, account, language } of devices.filter(
    (device) => device.userid === userid,
  )) {
    const message = { site: account, usertoid: userid, date: site.now, ...write(language) };
    pushes.push({ pushid, message });
  }
  pushes.splice(0, pushes.length - MOST_PUSHES);
}

export function senderOf(site: DemoSite, from?: number) {
  const person = from && site.person(from);
  return (
    person && {
      userfromid: person.id,
      userfromfullname: fullName(person),
      senderImage: pictureUrl(site, person),
    }
  );
}

export const addressOf = (site: DemoSite, url: string) =>
  url.startsWith('/') ? `${site.url}${url}` : url;

export const plainText = (markup: string) =>
  markup
    .replace(/<[^<>]*>/g, ' ')
    .replace(/&#(\d+);/g, (_, code) => String.fromCharCode(Number(code)))
    .replace(/\s+/g, ' ')
    .trim();
