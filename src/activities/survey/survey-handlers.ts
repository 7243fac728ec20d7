import { Injectable, type Type } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { ACTIVITY_FEATURES } from '@/services/delegates/courses/activity-features';
import { CoreCourseModuleHandlerBase } from '@/services/delegates/courses/course-module-handler-base';
import { ADDON_MOD_SURVEY_PAGE_NAME, AddonModSurvey } from './survey-service';

/** Shows surveys in their course, and opens them. */
@Injectable({ providedIn: 'root' })
export class AddonModSurveyModuleHandlerService extends CoreCourseModuleHandlerBase {
  name = 'AddonModSurvey';
  modName = 'survey';
  override pageName = ADDON_MOD_SURVEY_PAGE_NAME;
  override readonly provider = AddonModSurvey;
  override supportedFeatures = ACTIVITY_FEATURES;

  async getMainComponent(): Promise<Type<unknown>> {
    return (await import('./survey-index')).AddonModSurveyIndexComponent;
  }
}

export const AddonModSurveyModuleHandler = makeSingleton(AddonModSurveyModuleHandlerService);
