import { CoreCourse } from '@/services/course/course';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import type {
  CoreCourseModuleButton,
  CoreCourseModuleDisplayData,
} from '@/services/delegates/courses/course-module-delegate';
import { CoreCourseModulePrefetchDelegate } from '@/services/delegates/courses/course-module-prefetch-delegate';
import { DownloadStatus } from '@/services/files/download-status';
import { CoreFileHelper } from '@/services/files/file-helper';
import { CoreMimetypeUtils } from '@/services/files/mimetype-utils';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreUtils } from '@/services/util/utils';
import { AddonModResourceHelper } from './resource-helper';

/** What a course shows of a file beside its name: a button that opens it, and what there is to know about it. */
export async function getFileData(
  module: CoreCourseModuleData,
  courseId: number,
): Promise<Partial<CoreCourseModuleDisplayData>> {
  const button = getOpenButton();
  const [isHidden, details] = await Promise.all([
    CoreUtils.ignoreErrors(hideOpenButton(module), true),
    CoreUtils.ignoreErrors(AddonModResourceHelper.getAfterLinkDetails(module, courseId)),
  ]);
  button.hidden = isHidden;

  return {
    button,
    extraBadge: details || undefined,
    updateStatus: (status) => {
      button.hidden =
        status !== DownloadStatus.DOWNLOADED || AddonModResourceHelper.isDisplayedInIframe(module);
    },
  };
}

/** The button is for files on this device. Web pages show in a frame on their own screen. */
export async function hideOpenButton(module: CoreCourseModuleData): Promise<boolean> {
  if (!module.contentsinfo) {
    await CoreCourse.loadModuleContents(module);
  }
  // The course asks the site by itself, and nobody waits for that.
  const status = await CoreCourseModulePrefetchDelegate.getModuleStatus(
    module,
    module.course,
    CoreSitesReadingStrategy.CACHE_FIRST,
  );

  return status !== DownloadStatus.DOWNLOADED || AddonModResourceHelper.isDisplayedInIframe(module);
}

/** The icon of the file's type, unless the site has its own. */
export function getFileIcon({
  contents,
  contentsinfo,
  modname,
  modicon,
}: CoreCourseModuleData): string | undefined {
  const mimetype = contentsinfo?.mimetypes[0];
  const name = contents?.[0]?.filename;
  const icon = mimetype
    ? CoreMimetypeUtils.getMimetypeIcon(mimetype)
    : name && CoreMimetypeUtils.getFileIcon(name);

  return CoreCourse.getModuleIconSrc(modname, modicon, icon || '');
}

function getOpenButton(): CoreCourseModuleButton {
  const withPicker = CoreFileHelper.defaultIsOpenWithPicker();

  return {
    hidden: true,
    icon: withPicker ? 'fas-share-from-square' : 'fas-file',
    label: withPicker ? 'addon.mod_resource.openwithname' : 'addon.mod_resource.openname',
    action: async (_event, module, courseId) => {
      if (!(await hideOpenButton(module))) {
        void AddonModResourceHelper.openModuleFile(module, courseId);
        await CoreCourse.storeModuleViewed(courseId, module.id);
      }
    },
  };
}
