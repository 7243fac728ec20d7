import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { CoreActivitySyncBase } from '@/services/course/activity-sync';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import { CoreCourseActivityPrefetchHandlerBase } from '@/services/delegates/courses/activity-prefetch-handler-base';
import { CoreFilepool } from '@/services/files/filepool';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { ADDON_MOD_CHOICE_COMPONENT, AddonModChoice } from './choice-service';

/** Keeps choices on the device, so that people can answer them there. */
@Injectable({ providedIn: 'root' })
export class AddonModChoicePrefetchHandlerService extends CoreCourseActivityPrefetchHandlerBase {
  name = 'AddonModChoice';
  modName = 'choice';
  component = ADDON_MOD_CHOICE_COMPONENT;

  override isEnabled(): Promise<boolean> {
    return AddonModChoice.isPluginEnabled();
  }

  override async prefetch(module: CoreCourseModuleData, courseId: number): Promise<void> {
    await this.prefetchPackage(module, courseId, async (siteId) => {
      const { options } = await AddonModChoice.getChoice(module.id, {
        siteId,
        readingStrategy: CoreSitesReadingStrategy.SERVER_ONLY,
      });
      const texts = [module.description ?? '', ...options.map(({ text }) => text)].join('');
      const files = CoreFilepool.extractDownloadableFilesFromHtmlAsFakeFileObjects(texts);
      await CoreFilepool.addFilesToQueue(siteId, files, this.component, module.id);
    });
  }

  override invalidateContent(moduleId: number): Promise<void> {
    return AddonModChoice.invalidateContent(moduleId);
  }

  protected override async getSyncService(): Promise<CoreActivitySyncBase> {
    return (await import('./choice-sync')).AddonModChoiceSync;
  }
}

export const AddonModChoicePrefetchHandler = makeSingleton(AddonModChoicePrefetchHandlerService);
