import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreCourses } from '@/services/course/courses';
import { requireDone } from '@/services/sites/failures';
import {
  type CoreSitesCommonWSOptions,
  CoreSitesReadingStrategy,
} from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import type { CoreCourseCompletionRecord } from './completion.contract';

const GET_STATUS = 'core_completion_get_course_completion_status';
const statusKey = (courseId: number, userId: number) =>
  `AddonCourseCompletion:${courseId}:${userId}`;

/** How far people are in their courses. */
@Injectable({ providedIn: 'root' })
export class AddonCourseCompletionProvider {
  /** Whether the current site tells it at all. */
  isCompletionEnabledInSite(): boolean {
    return !!CoreSites.getCurrentSite()?.wsAvailable(GET_STATUS);
  }

  /** Whether the course has something to complete. */
  async isPluginViewEnabledForCourse(courseId: number, siteId?: string): Promise<boolean> {
    const site = await CoreSites.getSite(siteId);
    if (!courseId || !site.wsAvailable(GET_STATUS)) {
      return false;
    }
    const options = await CoreCourses.getUserNavigationOptions([courseId], { siteId: site.id });

    return !!options[courseId]?.['completion'];
  }

  /** Fails with the code "notenroled" when nobody follows how far the person is. */
  async getCompletion(
    courseId: number,
    userId?: number,
    options: CoreSitesCommonWSOptions = {},
  ): Promise<CoreCourseCompletionRecord> {
    const site = await CoreSites.getSite(options.siteId);
    const userid = userId || site.getUserId();

    return site.read(
      GET_STATUS,
      { courseid: courseId, userid },
      {
        cacheKey: statusKey(courseId, userid),
        // Whatever is done in the course changes it.
        readingStrategy: options.readingStrategy ?? CoreSitesReadingStrategy.SERVER_FIRST,
      },
    );
  }

  async invalidateCourseCompletion(
    courseId: number,
    userId?: number,
    siteId?: string,
  ): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await site.invalidateWsCacheForKey(statusKey(courseId, userId || site.getUserId()));
  }

  /** The key of a text. */
  getCompletedStatusText({ completed, completions }: CoreCourseCompletionRecord): string {
    const isBegun = completions.some(({ complete }) => complete);
    const status = completed ? 'completed' : isBegun ? 'inprogress' : 'notyetstarted';

    return `addon.coursecompletion.${status}`;
  }

  /** Whether the person is the one who is signed in, and may say now that they are done. */
  canMarkSelfCompleted(userId: number, completion: CoreCourseCompletionRecord): boolean {
    return (
      userId === CoreSites.getCurrentSiteUserId() &&
      !completion.completed &&
      completion.completions.some(({ criterion, complete }) => criterion === 'self' && !complete)
    );
  }

  async markCourseAsSelfCompleted(courseId: number, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    requireDone(
      await site.write('core_completion_mark_course_self_completed', { courseid: courseId }),
    );
  }
}

export const AddonCourseCompletion = makeSingleton(AddonCourseCompletionProvider);
