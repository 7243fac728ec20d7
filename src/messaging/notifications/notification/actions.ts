import type { CoreContentLinksActionData } from '@/services/delegates/links/link-handler';
import { CoreContentLinksDelegate } from '@/services/delegates/links/links-delegate';
import { CoreSites } from '@/services/sites/sites';
import { CoreUrl } from '@/services/text/url';
import { CoreUtils } from '@/services/util/utils';
import type { AddonNotificationsNotification } from '../services/notifications';

/** What can be done about a notification: in the app, else in the browser. */
export async function getActionsOf(
  { contexturl, courseid, customdata }: AddonNotificationsNotification,
  siteId: string,
): Promise<CoreContentLinksActionData[]> {
  const urls = [customdata?.appurl, contexturl].filter(
    (url): url is string => typeof url === 'string' && CoreUrl.isHttpURL(url),
  );
  for (const url of urls) {
    const actions = await CoreUtils.ignoreErrors(
      CoreContentLinksDelegate.getActionsFor(url, courseid, undefined, customdata),
    );
    const possible = actions?.filter(({ sites }) => sites.length);
    if (possible?.length) {
      return possible.map(({ action, sites, ...shown }) => ({
        ...shown,
        // Another account of the same site has nothing to do with it.
        action: () => action(sites.includes(siteId) ? siteId : sites[0]),
      }));
    }
  }

  return urls.slice(0, 1).map((url) => ({
    message: 'core.view',
    icon: 'fas-eye',
    action: () => openOutside(url, siteId),
  }));
}

/** Signs the person in only on pages of their own site. */
async function openOutside(url: string, siteId: string): Promise<void> {
  await (await CoreSites.getSite(siteId)).openInBrowserWithAutoLogin(url);
}
