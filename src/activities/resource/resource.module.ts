import { NgModule } from '@angular/core';

import { CoreActivityHandler } from '@/course/module/activity-kind';
import { provideActivity } from '@/course/module/provide-activity';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import type { CoreCourseModuleDisplayData } from '@/services/delegates/courses/course-module-delegate';
import { RESOURCE_FEATURES } from '@/services/delegates/courses/resource-features';

const inCourse = () => import('./resource-in-course');

/** Shows files in their course, with what there is to know about them, and opens them. */
export class AddonModResourceModuleHandlerService extends CoreActivityHandler {
  override async getData(
    module: CoreCourseModuleData,
    courseId: number,
  ): Promise<CoreCourseModuleDisplayData> {
    const data = await super.getData(module, courseId);

    return module.uservisible === false
      ? data
      : { ...data, ...(await (await inCourse()).getFileData(module, courseId)) };
  }

  async hideOpenButton(module: CoreCourseModuleData): Promise<boolean> {
    return (await inCourse()).hideOpenButton(module);
  }

  override async manualCompletionAlwaysShown(module: CoreCourseModuleData): Promise<boolean> {
    return !(await this.hideOpenButton(module));
  }

  override async getIconSrc(module?: CoreCourseModuleData): Promise<string | undefined> {
    return module && (await inCourse()).getFileIcon(module);
  }
}

@NgModule({
  providers: [
    provideActivity({
      modName: 'resource',
      component: 'qzaModResource',
      handler: AddonModResourceModuleHandlerService,
      features: RESOURCE_FEATURES,
      main: () => import('./resource-index').then((m) => m.AddonModResourceIndexComponent),
      downloads: () =>
        import('./resource-prefetch-handler').then((m) => m.AddonModResourcePrefetchHandler),
      updatesNames: /^configuration$|^.*files$/,
      indexLinkName: 'AddonModResourceLinkHandler',
      instanceIdParam: 'r',
    }),
  ],
})
export class AddonModResourceModule {}
