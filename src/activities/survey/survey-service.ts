import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreActivityProviderBase } from '@/services/course/activity-provider';
import { CoreCourseLogHelper } from '@/services/course/log-helper';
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

  /** Tells the site that the person looks at the survey, which may complete it. */
  async logView(id: number, courseId: number, siteId?: string): Promise<void> {
    await CoreCourseLogHelper.log('mod_survey_view_survey', { surveyid: id }, { courseId, siteId });
  }
}

export const AddonModSurvey = makeSingleton(AddonModSurveyProvider);
