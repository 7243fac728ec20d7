import { NgModule } from '@angular/core';

import { CoreActivityHandler } from '@/course/module/activity-kind';
import { provideActivity } from '@/course/module/provide-activity';
import { CoreConstants } from '@/services/constants';
import { CoreCourse } from '@/services/course/course';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import type { CoreCourseModuleDisplayData } from '@/services/delegates/courses/course-module-delegate';
import { GRADED_ACTIVITY_FEATURES } from '@/services/delegates/courses/activity-features';

/** Shows tools in their course, with a button that opens them at once. */
export class AddonModLtiModuleHandlerService extends CoreActivityHandler {
  override async getData(
    module: CoreCourseModuleData,
    courseId: number,
  ): Promise<CoreCourseModuleDisplayData> {
    const data = await super.getData(module, courseId);
    if (module.uservisible === false) {
      return data;
    }

    return {
      ...data,
      showDownloadButton: false,
      button: {
        icon: 'fas-up-right-from-square',
        label: 'addon.mod_lti.launchactivity',
        action: async (_event, tool, toolCourseId) => {
          void CoreCourse.storeModuleViewed(toolCourseId, tool.id);
          const { AddonModLtiHelper } = await import('./lti-helper');
          await AddonModLtiHelper.getDataAndLaunch(toolCourseId, tool);
        },
      },
    };
  }

  /** Tools may have icons of their own, or none. */
  override async getIconSrc(module?: CoreCourseModuleData, icon?: string): Promise<string> {
    return module?.modicon ?? (icon || CoreCourse.getModuleIconSrc('lti'));
  }
}

@NgModule({
  providers: [
    provideActivity({
      modName: 'lti',
      handler: AddonModLtiModuleHandlerService,
      features: {
        ...GRADED_ACTIVITY_FEATURES,
        [CoreConstants.FEATURE_GROUPS]: false,
        [CoreConstants.FEATURE_GROUPINGS]: false,
        [CoreConstants.FEATURE_COMPLETION_HAS_RULES]: false,
        [CoreConstants.FEATURE_MOD_PURPOSE]: 'other',
      },
      needs: 'mod_lti_get_launch_data',
      main: () => import('./lti-index').then((m) => m.AddonModLtiIndexComponent),
      downloads: () => import('./lti-prefetch-handler').then((m) => m.AddonModLtiPrefetchHandler),
      isDownloadable: async () => false,
      indexLinkName: 'AddonModLtiIndexLinkHandlerService',
      instanceIdParam: 'l',
    }),
  ],
})
export class AddonModLtiModule {}
