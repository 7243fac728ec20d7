import { NgModule, provideAppInitializer } from '@angular/core';

import { CoreBlockDelegate } from '@/services/delegates/blocks/block-delegate';
import { AddonBlockSelfCompletionHandler } from './selfcompletion-handler';

@NgModule({
  providers: [
    provideAppInitializer(() => CoreBlockDelegate.registerHandler(AddonBlockSelfCompletionHandler)),
  ],
})
export class AddonBlockSelfCompletionModule {}
