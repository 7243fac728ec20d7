import { NgModule } from '@angular/core';

import { CoreBlockHandlerBase, provideBlocks } from '@/ui/blocks/block-handler-base';

export class AddonBlockSiteMainMenuHandlerService extends CoreBlockHandlerBase {
  readonly name = 'AddonBlockSiteMainMenu';
  readonly blockName = 'site_main_menu';
  override readonly cssClass = 'addon-block-sitemainmenu';
  readonly component = () =>
    import('./main-menu-block').then((m) => m.AddonBlockSiteMainMenuComponent);
}

@NgModule({ providers: [provideBlocks(new AddonBlockSiteMainMenuHandlerService())] })
export class AddonBlockSiteMainMenuModule {}
