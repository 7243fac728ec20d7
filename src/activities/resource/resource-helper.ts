import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreConstants } from '@/services/constants';
import { CoreCourse } from '@/services/course/course';
import type { CoreCourseModuleFile } from '@/services/course/course.contract';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import { CoreCourseHelper } from '@/services/course/course-helper';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreLoadings } from '@/services/dialogs/loadings';
import { CoreError } from '@/services/errors/errors';
import { CoreFile } from '@/services/files/file';
import { CoreFileHelper } from '@/services/files/file-helper';
import { isFileName } from '@/services/files/file-paths';
import { CoreFilepool } from '@/services/files/filepool';
import { CoreMimetypeUtils } from '@/services/files/mimetype-utils';
import { Translate } from '@/services/lang/translate';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreText } from '@/services/text/text';
import { CoreUtils, type OpenFileAction } from '@/services/util/utils';
import { describeFile, readFileDetails } from './file-details';
import type { AddonModResourceOptions } from './resource.contract';
import { ADDON_MOD_RESOURCE_COMPONENT, AddonModResource } from './resource-service';

/** How the file of a resource is shown and opened. */
@Injectable({ providedIn: 'root' })
export class AddonModResourceHelperProvider {
  /** Whether the main file is a web page, which shows in a frame. */
  isDisplayedInIframe(module: CoreCourseModuleData): boolean {
    const mimetype =
      module.contentsinfo?.mimetypes[0] ??
      CoreMimetypeUtils.getMimeType(extensionOf(module.contents?.[0]));

    return (
      CoreFile.isAvailable() && (mimetype === 'text/html' || mimetype === 'application/xhtml+xml')
    );
  }

  /** Whether the main file is a picture, a sound or a video that shows on the page. */
  isDisplayedEmbedded(module: CoreCourseModuleData, display: number): boolean {
    const site = CoreSites.getCurrentSite();
    const isTooOld = !!site && !site.isVersionGreaterEqualThan('3.7');
    if (!CoreFile.isAvailable() || (isTooOld && this.isNextcloudFile(module))) {
      return false;
    }
    const mimetype = module.contentsinfo?.mimetypes[0];
    const extension = mimetype
      ? CoreMimetypeUtils.getExtension(mimetype)
      : extensionOf(module.contents?.[0]);
    const { RESOURCELIB_DISPLAY_AUTO, RESOURCELIB_DISPLAY_EMBED } = CoreConstants;

    return (
      [RESOURCELIB_DISPLAY_AUTO, RESOURCELIB_DISPLAY_EMBED].includes(display) &&
      CoreMimetypeUtils.canBeEmbedded(extension)
    );
  }

  /** Whether the file lies in a cloud of that kind, where old sites can't read it for others. */
  isNextcloudFile({ contents, contentsinfo }: CoreCourseModuleData): boolean {
    const { repositorytype } = contentsinfo ?? contents?.[0] ?? {};

    return repositorytype === 'nextcloud';
  }

  /** The address of the main file, below the folder of its module. Fails when there is none, or when it leads out of there. */
  getMainAddress({ contents = [] }: CoreCourseModuleData): string {
    const [file] = contents;
    const names = file && [...file.filepath.split('/').filter(Boolean), file.filename];
    if (!names?.every(isFileName)) {
      throw new CoreError('No contents available in module');
    }

    return names.map(encodeURIComponent).join('/');
  }

  /** The address of the downloaded main file, for a frame. Fails when it isn't on this device. */
  async getIframeSrc(module: CoreCourseModuleData): Promise<string> {
    const path = this.getMainAddress(module);
    const siteId = CoreSites.getCurrentSiteId();
    const folder = await CoreFilepool.getPackageDirUrlByUrl(siteId, module.url ?? '');
    const address = `${folder}/${path}`;
    await CoreFile.getExternalFile(address);

    return address;
  }

  /** Markup that shows the main file, which is downloaded first unless it is large. */
  async getEmbeddedHtml(module: CoreCourseModuleData): Promise<string> {
    const files = await CoreCourse.getModuleContents(module);
    const { path } = await CoreCourseHelper.downloadModuleWithMainFileIfNeeded(
      module,
      module.course,
      ADDON_MOD_RESOURCE_COMPONENT,
      module.id,
      files,
    );

    return CoreMimetypeUtils.getEmbeddedHtml(files[0], path);
  }

  async isMainFileDownloadable(
    module: CoreCourseModuleData,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<boolean> {
    const [file] = await CoreCourse.getModuleContents(module);
    if (!file) {
      throw new CoreError(Translate.instant('core.filenotfound'));
    }

    return CoreFilepool.isFileDownloadable(
      siteId,
      file.fileurl,
      CoreFileHelper.getFileTimemodified(file),
    );
  }

  /** Opens the main file, which is downloaded first when it isn't here, and tells the site. */
  async openModuleFile(
    module: CoreCourseModuleData,
    courseId: number,
    options: { iOSOpenFileAction?: OpenFileAction } = {},
  ): Promise<void> {
    try {
      await CoreLoadings.showErrand(() =>
        CoreCourseHelper.downloadModuleAndOpenFile(
          module,
          courseId,
          ADDON_MOD_RESOURCE_COMPONENT,
          module.id,
          module.contents,
          undefined,
          options,
        ),
      );
      void this.logOpened(module, courseId);
    } catch (error) {
      const message = 'addon.mod_resource.errorwhileloadingthecontent';
      void CoreDomUtils.showErrorModalDefault(error, message, true);
    }
  }

  /** What the site wants to be told about the file, with the details themselves. */
  async getModuleOptions(
    module: CoreCourseModuleData,
    courseId: number,
  ): Promise<AddonModResourceOptions> {
    if (module.customdata) {
      const custom = CoreText.parseJSON<string | { displayoptions?: string } | null>(
        module.customdata,
      );
      return readOptions(typeof custom === 'object' ? custom?.displayoptions : custom);
    }
    const { displayoptions } = await AddonModResource.getResourceData(courseId, module.id, {
      readingStrategy: CoreSitesReadingStrategy.CACHE_FIRST,
    });
    const options = readOptions(displayoptions);
    if (!module.contents?.length || options.filedetails) {
      return options;
    }

    return { ...options, filedetails: readFileDetails(options, module.contents) };
  }

  /** What the course tells beside the name: size, type and date. */
  async getAfterLinkDetails(module: CoreCourseModuleData, courseId: number): Promise<string> {
    return describeFile(await this.getModuleOptions(module, courseId));
  }

  private async logOpened(module: CoreCourseModuleData, courseId: number): Promise<void> {
    const { id, instance, name, completiondata } = module;
    if (await CoreUtils.promiseWorks(AddonModResource.logView(instance, courseId))) {
      void CoreCourse.checkModuleCompletion(courseId, completiondata);
    }
    await CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: 'mod_resource_view_resource',
      name,
      data: { id: instance, category: 'resource' },
      url: `/mod/resource/view.php?id=${id}`,
    });
  }
}

export const AddonModResourceHelper = makeSingleton(AddonModResourceHelperProvider);

export function readOptions(text: string | undefined): AddonModResourceOptions {
  return CoreText.unserialize<AddonModResourceOptions>(text) ?? {};
}

function extensionOf(file: CoreCourseModuleFile | undefined): string | undefined {
  return file && CoreMimetypeUtils.getFileExtension(file.filename);
}
