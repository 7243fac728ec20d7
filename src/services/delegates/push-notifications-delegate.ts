import { Injectable } from '@angular/core';
import { type Observable, Subject } from 'rxjs';

import { PushMessages } from '@/platform/push-messages';
import { makeSingleton } from '@/platform/singleton';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreSites } from '@/services/sites/sites';
import { CoreStartup } from '@/services/startup';
import { CoreLogger } from '@/services/util/logger';
import { CoreUtils } from '@/services/util/utils';
import { byPriority } from './delegate';

/** What a site pushes to the device. Numbers and flags may come as texts. */
export interface CorePushNotificationsNotificationData {
  /** The id of the account that it is for. */
  site: string;
  id?: number;
  savedmessageid?: number;
  /** True or 1 for a notification, else it is a message. */
  notif?: boolean | number | string;
  /** The kind of notification, within its component. */
  name?: string;
  /** As in "mod_forum". */
  tavrekcomponent?: string;
  contexturl?: string;
  courseid?: number | string;
  title?: string;
  message?: string;
  date?: number | string;
  userfromid?: number | string;
  userfromfullname?: string;
  usertoid?: number | string;
  senderImage?: string;
  customdata?: Record<string, unknown>;
}

/** Opens what a tapped notification is about. */
export interface CorePushNotificationsClickHandler {
  name: string;
  /** Higher ones are asked first. */
  priority?: number;
  /** Sites that disable this feature don't use the handler. */
  featureName?: string;
  handles(notification: CorePushNotificationsNotificationData): boolean | Promise<boolean>;
  handleClick(notification: CorePushNotificationsNotificationData): Promise<unknown>;
}

/** What happens with the notifications that sites push to the device. */
@Injectable({ providedIn: 'root' })
export class CorePushNotificationsDelegateService {
  private readonly logger = CoreLogger.getInstance('CorePushNotificationsDelegate');
  private readonly clickHandlers = new Map<string, CorePushNotificationsClickHandler>();
  private readonly counterHandlers = new Set<string>();
  private readonly clicks = new Subject<CorePushNotificationsNotificationData>();

  constructor() {
    PushMessages.taps.subscribe((notification) =>
      this.clicked(notification as CorePushNotificationsNotificationData),
    );
  }

  /** The notifications that arrive while the app runs, or those that are tapped, before they open. */
  on(eventName: 'receive' | 'click'): Observable<CorePushNotificationsNotificationData> {
    return eventName === 'click'
      ? this.clicks
      : (PushMessages.received as Observable<CorePushNotificationsNotificationData>);
  }

  /** Adds a handler for taps, in place of an earlier one with the same name. */
  registerClickHandler(handler: CorePushNotificationsClickHandler): void {
    this.clickHandlers.set(handler.name, handler);
  }

  /** Names a handler whose unread count belongs to the account's counter, which `CorePushNotifications` keeps. */
  registerCounterHandler(name: string): void {
    this.counterHandlers.add(name);
  }

  getCounterHandlers(): string[] {
    return [...this.counterHandlers];
  }

  /** Hands a tapped notification to the first handler that takes it. */
  private async clicked(notification: CorePushNotificationsNotificationData): Promise<void> {
    // The tap may have started the app.
    await CoreStartup.donePromise;
    // The features may not be loaded yet. Whose account is gone gets to see nothing.
    const site = await CoreUtils.ignoreErrors(CoreSites.getSite(notification.site || 'none'));
    if (!site) {
      return;
    }
    this.clicks.next(notification);
    const handlers = [...this.clickHandlers.values()]
      .filter(({ featureName }) => !featureName || !site.isFeatureDisabled(featureName))
      .sort(byPriority);

    for (const handler of handlers) {
      if (await this.handles(handler, notification)) {
        // Nobody is led there later, out of what they have begun meanwhile.
        await CoreDomUtils.leadOn(() => handler.handleClick(notification));
        return;
      }
    }
  }

  private async handles(
    handler: CorePushNotificationsClickHandler,
    notification: CorePushNotificationsNotificationData,
  ): Promise<boolean> {
    try {
      return await handler.handles(notification);
    } catch (error) {
      this.logger.warn(`${handler.name} could not tell whether it takes the notification`, error);
      return false;
    }
  }
}

export const CorePushNotificationsDelegate = makeSingleton(CorePushNotificationsDelegateService);
