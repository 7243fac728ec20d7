import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import { CoreEvents } from '@/services/events/events';
import { DownloadStatus } from '@/services/files/download-status';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import type { CoreSite } from '@/services/sites/site';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { CoreDelegate, type CoreDelegateHandler } from '../delegate';
import './course-updates.contract';
import { ModuleDownloads } from './module-downloads';

const { SERVER_ONLY } = CoreSitesReadingStrategy;
const { DOWNLOADED, DOWNLOADING, OUTDATED, DOWNLOADABLE_NOT_DOWNLOADED } = DownloadStatus;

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

/** The modules that can be kept on this device, and which of them are. */
@Injectable({ providedIn: 'root' })
export class CoreCourseModulePrefetchDelegateService extends CoreDelegate<CoreCourseModulePrefetchHandler> {
  /** The downloads under way, by site and id. After a restart none is, and the former status holds again. */
  private readonly running = new Map<string, Promise<void>>();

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
  ): Promise<DownloadStatus | undefined> {
    const site = CoreSites.getRequiredCurrentSite();
    const status = await this.getDownloadedModuleStatus(module, courseId);
    const isOutdated = status === DOWNLOADED && (await this.hasChanged(site, module, courseId));

    return isOutdated ? this.determineModuleStatus(module, OUTDATED) : status;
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

    return this.determineModuleStatus(module, await this.readStatus(siteId, module.id));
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
    const download = await ModuleDownloads.get(CoreSites.getCurrentSiteId(), module.id);

    return download?.downloaded ?? undefined;
  }

  // Downloads.

  /** Whether a download with this id, such as that of a section, is under way for the current site. */
  isBeingDownloaded(id: string): boolean {
    return this.running.has(keyOf(CoreSites.getCurrentSiteId(), id));
  }

  /** Runs a download of the current site, or joins the one under way with the same id. */
  runDownload(id: string, download: () => Promise<void>): Promise<void> {
    const key = keyOf(CoreSites.getCurrentSiteId(), id);
    const running = this.running.get(key);
    if (running) {
      return running;
    }

    const run = Promise.resolve()
      .then(download)
      .finally(() => this.running.delete(key));
    this.running.set(key, run);

    return run;
  }

  /** For handlers: runs the download of a module, keeps its status and tells everybody who shows it. */
  async downloadModule(
    module: CoreCourseModuleData,
    courseId: number,
    download: (siteId: string) => Promise<void>,
  ): Promise<void> {
    const site = CoreSites.getRequiredCurrentSite();
    const id = downloadIdOf(module.id);
    if (this.isBeingDownloaded(id)) {
      return this.runDownload(id, async () => {});
    }

    const run = this.runDownload(id, async () => {
      // What changes from now on may not be in the download.
      const changed = await this.getLastChange(site, module, courseId, SERVER_ONLY);
      await download(site.id);
      const downloaded = Math.floor(Date.now() / 1000);
      await ModuleDownloads.store(site.id, { cmId: module.id, changed, downloaded });
    });
    try {
      await this.announceStatus(site.id, module);
      await run;
    } finally {
      await this.announceStatus(site.id, module);
    }
  }

  /** For those who have deleted what a module kept on this device. */
  async forgetDownload(module: CoreCourseModuleData): Promise<void> {
    const siteId = CoreSites.getCurrentSiteId();
    await ModuleDownloads.delete(siteId, module.id);
    await this.announceStatus(siteId, module);
  }

  /** For those who have deleted all files of an account. `COURSE_STATUS_CHANGED` tells it. */
  async forgetAllDownloads(siteId: string): Promise<void> {
    await ModuleDownloads.delete(siteId);
  }

  // Changes on the site.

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
    await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(updatesKey(courseId));
  }

  private async readStatus(siteId: string, cmId: number): Promise<DownloadStatus> {
    if (this.running.has(keyOf(siteId, downloadIdOf(cmId)))) {
      return DOWNLOADING;
    }

    return (await ModuleDownloads.get(siteId, cmId)) ? DOWNLOADED : DOWNLOADABLE_NOT_DOWNLOADED;
  }

  private async announceStatus(siteId: string, module: CoreCourseModuleData): Promise<void> {
    const component = this.findRegistered(module.modname)[0]?.component ?? '';
    const status = await this.readStatus(siteId, module.id);
    const data = { component, componentId: module.id, status };
    CoreEvents.trigger(CoreEvents.PACKAGE_STATUS_CHANGED, data, siteId);
  }

  private async hasChanged(
    site: CoreSite,
    module: CoreCourseModuleData,
    courseId: number,
  ): Promise<boolean> {
    const download = await ModuleDownloads.get(site.id, module.id);
    // Without the site nobody can tell, and what is there serves.
    const changed = await CoreUtils.ignoreErrors(this.getLastChange(site, module, courseId), 0);

    return !!download && changed > download.changed;
  }

  /** When the module last changed on the site, as far as its handler cares; 0 when the site doesn't tell. */
  private async getLastChange(
    site: CoreSite,
    module: CoreCourseModuleData,
    courseId: number,
    readingStrategy?: CoreSitesReadingStrategy,
  ): Promise<number> {
    if (!site.wsAvailable('core_course_get_updates')) {
      return 0;
    }
    const modules = await site.read(
      'core_course_get_updates',
      { courseid: courseId },
      { cacheKey: updatesKey(courseId), ...CoreSites.getReadingStrategyPreSets(readingStrategy) },
    );
    const names = this.getHandler(module.modname)?.updatesNames;
    const times = modules
      .filter(({ cmid }) => cmid === module.id)
      .flatMap(({ updates }) => updates)
      .filter(({ name }) => !names || name.search(names) >= 0)
      .map(({ time }) => time);

    return Math.max(0, ...times);
  }
}

export const CoreCourseModulePrefetchDelegate = makeSingleton(
  CoreCourseModulePrefetchDelegateService,
);

const keyOf = (siteId: string, downloadId: string) => `${siteId} ${downloadId}`;
const downloadIdOf = (cmId: number) => `module ${cmId}`;
const updatesKey = (courseId: number) => `CoreCourse:updates:${courseId}`;
