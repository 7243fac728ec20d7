import { NgModule, provideAppInitializer } from '@angular/core';

import { CoreBlockDelegate } from '@/services/delegates/blocks/block-delegate';
import { AddonBlockSiteMainMenuHandler } from './sitemainmenu-handler';

@NgModule({
  providers: [
    provideAppInitializer(() => CoreBlockDelegate.registerHandler(AddonBlockSiteMainMenuHandler)),
  ],
})
export class AddonBlockSiteMainMenuModule {}
