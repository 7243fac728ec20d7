import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import { CoreCourseActivityPrefetchHandlerBase } from '@/services/delegates/courses/activity-prefetch-handler-base';
import { ADDON_MOD_LTI_COMPONENT, AddonModLti } from './lti-service';

/** Tools lie elsewhere, so there is nothing to download. */
@Injectable({ providedIn: 'root' })
export class AddonModLtiPrefetchHandlerService extends CoreCourseActivityPrefetchHandlerBase {
  name = 'AddonModLti';
  modName = 'lti';
  component = ADDON_MOD_LTI_COMPONENT;

  async isDownloadable(): Promise<boolean> {
    return false;
  }

  override async download(): Promise<void> {}

  override async prefetch(): Promise<void> {}

  override async invalidateModule(_module: CoreCourseModuleData, courseId: number): Promise<void> {
    await AddonModLti.invalidateLti(courseId);
  }
}

export const AddonModLtiPrefetchHandler = makeSingleton(AddonModLtiPrefetchHandlerService);
