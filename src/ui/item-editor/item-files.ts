import type { CoreFormFile, CoreSiteFile } from '@/services/files/file-helper';
import { haveOtherFiles, joinFileLists, nameAsSent, nameOfFile } from '@/services/files/file-lists';
import { isLocalFile } from '@/services/util/local-file';

/*
 * Files in versions of an item. Those that were added here and elsewhere come together, and those that somebody has taken out stay
 * away: saving takes away no file that came to the site meanwhile.
 */

export interface WithFiles {
  files?: CoreFormFile[];
  /** To which fields they belong, where there are several: then people have either list. */
  fileFields?: unknown;
}

export const hasOneList = (version: object): boolean => !('fileFields' in version);

/** The same with a list of files of its own: those in forms change in place. */
export function withOwnList<Item extends object>(item: Item): Item {
  const { files } = item as WithFiles;

  return { ...item, ...(files && { files: [...files] }) };
}

export const localFilesIn = ({ files = [] }: WithFiles): CoreFormFile[] =>
  files.filter(isLocalFile);

/** The files of this device, as the site will call them. */
export const toBeSent = ({ files = [] }: WithFiles): CoreFormFile[] =>
  nameAsSent(files).filter(isLocalFile);

/** A version with the files that came to the site since it had the `former` ones, and without those that went there. */
export function joinFiles<Version extends WithFiles>(
  version: Version,
  former?: CoreFormFile[],
  { files: onSite, fileFields }: WithFiles = {},
): Version {
  const { files } = version;
  if (!files || !former || !onSite) {
    return version;
  }
  if (hasOneList(version)) {
    return { ...version, files: joinFileLists(former, files, onSite) };
  }

  // One that has left without an answer counts as known: it stays until the site has it.
  return haveOtherFiles(former, files) || lacksSentFile({ files: onSite }, files)
    ? version
    : { ...version, files: onSite, fileFields };
}

/** The same for an older version: it doesn't lack what was added and sent since. */
export const knownTo = (version: WithFiles, former?: CoreFormFile[]): CoreFormFile[] | undefined =>
  former?.filter((file) => !lacksSentFile(version, [file]));

/** Whether somebody has taken out a file again that may have reached the site from here. */
export function lacksSentFile(version: WithFiles, former: CoreFormFile[] = []): boolean {
  const names = nameAsSent(version.files ?? []).map(nameOfFile);

  return localFilesIn({ files: former }).some((file) => !names.includes(nameOfFile(file)));
}

/** Where it isn't known which files the site had when somebody began with this version, their time tells. */
export function guessFormer(
  { files = [], timemodified: newest }: WithFiles & { timemodified: number },
  timemodified: number,
  version: object = {},
): CoreFormFile[] {
  const isOld = (file: CoreFormFile) =>
    newest === timemodified || !((file as CoreSiteFile).timemodified! > timemodified);

  return [...localFilesIn(version), ...files.filter(isOld)];
}
