import { Injectable, type Type } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreCourseModuleHandlerBase } from '@/services/delegates/courses/course-module-handler-base';
import { AddonModChoice } from './choice-service';

/** Shows choices in their course, and opens them. */
@Injectable({ providedIn: 'root' })
export class AddonModChoiceModuleHandlerService extends CoreCourseModuleHandlerBase {
  readonly provider = AddonModChoice;

  async getMainComponent(): Promise<Type<unknown>> {
    return (await import('./choice-index')).AddonModChoiceIndexComponent;
  }
}

export const AddonModChoiceModuleHandler = makeSingleton(AddonModChoiceModuleHandlerService);
