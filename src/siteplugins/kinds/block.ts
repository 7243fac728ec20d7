import { CoreBlockDelegate } from '@/services/delegates/blocks/block-delegate';
import { titleOf } from '../handler';
import type { CoreSitePluginsKind } from './kind';

/** A kind of block, on dashboards and beside courses. */
export const block: CoreSitePluginsKind<'CoreBlockDelegate'> = {
  register(handler, join) {
    const { name, plugin, handlerSchema } = handler;

    join(CoreBlockDelegate, {
      name,
      blockName: plugin.addon,
      isEnabled: async () => true,
      getDisplayData: async () => ({
        title: titleOf(handler),
        class: handlerSchema.displaydata?.class ?? '',
        component: (await import('../parts/block')).CoreSitePluginsBlockComponent,
      }),
    });
  },
};
