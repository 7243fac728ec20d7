import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreActivityProviderBase } from '@/services/course/activity-provider';
import type { CoreActivitySyncBase } from '@/services/course/activity-sync';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import type { AddonModSurveyRecord } from './survey.contract';

/** The path of surveys in a site: "mod_survey/2/130". */
export const ADDON_MOD_SURVEY_PAGE_NAME = 'mod_survey';
/** The owner of the files, stored answers and unsent work of surveys. */
export const ADDON_MOD_SURVEY_COMPONENT = 'mod_survey';

/** Surveys: questions that everybody answers once. */
@Injectable({ providedIn: 'root' })
export class AddonModSurveyProvider extends CoreActivityProviderBase {
  constructor() {
    super(ADDON_MOD_SURVEY_COMPONENT, 'mod_survey_get_survey');
  }

  /** A survey with its questions. */
  getSurvey(cmId: number, options?: CoreSitesCommonWSOptions): Promise<AddonModSurveyRecord> {
    return this.readActivity(cmId, 'mod_survey_get_survey', { cmid: cmId }, options);
  }

  async storeContent(
    { id }: CoreCourseModuleData,
    options: CoreSitesCommonWSOptions,
  ): Promise<string[]> {
    const { questions } = await this.getSurvey(id, options);

    return questions.map(({ intro }) => intro);
  }

  async getSyncService(): Promise<CoreActivitySyncBase> {
    return (await import('./survey-sync')).AddonModSurveySync;
  }
}

export const AddonModSurvey = makeSingleton(AddonModSurveyProvider);
