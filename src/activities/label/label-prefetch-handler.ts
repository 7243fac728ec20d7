/*
 * Prepares labels for use offline. The files come from the label's intro: getIntroFiles reads the
 * label and has them taken from it, while loadContents adds no others. Expiring is mostly passed
 * on to the label service.
 */
import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreCourse } from '@/services/course/course';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import { CoreCourseResourcePrefetchHandlerBase } from '@/services/delegates/courses/resource-prefetch-handler-base';
import type { CoreDownloadableFile } from '@/services/files/filepool';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { ADDON_MOD_LABEL_COMPONENT, AddonModLabel } from './label-service';

/** Keeps the pictures of labels on the device. */
@Injectable({ providedIn: 'root' })
export class AddonModLabelPrefetchHandlerService extends CoreCourseResourcePrefetchHandlerBase {
  name = 'AddonModLabel';
  modName = 'label';
  component = ADDON_MOD_LABEL_COMPONENT;

  override invalidateContent(moduleId: number, courseId: number): Promise<void> {
    return AddonModLabel.invalidateContent(moduleId, courseId);
  }

  /**
   * Expires the stored answers about the course's labels and about this module; expiring the
   * label's files is left to invalidateContent.
   */
  override async invalidateModule(module: CoreCourseModuleData, courseId: number): Promise<void> {
    await Promise.all([
      AddonModLabel.invalidateLabelData(courseId),
      CoreCourse.invalidateModule(module.id),
    ]);
  }

  protected override async getIntroFiles(
    module: CoreCourseModuleData,
    courseId: number,
    ignoreCache = false,
  ): Promise<CoreDownloadableFile[]> {
    // Undefined leaves the choice between cache and server to the defaults, while ignoreCache
    // demands a fresh answer from the server.
    const readingStrategy = ignoreCache ? CoreSitesReadingStrategy.SERVER_ONLY : undefined;
    // Rejects if the course has no label for this module, so no file list comes back then.
    const label = await AddonModLabel.getLabel(courseId, module.id, { readingStrategy });

    return this.getIntroFilesFromInstance(module, label);
  }

  /** A label is all description. */
  protected override async loadContents(module: CoreCourseModuleData): Promise<void> {
    // Sets the list on the module passed in, without a request, so whoever holds that object sees
    // it empty.
    module.contents = [];
  }
}

export const AddonModLabelPrefetchHandler = makeSingleton(AddonModLabelPrefetchHandlerService);
