import { PushMessages } from '@/platform/push-messages';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import type { CorePushNotificationsNotificationData } from '@/services/delegates/push-notifications-delegate';

/** Counts the pushes that arrive while the app runs, and those that are tapped. */
export function countPushes(): void {
  PushMessages.arriving.subscribe((push) => count('tavrek_notification_receive', push));
  PushMessages.taps.subscribe((push) => count('tavrek_notification_open', push));
}

/** Only its kind is told: what it says, and who wrote it, is nobody else's business. */
function count(eventName: string, push: unknown): void {
  const { name, tavrekcomponent } = push as CorePushNotificationsNotificationData;
  const data = { name, tavrekcomponent };
  void CoreAnalytics.logEvent({ type: CoreAnalyticsEventType.PUSH_NOTIFICATION, eventName, data });
}
