/*
 * Tells the app when the course overview block is available and what to draw for it. The component
 * is imported only when display data is asked for, so its code stays out of the first load.
 */
import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreCourses } from '@/services/course/courses';
import type { CoreBlockDisplayData } from '@/services/delegates/blocks/block-delegate';
import { CoreSites } from '@/services/sites/sites';
import { CoreBlockHandlerBase } from '@/ui/blocks/block-handler-base';

@Injectable({ providedIn: 'root' })
export class AddonBlockMyOverviewHandlerService extends CoreBlockHandlerBase {
  readonly name = 'AddonBlockMyOverview';
  readonly blockName = 'myoverview';

  /** Before 3.6 the block and the page of courses were one feature. */
  override async isEnabled(): Promise<boolean> {
    const site = CoreSites.getRequiredCurrentSite();

    // From 3.6 on, the switch for the page of courses no longer affects the block; on older sites,
    // turning that page off turns the block off too.
    return site.isVersionGreaterEqualThan('3.6') || !CoreCourses.isMyCoursesDisabledInSite(site);
  }

  async getDisplayData(): Promise<CoreBlockDisplayData> {
    const { AddonBlockMyOverviewComponent } = await import('./myoverview');

    return {
      title: 'addon.block_myoverview.pluginname',
      class: 'addon-block-myoverview',
      component: AddonBlockMyOverviewComponent,
    };
  }
}

export const AddonBlockMyOverviewHandler = makeSingleton(AddonBlockMyOverviewHandlerService);
