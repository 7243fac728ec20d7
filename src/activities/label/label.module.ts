import { NgModule } from '@angular/core';

import { CoreActivityHandler } from '@/course/module/activity-kind';
import { provideActivity } from '@/course/module/provide-activity';
import { CoreConstants } from '@/services/constants';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import type { CoreCourseModuleDisplayData } from '@/services/delegates/courses/course-module-delegate';
import { RESOURCE_FEATURES } from '@/services/delegates/courses/resource-features';

/** Shows labels in their course, where they are no entries but texts. */
export class AddonModLabelModuleHandlerService extends CoreActivityHandler {
  override async getData({
    description = '',
  }: CoreCourseModuleData): Promise<CoreCourseModuleDisplayData> {
    return {
      icon: '',
      title: description,
      a11yTitle: '',
      class: 'addon-mod-label-handler',
      hasCustomCmListItem: true,
    };
  }

  override async getIconSrc(): Promise<string> {
    return '';
  }

  override async manualCompletionAlwaysShown(): Promise<boolean> {
    return true;
  }
}

@NgModule({
  providers: [
    provideActivity({
      modName: 'label',
      component: 'qzaModLabel',
      handler: AddonModLabelModuleHandlerService,
      features: {
        ...RESOURCE_FEATURES,
        [CoreConstants.FEATURE_IDNUMBER]: true,
        [CoreConstants.FEATURE_COMPLETION_TRACKS_VIEWS]: false,
        [CoreConstants.FEATURE_NO_VIEW_LINK]: true,
      },
      // The text comes with its course.
      needs: '',
      downloads: () =>
        import('./label-prefetch-handler').then((m) => m.AddonModLabelPrefetchHandler),
      indexLinkName: 'AddonModLabelLinkHandler',
      instanceIdParam: 'l',
    }),
  ],
})
export class AddonModLabelModule {}
