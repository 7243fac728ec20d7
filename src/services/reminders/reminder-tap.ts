import { InjectionToken, type Provider } from '@angular/core';

import type { CoreTappedNotification } from '@/services/device/local-notifications';

/** What a tap on the reminders of a component does. */
export interface CoreReminderTap {
  /** The owner of the reminders, as in "AddonCalendarEvents". */
  component: string;
  open(notification: CoreTappedNotification): unknown;
}

export const CORE_REMINDER_TAPS = new InjectionToken<CoreReminderTap[]>('reminder taps');

/** Opens what a reminder is about. Without it, a tap goes to the reminder's address. */
export const provideReminderTap = (tap: CoreReminderTap): Provider => ({
  provide: CORE_REMINDER_TAPS,
  multi: true,
  useValue: tap,
});
