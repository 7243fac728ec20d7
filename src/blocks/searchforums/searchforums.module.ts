import { NgModule } from '@angular/core';

import type {
  CoreBlockDisplayData,
  CoreServerBlock,
} from '@/services/delegates/blocks/block-delegate';
import { CoreBlockHandlerBase, provideBlocks } from '@/ui/blocks/block-handler-base';

/** Leads to the search in all forums of a course. */
export class AddonBlockSearchForumsHandlerService extends CoreBlockHandlerBase {
  readonly name = 'AddonBlockSearchForums';
  readonly blockName = 'search_forums';
  override readonly needs = 'core_search_get_results';
  readonly component = () =>
    import('@/ui/blocks/title-link').then((m) => m.CoreBlockTitleLinkComponent);

  override async getDisplayData(
    block: CoreServerBlock,
    contextLevel: string,
    courseId: number,
  ): Promise<CoreBlockDisplayData | undefined> {
    const data = await super.getDisplayData(block, contextLevel, courseId);

    return contextLevel === 'course'
      ? { ...data!, link: 'forum/search', linkParams: { courseId } }
      : undefined;
  }
}

@NgModule({ providers: [provideBlocks(new AddonBlockSearchForumsHandlerService())] })
export class AddonBlockSearchForumsModule {}
