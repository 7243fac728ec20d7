import { Injectable, type Type } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreConstants } from '@/services/constants';
import { CoreCourseModuleHandlerBase } from '@/services/delegates/courses/course-module-handler-base';
import { lazyCronHandler } from '@/services/delegates/cron/lazy-cron-handler';
import { CoreContentLinksModuleIndexHandler } from '@/services/delegates/links/module-index-handler';
import { CoreContentLinksModuleListHandler } from '@/services/delegates/links/module-list-handler';
import { ADDON_MOD_CHOICE_PAGE_NAME, AddonModChoice } from './choice-service';

/** Shows choices in their course, and opens them. */
@Injectable({ providedIn: 'root' })
export class AddonModChoiceModuleHandlerService extends CoreCourseModuleHandlerBase {
  name = 'AddonModChoice';
  modName = 'choice';
  protected override pageName = ADDON_MOD_CHOICE_PAGE_NAME;
  protected override readonly provider = AddonModChoice;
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
    return (await import('./choice-index')).AddonModChoiceIndexComponent;
  }
}

export const AddonModChoiceModuleHandler = makeSingleton(AddonModChoiceModuleHandlerService);

/** Opens links to choices. */
export const AddonModChoiceIndexLinkHandler = new CoreContentLinksModuleIndexHandler(
  'AddonModChoice',
  'choice',
);

/** Opens links to the choices of a course. */
export const AddonModChoiceListLinkHandler = new CoreContentLinksModuleListHandler(
  'AddonModChoice',
  'choice',
);

/** Sends the answers that wait on this device. */
export const AddonModChoiceSyncCronHandler = lazyCronHandler(
  'AddonModChoiceSyncCronHandler',
  async () => (await import('./choice-sync')).AddonModChoiceSync,
);
