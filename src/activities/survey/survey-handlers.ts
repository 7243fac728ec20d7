import { Injectable, type Type } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreConstants } from '@/services/constants';
import { CoreCourseModuleHandlerBase } from '@/services/delegates/courses/course-module-handler-base';
import { lazyCronHandler } from '@/services/delegates/cron/lazy-cron-handler';
import { CoreContentLinksModuleIndexHandler } from '@/services/delegates/links/module-index-handler';
import { CoreContentLinksModuleListHandler } from '@/services/delegates/links/module-list-handler';
import { ADDON_MOD_SURVEY_PAGE_NAME, AddonModSurvey } from './survey-service';

/** Shows surveys in their course, and opens them. */
@Injectable({ providedIn: 'root' })
export class AddonModSurveyModuleHandlerService extends CoreCourseModuleHandlerBase {
  name = 'AddonModSurvey';
  modName = 'survey';
  protected override pageName = ADDON_MOD_SURVEY_PAGE_NAME;
  protected override readonly provider = AddonModSurvey;
  override supportedFeatures = {
    [CoreConstants.FEATURE_GROUPS]: true,
    [CoreConstants.FEATURE_GROUPINGS]: true,
    [CoreConstants.FEATURE_MOD_INTRO]: true,
    [CoreConstants.FEATURE_COMPLETION_TRACKS_VIEWS]: true,
    [CoreConstants.FEATURE_COMPLETION_HAS_RULES]: true,
    [CoreConstants.FEATURE_GRADE_HAS_GRADE]: false,
    [CoreConstants.FEATURE_GRADE_OUTCOMES]: false,
    [CoreConstants.FEATURE_BACKUP_TAVREK2]: true,
    [CoreConstants.FEATURE_SHOW_DESCRIPTION]: true,
    [CoreConstants.FEATURE_MOD_PURPOSE]: 'communication',
  };

  async getMainComponent(): Promise<Type<unknown>> {
    return (await import('./survey-index')).AddonModSurveyIndexComponent;
  }
}

export const AddonModSurveyModuleHandler = makeSingleton(AddonModSurveyModuleHandlerService);

/** Opens links to surveys. */
export const AddonModSurveyIndexLinkHandler = new CoreContentLinksModuleIndexHandler(
  'AddonModSurvey',
  'survey',
);

/** Opens links to the surveys of a course. */
export const AddonModSurveyListLinkHandler = new CoreContentLinksModuleListHandler(
  'AddonModSurvey',
  'survey',
);

/** Sends the answers that wait on this device. */
export const AddonModSurveySyncCronHandler = lazyCronHandler(
  'AddonModSurveySyncCronHandler',
  async () => (await import('./survey-sync')).AddonModSurveySync,
);
