import { NgModule } from '@angular/core';

import { provideActivity } from '@/course/module/provide-activity';
import { AddonModResourceModuleHandler } from './resource-handlers';
import { AddonModResourcePrefetchHandler } from './resource-prefetch-handler';

@NgModule({
  providers: [
    provideActivity(AddonModResourceModuleHandler, {
      prefetchHandler: AddonModResourcePrefetchHandler,
      instanceIdParam: 'r',
    }),
  ],
})
export class AddonModResourceModule {}
