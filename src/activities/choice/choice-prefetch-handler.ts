import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { CoreActivitySyncBase } from '@/services/course/activity-sync';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import { CoreCourseActivityPrefetchHandlerBase } from '@/services/delegates/courses/activity-prefetch-handler-base';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import { ADDON_MOD_CHOICE_COMPONENT, AddonModChoice } from './choice-service';

/** Keeps choices on the device, so that people can answer them there. */
@Injectable({ providedIn: 'root' })
export class AddonModChoicePrefetchHandlerService extends CoreCourseActivityPrefetchHandlerBase {
  name = 'AddonModChoice';
  modName = 'choice';
  component = ADDON_MOD_CHOICE_COMPONENT;
  protected override readonly provider = AddonModChoice;

  protected override async storeContent(
    { id }: CoreCourseModuleData,
    options: CoreSitesCommonWSOptions,
  ): Promise<string[]> {
    const choice = await AddonModChoice.getChoice(id, options);

    return choice.options.map(({ text }) => text);
  }

  protected override async getSyncService(): Promise<CoreActivitySyncBase> {
    return (await import('./choice-sync')).AddonModChoiceSync;
  }
}

export const AddonModChoicePrefetchHandler = makeSingleton(AddonModChoicePrefetchHandlerService);
