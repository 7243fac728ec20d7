import { CoreEvents } from '@/services/events/events';
import type { CoreSite } from '@/services/sites/site';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import type { CoreOfflineWork } from '@/services/sync/offline-work';
import { CoreUtils } from '@/services/util/utils';
import { READ_CRON_EVENT } from './events';

interface ReadMark {
  notificationid: number;
  /** In seconds. */
  timeread: number;
}

/** That somebody has read a notification. The site learns it later when there is no connection. */
const READ_MARK: CoreOfflineWork<ReadMark, { notificationid: number }> = {
  name: 'addon_notifications_read',
  isNoLoss: true,
  updateAnswers: ({ site, data: { notificationid, timeread } }) =>
    markStoredAsRead(site, timeread, notificationid),
  send: ({ data, write }) => write('core_message_mark_notification_read', data),
};

/** The site knows that one was read, or all of them: what it has told before does, too. */
export async function markStoredAsRead(
  site: CoreSite,
  time: number,
  notificationId?: number,
): Promise<void> {
  const marked = new Set<number>();
  await site.updateAnswers('core_message_get_messages', {}, (list) => ({
    ...list,
    messages: list.messages.map((one) => {
      if (one.timeread || (notificationId && one.id !== notificationId)) {
        return one;
      }
      marked.add(one.id);

      return { ...one, timeread: time };
    }),
  }));
  await site.updateAnswers('core_message_get_unread_notification_count', {}, (count) =>
    notificationId ? Math.max(0, count - marked.size) : 0,
  );
}

export function sendReadMark(siteId: string, data: ReadMark) {
  return CoreOfflineSend.run(READ_MARK, { siteId, id: String(data.notificationid), data });
}

/** When those notifications were read whose mark the site doesn't have yet, by their id. */
export async function getUnsentReadMarks(siteId: string): Promise<Map<number, number>> {
  const entries = await CoreOfflineSend.getEntries(READ_MARK, siteId);

  return new Map(entries.map(({ data }) => [data.notificationid, data.timeread]));
}

/** Sends what waits, and has the rest be counted anew. What the site refuses is forgotten: the notification may be gone. */
export async function sendReadMarks(siteId: string): Promise<void> {
  const entries = await CoreOfflineSend.getEntries(READ_MARK, siteId);
  for (const entry of entries) {
    try {
      await CoreOfflineSend.sendStored(READ_MARK, siteId, entry);
    } catch (error) {
      if (!CoreUtils.isWebServiceError(error)) {
        throw error;
      }
      await CoreOfflineSend.drop(READ_MARK, siteId, entry.id);
    }
  }
  if (entries.length) {
    CoreEvents.trigger(READ_CRON_EVENT, {}, siteId);
  }
}
