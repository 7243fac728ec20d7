import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { CoreActivitySyncBase } from '@/services/course/activity-sync';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import { CoreCourseActivityPrefetchHandlerBase } from '@/services/delegates/courses/activity-prefetch-handler-base';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import { ADDON_MOD_SURVEY_COMPONENT, AddonModSurvey } from './survey-service';

/** Keeps surveys on the device, so that people can answer them there. */
@Injectable({ providedIn: 'root' })
export class AddonModSurveyPrefetchHandlerService extends CoreCourseActivityPrefetchHandlerBase {
  name = 'AddonModSurvey';
  modName = 'survey';
  component = ADDON_MOD_SURVEY_COMPONENT;
  protected override readonly provider = AddonModSurvey;

  protected override async storeContent(
    { id }: CoreCourseModuleData,
    options: CoreSitesCommonWSOptions,
  ): Promise<string[]> {
    const { questions } = await AddonModSurvey.getSurvey(id, options);

    return questions.map(({ intro }) => intro);
  }

  protected override async getSyncService(): Promise<CoreActivitySyncBase> {
    return (await import('./survey-sync')).AddonModSurveySync;
  }
}

export const AddonModSurveyPrefetchHandler = makeSingleton(AddonModSurveyPrefetchHandlerService);
