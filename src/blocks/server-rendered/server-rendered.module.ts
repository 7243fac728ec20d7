import { NgModule } from '@angular/core';

import { provideBlocks } from '@/ui/blocks/block-handler-base';
import { SERVER_RENDERED_BLOCKS, ServerRenderedBlockHandler } from './server-rendered-handler';

@NgModule({
  providers: [
    provideBlocks(...SERVER_RENDERED_BLOCKS.map((kind) => new ServerRenderedBlockHandler(kind))),
  ],
})
export class AddonBlockServerRenderedModule {}
