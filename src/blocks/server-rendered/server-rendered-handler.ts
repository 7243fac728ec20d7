import type { Type } from '@angular/core';

import type {
  CoreBlockDisplayData,
  CoreServerBlock,
} from '@/services/delegates/blocks/block-delegate';
import { CoreSites } from '@/services/sites/sites';
import { CoreBlockHandlerBase } from '@/ui/blocks/block-handler-base';

type Components = typeof import('./components');

interface ServerRenderedBlock {
  /** The handler's name, without "AddonBlock". */
  name: string;
  /** The site's name for the block. Its text has the same key without the underscores. */
  blockName: string;
  component: (components: Components) => Type<unknown>;
  needsBlog?: boolean;
}

export const SERVER_RENDERED_BLOCKS: ServerRenderedBlock[] = [
  {
    name: 'ActivityResults',
    blockName: 'activity_results',
    component: (from) => from.AddonBlockActivityResultsComponent,
  },
  { name: 'Badges', blockName: 'badges', component: (from) => from.AddonBlockBadgesComponent },
  {
    name: 'BlogMenu',
    blockName: 'blog_menu',
    component: (from) => from.AddonBlockBlogMenuComponent,
    needsBlog: true,
  },
  {
    name: 'BlogRecent',
    blockName: 'blog_recent',
    component: (from) => from.AddonBlockBlogRecentComponent,
    needsBlog: true,
  },
  {
    name: 'NewsItems',
    blockName: 'news_items',
    component: (from) => from.AddonBlockNewsItemsComponent,
  },
  {
    name: 'OnlineUsers',
    blockName: 'online_users',
    component: (from) => from.AddonBlockOnlineUsersComponent,
  },
  {
    name: 'RecentActivity',
    blockName: 'recent_activity',
    component: (from) => from.AddonBlockRecentActivityComponent,
  },
  {
    name: 'RssClient',
    blockName: 'rss_client',
    component: (from) => from.AddonBlockRssClientComponent,
  },
  { name: 'Tags', blockName: 'tags', component: (from) => from.AddonBlockTagsComponent },
];

/** Shows a block with the markup that came with it. */
export class ServerRenderedBlockHandler extends CoreBlockHandlerBase {
  readonly name: string;
  readonly blockName: string;
  readonly component = async () => this.kind.component(await import('./components'));

  constructor(private readonly kind: ServerRenderedBlock) {
    super();
    this.name = `AddonBlock${kind.name}`;
    this.blockName = kind.blockName;
  }

  override async isEnabled(): Promise<boolean> {
    return !this.kind.needsBlog || CoreSites.getRequiredCurrentSite().canUseAdvancedFeature('blog');
  }

  override async getDisplayData(
    block: CoreServerBlock,
    contextLevel: string,
    instanceId: number,
  ): Promise<CoreBlockDisplayData> {
    const data = await super.getDisplayData(block, contextLevel, instanceId);
    const ownTitle = this.blockName === 'rss_client' && block.contents?.title;

    return { ...data!, ...(ownTitle && { title: ownTitle }) };
  }
}
