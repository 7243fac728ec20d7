import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { CoreBlockDisplayData } from '@/services/delegates/blocks/block-delegate';
import { CoreBlockHandlerBase } from '@/ui/blocks/block-handler-base';

@Injectable({ providedIn: 'root' })
export class AddonBlockSiteMainMenuHandlerService extends CoreBlockHandlerBase {
  readonly name = 'AddonBlockSiteMainMenu';
  readonly blockName = 'site_main_menu';

  async getDisplayData(): Promise<CoreBlockDisplayData> {
    const { AddonBlockSiteMainMenuComponent } = await import('./main-menu-block');

    return {
      title: 'addon.block_sitemainmenu.pluginname',
      class: 'addon-block-sitemainmenu',
      component: AddonBlockSiteMainMenuComponent,
    };
  }
}

export const AddonBlockSiteMainMenuHandler = makeSingleton(AddonBlockSiteMainMenuHandlerService);
