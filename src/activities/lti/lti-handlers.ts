import { Injectable, type Type } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreConstants } from '@/services/constants';
import { CoreCourse } from '@/services/course/course';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import { CoreCourseActivityPrefetchHandlerBase } from '@/services/delegates/courses/activity-prefetch-handler-base';
import type { CoreCourseModuleDisplayData } from '@/services/delegates/courses/course-module-delegate';
import { CoreCourseModuleHandlerBase } from '@/services/delegates/courses/course-module-handler-base';
import { AddonModLtiHelper } from './lti-helper';
import { ADDON_MOD_LTI_COMPONENT, AddonModLti } from './lti-service';

/** Shows tools in their course, with a button that opens them at once. */
@Injectable({ providedIn: 'root' })
export class AddonModLtiModuleHandlerService extends CoreCourseModuleHandlerBase {
  readonly provider = AddonModLti;
  override supportedFeatures = {
    [CoreConstants.FEATURE_GROUPS]: false,
    [CoreConstants.FEATURE_GROUPINGS]: false,
    [CoreConstants.FEATURE_MOD_INTRO]: true,
    [CoreConstants.FEATURE_COMPLETION_TRACKS_VIEWS]: true,
    [CoreConstants.FEATURE_GRADE_HAS_GRADE]: true,
    [CoreConstants.FEATURE_GRADE_OUTCOMES]: true,
    [CoreConstants.FEATURE_BACKUP_TAVREK2]: true,
    [CoreConstants.FEATURE_SHOW_DESCRIPTION]: true,
    [CoreConstants.FEATURE_MOD_PURPOSE]: 'other',
  };

  override async getData(
    module: CoreCourseModuleData,
    courseId: number,
    sectionId?: number,
    forCoursePage?: boolean,
  ): Promise<CoreCourseModuleDisplayData> {
    const data = await super.getData(module, courseId, sectionId, forCoursePage);
    if (module.uservisible === false) {
      return data;
    }

    return {
      ...data,
      showDownloadButton: false,
      button: {
        icon: 'fas-up-right-from-square',
        label: 'addon.mod_lti.launchactivity',
        action: (_event, tool, toolCourseId) => {
          void AddonModLtiHelper.getDataAndLaunch(toolCourseId, tool);
          void CoreCourse.storeModuleViewed(toolCourseId, tool.id);
        },
      },
    };
  }

  async getMainComponent(): Promise<Type<unknown>> {
    return (await import('./lti-index')).AddonModLtiIndexComponent;
  }

  /** Tools may have icons of their own, or none. */
  override async getIconSrc(module?: CoreCourseModuleData, icon?: string): Promise<string> {
    return module?.modicon ?? (icon || CoreCourse.getModuleIconSrc('lti'));
  }
}

export const AddonModLtiModuleHandler = makeSingleton(AddonModLtiModuleHandlerService);

/** Tools lie elsewhere, so there is nothing to download. */
@Injectable({ providedIn: 'root' })
export class AddonModLtiPrefetchHandlerService extends CoreCourseActivityPrefetchHandlerBase {
  name = 'AddonModLti';
  modName = 'lti';
  component = ADDON_MOD_LTI_COMPONENT;

  async isDownloadable(): Promise<boolean> {
    return false;
  }

  override async download(): Promise<void> {}

  override async prefetch(): Promise<void> {}

  override async invalidateModule(_module: CoreCourseModuleData, courseId: number): Promise<void> {
    await AddonModLti.invalidateLti(courseId);
  }
}

export const AddonModLtiPrefetchHandler = makeSingleton(AddonModLtiPrefetchHandlerService);
