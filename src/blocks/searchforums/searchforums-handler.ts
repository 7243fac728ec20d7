import { Injectable } from '@angular/core';

import { ADDON_MOD_FORUM_SEARCH_PAGE_NAME } from '@/activities/forum/forum-service';
import { makeSingleton } from '@/platform/singleton';
import type {
  CoreBlockDisplayData,
  CoreServerBlock,
} from '@/services/delegates/blocks/block-delegate';
import { CoreSearchGlobalSearch } from '@/social/search/global-search';
import { CoreBlockHandlerBase } from '@/ui/blocks/block-handler-base';

/** Leads to the search in all forums of a course. */
@Injectable({ providedIn: 'root' })
export class AddonBlockSearchForumsHandlerService extends CoreBlockHandlerBase {
  readonly name = 'AddonBlockSearchForums';
  readonly blockName = 'search_forums';

  override async isEnabled(): Promise<boolean> {
    return CoreSearchGlobalSearch.isEnabledInSite();
  }

  async getDisplayData(
    _block: CoreServerBlock,
    contextLevel: string,
    courseId: number,
  ): Promise<CoreBlockDisplayData | undefined> {
    if (contextLevel !== 'course') {
      return undefined;
    }
    const { CoreBlockTitleLinkComponent } = await import('@/ui/blocks/title-link');

    return {
      title: 'addon.block_searchforums.pluginname',
      class: 'addon-block-search-forums',
      component: CoreBlockTitleLinkComponent,
      link: ADDON_MOD_FORUM_SEARCH_PAGE_NAME,
      linkParams: { courseId },
    };
  }
}

export const AddonBlockSearchForumsHandler = makeSingleton(AddonBlockSearchForumsHandlerService);
