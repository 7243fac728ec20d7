import { NgModule } from '@angular/core';

import { provideActivity } from '@/course/module/provide-activity';
import {
  AddonModResourceIndexLinkHandler,
  AddonModResourceModuleHandler,
} from './resource-handlers';
import { AddonModResourcePrefetchHandler } from './resource-prefetch-handler';

@NgModule({
  providers: [
    provideActivity(AddonModResourceModuleHandler, {
      prefetchHandler: AddonModResourcePrefetchHandler,
      indexLinkHandler: AddonModResourceIndexLinkHandler,
    }),
  ],
})
export class AddonModResourceModule {}
