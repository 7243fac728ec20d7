import type { SiteFile } from '../../src/services/sites/protocol.contract.ts';
import type { Call } from '../feature.ts';
import { draftFiles } from './drafts.ts';
import { type FileRequest, fileUrl, mimetypeOf } from './files.ts';
import { refuse } from './refusal.ts';
import type { DemoSite } from './site.ts';

/** A file that belongs to something that people have made. */
export interface Attachment {
  filename: string;
  content: Uint8Array | string;
  modified: number;
}

/** The files that somebody has uploaded for what they write now; none without an id. */
export function takeDrafts({ site, user }: Call, draftid = 0, most = Infinity): Attachment[] {
  const files = draftid ? draftFiles(site, user, draftid) : [];
  if (files.length > most) {
    refuse('toomanyfiles', {
      en: `There can be at most ${most} files.`,
      id: `Paling banyak ${most} berkas.`,
    });
  }
  return files.map(({ filename, content, modified }) => ({ filename, content, modified }));
}

/** How the site's answers tell of such files. `place` is where the feature's `files` finds them. */
export const attachmentRecords = (
  site: DemoSite,
  place: Omit<FileRequest, 'path' | 'user'>,
  files: Attachment[],
): SiteFile[] =>
  files.map(({ filename, content, modified }) => ({
    filename,
    filepath: '/',
    filesize: Buffer.byteLength(content),
    fileurl: fileUrl(site, { ...place, path: filename }),
    timemodified: Math.floor(modified),
    mimetype: mimetypeOf(filename).split(';')[0],
  }));
