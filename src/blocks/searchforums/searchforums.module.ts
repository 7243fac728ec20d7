import { NgModule, provideAppInitializer } from '@angular/core';

import { CoreBlockDelegate } from '@/services/delegates/blocks/block-delegate';
import { AddonBlockSearchForumsHandler } from './searchforums-handler';

@NgModule({
  providers: [
    provideAppInitializer(() => CoreBlockDelegate.registerHandler(AddonBlockSearchForumsHandler)),
  ],
})
export class AddonBlockSearchForumsModule {}
