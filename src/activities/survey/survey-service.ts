import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreActivityProviderBase } from '@/services/course/activity-provider';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';

/** Surveys: questions that everybody answers once. */
@Injectable({ providedIn: 'root' })
export class AddonModSurveyProvider extends CoreActivityProviderBase {
  readonly modName = 'survey';

  /** A survey with its questions. */
  readonly getSurvey = this.reader('mod_survey_get_survey');

  async storeContent(
    { id }: CoreCourseModuleData,
    options: CoreSitesCommonWSOptions,
  ): Promise<string[]> {
    return (await this.getSurvey(id, options)).questions.map(({ intro }) => intro);
  }
}

export const AddonModSurvey = makeSingleton(AddonModSurveyProvider);
