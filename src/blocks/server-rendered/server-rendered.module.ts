import { NgModule, provideAppInitializer } from '@angular/core';

import { CoreBlockDelegate } from '@/services/delegates/blocks/block-delegate';
import { SERVER_RENDERED_BLOCKS, ServerRenderedBlockHandler } from './server-rendered-handler';

@NgModule({
  providers: [
    provideAppInitializer(() =>
      SERVER_RENDERED_BLOCKS.forEach((kind) =>
        CoreBlockDelegate.registerHandler(new ServerRenderedBlockHandler(kind)),
      ),
    ),
  ],
})
export class AddonBlockServerRenderedModule {}
