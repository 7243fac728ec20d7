import { CoreConstants } from '@/services/constants';
import { CoreCourseModulePrefetchDelegate } from '@/services/delegates/courses/course-module-prefetch-delegate';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { downloadContents, planDownload, readContentsStatus } from '@/services/downloads/contents';
import {
  deleteCourseDownload,
  downloadCourse,
  planCourseDownload,
  readCourseStatus,
  runningCourseDownload,
} from '@/services/downloads/courses';
import { deleteAfterAsking } from '@/services/downloads/delete-after-asking';
import type { downloadModule } from '@/services/downloads/module-files';
import { downloadIdOf } from '@/services/downloads/running';
import { CoreError } from '@/services/errors/errors';
import { CoreEvents } from '@/services/events/events';
import { DownloadStatus } from '@/services/files/download-status';
import type { CoreDownloadableFile } from '@/services/files/filepool';
import { Translate } from '@/services/lang/translate';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils, type OpenFileAction } from '@/services/util/utils';
import type { CoreCourseRecord } from './course.contract';
import type { CoreCourseModuleData, CoreCourseSectionData } from './course-data';

// Lists of courses show their state without it.
const moduleDownloads = () => import('@/services/downloads/module-files');

/** How a course's download is shown. The service that downloads changes the record in place. */
export interface CoreCoursePrefetchStatusInfo {
  status: DownloadStatus;
  icon: string;
  /** The key of the button's text. */
  statusTranslatable: string;
  loading: boolean;
}

/** How much of a section is on the device. Its download keeps this current. */
export interface CoreCourseSectionDownload extends CoreCourseSectionData {
  /** Nothing when there is nothing to download. */
  downloadStatus?: DownloadStatus;
  isDownloading?: boolean;
  /** How many of its modules are done, of how many. */
  count?: number;
  total?: number;
}

/** The part of `CoreCourseHelper` that keeps courses on the device, whole or in parts. */
export abstract class CourseDownloads {
  /** How to show the state of a course's download. */
  getCoursePrefetchStatusInfo(status: DownloadStatus): CoreCoursePrefetchStatusInfo {
    return { status, ...STATUS_LOOKS[status], loading: status === DownloadStatus.DOWNLOADING };
  }

  /** The same for the state that a course has now. */
  async getCourseStatusIconAndTitle(courseId: number): Promise<CoreCoursePrefetchStatusInfo> {
    return this.getCoursePrefetchStatusInfo(await readCourseStatus(courseId));
  }

  /**
   * Asks whether the course may be downloaded, if it is large, and does it. The record shows how it goes. Fails with a
   * `CoreCanceledError` when the person declines.
   */
  async confirmAndPrefetchCourse(
    data: CoreCoursePrefetchStatusInfo,
    course: { id: number },
  ): Promise<void> {
    data.loading = true;
    try {
      const plan = await planCourseDownload(course.id);
      await CoreDomUtils.confirmDownloadSize(plan);
      Object.assign(data, this.getCoursePrefetchStatusInfo(DownloadStatus.DOWNLOADING));
      await downloadCourse(plan);
    } finally {
      Object.assign(data, await this.getCourseStatusIconAndTitle(course.id));
    }
  }

  /** The download of a course that is under way, if there is one. */
  getCourseDownloadPromise(courseId: number): Promise<void> | undefined {
    return runningCourseDownload(courseId)?.end;
  }

  /** Deletes what the device keeps of a course. */
  async deleteCourseFiles(courseId: number): Promise<void> {
    await deleteCourseDownload(courseId);
  }

  /** The same after a question. Tells people when it fails. */
  async confirmAndDeleteCourseFiles(course: CoreCourseRecord): Promise<void> {
    const name = course.displayname || course.fullname;
    const { measureCourse } = await import('@/services/downloads/sizes');
    const sizes = await CoreUtils.ignoreErrors(measureCourse(course.id));
    await deleteAfterAsking('addon.storagemanager.confirmdeletedatafrom', name, sizes?.total, () =>
      this.deleteCourseFiles(course.id),
    );
  }

  /** Names the download of a section for `isBeingDownloaded` of `CoreCourseModulePrefetchDelegate`. */
  getSectionDownloadId({ id }: { id: number }): string {
    return downloadIdOf.section(id);
  }

  /** Works out how much of a section is on the device, and notes it in its record. */
  async calculateSectionStatus(
    section: CoreCourseSectionDownload,
    courseId: number,
    _refresh?: boolean,
    _checkUpdates?: boolean,
  ): Promise<void> {
    section.downloadStatus = await readContentsStatus([section], courseId);
    const id = downloadIdOf.section(section.id);
    section.isDownloading = CoreCourseModulePrefetchDelegate.isBeingDownloaded(id);
  }

