import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { CoreBlockDisplayData } from '@/services/delegates/blocks/block-delegate';
import { CoreBlockHandlerBase } from '@/ui/blocks/block-handler-base';

@Injectable({ providedIn: 'root' })
export class AddonBlockRecentlyAccessedItemsHandlerService extends CoreBlockHandlerBase {
  readonly name = 'AddonBlockRecentlyAccessedItems';
  readonly blockName = 'recentlyaccesseditems';

  async getDisplayData(): Promise<CoreBlockDisplayData> {
    const { AddonBlockRecentlyAccessedItemsComponent } = await import('./items-block');

    return {
      title: 'addon.block_recentlyaccesseditems.pluginname',
      class: 'addon-block-recentlyaccesseditems',
      component: AddonBlockRecentlyAccessedItemsComponent,
    };
  }
}

export const AddonBlockRecentlyAccessedItemsHandler = makeSingleton(
  AddonBlockRecentlyAccessedItemsHandlerService,
);
