import { NgModule, provideAppInitializer } from '@angular/core';

import { CoreBlockDelegate } from '@/services/delegates/blocks/block-delegate';
import { AddonBlockTimelineHandler } from './timeline-handler';

@NgModule({
  providers: [
    provideAppInitializer(() => CoreBlockDelegate.registerHandler(AddonBlockTimelineHandler)),
  ],
})
export class AddonBlockTimelineModule {}
