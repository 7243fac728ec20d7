import type { Type } from '@angular/core';

import { CoreCourse } from '@/services/course/course';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import { ACTIVITY_FEATURES } from './activity-features';
import {
  type CoreCourseModuleDisplayData,
  type CoreCourseModuleHandler,
  getPlainModuleData,
  openModulePage,
} from './course-module-delegate';

/** What most handlers of modules have in common. The names under which sites and the app know the type follow from its own. */
export abstract class CoreCourseModuleHandlerBase implements CoreCourseModuleHandler {
  abstract readonly modName: string;
  supportedFeatures: Record<string, unknown> = ACTIVITY_FEATURES;
  /** Whether its main component is a list, which brings its own way to refresh. `provideActivity` says so. */
  isList = false;

  /** As in "AddonModChoice". */
  get name(): string {
    return `AddonMod${this.modName[0].toUpperCase()}${this.modName.slice(1)}`;
  }

  /** The path of the module's page in a site, before the ids of the course and the module: "mod_choice". */
  get pageName(): string {
    return `mod_${this.modName}`;
  }

  async isEnabled(): Promise<boolean> {
    return true;
  }

  /** The module's title and icon; a tap opens its page, or what is known of it while the person may not use it. */
  async getData(
    module: CoreCourseModuleData,
    _courseId: number,
    _sectionId?: number,
    _forCoursePage?: boolean,
  ): Promise<CoreCourseModuleDisplayData> {
    const data = getPlainModuleData(module);
    if (module.uservisible === false) {
      return data;
    }

    return {
      ...data,
      icon: await this.getIconSrc(module, module.modicon),
      showDownloadButton: true,
      action: (event, { id }, courseId, options) =>
        openModulePage(event, `${this.pageName}/${courseId}/${id}`, {
          ...options,
          params: { ...options?.params, module },
        }),
    };
  }

  abstract getMainComponent(): Promise<Type<unknown> | undefined>;

  async getIconSrc(module?: CoreCourseModuleData, modicon?: string): Promise<string | undefined> {
    return CoreCourse.getModuleIconSrc(module?.modname ?? this.modName, modicon);
  }

  async manualCompletionAlwaysShown(_module: CoreCourseModuleData): Promise<boolean> {
    return false;
  }

  displayRefresherInSingleActivity(): boolean {
    return !this.isList;
  }
}
