import { Injectable } from '@angular/core';

import { CoreNetwork } from '@/platform/network';
import { PrivateFiles } from '@/platform/private-files';
import { makeSingleton } from '@/platform/singleton';
import { UiZone } from '@/platform/ui-zone';
import { CorePluginFileDelegate } from '@/services/delegates/plugin-file-delegate';
import { CoreError } from '@/services/errors/errors';
import { type CoreEventObserver, CoreEvents } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import type { SiteFile } from '@/services/sites/protocol.contract';
import type { CoreSite } from '@/services/sites/site';
import { CoreSites } from '@/services/sites/sites';
import { CoreUrl } from '@/services/text/url';
import { hashAsciiStr } from '@/services/util/hash';
import { CoreLogger } from '@/services/util/logger';
import { DownloadStatus } from './download-status';
import { CoreFile } from './file';
import { findFilesInHtml } from './files-in-html';
import { CoreMimetypeUtils } from './mimetype-utils';
import { type FileSource, PoolDownloads } from './pool-downloads';
import type { PoolFile, PoolOwner, PoolRecords } from './pool-records';
import { PoolStorage } from './pool-storage';
import type { StoredSizes } from './stored-sizes';
import type { UnpackedFiles } from './unpacked-file';

const { DOWNLOADED, DOWNLOADING, OUTDATED, DOWNLOADABLE_NOT_DOWNLOADED } = DownloadStatus;

const MEGABYTE = 1024 * 1024;

/** When to look for what a browser has left that was closed while it stored files. In milliseconds. */
const CLEAN_AFTER = 5000;

/** The same for accounts that aren't in use: they may have stored a lot, too. */
const CLEAN_OTHERS_AFTER = 60_000;

/** What the pool needs to know of a file. */
export type CoreDownloadableFile = Pick<SiteFile, 'fileurl'> & Partial<SiteFile>;

/** How far a download is, in bytes. The total is 0 when the server doesn't tell it. */
export interface CoreFileProgress {
  loaded: number;
  total: number;
}

/**
 * The files of sites that are kept on this device, for each account. What is stored is whole: running downloads live in
 * memory, so after a restart a file has the state again that it had before.
 */
@Injectable({ providedIn: 'root' })
export class CoreFilepoolProvider {
  private readonly logger = CoreLogger.getInstance('CoreFilepoolProvider');
  private readonly storages = new Map<string, PoolStorage>();
  private readonly downloads = new PoolDownloads();

  /** Part of the start. The records lie in the sites' databases, which open when they are needed. */
  async initializeDatabase(): Promise<void> {}

  /** Part of the start: from now on the files of deleted accounts go too, and what interrupted downloads have left. */
  async initialize(): Promise<void> {
    const siteId = CoreSites.getCurrentSiteId();
    if (siteId) {
      this.storageOf(siteId);
    }
    UiZone.runOutside(() => setTimeout(() => this.cleanAll(), CLEAN_OTHERS_AFTER));
    CoreEvents.on(CoreEvents.LOGIN, (data) => this.storageOf(data.siteId));
    CoreEvents.on(CoreEvents.SITE_DELETED, ({ siteId }) => {
      this.forgetSite(siteId).catch((error) =>
        this.logger.warn('The files of a deleted account are still there', error),
      );
    });
  }

  // Downloads.

