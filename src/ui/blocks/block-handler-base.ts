import type {
  CoreBlockDisplayData,
  CoreBlockHandler,
  CoreServerBlock,
} from '@/services/delegates/blocks/block-delegate';

/** What handlers of blocks have in common: unless they say otherwise, every site has the block. */
export abstract class CoreBlockHandlerBase implements CoreBlockHandler {
  abstract readonly name: string;
  abstract readonly blockName: string;

  async isEnabled(): Promise<boolean> {
    return true;
  }

  abstract getDisplayData(
    block: CoreServerBlock,
    contextLevel: string,
    instanceId: number,
  ): CoreBlockDisplayData | undefined | Promise<CoreBlockDisplayData | undefined>;
}
