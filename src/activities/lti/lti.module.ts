import { NgModule, provideAppInitializer } from '@angular/core';

import { provideActivity } from '@/course/module/provide-activity';
import {
  AddonModLtiIndexLinkHandler,
  AddonModLtiModuleHandler,
  AddonModLtiPrefetchHandler,
} from './lti-handlers';
import { AddonModLtiHelper } from './lti-helper';

@NgModule({
  providers: [
    provideActivity(AddonModLtiModuleHandler, {
      prefetchHandler: AddonModLtiPrefetchHandler,
      indexLinkHandler: AddonModLtiIndexLinkHandler,
    }),
    provideAppInitializer(() => {
      AddonModLtiHelper.watchPendingCompletions();
    }),
  ],
})
export class AddonModLtiModule {}
