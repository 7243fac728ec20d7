import { CoreConstants } from '@/services/constants';
import { CoreCourseModulePrefetchDelegate } from '@/services/delegates/courses/course-module-prefetch-delegate';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreLoadings } from '@/services/dialogs/loadings';
import { CoreError } from '@/services/errors/errors';
import { DownloadStatus } from '@/services/files/download-status';
import type { CoreDownloadableFile } from '@/services/files/filepool';
import { Translate } from '@/services/lang/translate';
import { CoreUtils, type OpenFileAction } from '@/services/util/utils';
import { CoreCourse } from './course';
import type { CoreCourseRecord } from './course.contract';
import type { CoreCourseModuleData, CoreCourseSectionData } from './course-data';
import {
  courseDownloadProgress,
  type CourseDownloadProgress,
  deleteCourseDownload,
  downloadCourse,
  planCourseDownload,
  runningDownloadOf,
} from './course-download';
import type { downloadModule } from './module-download';
import {
  type CoreCourseSectionDownload,
  downloadSections,
  findMissingModules,
  sectionDownloadId,
  sizeOfDownload,
  updateSectionStatus,
} from './section-download';

// Lists of courses show their state without it.
const moduleDownloads = () => import('./module-download');

/** How a course's download is shown. The service that downloads changes the record in place. */
export interface CoreCoursePrefetchStatusInfo {
  status: DownloadStatus;
  icon: string;
  /** The key of the button's text. */
  statusTranslatable: string;
  loading: boolean;
}

/** The part of `CoreCourseHelper` that keeps courses on the device, whole or in parts. */
export abstract class CourseDownloads {
  /** How to show the state of a course's download. */
  getCoursePrefetchStatusInfo(status: DownloadStatus): CoreCoursePrefetchStatusInfo {
    return { status, ...STATUS_LOOKS[status], loading: status === DownloadStatus.DOWNLOADING };
  }

  /** The same for the state that a course has now. */
  async getCourseStatusIconAndTitle(courseId: number): Promise<CoreCoursePrefetchStatusInfo> {
    return this.getCoursePrefetchStatusInfo(await this.getCourseDownloadStatus(courseId));
  }

  /** How much of a course is on this device. A download that was cut off, as by a restart, leaves what was there before. */
  async getCourseDownloadStatus(courseId: number): Promise<DownloadStatus> {
    const status = await CoreCourse.getCourseStatus(courseId);
    const isCutOff =
      status === DownloadStatus.DOWNLOADING && !this.getCourseDownloadPromise(courseId);

    return isCutOff ? CoreCourse.setCoursePreviousStatus(courseId) : status;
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

  /** The same for several courses, with one question. `onProgress` hears how many are done. */
  async confirmAndPrefetchCourses(
    courses: { id: number }[],
    onProgress: (done: number) => void,
  ): Promise<void> {
    const plans = await Promise.all(courses.map(({ id }) => planCourseDownload(id)));
    const size = plans.reduce((sum, plan) => sum + plan.size, 0);
    await CoreDomUtils.confirmDownloadSize({ size, total: plans.every(({ total }) => total) });

    let failure: { error: unknown } | undefined;
    for (const [done, plan] of plans.entries()) {
      onProgress(done);
      await downloadCourse(plan).catch((error) => (failure ??= { error }));
    }
    if (failure) {
      throw failure.error;
    }
  }

  /** The download of a course that is under way, if there is one. */
  getCourseDownloadPromise(courseId: number): Promise<void> | undefined {
    return runningDownloadOf(courseId);
  }

  /** How many activities have come of the download under way, if there is one. It changes in place. */
  getCourseDownloadProgress(courseId: number): CourseDownloadProgress | undefined {
    return courseDownloadProgress(courseId);
  }

  /** Deletes what the device keeps of a course. */
  async deleteCourseFiles(courseId: number): Promise<void> {
    await deleteCourseDownload(courseId);
  }

  /** The same after a question. Tells people when it fails. */
  async confirmAndDeleteCourseFiles(course: CoreCourseRecord): Promise<void> {
    try {
      await CoreDomUtils.showDeleteConfirm('addon.storagemanager.confirmdeletedatafrom', {
        name: course.displayname || course.fullname,
      });
    } catch {
      return;
    }
    const loading = await CoreLoadings.show();
    try {
      await this.deleteCourseFiles(course.id);
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'core.errordeletefile', true);
    } finally {
      await loading.dismiss();
    }
  }

  /** Names the download of a section for `isBeingDownloaded` of `CoreCourseModulePrefetchDelegate`. */
  getSectionDownloadId(section: { id: number }): string {
    return sectionDownloadId(section);
  }

  /** Works out how much of a section is on the device, and notes it in its record. */
  async calculateSectionStatus(
    section: CoreCourseSectionDownload,
    courseId: number,
    _refresh?: boolean,
    _checkUpdates?: boolean,
  ): Promise<void> {
    await updateSectionStatus(section, courseId);
  }

  /** Asks whether the sections may be downloaded, if they are large. */
  async confirmDownloadSizeSection(
    courseId: number,
    sections: CoreCourseSectionData[],
  ): Promise<void> {
    const modules = await findMissingModules(sections, courseId);
    await CoreDomUtils.confirmDownloadSize(await sizeOfDownload(modules, courseId));
  }

  /** Downloads what is missing of the sections. Their records show how it goes. */
  async prefetchSections(sections: CoreCourseSectionDownload[], courseId: number): Promise<void> {
    await downloadSections(sections, courseId);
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
    statusTranslatable: 'core.course.refreshcourse',
  },
  [DownloadStatus.DOWNLOADABLE_NOT_DOWNLOADED]: {
    icon: CoreConstants.ICON_NOT_DOWNLOADED,
    statusTranslatable: 'core.course.downloadcourse',
  },
};
