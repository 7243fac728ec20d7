import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreCourse } from '@/services/course/course';
import {
  CoreBlockDelegate,
  type CoreServerBlock,
} from '@/services/delegates/blocks/block-delegate';
import { CoreUtils } from '@/services/util/utils';

/** The blocks beside courses, for the screens that show them. */
@Injectable({ providedIn: 'root' })
export class CoreBlockHelperProvider {
  /** The blocks of a course, with their contents; none where the site wants no blocks in the app. */
  async getCourseBlocks(courseId: number): Promise<CoreServerBlock[]> {
    return (await CoreBlockDelegate.areBlocksDisabled())
      ? []
      : CoreCourse.getCourseBlocks(courseId);
  }

  /** Whether the course has a block that the app can show. */
  async hasCourseBlocks(courseId: number): Promise<boolean> {
    const blocks = await CoreUtils.ignoreErrors(this.getCourseBlocks(courseId), []);
    await CoreBlockDelegate.ready();

    return CoreBlockDelegate.hasSupportedBlock(blocks.filter(({ visible }) => visible));
  }
}

export const CoreBlockHelper = makeSingleton(CoreBlockHelperProvider);
