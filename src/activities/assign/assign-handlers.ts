import { Injectable, type Type } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { GRADED_ACTIVITY_FEATURES } from '@/services/delegates/courses/activity-features';
import { CoreCourseModuleHandlerBase } from '@/services/delegates/courses/course-module-handler-base';
import { AddonModAssign } from './assign-service';

/** Shows assignments in their course, and opens them. */
@Injectable({ providedIn: 'root' })
export class AddonModAssignModuleHandlerService extends CoreCourseModuleHandlerBase {
  readonly provider = AddonModAssign;
  override supportedFeatures = GRADED_ACTIVITY_FEATURES;

  async getMainComponent(): Promise<Type<unknown>> {
    return (await import('./index/assign-index')).AddonModAssignIndexComponent;
  }
}

export const AddonModAssignModuleHandler = makeSingleton(AddonModAssignModuleHandlerService);
