import { NgModule } from '@angular/core';

import { provideActivity } from '@/course/module/provide-activity';
import { AddonModFolderModuleHandler, AddonModFolderPrefetchHandler } from './folder-handlers';

@NgModule({
  providers: [
    provideActivity(AddonModFolderModuleHandler, {
      prefetchHandler: AddonModFolderPrefetchHandler,
      instanceIdParam: 'f',
    }),
  ],
})
export class AddonModFolderModule {}
