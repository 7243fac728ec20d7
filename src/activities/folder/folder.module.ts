import { NgModule } from '@angular/core';

import { provideActivity } from '@/course/module/provide-activity';
import {
  AddonModFolderIndexLinkHandler,
  AddonModFolderModuleHandler,
  AddonModFolderPrefetchHandler,
} from './folder-handlers';

@NgModule({
  providers: [
    provideActivity(AddonModFolderModuleHandler, {
      prefetchHandler: AddonModFolderPrefetchHandler,
      indexLinkHandler: AddonModFolderIndexLinkHandler,
    }),
  ],
})
export class AddonModFolderModule {}
