/*
 * Reads folders of files from a site, changes them, and turns a folder into text and back. Every
 * folder is read through one private method, which stores the answer under a key made of root and
 * folder. Invalidating builds its key with the same function, so a change to the key reaches both.
 * Deleting and adding invalidate nothing here; there are separate methods for a folder and for the
 * info. The checks of what is allowed look at the current site, while reads and writes accept a
 * site's id.
 */
import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { requireDone } from '@/services/sites/failures';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import type {
  AddonPrivateFilesEntry,
  AddonPrivateFilesFolderParams,
  AddonPrivateFilesQuotaInfo,
  AddonPrivateFilesRoot,
} from './private-files.contract';

const INFO_KEY = 'AddonPrivateFiles:info';

/** The files that people keep on a site for themselves, and those that it has for everybody. */
@Injectable({ providedIn: 'root' })
export class AddonPrivateFilesProvider {
  /** Own the copies on this device. */
  static readonly PRIVATE_FILES_COMPONENT = 'CoreFilesMy';
  static readonly SITE_FILES_COMPONENT = 'CoreFilesSite';

  async isPluginEnabled(): Promise<boolean> {
    return this.canViewSiteFiles();
  }

  canViewPrivateFiles(): boolean {
    const site = CoreSites.getCurrentSite();

    // A missing site or missing info counts as no, because the chain then ends in undefined.
    return this.canViewSiteFiles() && !!site?.getInfo()?.usercanmanageownfiles;
  }

  canViewSiteFiles(): boolean {
    return isOffered('core_files_get_files');
  }

  canUploadFiles(): boolean {
    const info = CoreSites.getCurrentSite()?.getInfo();

    // Only an explicit false in the info forbids uploading. When the field is missing, the other
    // two conditions decide.
    return (
      this.canViewPrivateFiles() &&
      info?.uploadfiles !== false &&
      isOffered('core_files_add_private_files')
    );
  }

  async canDeletePrivateFiles(): Promise<boolean> {
    return this.canViewPrivateFiles() && isOffered('core_files_delete_private_files');
  }

  getPrivateFiles(options?: CoreSitesCommonWSOptions): Promise<AddonPrivateFilesEntry[]> {
    return this.readFolder('my', undefined, options);
  }

  getSiteFiles(options?: CoreSitesCommonWSOptions): Promise<AddonPrivateFilesEntry[]> {
    return this.readFolder('site', undefined, options);
  }

  /**
   * The folder doesn't tell which root it belongs to. One of the site's files needs 'site' here,
   * else it is asked for and stored under 'my'.
   */
  getFiles(
    folder: AddonPrivateFilesFolderParams,
    root: AddonPrivateFilesRoot = 'my',
    options?: CoreSitesCommonWSOptions,
  ): Promise<AddonPrivateFilesEntry[]> {
    return this.readFolder(root, folder, options);
  }

  /** How much of their room the person's files take. */
  async getPrivateFilesInfo(
    options: CoreSitesCommonWSOptions = {},
  ): Promise<AddonPrivateFilesQuotaInfo> {
    const site = await CoreSites.getSite(options.siteId);

    return site.read(
      'core_files_get_private_files_info',
      {},
      { cacheKey: INFO_KEY, ...CoreSites.getReadingStrategyPreSets(options.readingStrategy) },
    );
  }

  /**
   * Concerns the key of one folder. Without a folder that is the top of the root, as in
   * "AddonPrivateFiles:files:my:".
   */
  async invalidateDirectory(
    root: AddonPrivateFilesRoot = 'my',
    folder?: AddonPrivateFilesFolderParams,
    siteId?: string,
  ): Promise<void> {
    await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(folderKey(root, folder));
  }

  async invalidatePrivateFilesInfoForUser(siteId?: string): Promise<void> {
    await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(INFO_KEY);
  }

  /** Deletes files on the site, and folders with all that is in them. */
  async deleteFiles(entries: AddonPrivateFilesEntry[], siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    // Entries carry more fields than the site's function declares, so just these three are sent.
    const files = entries.map(({ filepath, filename, isdir }) => ({ filepath, filename, isdir }));
    requireDone(await site.write('core_files_delete_private_files', { files }));
  }

  /** Adds the files of a draft area to the person's own. */
  async addFiles(draftitemid: number, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    requireDone(await site.write('core_files_add_private_files', { draftitemid }));
  }

  private async readFolder(
    root: AddonPrivateFilesRoot,
    folder?: AddonPrivateFilesFolderParams,
    { siteId, readingStrategy }: CoreSitesCommonWSOptions = {},
  ): Promise<AddonPrivateFilesEntry[]> {
    const site = await CoreSites.getSite(siteId);
    // Spreading undefined adds nothing, so at the top the request has no `folder` field at all.
    const { files } = await site.read(
      'core_files_get_files',
      { root, ...(folder && { folder }) },
      {
        cacheKey: folderKey(root, folder),
        ...CoreSites.getReadingStrategyPreSets(readingStrategy),
      },
    );

    return files;
  }
}

export const AddonPrivateFiles = makeSingleton(AddonPrivateFilesProvider);

/**
 * The methods above may use this constant because they read it when they are called, not when the
 * class is defined.
 */
const isOffered = (wsFunction: string) => !!CoreSites.getCurrentSite()?.wsAvailable(wsFunction);

const folderKey = (root: AddonPrivateFilesRoot, folder?: AddonPrivateFilesFolderParams) =>
  `AddonPrivateFiles:files:${root}:${folder ? writeFolder(folder) : ''}`;

/** A folder's place in an address, which opens it again when it is copied. */
export const writeFolder = ({
  contextid,
  component,
  filearea,
  itemid,
  filepath,
  filename,
}: AddonPrivateFilesFolderParams): string =>
  `${contextid}:${component}:${filearea}:${itemid}:${filepath}${filename}`;

/** Nothing when no folder is named so. */
export function readFolder(text = ''): AddonPrivateFilesFolderParams | undefined {
  // "5:user:private:0:/Homework/Biology/" gives 5, "user", "private", 0, the path
  // "/Homework/Biology/" and an empty filename. The path runs to the last slash and may hold
  // colons, which component and filearea may not. Without a match, the empty array leaves all
  // parts undefined.
  const [, contextid, component, filearea, itemid, filepath, filename] =
    /^(\d+):([^:]*):([^:]*):(\d+):(.*\/)([^/]*)$/s.exec(text) ?? [];

  // Still a text here, so a contextid of "0" is truthy and counts as a match.
  return contextid
    ? {
        contextid: Number(contextid),
        component,
        filearea,
        itemid: Number(itemid),
        filepath,
        filename,
      }
    : undefined;
}