  /** Asks whether the sections may be downloaded, if they are large. */
  async confirmDownloadSizeSection(
    courseId: number,
    sections: CoreCourseSectionData[],
  ): Promise<void> {
    const plan = await planDownload(CoreSites.getCurrentSiteId(), courseId, sections);
    await CoreDomUtils.confirmDownloadSize(plan);
  }

  /** Downloads what is missing of the sections. Their records show how it goes. When one fails, the others still come. */
  async prefetchSections(sections: CoreCourseSectionDownload[], courseId: number): Promise<void> {
    const runs = sections.map((section) => this.prefetchSection(section, courseId));
    await Promise.allSettled(runs);
    await Promise.all(runs);
  }

  /** Downloads a module after asking, if it is large. With `refresh`, all of it anew. */
  async prefetchModule(...download: Parameters<typeof downloadModule>): Promise<void> {
    await (await moduleDownloads()).downloadModule(...download);
  }

  /** How many bytes the modules keep on the device. */
  async getModulesDownloadedSize(
    modules: CoreCourseModuleData[],
    courseId: number,
  ): Promise<number> {
    const sizes = await Promise.all(
      modules.map((module) =>
        CoreCourseModulePrefetchDelegate.getModuleStoredSize(module, courseId),
      ),
    );

    return sizes.reduce((sum, size) => sum + size, 0);
  }

  /** Deletes what a module keeps on the device. */
  async removeModuleStoredData(module: CoreCourseModuleData, _courseId?: number): Promise<void> {
    await (await moduleDownloads()).deleteModuleDownload(module);
  }

  /** The address under which the module's main file can be shown, after a download if need be. */
  async downloadModuleWithMainFileIfNeeded(
    module: CoreCourseModuleData,
    courseId: number,
    component: string,
    componentId?: string | number,
    files?: CoreDownloadableFile[],
    siteId?: string,
  ): Promise<{ path: string }> {
    const owner = { component, componentId };
    const { findMainFile } = await moduleDownloads();

    return { path: await findMainFile(module, courseId, owner, files, siteId) };
  }

  /** Opens a module's main file. When it isn't on this device, the whole module is downloaded first. */
  async downloadModuleAndOpenFile(
    module: CoreCourseModuleData,
    courseId: number,
    component: string,
    componentId?: string | number,
    files: CoreDownloadableFile[] = module.contents ?? [],
    siteId?: string,
    options?: { iOSOpenFileAction?: OpenFileAction },
  ): Promise<void> {
    if (!files.length) {
      throw new CoreError(Translate.instant('core.filenotfound'));
    }
    const { downloadWithMainFile } = await moduleDownloads();
    const { CoreFileHelper } = await import('@/services/files/file-helper');
    // Without the rest, the file itself may still open.
    await CoreUtils.ignoreErrors(downloadWithMainFile(module, courseId, files[0], siteId));
    await CoreFileHelper.downloadAndOpenFile(files[0], component, componentId, siteId, options);
  }

  private async prefetchSection(
    section: CoreCourseSectionDownload,
    courseId: number,
  ): Promise<void> {
    const siteId = CoreSites.getCurrentSiteId();
    const announce = () => {
      const data = { sectionId: section.id, courseId };
      CoreEvents.trigger(CoreEvents.SECTION_STATUS_CHANGED, data, siteId);
    };
    const plan = await planDownload(siteId, courseId, [section]);
    section.isDownloading = true;
    const run = downloadContents(downloadIdOf.section(section.id), plan, (progress) =>
      Object.assign(section, progress),
    );
    announce();
    try {
      await run;
    } finally {
      await this.calculateSectionStatus(section, courseId);
      announce();
    }
  }
}

const STATUS_LOOKS: Record<DownloadStatus, { icon: string; statusTranslatable: string }> = {
  [DownloadStatus.DOWNLOADED]: {
    icon: CoreConstants.ICON_DOWNLOADED,
    statusTranslatable: 'core.course.refreshcourse',
  },
  [DownloadStatus.DOWNLOADING]: {
    icon: CoreConstants.ICON_LOADING,
    statusTranslatable: 'core.downloading',
  },
  [DownloadStatus.OUTDATED]: {
    icon: CoreConstants.ICON_OUTDATED,
    statusTranslatable: 'core.course.updatecourse',
  },
  [DownloadStatus.DOWNLOADABLE_NOT_DOWNLOADED]: {
    icon: CoreConstants.ICON_NOT_DOWNLOADED,
    statusTranslatable: 'core.course.downloadcourse',
  },
};
