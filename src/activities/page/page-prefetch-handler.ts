import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import { CoreCourseResourcePrefetchHandlerBase } from '@/services/delegates/courses/resource-prefetch-handler-base';
import { CoreFilepool } from '@/services/files/filepool';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { ADDON_MOD_PAGE_COMPONENT, AddonModPage } from './page-service';

/** Keeps pages on the device: the text, and the files that it shows. */
@Injectable({ providedIn: 'root' })
export class AddonModPagePrefetchHandlerService extends CoreCourseResourcePrefetchHandlerBase {
  name = 'AddonModPage';
  modName = 'page';
  component = ADDON_MOD_PAGE_COMPONENT;
  override updatesNames = /^configuration$|^.*files$/;

  override isEnabled(): Promise<boolean> {
    return AddonModPage.isPluginEnabled();
  }

  override invalidateContent(moduleId: number, courseId: number): Promise<void> {
    return AddonModPage.invalidateContent(moduleId, courseId);
  }

  override invalidateModule(module: CoreCourseModuleData, courseId: number): Promise<void> {
    return AddonModPage.invalidateContent(module.id, courseId);
  }

  protected override async downloadOrPrefetch(
    module: CoreCourseModuleData,
    courseId: number,
  ): Promise<void> {
    await this.prefetchPackage(module, courseId, async (siteId) => {
      const { content } = await AddonModPage.getPageData(courseId, module.id, {
        siteId,
        readingStrategy: CoreSitesReadingStrategy.SERVER_ONLY,
      });
      // The text finds its files by their addresses, so they are kept one by one.
      const files = CoreFilepool.extractDownloadableFilesFromHtmlAsFakeFileObjects(
        `${module.description ?? ''}${content}`,
      );
      await CoreFilepool.addFilesToQueue(siteId, files, this.component, module.id);
    });
  }
}

export const AddonModPagePrefetchHandler = makeSingleton(AddonModPagePrefetchHandlerService);
