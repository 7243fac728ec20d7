/*
 * Decides whether the dashboard gets a tab on the home page, and supplies what that tab displays.
 * The switches of the site are checked first, and any of them can rule the tab out. After that the
 * blocks decide, but only if the dashboard is reported as available; otherwise the tab is shown
 * without looking at them.
 */
import { Injectable } from '@angular/core';
import { firstValueFrom, timeout } from 'rxjs';

import { makeSingleton } from '@/platform/singleton';
import { CoreCoursesDashboard } from '@/services/course/dashboard';
import { CoreBlockDelegate } from '@/services/delegates/blocks/block-delegate';
import type {
  CoreMainMenuDisplayData,
  CoreMainMenuHandler,
} from '@/services/delegates/main-menu-delegate';
import { CoreSites } from '@/services/sites/sites';
import { CoreLogger } from '@/services/util/logger';
import { HOME_TAB_TIMEOUT } from '../home/home-handler';

/** The home tab with the person's blocks. */
@Injectable({ providedIn: 'root' })
export class CoreDashboardHomeHandlerService implements CoreMainMenuHandler {
  static readonly PAGE_NAME = 'dashboard';

  readonly name = 'CoreCoursesDashboard';
  readonly priority = 1200;
  private readonly data: CoreMainMenuDisplayData = {
    title: 'core.courses.mytavrek',
    page: CoreDashboardHomeHandlerService.PAGE_NAME,
    class: 'core-courses-dashboard-handler',
    icon: 'fas-gauge-high',
  };
  private readonly logger = CoreLogger.getInstance('CoreDashboardHomeHandlerService');

  /**
   * Passes no site id, so CoreSites.getSite decides which site is meant.
   */
  isEnabled(): Promise<boolean> {
    return this.isEnabledForSite();
  }

  /** Whether the site has a dashboard on which the app can show something. */
  async isEnabledForSite(siteId?: string): Promise<boolean> {
    const site = await CoreSites.getSite(siteId);
    // The two checks that need no waiting come first. Only a stored '0' switches the dashboard
    // off; a missing setting doesn't.
    if (
      CoreCoursesDashboard.isDisabledInSite(site) ||
      site.getStoredConfig('enabledashboard') === '0' ||
      (await CoreBlockDelegate.areBlocksDisabled(site.id))
    ) {
      return false;
    }

    return !(await CoreCoursesDashboard.isAvailable(site.id)) || this.hasBlocks(site.id);
  }

  getDisplayData(): CoreMainMenuDisplayData {
    return this.data;
  }

  /**
   * Takes the first value that arrives. One supported block in either the main or the side column
   * is enough.
   */
  private async hasBlocks(siteId: string): Promise<boolean> {
    try {
      // What is stored is enough, so that the main menu needn't wait for the site.
      const { mainBlocks, sideBlocks } = await firstValueFrom(
        CoreCoursesDashboard.getDashboardBlocksObservable({ siteId }).pipe(
          timeout(HOME_TAB_TIMEOUT),
        ),
      );
      // Support is asked about only once the delegate reports that it is ready.
      await CoreBlockDelegate.ready();

      return CoreBlockDelegate.hasSupportedBlock([...mainBlocks, ...sideBlocks]);
    } catch (error) {
      // Then the dashboard itself says what is wrong.
      this.logger.error('Error getting Dashboard blocks', error);
      // A timeout ends here too, so a slow answer keeps the tab instead of hiding it.
      return true;
    }
  }
}

export const CoreDashboardHomeHandler = makeSingleton(CoreDashboardHomeHandlerService);
