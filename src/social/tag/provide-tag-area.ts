import { type EnvironmentProviders, provideAppInitializer } from '@angular/core';

import { type CoreSiteNeeds, meetsNeeds } from '@/services/delegates/site-needs';
import { CoreTagAreaDelegate } from '@/services/delegates/tag-area-delegate';
import type { CoreTagFeedItem } from './tag-helper';

/** Contents that can carry tags, so that people find them on the page of a tag. */
export interface CoreTagArea extends CoreSiteNeeds {
  /** As in "AddonModForumTagAreaHandler". */
  name: string;
  /** The component and the kind of item, as in "mod_forum/forum_posts". */
  type: string;
  /** Completes what the site tells about the items. */
  complete?(items: CoreTagFeedItem[]): Promise<void>;
}

/**
 * Lists a feature's contents on the pages of their tags.
 *
 *     provideTagArea({ name: 'AddonModForumTagAreaHandler', type: 'mod_forum/forum_posts' })
 */
export function provideTagArea(area: CoreTagArea): EnvironmentProviders {
  const { name, type, complete } = area;

  return provideAppInitializer(() =>
    CoreTagAreaDelegate.registerHandler({
      name,
      type,
      isEnabled: () => meetsNeeds(area),
      async parseContent(content) {
        const { CoreTagHelper } = await import('./tag-helper');
        const items = CoreTagHelper.parseFeedContent(content);
        await complete?.(items);

        return items;
      },
      getComponent: async () => (await import('./components/tag-feed')).CoreTagFeedComponent,
    }),
  );
}
