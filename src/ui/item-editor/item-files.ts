import type { CoreFormFile, CoreSiteFile } from '@/services/files/file-helper';
import { CoreFileUploader } from '@/services/files/file-uploader';
import { CoreUtils } from '@/services/util/utils';

export interface WithFiles {
  files?: CoreFormFile[];
  /** To which fields they belong, where there are several. */
  fileFields?: unknown;
}

/** The same with a list of files of its own: those in forms change in place. */
export function withOwnList<Item extends object>(item: Item): Item {
  const { files } = item as WithFiles;

  return { ...item, ...(files && { files: [...files] }) };
}

type OnSite = WithFiles & { timemodified: number };

/**
 * The files on which all versions of an item build here. They tell what somebody has added and taken out, and what others have:
 * saving takes away no file that came to the site meanwhile.
 */
export class ItemFiles {
  /** Those that the site had, and those that it may have from here; nothing while that isn't known. */
  former?: CoreFormFile[];

  /** What is sent may arrive, though its answer gets lost. */
  noteSending(item: object): void {
    this.former &&= [...this.former, ...localFilesIn(item)];
  }

  /** Whether the site has the files of this version already. */
  areOnSite(item: object): boolean {
    const { files } = item as WithFiles;
    const { former } = this;

    return (
      !!files &&
      !!former &&
      !localFilesIn(item).length &&
      !CoreFileUploader.areFileListDifferent(former, files)
    );
  }

  /**
   * From now on, all versions build on what the site has. Answers what they have built on so far; nothing where they are newer.
   * `timemodified` and `filled` belong to the version in the form.
   */
  follow(onSite: OnSite, timemodified: number, filled: object): CoreFormFile[] | undefined {
    if (onSite.timemodified < timemodified) {
      return undefined;
    }
    const former = this.former ?? guessFormer(onSite, timemodified, filled);
    // What was sent from here may arrive later.
    this.former = [...(onSite.files ?? []), ...localFilesIn({ files: former })];

    return former;
  }
}

const localFilesIn = ({ files = [] }: WithFiles): CoreFormFile[] =>
  files.filter((file) => CoreUtils.isFileEntry(file));

/** Where it isn't known which files the site had when somebody began with this version, their time tells. */
export function guessFormer(
  { files = [], timemodified: newest }: OnSite,
  timemodified: number,
  version: object = {},
): CoreFormFile[] {
  const isOld = (file: CoreFormFile) =>
    newest === timemodified || !((file as CoreSiteFile).timemodified! > timemodified);

  return [...localFilesIn(version), ...files.filter(isOld)];
}
