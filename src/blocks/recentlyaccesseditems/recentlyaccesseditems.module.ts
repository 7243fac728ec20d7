import { NgModule } from '@angular/core';

import { CoreBlockHandlerBase, provideBlocks } from '@/ui/blocks/block-handler-base';

export class AddonBlockRecentlyAccessedItemsHandlerService extends CoreBlockHandlerBase {
  readonly name = 'AddonBlockRecentlyAccessedItems';
  readonly blockName = 'recentlyaccesseditems';
  readonly component = () =>
    import('./items-block').then((m) => m.AddonBlockRecentlyAccessedItemsComponent);
}

@NgModule({ providers: [provideBlocks(new AddonBlockRecentlyAccessedItemsHandlerService())] })
export class AddonBlockRecentlyAccessedItemsModule {}
