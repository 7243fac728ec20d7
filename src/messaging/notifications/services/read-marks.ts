import { CoreOfflineSend, type CoreOfflineWork } from '@/services/sync/offline-send';
import { CoreUtils } from '@/services/util/utils';

interface ReadMark {
  notificationid: number;
  /** In seconds. */
  timeread: number;
}

/** That somebody has read a notification. The site learns it later when there is no connection. */
const READ_MARK: CoreOfflineWork<ReadMark, { notificationid: number }> = {
  name: 'addon_notifications_read',
  updateAnswers: ({ site, data: { notificationid, timeread } }) =>
    site.updateAnswers('core_message_get_messages', {}, (list) => ({
      ...list,
      messages: list.messages.map((one) =>
        one.id === notificationid && !one.timeread ? { ...one, timeread } : one,
      ),
    })),
  send: ({ data, write }) => write('core_message_mark_notification_read', data),
};

export function sendReadMark(siteId: string, data: ReadMark) {
  return CoreOfflineSend.run(READ_MARK, { siteId, id: String(data.notificationid), data });
}

/** When those notifications were read whose mark the site doesn't have yet, by their id. */
export async function getUnsentReadMarks(siteId: string): Promise<Map<number, number>> {
  const entries = await CoreOfflineSend.getEntries(READ_MARK, siteId);

  return new Map(entries.map(({ data }) => [data.notificationid, data.timeread]));
}

/** Sends what waits. What the site refuses is forgotten: the notification may be gone. */
export async function sendReadMarks(siteId: string): Promise<void> {
  for (const entry of await CoreOfflineSend.getEntries(READ_MARK, siteId)) {
    try {
      await CoreOfflineSend.sendStored(READ_MARK, siteId, entry);
    } catch (error) {
      if (!CoreUtils.isWebServiceError(error)) {
        throw error;
      }
      await CoreOfflineSend.drop(READ_MARK, siteId, entry.id);
    }
  }
}
