declare global {
  interface CoreEventsData {
    /** A notification was read, or all of them when there is no id. The time is in seconds. */
    addon_notifications_read_changed_event: { id?: number; time: number; siteId: string };
    /** It is time to look for new ones. */
    addon_notifications_read_cron_event: { siteId: string };
  }
}

export const READ_CHANGED_EVENT = 'addon_notifications_read_changed_event';
export const READ_CRON_EVENT = 'addon_notifications_read_cron_event';
