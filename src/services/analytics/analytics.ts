import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreConfig } from '@/services/config/config';
import { CoreConstants } from '@/services/constants';
import { CoreSites } from '@/services/sites/sites';
import { CoreLogger } from '@/services/util/logger';
import { redact } from '@/services/util/redact';
import { CoreUtils } from '@/services/util/utils';

export enum CoreAnalyticsEventType {
  VIEW_ITEM = 'view_item',
  VIEW_ITEM_LIST = 'view_item_list',
  PUSH_NOTIFICATION = 'push_notification',
  DOWNLOAD_FILE = 'download_file',
  OPEN_LINK = 'open_link',
}

/** Somebody looks at an item or a list. */
export interface CoreAnalyticsViewEvent {
  type: CoreAnalyticsEventType.VIEW_ITEM | CoreAnalyticsEventType.VIEW_ITEM_LIST;
  /** The function of the site that stands for what was done. It isn't called. */
  ws: string;
  /** What the screen calls it. */
  name: string;
  /** Ids of what is shown, mostly `id` and `category`. */
  data?: Record<string, string | number | boolean | undefined>;
  /** The page of the site that shows the same, beginning with "/". */
  url?: string;
}

export type CoreAnalyticsEvent =
  | CoreAnalyticsViewEvent
  | {
      type: CoreAnalyticsEventType.PUSH_NOTIFICATION;
      eventName: string;
      data: Record<string, unknown>;
    }
  | { type: CoreAnalyticsEventType.DOWNLOAD_FILE; fileUrl: string }
  | { type: CoreAnalyticsEventType.OPEN_LINK; link: string };

/** Sends events to somebody who counts them. */
export interface CoreAnalyticsHandler {
  name: string;
  /** Whether it sends anything now. */
  isEnabled(): Promise<boolean>;
  logEvent(event: CoreAnalyticsEvent & { siteId?: string }): Promise<void>;
  /** Whether it has a switch of its own outside the app, which `enableAnalytics` sets. */
  appLevelEnabled?: boolean;
  enableAnalytics?(enabled: boolean): Promise<void>;
}

/** Tells the registered handlers what people look at, unless they don't want that. */
@Injectable({ providedIn: 'root' })
export class CoreAnalyticsService {
  private readonly logger = CoreLogger.getInstance('CoreAnalytics');
  private readonly handlers = new Map<string, CoreAnalyticsHandler>();

  /** Adds a handler, in place of an earlier one with the same name. */
  registerHandler(handler: CoreAnalyticsHandler): void {
    this.handlers.set(handler.name, handler);
  }

  /** Hands on what somebody does. Screens don't wait for it; it never fails. */
  async logEvent(event: CoreAnalyticsEvent): Promise<void> {
    const siteId = CoreSites.getCurrentSiteId() || undefined;
    try {
      if (!(await CoreConfig.get(CoreConstants.SETTINGS_ANALYTICS_ENABLED, true))) {
        return;
      }
      const sent = { ...redact(event), siteId };
      const handlers = await this.getEnabledHandlers();
      await CoreUtils.allPromisesIgnoringErrors(handlers.map((handler) => handler.logEvent(sent)));
    } catch (error) {
      this.logger.debug('The event was not counted', error);
    }
  }

  /** Whether anybody would count events, so that people can choose. */
  async isAnalyticsAvailable(): Promise<boolean> {
    return (await this.getEnabledHandlers()).length > 0;
  }

  /** Tells the user's choice to the handlers that have a switch of their own. Fails when one can't be set. */
  async enableAnalytics(enabled: boolean): Promise<void> {
    const handlers = [...this.handlers.values()].filter(({ appLevelEnabled }) => appLevelEnabled);
    await Promise.all(handlers.map((handler) => handler.enableAnalytics?.(enabled)));
  }

  private async getEnabledHandlers(): Promise<CoreAnalyticsHandler[]> {
    if (!CoreConstants.CONFIG.enableanalytics) {
      return [];
    }
    const handlers = [...this.handlers.values()];
    const answers = await Promise.all(
      handlers.map((handler) => CoreUtils.ignoreErrors(handler.isEnabled(), false)),
    );

    return handlers.filter((_, index) => answers[index]);
  }
}

export const CoreAnalytics = makeSingleton(CoreAnalyticsService);
