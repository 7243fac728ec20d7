import { Injectable, type Type } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreCourse } from '@/services/course/course';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import type {
  CoreCourseModuleButton,
  CoreCourseModuleDisplayData,
} from '@/services/delegates/courses/course-module-delegate';
import { CoreCourseModuleHandlerBase } from '@/services/delegates/courses/course-module-handler-base';
import { CoreCourseModulePrefetchDelegate } from '@/services/delegates/courses/course-module-prefetch-delegate';
import { RESOURCE_FEATURES } from '@/services/delegates/courses/resource-features';
import { DownloadStatus } from '@/services/files/download-status';
import { CoreFileHelper } from '@/services/files/file-helper';
import { CoreMimetypeUtils } from '@/services/files/mimetype-utils';
import { CoreUtils } from '@/services/util/utils';
import { AddonModResourceHelper } from './resource-helper';
import { AddonModResource } from './resource-service';

/** Shows files in their course, with what there is to know about them, and opens them. */
@Injectable({ providedIn: 'root' })
export class AddonModResourceModuleHandlerService extends CoreCourseModuleHandlerBase {
  readonly provider = AddonModResource;
  override supportedFeatures = RESOURCE_FEATURES;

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
    const button = this.getOpenButton();
    const [isHidden, details] = await Promise.all([
      CoreUtils.ignoreErrors(this.hideOpenButton(module), true),
      CoreUtils.ignoreErrors(AddonModResourceHelper.getAfterLinkDetails(module, courseId)),
    ]);
    button.hidden = isHidden;

    return {
      ...data,
      button,
      extraBadge: details || undefined,
      icon: await this.getIconSrc(module),
      updateStatus: (status) => {
        button.hidden =
          status !== DownloadStatus.DOWNLOADED ||
          AddonModResourceHelper.isDisplayedInIframe(module);
      },
    };
  }

  /** The button is for files on this device. Web pages show in a frame on their own screen. */
  async hideOpenButton(module: CoreCourseModuleData): Promise<boolean> {
    if (!module.contentsinfo) {
      await CoreCourse.loadModuleContents(module);
    }
    const status = await CoreCourseModulePrefetchDelegate.getModuleStatus(module, module.course);

    return (
      status !== DownloadStatus.DOWNLOADED || AddonModResourceHelper.isDisplayedInIframe(module)
    );
  }

  override async manualCompletionAlwaysShown(module: CoreCourseModuleData): Promise<boolean> {
    return !(await this.hideOpenButton(module));
  }

  /** The icon of the file's type, unless the site has its own. */
  override async getIconSrc(module?: CoreCourseModuleData): Promise<string | undefined> {
    if (!module) {
      return undefined;
    }
    const { contents, contentsinfo, modname, modicon } = module;
    const mimetype = contentsinfo?.mimetypes[0];
    const name = contents?.[0]?.filename;
    const icon = mimetype
      ? CoreMimetypeUtils.getMimetypeIcon(mimetype)
      : name && CoreMimetypeUtils.getFileIcon(name);

    return CoreCourse.getModuleIconSrc(modname, modicon, icon || '');
  }

  async getMainComponent(): Promise<Type<unknown>> {
    return (await import('./resource-index')).AddonModResourceIndexComponent;
  }

  private getOpenButton(): CoreCourseModuleButton {
    const withPicker = CoreFileHelper.defaultIsOpenWithPicker();

    return {
      hidden: true,
      icon: withPicker ? 'fas-share-from-square' : 'fas-file',
      label: withPicker ? 'addon.mod_resource.openwithname' : 'addon.mod_resource.openname',
      action: async (_event, module, courseId) => {
        if (!(await this.hideOpenButton(module))) {
          void AddonModResourceHelper.openModuleFile(module, courseId);
          await CoreCourse.storeModuleViewed(courseId, module.id);
        }
      },
    };
  }
}

export const AddonModResourceModuleHandler = makeSingleton(AddonModResourceModuleHandlerService);
