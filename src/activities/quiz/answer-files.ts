import type { CoreFormFile } from '@/services/files/file-helper';
import { CoreFileUploader } from '@/services/files/file-uploader';
import { CoreUtils } from '@/services/util/utils';

/** Sites empty draft areas after some days. */
const REUSED_FOR = 3_600_000;

/** Where the files of an answer are on the site, by account and field. */
const areas = new Map<string, { files: string; itemid: number; time: number }>();

/**
 * Puts the files of an answer into a draft area, and answers its id. While somebody writes, the answer is saved again and
 * again: what was uploaded for it already isn't uploaded anew.
 */
export async function uploadAnswerFiles(
  siteId: string,
  field: string,
  list: CoreFormFile[],
): Promise<number> {
  const key = `${siteId} ${field}`;
  const files = JSON.stringify(list.map(originOf));
  const area = areas.get(key);
  if (area?.files === files && Date.now() - area.time < REUSED_FOR) {
    return area.itemid;
  }
  const itemid = await CoreFileUploader.uploadOrReuploadFiles(list, '', '', siteId);
  areas.set(key, { files, itemid, time: Date.now() });

  return itemid;
}

/** Each save may send another copy of the file that somebody has added. */
const originOf = (file: CoreFormFile) =>
  CoreUtils.isFileEntry(file) ? (file.from ?? file.fullPath) : [file.fileurl, file.timemodified];
