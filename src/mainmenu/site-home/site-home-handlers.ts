import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CORE_SITE_HOME_PATH } from '@/services/course/course';
import { CoreSiteHome } from '@/services/course/site-home';
import {
  type CoreContentLinksActionData,
  CoreContentLinksHandlerBase,
  idFrom,
} from '@/services/delegates/links/link-handler';
import type {
  CoreMainMenuDisplayData,
  CoreMainMenuHandler,
} from '@/services/delegates/main-menu-delegate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreUrl } from '@/services/text/url';
import { CoreUtils } from '@/services/util/utils';
import { HOME_TAB_TIMEOUT } from '../home/home-handler';

/** Under this name sites switch off the tab and the links to it. */
const FEATURE = 'CoreMainMenuDelegate_CoreSiteHome';

/** The home tab with the site's own home page. */
@Injectable({ providedIn: 'root' })
export class CoreSiteHomeTabHandlerService implements CoreMainMenuHandler {
  static readonly PAGE_NAME = 'site';

  readonly name = 'CoreSiteHome';
  readonly priority = 1100;
  private readonly data: CoreMainMenuDisplayData = {
    title: 'core.sitehome.sitehome',
    page: CoreSiteHomeTabHandlerService.PAGE_NAME,
    class: 'core-sitehome-handler',
    icon: 'fas-house',
  };

  isEnabled(): Promise<boolean> {
    return this.isEnabledForSite();
  }

  /** Whether the site has a home page that the app may show. */
  async isEnabledForSite(siteId?: string): Promise<boolean> {
    const site = await CoreSites.getSite(siteId);
    if (site.isFeatureDisabled(FEATURE)) {
      return false;
    }
    try {
      return await CoreUtils.timeoutPromise(CoreSiteHome.isAvailable(site.id), HOME_TAB_TIMEOUT);
    } catch (error) {
      // When the site can't be reached, the page itself says so, and can try again.
      return !CoreUtils.isWebServiceError(error);
    }
  }

  getDisplayData(): CoreMainMenuDisplayData {
    return this.data;
  }
}

export const CoreSiteHomeTabHandler = makeSingleton(CoreSiteHomeTabHandlerService);

/** Opens links to the site's home page, and to blocks on it. */
@Injectable({ providedIn: 'root' })
export class CoreSiteHomeIndexLinkHandlerService extends CoreContentLinksHandlerBase {
  name = 'CoreSiteHomeIndexLinkHandler';
  override featureName = FEATURE;
  pattern = /\/course\/view\.php.*[?&]id=\d+|\/index\.php(\?redirect=0)?|\/?\?redirect=0/;

  override async isEnabled(
    siteId: string,
    url: string,
    params: Record<string, string>,
  ): Promise<boolean> {
    const site = await CoreSites.getSite(siteId);
    const isPage = (path: string) => CoreUrl.sameDomainAndPath(url, site.createSiteUrl(path));
    // Many other pages of a site are called "index.php" too.
    if (isPage('') || isPage('index.php')) {
      return true;
    }

    return (
      isPage('course/view.php') &&
      idFrom(params, 'id') === site.getSiteHomeId() &&
      CoreUtils.promiseWorks(CoreSiteHome.isAvailable(siteId))
    );
  }

  getActions(_siteIds: string[], url: string): CoreContentLinksActionData[] {
    const blockId = Number(/#inst(\d+)/.exec(url)?.[1] ?? 0);

    return [{ action: (siteId) => openSiteHome(siteId, blockId) }];
  }
}

export const CoreSiteHomeIndexLinkHandler = makeSingleton(CoreSiteHomeIndexLinkHandlerService);

/** Opens the home page of a site, with a block beside it if one is named. */
async function openSiteHome(siteId = CoreSites.getCurrentSiteId(), blockId = 0): Promise<void> {
  // The page may be open already, and then doesn't read its parameters again.
  const isHere = CoreSites.isCurrentSite(siteId);
  const params = blockId && !isHere ? { blockInstanceId: blockId } : {};
  await CoreNavigator.navigateToSitePath(CORE_SITE_HOME_PATH, {
    siteId,
    preferCurrentTab: false,
    params,
  });
  if (blockId && isHere && CoreNavigator.isCurrent(`/main/${CORE_SITE_HOME_PATH}`)) {
    const { openSideBlocks } = await import('@/ui/blocks/open-side-blocks');
    await openSideBlocks({
      contextLevel: 'course',
      instanceId: CoreSites.getCurrentSiteHomeId(),
      initialBlockInstanceId: blockId,
    });
  }
}
