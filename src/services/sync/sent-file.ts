import { CoreFile } from '@/services/files/file';
import { CoreFileHelper, type CoreFormFile } from '@/services/files/file-helper';
import { CoreMimetypeUtils } from '@/services/files/mimetype-utils';
import type { SiteFile } from '@/services/sites/protocol.contract';
import { type CoreLocalFile, CoreUtils } from '@/services/util/utils';

/**
 * A file of something that was just sent, as it stands in answers of the site until the site tells of its own copy. One of
 * this device is both: a record of the site, whose address leads to the file here, and a file of `CoreFile`. So it opens for
 * whoever reads the answer, and can be sent again.
 */
export type CoreSentFile = SiteFile & Partial<CoreLocalFile>;

export async function toSentFile(file: CoreFormFile): Promise<CoreSentFile> {
  if (!CoreUtils.isFileEntry(file)) {
    const { offline, ...known } = file;
    const filename = CoreFileHelper.getFilenameFromPath(file) ?? '';
    return { ...describe(filename), filesize: 0, timemodified: 0, ...known };
  }
  const { name, fullPath } = file;
  const { size, modificationTime } = await CoreFile.getMetadata(file);

  return {
    ...describe(name),
    ...{ name, fullPath, fileurl: CoreFile.getFileEntryURL(file), filesize: size },
    timemodified: Math.floor(modificationTime.getTime() / 1000),
  };
}

const describe = (filename: string) => ({
  filename,
  filepath: '/',
  mimetype: CoreMimetypeUtils.getMimeType(CoreMimetypeUtils.getFileExtension(filename)) ?? '',
});
