import { Injectable } from '@angular/core';

import { AddonCourseCompletion } from '@/course/completion/completion';
import { COURSE_COMPLETION_PAGE_NAME } from '@/course/completion/completion-handlers';
import { makeSingleton } from '@/platform/singleton';
import type {
  CoreBlockDisplayData,
  CoreServerBlock,
} from '@/services/delegates/blocks/block-delegate';
import { CoreBlockHandlerBase } from '@/ui/blocks/block-handler-base';

/** Leads to what is left to do in a course. */
@Injectable({ providedIn: 'root' })
export class AddonBlockSelfCompletionHandlerService extends CoreBlockHandlerBase {
  readonly name = 'AddonBlockSelfCompletion';
  readonly blockName = 'selfcompletion';

  override async isEnabled(): Promise<boolean> {
    return AddonCourseCompletion.isCompletionEnabledInSite();
  }

  async getDisplayData(
    _block: CoreServerBlock,
    contextLevel: string,
    courseId: number,
  ): Promise<CoreBlockDisplayData | undefined> {
    if (
      contextLevel !== 'course' ||
      !(await AddonCourseCompletion.isPluginViewEnabledForCourse(courseId))
    ) {
      return undefined;
    }
    const { CoreBlockTitleLinkComponent } = await import('@/ui/blocks/title-link');

    return {
      title: 'addon.block_selfcompletion.pluginname',
      class: 'addon-block-self-completion',
      component: CoreBlockTitleLinkComponent,
      link: COURSE_COMPLETION_PAGE_NAME,
      linkParams: { courseId },
    };
  }
}

export const AddonBlockSelfCompletionHandler = makeSingleton(
  AddonBlockSelfCompletionHandlerService,
);
