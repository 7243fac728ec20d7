import { NgModule, provideAppInitializer } from '@angular/core';

import { provideActivity } from '@/course/module/provide-activity';
import { AddonModLtiModuleHandler, AddonModLtiPrefetchHandler } from './lti-handlers';
import { AddonModLtiHelper } from './lti-helper';

@NgModule({
  providers: [
    provideActivity(AddonModLtiModuleHandler, {
      prefetchHandler: AddonModLtiPrefetchHandler,
      instanceIdParam: 'l',
    }),
    provideAppInitializer(() => {
      AddonModLtiHelper.watchPendingCompletions();
    }),
  ],
})
export class AddonModLtiModule {}