  /** Downloads a file unless it is here and current. Resolves when it is stored. */
  async addToQueueByUrl(
    siteId: string,
    url: string,
    component?: string,
    componentId?: string | number,
    options: {
      timemodified?: number;
      filesize?: number;
      maxSize?: number;
      isOnlyShown?: boolean;
    } = {},
  ): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    if (!this.canDownload(site, url)) {
      throw new CoreError(Translate.instant('core.errordownloading'));
    }
    const { timemodified, filesize } = options;
    const source = this.sourceOf(site, { fileurl: url, timemodified, filesize });
    await this.downloadAll(site, [{ ...source, maxSize: options.maxSize }], {
      component,
      componentId,
      isOnlyShown: options.isOnlyShown,
    });
  }

  /** The same for a list. Those that sites don't let anybody keep are left out. When one fails, the others still come. */
  async addFilesToQueue(
    siteId: string,
    files: CoreDownloadableFile[],
    component?: string,
    componentId?: string | number,
  ): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const sources = files
      .filter(({ fileurl }) => this.canDownload(site, fileurl))
      .map((file) => this.sourceOf(site, file));
    await this.downloadAll(site, sources, { component, componentId });
  }

  /**
   * Downloads the files of a module into one folder, where they find each other by their relative addresses. They are
   * found again by the address of the package, such as that of the module.
   */
  async downloadPackage(
    siteId: string,
    packageUrl: string,
    files: CoreDownloadableFile[],
    component: string,
    componentId: string | number,
  ): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const id = packageIdOf(packageUrl);
    const folder = `${poolOf(siteId)}/${id}`;
    const sources = files
      .filter(({ fileurl }) => this.canDownload(site, fileurl))
      .map((file) => ({ ...this.sourceOf(site, file), folder }));
    const records = this.recordsOf(siteId);
    const owner = ownerOf(component, componentId);
    const hasPages = sources.some(({ relativePath = '' }) => /\.x?html?$/i.test(relativePath));
    const prepared = hasPages && preparePackages(siteId);
    try {
      await this.downloadAll(site, sources, { component, componentId });
      await prepared;
    } finally {
      // What has come can be used, even when something is missing.
      await records.store({ ...NEVER_CHANGES, id, url: packageUrl, path: folder });
      await records.addOwner([id], owner);
    }

    const current = new Set(sources.map((source) => source.id));
    const isOld = (file: PoolFile) => file.path.startsWith(`${folder}/`) && !current.has(file.id);
    await this.removeFiles(siteId, (await records.getOwned(owner)).filter(isOld));
  }

  /**
   * Downloads a zip, such as a package of web pages, and keeps its files, unless they are here and current.
   * `openUnpacked` finds them.
   */
  async addUnpackedToQueue(
    siteId: string,
    file: CoreDownloadableFile,
    component: string,
    componentId: string | number,
    onProgress: (progress: CoreFileProgress) => void = () => undefined,
  ): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    if (!this.canDownload(site, file.fileurl)) {
      throw new CoreError(Translate.instant('core.errordownloading'));
    }
    const source = this.unpackedSourceOf(site, file);
    const watcher = this.downloads.watch(siteId, source.id, onProgress);
    try {
      await Promise.all([
        this.downloadAll(site, [source], { component, componentId }),
        preparePackages(siteId),
      ]);
    } finally {
      watcher.off();
    }
  }

  /** How much of such a zip is here. */
  async getUnpackedState(siteId: string, file: CoreDownloadableFile): Promise<DownloadStatus> {
    return this.stateOf(siteId, this.unpackedSourceOf(await CoreSites.getSite(siteId), file));
  }

  /** The files of a zip that was downloaded so. Fails when it isn't here. */
  async openUnpacked(siteId: string, url: string): Promise<UnpackedFiles> {
    const { id } = this.unpackedSourceOf(await CoreSites.getSite(siteId), { fileurl: url });
    const file = await this.recordsOf(siteId).get(id);
    if (!file) {
      throw new CoreError(Translate.instant('core.datanotdownloaded'));
    }
    const { openUnpacked } = await import('./unpacked-file');

    return openUnpacked(await CoreFile.readFile({ name: '', fullPath: file.path }));
  }

  /** Whether a file of this size may be downloaded in the background, without a question. */
  shouldDownload(size: number): boolean {
    return size <= (CoreNetwork.isNetworkAccessLimited() ? 2 : 20) * MEGABYTE;
  }

  /** Whether the file can be kept on this device, and shown from there. */
  async isFileDownloadable(
    siteId: string,
    fileUrl: string,
    _timemodified?: number,
  ): Promise<boolean> {
    return (
      (await PrivateFiles.isEverServed()) &&
      this.canDownload(await CoreSites.getSite(siteId), fileUrl)
    );
  }

  // The state of a file.

  /** How much of a file is here. Fails for files that can't be kept. */
  async getFileStateByUrl(siteId: string, url: string, timemodified = 0): Promise<DownloadStatus> {
    const site = await CoreSites.getSite(siteId);
    const source = this.sourceOf(site, { fileurl: url, timemodified });
    const state = await this.stateOf(siteId, source);
    if (state === DOWNLOADABLE_NOT_DOWNLOADED && !this.canDownload(site, url)) {
      throw new CoreError('This file can not be kept on the device');
    }

    return state;
  }

  /** The event that tells of every change of a file's state. Ask for the state then. */
  async getFileEventNameByUrl(siteId: string, url: string): Promise<string> {
    return stateEvent(this.sourceOf(await CoreSites.getSite(siteId), { fileurl: url }).id);
  }

  /** Tells again and again how far the download of a file is. */
  async watchProgress(
    siteId: string,
    url: string,
    callback: (progress: CoreFileProgress) => void,
  ): Promise<CoreEventObserver> {
    const { id } = this.sourceOf(await CoreSites.getSite(siteId), { fileurl: url });

    return this.downloads.watch(siteId, id, callback);
  }

  // Addresses.

  /** The address of the copy on this device, current or not. Fails when there is none. */
  async getInternalUrlByUrl(siteId: string, url: string): Promise<string> {
    const { id } = this.sourceOf(await CoreSites.getSite(siteId), { fileurl: url });

    return this.addressOf(siteId, id);
  }

  /** The address of the folder that a package was downloaded into. Fails when it isn't here. */
  async getPackageDirUrlByUrl(siteId: string, url: string): Promise<string> {
    return this.addressOf(siteId, packageIdOf(url));
  }

  /**
   * The address under which a page can show a file now: that of the copy on this device, or that on the site. What is
   * shown from the site and small is kept for the next time.
   */
  async getSrcByUrl(
    siteId: string,
    url: string,
    component?: string,
    componentId?: string | number,
    { timemodified }: Pick<CoreDownloadableFile, 'timemodified'> = {},
  ): Promise<string> {
    const site = await CoreSites.getSite(siteId);
    const source = this.sourceOf(site, { fileurl: url, timemodified });
    const file = await this.recordsOf(siteId).get(source.id);
    const isGood = file && (isCurrent(file, source) || !CoreNetwork.isOnline());
    if (isGood) {
      this.storageOf(siteId).noteShown(source.id);
    }
    if (isGood && PrivateFiles.isServed()) {
      return CoreFile.getFileEntryURL({ fullPath: file.path });
    }
    // Sounds and videos are played from the site, without loading all of them.
    const isPlayed = CoreMimetypeUtils.isExtensionInGroup(
      CoreMimetypeUtils.guessExtensionFromUrl(url),
      ['audio', 'video'],
    );
    if (!isGood && !isPlayed && CoreNetwork.isOnline()) {
      this.keepShownFile(site, { fileurl: url, timemodified }, component, componentId);
    }

    return site.checkAndFixPluginfileURL(url);
  }

  // Cleaning up.

  async removeFileByUrl(siteId: string, url: string): Promise<void> {
    const { id } = this.sourceOf(await CoreSites.getSite(siteId), { fileurl: url });
    const file = await this.recordsOf(siteId).get(id);
    await this.removeFiles(siteId, file ? [file] : []);
  }

  /** Deletes what belongs to a component, or to one of its items, and to nothing else. */
  async removeFilesByComponent(
    siteId: string,
    component: string,
    componentId?: string | number,
  ): Promise<void> {
    const files = await this.recordsOf(siteId).removeOwner(ownerOf(component, componentId));
    await this.removeFiles(siteId, files);
  }

  /** Has the files be downloaded again; with `onlyUnknown` those of which the site doesn't tell when they change. */
  async invalidateFilesByComponent(
    siteId: string,
    component: string,
    componentId?: string | number,
    onlyUnknown = true,
  ): Promise<void> {
    const owner = ownerOf(component, componentId);
    await this.recordsOf(siteId).makeStale(owner, onlyUnknown);
    const files = await this.recordsOf(siteId).getOwned(owner);
    files.forEach(({ id }) => CoreEvents.trigger(stateEvent(id), {}, siteId));
  }

  /** How many bytes a component, or one of its items, keeps here. */
  async getFilesSizeByComponent(
    siteId: string,
    component: string,
    componentId?: string | number,
  ): Promise<number> {
    return (await this.getStoredSizes(siteId)).of([ownerOf(component, componentId)]).size;
  }

  /** What the files of an account take, for any of those that they belong to. */
  getStoredSizes(siteId: string): Promise<StoredSizes> {
    return this.recordsOf(siteId).getSizes();
  }

  /** How many bytes an account keeps here. */
  getSiteSize(siteId: string): Promise<number> {
    return this.recordsOf(siteId).getTotalSize();
  }

  /** Deletes all downloads of an account. What belongs to its unsent work lies elsewhere and stays. */
  async clearSite(siteId: string): Promise<void> {
    await this.downloads.stop(siteId);
    // In this order: a full device has no room to note anything before.
    await CoreFile.removeFolder(poolOf(siteId));
    const ids = await this.recordsOf(siteId).clear();
    ids.forEach((id) => CoreEvents.trigger(stateEvent(id), {}, siteId));
  }

  // Files in texts.

  /** The files of sites that a text shows or links to. */
  extractDownloadableFilesFromHtmlAsFakeFileObjects(
    html: string | null | undefined,
  ): CoreDownloadableFile[] {
    return findFilesInHtml(html);
  }

  private async stateOf(siteId: string, source: FileSource): Promise<DownloadStatus> {
    if (this.downloads.isRunning(siteId, source.id)) {
      return DOWNLOADING;
    }
    const file = await this.recordsOf(siteId).get(source.id);

    return !file ? DOWNLOADABLE_NOT_DOWNLOADED : isCurrent(file, source) ? DOWNLOADED : OUTDATED;
  }

  private async forgetSite(siteId: string): Promise<void> {
    const storage = this.storageOf(siteId);
    this.storages.delete(siteId);
    const stopped = Promise.all([this.downloads.stop(siteId), storage.cleanPacks()]);
    await CoreFile.removeFolder(`sites/${siteId}`);
    await stopped;
    // Files that were being written may have come after that. The account may be back, too.
    await storage.whenUnused(async () => {
      if (!(await CoreSites.getSitesIds()).includes(siteId)) {
        await CoreFile.removeFolder(`sites/${siteId}`);
      }
    });
  }

  private async cleanAll(): Promise<void> {
    const siteIds = await CoreSites.getSitesIds();
    siteIds.forEach((siteId) => this.storageOf(siteId));
  }

  private async downloadAll(
    site: CoreSite,
    sources: FileSource[],
    {
      component = '',
      componentId,
      isOnlyShown = false,
    }: { component?: string; componentId?: string | number; isOnlyShown?: boolean },
  ): Promise<void> {
    const records = this.recordsOf(site.id);
    const ids = sources.map(({ id }) => id);
    const owner = ownerOf(component, componentId);
    // From now on, no cleaning deletes those that are here.
    await (isOnlyShown ? records.addPlace(ids, owner) : records.addOwner(ids, owner));
    const known = await records.getAll(ids);

    const missing = sources.filter((source) => !isCurrent(known.get(source.id), source));
    const storage = this.storageOf(site.id);
    await storage.keepFromCleaning(async () => {
      const runs = missing.map((source) => this.download(site, source, known.get(source.id)));
      if (missing.some(({ url }) => isContent(url))) {
        runs.push(preparePackages(site.id));
      }
      await Promise.allSettled(runs);
      if (missing.some(({ id }) => known.has(id))) {
        void storage.cleanPacks();
      }
      await Promise.all(runs);
    });
  }

  private async download(site: CoreSite, source: FileSource, former?: PoolFile): Promise<void> {
    const storage = this.storageOf(site.id);
    const announce = () => CoreEvents.trigger(stateEvent(source.id), {}, site.id);
    const run = this.downloads.run(site, source, ({ path, size, content, isLast }) => {
      const { id, url, timemodified } = source;
      return storage.store(
        { id, url, path, size, timemodified, stale: 0 },
        content,
        former,
        isLast,
      );
    });
    announce();
    try {
      await run;
    } finally {
      announce();
    }
  }

  /** Pictures and the like that somebody has seen online are there again offline, for some weeks. */
  private keepShownFile(
    site: CoreSite,
    { fileurl, timemodified }: CoreDownloadableFile,
    component?: string,
    componentId?: string | number,
  ): void {
    const maxSize = CoreNetwork.isNetworkAccessLimited() ? MEGABYTE / 4 : 2 * MEGABYTE;
    const options = { timemodified, maxSize, isOnlyShown: true };
    this.addToQueueByUrl(site.id, fileurl, component, componentId, options).catch((error) =>
      this.logger.debug('A file that was shown is not kept', error),
    );
  }

  private async removeFiles(siteId: string, files: PoolFile[]): Promise<void> {
    await this.storageOf(siteId).remove(files);
    files.forEach(({ id }) => CoreEvents.trigger(stateEvent(id), {}, siteId));
  }

  private async addressOf(siteId: string, id: string): Promise<string> {
    const file = await this.recordsOf(siteId).get(id);
    if (!file) {
      throw new CoreError(Translate.instant('core.datanotdownloaded'));
    }
    await PrivateFiles.ready();

    return CoreFile.getFileEntryURL({ fullPath: file.path });
  }

  private canDownload(site: CoreSite, url: string): boolean {
    return (
      CoreFile.isAvailable() &&
      site.canDownloadFiles() &&
      !site.isOfflineDisabled() &&
      CoreUrl.isDownloadableUrl(url) &&
      // Interactive contents run, so they have to be the site's own.
      (!isContent(url) || site.containsUrl(url))
    );
  }

  private sourceOf(site: CoreSite, file: CoreDownloadableFile): FileSource {
    const url = CoreUrl.unfixPluginfileURL(file.fileurl, site.getURL()).replace(
      /[?&]forcedownload=\w+$/,
      '',
    );

    return {
      id: hashAsciiStr(CorePluginFileDelegate.removeRevision(url).replace(/\?rev=\w+$/, '')),
      url,
      timemodified: file.timemodified ?? 0,
      size: file.filesize ?? 0,
      relativePath: file.filename && `${file.filepath ?? ''}/${file.filename}`,
    };
  }

  /** Beside the zip itself, which somebody may have downloaded as it is. */
  private unpackedSourceOf(site: CoreSite, file: CoreDownloadableFile): FileSource {
    const source = this.sourceOf(site, file);

    return { ...source, id: packageIdOf(source.id), isUnpacked: true };
  }

  private recordsOf(siteId: string): PoolRecords {
    return this.storageOf(siteId).records;
  }

  private storageOf(siteId: string): PoolStorage {
    let storage = this.storages.get(siteId);
    // Another tab may have removed the account.
    if (!storage || storage.records.isOver) {
      storage = new PoolStorage(siteId);
      this.storages.set(siteId, storage);
      UiZone.runOutside(() => setTimeout(() => storage!.clean(), CLEAN_AFTER));
    }

    return storage;
  }
}

export const CoreFilepool = makeSingleton(CoreFilepoolProvider);

/** Whether a file is an interactive content. */
const isContent = (url: string) =>
  /\.h5p$/i.test(CoreUrl.removeUrlParts(url, ['query', 'fragment']));

/** Web pages that belong together run elsewhere, and that place has to be there too. */
async function preparePackages(siteId: string): Promise<void> {
  const { CorePackages } = await import('@/services/packages/packages');
  await CorePackages.prepare(siteId);
}

const NEVER_CHANGES = { size: 0, timemodified: 0, stale: 0 };

const stateEvent = (fileId: string) => `file_state_${fileId}`;
const packageIdOf = (url: string) => hashAsciiStr(`package ${url}`);
const poolOf = (siteId: string) => `sites/${siteId}/pool`;
const ownerOf = (component: string, componentId: string | number = ''): PoolOwner => ({
  component,
  componentId: String(componentId),
});

/** Whether the copy is the file as the site has it now. */
function isCurrent(file: PoolFile | undefined, source: FileSource): boolean {
  return (
    !!file &&
    !file.stale &&
    file.url === source.url &&
    file.timemodified >= source.timemodified &&
    (!source.folder || file.path.startsWith(`${source.folder}/`))
  );
}
