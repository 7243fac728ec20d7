/*
 * Registers a block that is just a title leading to the private files. The handler takes the usual
 * display data from its base class and adds the target of the link, while a shared link component,
 * imported when needed, does the drawing.
 */
import { NgModule } from '@angular/core';

import type {
  CoreBlockDisplayData,
  CoreServerBlock,
} from '@/services/delegates/blocks/block-delegate';
import { CoreBlockHandlerBase, provideBlocks } from '@/ui/blocks/block-handler-base';

/** Leads to people's own files. */
export class AddonBlockPrivateFilesHandlerService extends CoreBlockHandlerBase {
  readonly name = 'AddonBlockPrivateFiles';
  readonly blockName = 'private_files';
  override readonly cssClass = 'addon-block-private-files';
  readonly component = () =>
    import('@/ui/blocks/title-link').then((m) => m.CoreBlockTitleLinkComponent);

  override async getDisplayData(
    block: CoreServerBlock,
    contextLevel: string,
    instanceId: number,
  ): Promise<CoreBlockDisplayData | undefined> {
    const data = await super.getDisplayData(block, contextLevel, instanceId);

    // The link fields come after the spread, so they win over fields of the same name from the
    // base class.
    return {
      ...data!,
      link: 'private',
      linkParams: { root: 'my' },
      navOptions: { preferCurrentTab: false },
    };
  }
}

@NgModule({ providers: [provideBlocks(new AddonBlockPrivateFilesHandlerService())] })
export class AddonBlockPrivateFilesModule {}
