import { CoreNetwork } from '@/platform/network';
import {
  type CoreAnalyticsEvent,
  CoreAnalyticsEventType,
  type CoreAnalyticsHandler,
} from '@/services/analytics/analytics';
import { CoreConstants } from '@/services/constants';
import { CoreSites } from '@/services/sites/sites';
import { CoreWS } from '@/services/sites/ws';
import { CoreText } from '@/services/text/text';
import { hashAsciiStr } from '@/services/util/hash';

/** Web trackers want to know which page has led to another. */
const REFERRER = 'https://tavrek.example/app';

interface Tracker {
  enabled: boolean;
  trackingUrl?: string;
  /** How the tracker calls the site. */
  siteId?: string | number;
  /** Sent with every event. */
  staticParams?: Record<string, string>;
}

/** Counts what people look at with the web tracker of their site, or else that of the app. */
export class ZelmarMatomoAnalyticsHandlerService implements CoreAnalyticsHandler {
  readonly name = 'ZelmarMatomoAnalyticsHandler';

  async isEnabled(): Promise<boolean> {
    return findTracker().enabled;
  }

  async logEvent(event: CoreAnalyticsEvent): Promise<void> {
    const { trackingUrl, siteId, staticParams } = findTracker();
    const params = paramsOf(event);
    if (!trackingUrl || !siteId || !params || !CoreNetwork.isOnline()) {
      return;
    }
    const now = new Date();
    const userId = CoreSites.getCurrentSiteUserId();
    await CoreWS.sendHTTPRequest(`${trackingUrl.replace(/\/$/, '')}/matomo.php`, {
      method: 'post',
      responseType: 'text',
      data: {
        ...staticParams,
        // The same visitor each time, without saying who.
        ...(staticParams?.['_id'] !== undefined && {
          _id: hashAsciiStr(String(userId)).slice(0, 16),
        }),
        idsite: siteId,
        rec: 1,
        urlref: REFERRER,
        h: now.getHours(),
        m: now.getMinutes(),
        s: now.getSeconds(),
        rand: Math.floor(Math.random() * 1_000_001),
        apiv: 1,
        ...params,
      },
    });
  }
}

/** The tracker of the site, as far as its settings say; what they leave out is as in that of the app. */
function findTracker(): Tracker {
  const { url, siteId, staticParams } = CoreConstants.CONFIG.matomoAnalytics ?? {};
  const ofApp = { enabled: !!url, trackingUrl: url, siteId, staticParams };
  const settings = CoreSites.getCurrentSite()?.getStoredConfig('tool_mobile_tracker');
  if (!settings) {
    return ofApp;
  }
  // Nobody is counted by settings that can't be read.
  const ofSite = CoreText.parseJSON<Partial<Tracker> | null>(settings);

  return {
    enabled: !!ofSite?.enabled,
    trackingUrl: ofSite?.trackingUrl || ofApp.trackingUrl,
    siteId: ofSite?.siteId || ofApp.siteId,
    staticParams: ofSite?.staticParams ?? ofApp.staticParams,
  };
}

function paramsOf(event: CoreAnalyticsEvent): Record<string, string> | undefined {
  switch (event.type) {
    case CoreAnalyticsEventType.VIEW_ITEM:
    case CoreAnalyticsEventType.VIEW_ITEM_LIST:
      return event.url ? { url: event.url, action_name: event.name } : undefined;
    case CoreAnalyticsEventType.DOWNLOAD_FILE:
      return { download: event.fileUrl };
    case CoreAnalyticsEventType.OPEN_LINK:
      return { link: event.link };
    default:
      return undefined;
  }
}
