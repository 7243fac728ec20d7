import { type EnvironmentProviders, provideAppInitializer, type Type } from '@angular/core';

import { type CoreSiteNeeds, meetsNeeds } from '../site-needs';
import {
  type CoreBlockDisplayData,
  CoreBlockDelegate,
  type CoreServerBlock,
} from './block-delegate';

/** A kind of block, and what shows it. */
export interface CoreBlockKind extends CoreSiteNeeds {
  /** As in "AddonBlockTimeline". */
  name: string;
  /** What sites call it, as in "timeline". */
  blockName: string;
  component: () => Promise<Type<unknown>>;
  /** What is different on this page, such as a link; nothing where the block has no place. */
  getData?(
    block: CoreServerBlock,
    contextLevel: string,
    instanceId: number,
  ): Partial<CoreBlockDisplayData> | undefined | Promise<Partial<CoreBlockDisplayData> | undefined>;
}

/**
 * Shows a kind of block in the app. Its text is `addon.block_timeline.pluginname`.
 *
 *     provideBlock({
 *       name: 'AddonBlockTimeline',
 *       blockName: 'timeline',
 *       component: () => import('./timeline-block').then((m) => m.AddonBlockTimelineComponent),
 *     })
 */
export function provideBlock(kind: CoreBlockKind): EnvironmentProviders {
  const { name, blockName, component, getData } = kind;
  const words = blockName.split('_');

  return provideAppInitializer(() =>
    CoreBlockDelegate.registerHandler({
      name,
      blockName,
      isEnabled: () => meetsNeeds(kind),
      async getDisplayData(...place) {
        const data = getData ? await getData(...place) : {};

        return (
          data && {
            title: `addon.block_${words.join('')}.pluginname`,
            class: `addon-block-${words.join('-')}`,
            component: await component(),
            ...data,
          }
        );
      },
    }),
  );
}
