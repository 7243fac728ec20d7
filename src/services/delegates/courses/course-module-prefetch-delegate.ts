import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import { CoreModuleDownloadRecords } from '@/services/downloads/module-records';
import {
  courseUpdatesKey,
  forgetModuleDownload,
  hasModuleChanged,
  readModuleStatus,
  runModuleDownload,
} from '@/services/downloads/modules';
import { CoreRunningDownloads } from '@/services/downloads/running';
import { DownloadStatus } from '@/services/files/download-status';
import type { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreDelegate, type CoreDelegateHandler } from '../delegate';

/** Downloads modules of one type, so that they can be used without a connection. */
export interface CoreCourseModulePrefetchHandler extends CoreDelegateHandler {
  /** The type of module, as in "forum". */
  modName: string;
  /** Names the handler's files and the events about its downloads. */
  component: string;
  /** The changes on the site that make a download outdated; any when absent. */
  updatesNames?: RegExp;
  /** Downloads the module with all that belongs to it. `single`: on its own, not as a part of its course. */
  prefetch(module: CoreCourseModuleData, courseId: number, single?: boolean): Promise<void>;
  /** Downloads what is needed to open the module now. */
  download(module: CoreCourseModuleData, courseId: number): Promise<void>;
  /** In bytes; `total` is false when that is only a part. */
  getDownloadSize(
    module: CoreCourseModuleData,
    courseId: number,
    single?: boolean,
  ): Promise<{ size: number; total: boolean }>;
  /** Whether this module can be downloaded. Yes when absent. */
  isDownloadable?(module: CoreCourseModuleData, courseId: number): Promise<boolean>;
  /** The status to show when the download has this one. */
  determineStatus?(
    module: CoreCourseModuleData,
    status: DownloadStatus,
    canCheck?: boolean,
  ): DownloadStatus;
  /** How many bytes the module keeps on this device. */
  getStoredSize?(module: CoreCourseModuleData, courseId: number): Promise<number>;
  /** Has the stored answers about the module's contents expire. */
  invalidateContent(moduleId: number, courseId: number): Promise<void>;
  /** Has the stored answers expire from which its status is told. */
  invalidateModule?(module: CoreCourseModuleData, courseId: number): Promise<void>;
  /** Whether something that the person did in the module waits on this device. */
  hasUnsentWork?(module: CoreCourseModuleData, siteId?: string): Promise<boolean>;
  /** Sends what the person did in the module without a connection. */
  sync?(
    module: CoreCourseModuleData,
    courseId: number,
    siteId?: string,
  ): Promise<{ updated: boolean; warnings: string[] }>;
}

/** What downloads modules, by their type. How downloads go and what is kept, `services/downloads` knows. */
@Injectable({ providedIn: 'root' })
export class CoreCourseModulePrefetchDelegateService extends CoreDelegate<CoreCourseModulePrefetchHandler> {
  constructor() {
    super('CoreCourseModulePrefetchDelegate', 'modName');
  }

  /** Asked for at start; there is nothing to do. */
  initialize(): void {}

  /** What downloads modules of this type, if they can be downloaded at all. */
  getPrefetchHandlerFor(modname: string): CoreCourseModulePrefetchHandler | undefined {
    return this.getHandler(modname);
  }

  /** Whether the module can be kept on this device. */
  async isModuleDownloadable(module: CoreCourseModuleData, courseId: number): Promise<boolean> {
    const site = CoreSites.getCurrentSite();
    await this.ready();
    const handler = this.getHandler(module.modname);
    if (!handler || !site?.canDownloadFiles() || site.isOfflineDisabled()) {
      return false;
    }

    return (await handler.isDownloadable?.(module, courseId)) ?? module.uservisible !== false;
  }

  /** The status of a module's download; nothing when it can't be downloaded. */
  async getModuleStatus(
    module: CoreCourseModuleData,
    courseId: number,
    /** How the site is asked for changes. */
    readingStrategy?: CoreSitesReadingStrategy,
  ): Promise<DownloadStatus | undefined> {
    const site = CoreSites.getRequiredCurrentSite();
    const handler = this.getHandler(module.modname);
    const status = await this.getDownloadedModuleStatus(module, courseId);
    const isOutdated =
      status === DownloadStatus.DOWNLOADED &&
      (await hasModuleChanged(site, module, courseId, handler, readingStrategy));

    return isOutdated ? this.determineModuleStatus(module, DownloadStatus.OUTDATED) : status;
  }

  /** The same as far as the device knows by itself: it doesn't look for changes on the site. */
  async getDownloadedModuleStatus(
    module: CoreCourseModuleData,
    courseId: number,
  ): Promise<DownloadStatus | undefined> {
    const siteId = CoreSites.getCurrentSiteId();
    if (!(await this.isModuleDownloadable(module, courseId))) {
      return undefined;
    }

    return this.determineModuleStatus(module, await readModuleStatus(siteId, module.id));
  }

  /** The status to show for a module whose download has this one. */
  determineModuleStatus(module: CoreCourseModuleData, status: DownloadStatus): DownloadStatus {
    return this.getHandler(module.modname)?.determineStatus?.(module, status, true) ?? status;
  }

  /** How many bytes the module keeps on this device. */
  async getModuleStoredSize(module: CoreCourseModuleData, courseId: number): Promise<number> {
    await this.ready();

    return (await this.getHandler(module.modname)?.getStoredSize?.(module, courseId)) ?? 0;
  }

  /** When the module was last downloaded whole, in seconds; nothing when it isn't on this device. */
  async getDownloadTime(module: Pick<CoreCourseModuleData, 'id'>): Promise<number | undefined> {
    const download = await CoreModuleDownloadRecords.get(CoreSites.getCurrentSiteId(), module.id);

    return download?.downloaded ?? undefined;
  }

  /** Whether a download with this id, such as that of a section, is under way for the current site. */
  isBeingDownloaded(id: string): boolean {
    return !!CoreRunningDownloads.find(CoreSites.getCurrentSiteId(), id);
  }

  /** For handlers: runs the download of a module, keeps its status and tells everybody who shows it. */
  async downloadModule(
    module: CoreCourseModuleData,
    courseId: number,
    download: (siteId: string) => Promise<void>,
  ): Promise<void> {
    const handler = this.findRegistered(module.modname)[0];
    const site = CoreSites.getRequiredCurrentSite();
    await runModuleDownload(site, module, courseId, handler, download);
  }

  /** For those who have deleted what a module kept on this device. */
  async forgetDownload(module: CoreCourseModuleData): Promise<void> {
    const handler = this.findRegistered(module.modname)[0];
    await forgetModuleDownload(CoreSites.getCurrentSiteId(), module, handler);
  }

  /** Has the stored answers about the modules expire. */
  async invalidateModules(modules: CoreCourseModuleData[], courseId: number): Promise<void> {
    await Promise.all([
      this.invalidateCourseUpdates(courseId),
      ...modules.map((module) =>
        this.getHandler(module.modname)?.invalidateModule?.(module, courseId),
      ),
    ]);
  }

  /** Has the site be asked anew which modules of the course have changed. */
  async invalidateCourseUpdates(courseId: number, siteId?: string): Promise<void> {
    await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(courseUpdatesKey(courseId));
  }
}

export const CoreCourseModulePrefetchDelegate = makeSingleton(
  CoreCourseModulePrefetchDelegateService,
);
