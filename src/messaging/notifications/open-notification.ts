import { CoreContentLinksHelper } from '@/services/delegates/links/links-helper';
import type { CorePushNotificationsNotificationData } from '@/services/delegates/push-notifications-delegate';
import { CoreContentViewer } from '@/services/dialogs/content-viewer';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreUrl } from '@/services/text/url';
import { CoreUtils } from '@/services/util/utils';
import { AddonNotifications, asMarkup } from './services/notifications';

/** Opens what a pushed notification is about: its text, its page in the app or on the site, or else itself. */
export async function openNotification(
  notification: CorePushNotificationsNotificationData,
): Promise<void> {
  const { site: siteId, title = '', contexturl, customdata } = notification;
  const { extendedtext, appurl, appurlopenin } = customdata ?? {};
  if (extendedtext) {
    await CoreContentViewer.viewText(title, asMarkup(String(extendedtext)), {
      displayCopyButton: true,
      modalOptions: { cssClass: 'core-modal-fullscreen' },
    });
    return;
  }

  const isPage = typeof appurl === 'string' && CoreUrl.isHttpURL(appurl);
  if (isPage && appurlopenin === 'inapp') {
    await CoreUtils.openInApp(appurl);
    return;
  }
  if (isPage && appurlopenin === 'browser') {
    await CoreUtils.openInBrowser(appurl);
    return;
  }
  // A site has no say in what other accounts on this device open.
  const site = await CoreSites.getSite(siteId);
  const openLink = (url: string, openBrowserRoot: boolean) =>
    site.containsUrl(url) &&
    CoreContentLinksHelper.handleLink(url, undefined, false, openBrowserRoot, siteId);
  if (
    (isPage && (await openLink(appurl, true))) ||
    (contexturl && (await openLink(contexturl, false)))
  ) {
    return;
  }

  await CoreUtils.ignoreErrors(AddonNotifications.invalidateNotificationsList(siteId));
  await CoreNavigator.navigateToSitePath('notifications/list', {
    siteId,
    preferCurrentTab: false,
    nextNavigation: { path: '../notification', options: { params: { notification } } },
  });
}
