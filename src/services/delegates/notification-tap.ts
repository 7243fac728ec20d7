import { type EnvironmentProviders, provideAppInitializer } from '@angular/core';

import { CoreUtils } from '@/services/util/utils';
import {
  type CorePushNotificationsClickHandler,
  CorePushNotificationsDelegate,
  type CorePushNotificationsNotificationData,
} from './push-notifications-delegate';

/** The notifications whose tap a feature answers itself. */
export interface CoreNotificationTap {
  /** As in "AddonModLessonPushClickHandler". */
  name: string;
  /** Sites that switch this feature off don't use it. */
  feature?: string;
  /** Who sends them, as in "mod_lesson". */
  component: string;
  /** Their kinds, by the names that the component gives them. All when absent. */
  kinds?: string[];
  /** Whether it takes this one. */
  handles?(notification: CorePushNotificationsNotificationData): boolean;
  open(notification: CorePushNotificationsNotificationData): Promise<unknown>;
}

/**
 * Opens what a pushed notification is about. Most features need none: when the app knows the link of a notification, it
 * follows that.
 */
export function provideNotificationTap(tap: CoreNotificationTap): EnvironmentProviders {
  const { name, feature, component, kinds, handles, open } = tap;
  const handler: CorePushNotificationsClickHandler = {
    name,
    priority: 200,
    featureName: feature,
    handles: (notification) =>
      CoreUtils.isTrueOrOne(notification.notif) &&
      notification.tavrekcomponent === component &&
      (!kinds || kinds.includes(notification.name ?? '')) &&
      (handles?.(notification) ?? true),
    handleClick: open,
  };

  return provideAppInitializer(() => CorePushNotificationsDelegate.registerClickHandler(handler));
}
