/*
 * Registers the course overview block through a module, with its handler created by hand and
 * passed to provideBlocks. The component is given as a function that imports it, so the module
 * doesn't pull in its code.
 */
import { NgModule } from '@angular/core';

import { CoreCourses } from '@/services/course/courses';
import { CoreSites } from '@/services/sites/sites';
import { CoreBlockHandlerBase, provideBlocks } from '@/ui/blocks/block-handler-base';

export class AddonBlockMyOverviewHandlerService extends CoreBlockHandlerBase {
  readonly name = 'AddonBlockMyOverview';
  readonly blockName = 'myoverview';
  readonly component = () => import('./myoverview').then((m) => m.AddonBlockMyOverviewComponent);

  /** Before 3.6 the block and the page of courses were one feature. */
  override async isEnabled(): Promise<boolean> {
    const site = CoreSites.getRequiredCurrentSite();

    // The switch for the page of courses counts only on sites older than 3.6.
    return site.isVersionGreaterEqualThan('3.6') || !CoreCourses.isMyCoursesDisabledInSite(site);
  }
}

@NgModule({ providers: [provideBlocks(new AddonBlockMyOverviewHandlerService())] })
export class AddonBlockMyOverviewModule {}
