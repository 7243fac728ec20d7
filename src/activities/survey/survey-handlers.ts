import { Injectable, type Type } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreCourseModuleHandlerBase } from '@/services/delegates/courses/course-module-handler-base';
import { AddonModSurvey } from './survey-service';

/** Shows surveys in their course, and opens them. */
@Injectable({ providedIn: 'root' })
export class AddonModSurveyModuleHandlerService extends CoreCourseModuleHandlerBase {
  readonly provider = AddonModSurvey;

  async getMainComponent(): Promise<Type<unknown>> {
    return (await import('./survey-index')).AddonModSurveyIndexComponent;
  }
}

export const AddonModSurveyModuleHandler = makeSingleton(AddonModSurveyModuleHandlerService);
