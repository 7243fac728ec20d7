import { NgModule } from '@angular/core';

import { CoreActivityHandler } from '@/course/module/activity-kind';
import { provideActivity } from '@/course/module/provide-activity';
import { RESOURCE_FEATURES } from '@/services/delegates/courses/resource-features';

/** Shows links in their course, and opens their page. They aren't downloaded: they lead to other places. */
export class AddonModUrlModuleHandlerService extends CoreActivityHandler {}

@NgModule({
  providers: [
    provideActivity({
      modName: 'url',
      handler: AddonModUrlModuleHandlerService,
      features: RESOURCE_FEATURES,
      main: () => import('./url-index').then((m) => m.AddonModUrlIndexComponent),
      instanceIdParam: 'u',
    }),
  ],
})
export class AddonModUrlModule {}
