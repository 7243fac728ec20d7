import { Injectable, type Type } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreCourseModuleHandlerBase } from '@/services/delegates/courses/course-module-handler-base';
import { RESOURCE_FEATURES } from '@/services/delegates/courses/resource-features';
import { AddonModUrl } from './url-service';

/** Shows links in their course, and opens their page. They aren't downloaded: they lead to other places. */
@Injectable({ providedIn: 'root' })
export class AddonModUrlModuleHandlerService extends CoreCourseModuleHandlerBase {
  readonly provider = AddonModUrl;
  override supportedFeatures = RESOURCE_FEATURES;

  async getMainComponent(): Promise<Type<unknown>> {
    return (await import('./url-index')).AddonModUrlIndexComponent;
  }
}

export const AddonModUrlModuleHandler = makeSingleton(AddonModUrlModuleHandlerService);
