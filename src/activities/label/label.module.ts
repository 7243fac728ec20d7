import { NgModule, provideAppInitializer } from '@angular/core';

import { CoreCourseModuleDelegate } from '@/services/delegates/courses/course-module-delegate';
import { CoreCourseModulePrefetchDelegate } from '@/services/delegates/courses/course-module-prefetch-delegate';
import { CoreContentLinksDelegate } from '@/services/delegates/links/links-delegate';
import { AddonModLabelIndexLinkHandler, AddonModLabelModuleHandler } from './label-handlers';
import { AddonModLabelPrefetchHandler } from './label-prefetch-handler';

@NgModule({
  providers: [
    provideAppInitializer(() => {
      CoreCourseModuleDelegate.registerHandler(AddonModLabelModuleHandler);
      CoreContentLinksDelegate.registerHandler(AddonModLabelIndexLinkHandler);
      CoreCourseModulePrefetchDelegate.registerHandler(AddonModLabelPrefetchHandler);
    }),
  ],
})
export class AddonModLabelModule {}
