import { NgModule } from '@angular/core';

import type {
  CoreBlockDisplayData,
  CoreServerBlock,
} from '@/services/delegates/blocks/block-delegate';
import { hasCourseOption } from '@/services/delegates/site-needs';
import { CoreBlockHandlerBase, provideBlocks } from '@/ui/blocks/block-handler-base';

/** Leads to what is left to do in a course. */
export class AddonBlockSelfCompletionHandlerService extends CoreBlockHandlerBase {
  readonly name = 'AddonBlockSelfCompletion';
  readonly blockName = 'selfcompletion';
  override readonly cssClass = 'addon-block-self-completion';
  override readonly needs = 'core_completion_get_course_completion_status';
  readonly component = () =>
    import('@/ui/blocks/title-link').then((m) => m.CoreBlockTitleLinkComponent);

  override async getDisplayData(
    block: CoreServerBlock,
    contextLevel: string,
    courseId: number,
  ): Promise<CoreBlockDisplayData | undefined> {
    const data = await super.getDisplayData(block, contextLevel, courseId);

    return contextLevel === 'course' && (await hasCourseOption(courseId, 'completion'))
      ? { ...data!, link: 'coursecompletion', linkParams: { courseId } }
      : undefined;
  }
}

@NgModule({ providers: [provideBlocks(new AddonBlockSelfCompletionHandlerService())] })
export class AddonBlockSelfCompletionModule {}
