import { Injectable, type Type } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { ACTIVITY_FEATURES } from '@/services/delegates/courses/activity-features';
import { CoreCourseModuleHandlerBase } from '@/services/delegates/courses/course-module-handler-base';
import { ADDON_MOD_CHOICE_PAGE_NAME, AddonModChoice } from './choice-service';

/** Shows choices in their course, and opens them. */
@Injectable({ providedIn: 'root' })
export class AddonModChoiceModuleHandlerService extends CoreCourseModuleHandlerBase {
  name = 'AddonModChoice';
  modName = 'choice';
  override pageName = ADDON_MOD_CHOICE_PAGE_NAME;
  override readonly provider = AddonModChoice;
  override supportedFeatures = ACTIVITY_FEATURES;

  async getMainComponent(): Promise<Type<unknown>> {
    return (await import('./choice-index')).AddonModChoiceIndexComponent;
  }
}

export const AddonModChoiceModuleHandler = makeSingleton(AddonModChoiceModuleHandlerService);
