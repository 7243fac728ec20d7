import { Injectable, type Type } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreConstants } from '@/services/constants';
import { CoreCourseModuleHandlerBase } from '@/services/delegates/courses/course-module-handler-base';
import { ADDON_MOD_ASSIGN_PAGE_NAME, AddonModAssign } from './assign-service';

/** Shows assignments in their course, and opens them. */
@Injectable({ providedIn: 'root' })
export class AddonModAssignModuleHandlerService extends CoreCourseModuleHandlerBase {
  name = 'AddonModAssign';
  modName = 'assign';
  override pageName = ADDON_MOD_ASSIGN_PAGE_NAME;
  override readonly provider = AddonModAssign;
  override supportedFeatures = {
    [CoreConstants.FEATURE_GROUPS]: true,
    [CoreConstants.FEATURE_GROUPINGS]: true,
    [CoreConstants.FEATURE_MOD_INTRO]: true,
    [CoreConstants.FEATURE_COMPLETION_TRACKS_VIEWS]: true,
    [CoreConstants.FEATURE_COMPLETION_HAS_RULES]: true,
    [CoreConstants.FEATURE_GRADE_HAS_GRADE]: true,
    [CoreConstants.FEATURE_GRADE_OUTCOMES]: true,
    [CoreConstants.FEATURE_BACKUP_TAVREK2]: true,
    [CoreConstants.FEATURE_SHOW_DESCRIPTION]: true,
    [CoreConstants.FEATURE_MOD_PURPOSE]: 'assessment',
  };

  async getMainComponent(): Promise<Type<unknown>> {
    return (await import('./index/assign-index')).AddonModAssignIndexComponent;
  }
}

export const AddonModAssignModuleHandler = makeSingleton(AddonModAssignModuleHandlerService);
