import { CoreCourse } from '@/services/course/course';
import type { CoreActivityProvider } from '@/services/course/activity-provider';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import { type CoreDownloadableFile, CoreFilepool } from '@/services/files/filepool';
import {
  type CoreSitesCommonWSOptions,
  CoreSitesReadingStrategy,
} from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import {
  CoreCourseModulePrefetchDelegate,
  type CoreCourseModulePrefetchHandler,
} from './course-module-prefetch-delegate';

/** What activities tell about themselves, as far as it names files. */
interface WithIntro {
  intro?: string;
  introfiles?: CoreDownloadableFile[];
}

/**
 * The base of the handlers that download activities. Most need no subclass: `provideActivity` makes one that keeps what
 * `storeContent` of the activity's service reads.
 */
export abstract class CoreCourseActivityPrefetchHandlerBase implements CoreCourseModulePrefetchHandler {
  abstract name: string;
  abstract modName: string;
  abstract component: string;
  updatesNames = /^.*files$/;
  /** The activity's service, which knows whether a site has such activities, and what expires with one. */
  protected readonly provider?: CoreActivityProvider;

  async isEnabled(): Promise<boolean> {
    return (await this.provider?.isPluginEnabled()) ?? true;
  }

  download(module: CoreCourseModuleData, courseId: number): Promise<void> {
    return this.prefetch(module, courseId);
  }

  async prefetch(module: CoreCourseModuleData, courseId: number, _single?: boolean): Promise<void> {
    await this.prefetchPackage(module, courseId, async (siteId) => {
      const readingStrategy = CoreSitesReadingStrategy.SERVER_ONLY;
      const content = await this.storeContent(module, { siteId, readingStrategy }, courseId);
      const markup = content.filter((part) => typeof part === 'string').join(' ');
      const files = [
        ...(await this.getFiles(module, courseId)),
        ...content.filter((part) => typeof part !== 'string'),
        ...CoreFilepool.extractDownloadableFilesFromHtmlAsFakeFileObjects(markup),
      ];
      await CoreFilepool.addFilesToQueue(siteId, files, this.component, module.id);
    });
  }

  /**
   * Reads from the site all that the activity's screens show, so that it is there without a connection. Answers what is to
   * be downloaded beside that: files, and markup with the files that it names.
   */
  protected async storeContent(
    module: CoreCourseModuleData,
    options: CoreSitesCommonWSOptions,
    courseId: number,
  ): Promise<(string | CoreDownloadableFile)[]> {
    return (await this.provider?.storeContent?.(module, options, courseId)) ?? [];
  }

  /** The files that a download fetches. */
  getFiles(module: CoreCourseModuleData, courseId: number): Promise<CoreDownloadableFile[]> {
    return this.getIntroFiles(module, courseId);
  }

  async getDownloadSize(
    module: CoreCourseModuleData,
    courseId: number,
    _single?: boolean,
  ): Promise<{ size: number; total: boolean }> {
    const files = await this.getFiles(module, courseId);

    return {
      size: files.reduce((size, { filesize = 0 }) => size + filesize, 0),
      total: files.every(({ filesize }) => filesize !== undefined),
    };
  }

  getStoredSize(module: CoreCourseModuleData, _courseId: number): Promise<number> {
    const siteId = CoreSites.getCurrentSiteId();

    return CoreFilepool.getFilesSizeByComponent(siteId, this.component, module.id);
  }

  async invalidateContent(moduleId: number, courseId: number): Promise<void> {
    await (this.provider?.invalidateContent(moduleId, courseId) ??
      CoreCourse.invalidateModule(moduleId));
  }

  async invalidateModule(module: CoreCourseModuleData, _courseId: number): Promise<void> {
    await CoreCourse.invalidateModule(module.id);
  }

  /** The files of the activity's description. Subclasses that know the activity's record pass it on. */
  protected async getIntroFiles(
    module: CoreCourseModuleData,
    _courseId: number,
    _ignoreCache = false,
  ): Promise<CoreDownloadableFile[]> {
    return this.getIntroFilesFromInstance(module);
  }

  protected getIntroFilesFromInstance(
    module: CoreCourseModuleData,
    instance?: WithIntro,
  ): CoreDownloadableFile[] {
    return (
      instance?.introfiles ??
      CoreFilepool.extractDownloadableFilesFromHtmlAsFakeFileObjects(
        instance?.intro ?? module.description,
      )
    );
  }

  /** Runs the download on the current site, and keeps the module's state. */
  protected async prefetchPackage(
    module: CoreCourseModuleData,
    courseId: number,
    download: (siteId: string) => Promise<unknown>,
  ): Promise<void> {
    await CoreCourseModulePrefetchDelegate.downloadModule(module, courseId, async (siteId) => {
      await download(siteId);
    });
  }
}
