import { type EnvironmentProviders, provideAppInitializer, type Type } from '@angular/core';

import {
  CoreBlockDelegate,
  type CoreBlockDisplayData,
  type CoreBlockHandler,
  type CoreServerBlock,
} from '@/services/delegates/blocks/block-delegate';
import { meetsNeeds } from '@/services/delegates/site-needs';

/**
 * A kind of block, in data. Its text is `addon.block_timeline.pluginname`.
 *
 *     export class AddonBlockTimelineHandlerService extends CoreBlockHandlerBase {
 *       readonly name = 'AddonBlockTimeline';
 *       readonly blockName = 'timeline';
 *       readonly component = () =>
 *         import('./timeline-block').then((m) => m.AddonBlockTimelineComponent);
 *     }
 */
export abstract class CoreBlockHandlerBase implements CoreBlockHandler {
  abstract readonly name: string;
  abstract readonly blockName: string;
  /** What shows the block. */
  abstract readonly component: () => Promise<Type<unknown>>;
  /** Its style class, when it isn't as in "addon-block-timeline". */
  readonly cssClass?: string;
  /** The site's function without which there is no such block. */
  readonly needs?: string;

  isEnabled(): Promise<boolean> {
    return meetsNeeds({ needs: this.needs });
  }

  /** How the block shows on a page; nothing where it has no place. */
  async getDisplayData(
    _block: CoreServerBlock,
    _contextLevel: string,
    _instanceId: number,
  ): Promise<CoreBlockDisplayData | undefined> {
    return {
      title: `addon.block_${this.blockName.replaceAll('_', '')}.pluginname`,
      class: this.cssClass ?? `addon-block-${this.blockName.replaceAll('_', '-')}`,
      component: await this.component(),
    };
  }
}

/** Has the app show kinds of blocks: `provideBlocks(new AddonBlockTimelineHandlerService())`. */
export const provideBlocks = (...handlers: CoreBlockHandler[]): EnvironmentProviders =>
  provideAppInitializer(() =>
    handlers.forEach((handler) => CoreBlockDelegate.registerHandler(handler)),
  );
