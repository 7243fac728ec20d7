import { NgModule, provideAppInitializer } from '@angular/core';

import { CoreBlockDelegate } from '@/services/delegates/blocks/block-delegate';
import { AddonBlockMyOverviewHandler } from './myoverview-handler';

@NgModule({
  providers: [
    provideAppInitializer(() => CoreBlockDelegate.registerHandler(AddonBlockMyOverviewHandler)),
  ],
})
export class AddonBlockMyOverviewModule {}
