import { NgModule, provideAppInitializer } from '@angular/core';

import { CoreBlockDelegate } from '@/services/delegates/blocks/block-delegate';
import { AddonBlockRecentlyAccessedItemsHandler } from './recentlyaccesseditems-handler';

@NgModule({
  providers: [
    provideAppInitializer(() =>
      CoreBlockDelegate.registerHandler(AddonBlockRecentlyAccessedItemsHandler),
    ),
  ],
})
export class AddonBlockRecentlyAccessedItemsModule {}
