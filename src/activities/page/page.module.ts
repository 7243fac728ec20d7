import { NgModule, provideAppInitializer } from '@angular/core';

import { provideActivity } from '@/course/module/provide-activity';
import { CorePluginFileDelegate } from '@/services/delegates/plugin-file-delegate';
import { AddonModPageModuleHandler, AddonModPagePluginFileHandler } from './page-handlers';
import { AddonModPagePrefetchHandler } from './page-prefetch-handler';

@NgModule({
  providers: [
    provideActivity(AddonModPageModuleHandler, {
      prefetchHandler: AddonModPagePrefetchHandler,
      instanceIdParam: 'p',
    }),
    provideAppInitializer(() => {
      CorePluginFileDelegate.registerHandler(AddonModPagePluginFileHandler);
    }),
  ],
})
export class AddonModPageModule {}
