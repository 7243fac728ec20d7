import { CoreNativePlugins } from '@/platform/native-plugins';
import { CoreNetwork } from '@/platform/network';
import {
  type CoreAnalyticsEvent,
  CoreAnalyticsEventType,
  type CoreAnalyticsHandler,
} from '@/services/analytics/analytics';
import { CoreConstants } from '@/services/constants';

/** Counts what people look at with the push service of native apps. */
export class ZelmarFirebaseAnalyticsHandlerService implements CoreAnalyticsHandler {
  readonly name = 'ZelmarFirebaseAnalyticsHandler';
  readonly appLevelEnabled = true;

  async isEnabled(): Promise<boolean> {
    return !!CoreConstants.CONFIG.firebaseAnalytics && !!CoreNativePlugins.plugin('push');
  }

  async enableAnalytics(enabled: boolean): Promise<void> {
    await CoreNativePlugins.plugin('push')?.enableAnalytics(enabled);
  }

  async logEvent(event: CoreAnalyticsEvent & { siteId?: string }): Promise<void> {
    const push = CoreNativePlugins.plugin('push');
    if (!push || !CoreNetwork.isOnline()) {
      return;
    }
    if (event.type === CoreAnalyticsEventType.PUSH_NOTIFICATION) {
      await push.logEvent(event.eventName, event.data, true);
    } else if (
      event.type === CoreAnalyticsEventType.VIEW_ITEM ||
      event.type === CoreAnalyticsEventType.VIEW_ITEM_LIST
    ) {
      await push.logEvent(event.type, event.data ? paramsOf(event, event.data) : {}, false);
    }
  }
}

function paramsOf(
  { ws, url, name, siteId }: { ws: string; url?: string; name: string; siteId?: string },
  { id, category, ...data }: Record<string, unknown>,
): Record<string, unknown> {
  const further = Object.entries(data).filter(([, value]) => value !== undefined);

  return {
    ...Object.fromEntries(further.map(([key, value]) => [`tavrek${key}`, value])),
    tavrekaction: ws,
    tavreksiteid: siteId,
    tavrekurl: url,
    item_name: name,
    ...(!!id && { item_id: id }),
    ...(!!category && { item_category: category }),
  };
}
