import { Injectable, type Type } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreModals } from '@/services/dialogs/modals';
import { CoreError } from '@/services/errors/errors';
import { CoreFeatures } from '@/services/features/features';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import type { CoreLinkFollowerProvider } from '@/services/sites/screens';
import type { CoreSite } from '@/services/sites/site';
import { CoreSites } from '@/services/sites/sites';
import { CoreUrl } from '@/services/text/url';
import type { CoreContentLinksAction } from './link-handler';
import { CoreContentLinksDelegate } from './links-delegate';

/** Where a link leads: the accounts that can open it, and how. */
interface Target {
  sites: string[];
  open(siteId: string): unknown;
}

/** Follows links to pages of a site inside the app. */
@Injectable({ providedIn: 'root' })
export class CoreContentLinksHelperProvider implements CoreLinkFollowerProvider {
  private loadSiteChooser?: () => Promise<Type<unknown>>;

  /** For the modal in which people choose an account, at start: how its code is loaded. */
  registerSiteChooser(load: () => Promise<Type<unknown>>): void {
    this.loadSiteChooser = load;
  }

  /**
   * Opens a link in the app, and answers false when no handler takes it. It opens with the preferred account if that
   * one can, else the user chooses among several. With `checkRoot` the address of a site itself leads to its home, and
   * with `openBrowserRoot` to its page in the browser.
   */
  async handleLink(
    url: string,
    username?: string,
    checkRoot = false,
    openBrowserRoot = false,
    preferredSiteId = CoreSites.getCurrentSiteId(),
  ): Promise<boolean> {
    if (!CoreUrl.isAllowed(url, 'link')) {
      return false;
    }
    const target =
      (checkRoot && (await this.findRoot(url, username, openBrowserRoot))) ||
      toTarget(await this.getFirstValidActionFor(url, undefined, username));
    if (!target) {
      return false;
    }

    const { sites } = target;
    const siteId = sites.length > 1 ? sites.find((id) => id === preferredSiteId) : sites[0];
    await (siteId ? target.open(siteId) : this.openWithChosenSite(url, target));

    return true;
  }

  /** The first thing that can be done with a link, with the sites on which it can; nothing when no handler takes it. */
  async getFirstValidActionFor(
    url: string,
    courseId?: number,
    username?: string,
    data?: unknown,
  ): Promise<CoreContentLinksAction | undefined> {
    const actions = await CoreContentLinksDelegate.getActionsFor(url, courseId, username, data);

    return actions.find(({ sites }) => sites.length);
  }

  /** Asks which of the accounts on this device should open a link, and opens it. Tells why when none can. */
  async goToChooseSite(url: string): Promise<void> {
    try {
      const target = (await this.findRoot(url)) ?? toTarget(await this.getFirstValidActionFor(url));
      if (!target) {
        const isKnownSite = (await CoreSites.getSiteIdsFromUrl(url)).length > 0;
        throw new CoreError(
          Translate.instant(
            isKnownSite ? 'core.contentlinks.errornoactions' : 'core.contentlinks.errornosites',
          ),
        );
      }
      await this.openWithChosenSite(url, target);
    } catch (error) {
      await CoreDomUtils.showErrorModal(error);
    }
  }

  /** Opens a site's home, or its page in the browser. With `checkToken`, people whose session has ended sign in first. */
  async handleRootURL(site: CoreSite, openBrowserRoot = false, checkToken = false): Promise<void> {
    if (openBrowserRoot) {
      await site.openInBrowserWithAutoLogin(site.getURL());
    } else if (checkToken && site.isLoggedOut() && CoreSites.isCurrentSite(site.id)) {
      await CoreSites.loadSite(site.id);
    } else {
      await CoreNavigator.navigateToSiteHome({ siteId: site.id });
    }
  }

  /** The way to a site's home, when the link is the address of a stored site. */
  private async findRoot(
    url: string,
    username?: string,
    openBrowserRoot = false,
  ): Promise<Target | undefined> {
    const { site, siteIds } = await CoreSites.isStoredRootURL(url, username);

    return (
      site && {
        sites: openBrowserRoot ? [site.id] : siteIds,
        open: async (id) => this.handleRootURL(await CoreSites.getSite(id), openBrowserRoot),
      }
    );
  }

  /** Opens the link with the account that somebody chooses, or not at all. */
  private async openWithChosenSite(url: string, { sites, open }: Target): Promise<void> {
    await CoreFeatures.load();
    const siteId = await CoreModals.openModal<string>({
      component: await this.loadSiteChooser!(),
      componentProps: { url, siteIds: sites },
    });
    if (siteId) {
      await open(siteId);
    }
  }
}

export const CoreContentLinksHelper = makeSingleton(CoreContentLinksHelperProvider);

function toTarget(action?: CoreContentLinksAction): Target | undefined {
  return action && { sites: action.sites, open: (siteId) => action.action(siteId) };
}
