import type { SiteDone, SiteFile, SiteFunction } from '@/services/sites/protocol.contract';

/** Somebody's own files, or those that a site has for everybody. */
export type AddonPrivateFilesRoot = 'my' | 'site';

/** Names a folder. */
export interface AddonPrivateFilesFolderParams {
  contextid: number;
  component: string;
  filearea: string;
  itemid: number;
  /** As in "/Homework/Biology/". */
  filepath: string;
  filename: string;
}

/** A file, or a folder, which has no address. */
export interface AddonPrivateFilesEntry extends AddonPrivateFilesFolderParams, Partial<SiteFile> {
  filename: string;
  filepath: string;
  isdir: boolean;
}

export interface AddonPrivateFilesQuotaInfo {
  filecount: number;
  /** In bytes; files that only point to others don't count. */
  filesizewithoutreferences: number;
}

declare global {
  interface SiteFunctions {
    /** What is in a folder; without one, at the top. */
    core_files_get_files: SiteFunction<
      { root: AddonPrivateFilesRoot; folder?: AddonPrivateFilesFolderParams },
      { files: AddonPrivateFilesEntry[] }
    >;
    core_files_get_private_files_info: SiteFunction<
      Record<never, never>,
      AddonPrivateFilesQuotaInfo
    >;
    /** Takes the files of a draft area. A name that is taken gets a number. */
    core_files_add_private_files: SiteFunction<{ draftitemid: number }, SiteDone>;
    /** Deletes files, and folders with all that is in them. */
    core_files_delete_private_files: SiteFunction<
      { files: { filepath: string; filename: string; isdir: boolean }[] },
      SiteDone
    >;
  }
}
