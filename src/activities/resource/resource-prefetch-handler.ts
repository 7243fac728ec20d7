import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import { CoreCourseResourcePrefetchHandlerBase } from '@/services/delegates/courses/resource-prefetch-handler-base';
import type { CoreDownloadableFile } from '@/services/files/filepool';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { ADDON_MOD_RESOURCE_COMPONENT, AddonModResource } from './resource-service';

/** Keeps files on the device, with all that belongs to them. */
@Injectable({ providedIn: 'root' })
export class AddonModResourcePrefetchHandlerService extends CoreCourseResourcePrefetchHandlerBase {
  name = 'AddonModResource';
  modName = 'resource';
  component = ADDON_MOD_RESOURCE_COMPONENT;
  protected override readonly provider = AddonModResource;
  override updatesNames = /^configuration$|^.*files$/;

  /** The record has to be here too, so that its screen can show it. */
  protected override async getIntroFiles(
    module: CoreCourseModuleData,
    courseId: number,
    ignoreCache = false,
  ): Promise<CoreDownloadableFile[]> {
    const readingStrategy = ignoreCache ? CoreSitesReadingStrategy.SERVER_ONLY : undefined;
    const record = await AddonModResource.getResourceData(courseId, module.id, { readingStrategy });

    return this.getIntroFilesFromInstance(module, record);
  }
}

export const AddonModResourcePrefetchHandler = makeSingleton(
  AddonModResourcePrefetchHandlerService,
);
