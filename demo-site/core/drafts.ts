import type { SiteUploadedFile } from '../../src/services/sites/protocol.contract.ts';
import type { Person } from './people.ts';
import { refuse } from './refusal.ts';
import type { DemoSite, DraftFile } from './site.ts';

export const uploadLimit = 20 * 1024 * 1024;

/** Puts a file into somebody's draft area; 0 makes a new one. A file of the same name is replaced. */
export function saveDraft(
  site: DemoSite,
  user: Person,
  itemid: number,
  filename: string,
  content: Uint8Array,
): SiteUploadedFile {
  const name = filename.replace(/[\\/\p{Cc}]/gu, '').replace(/^\.+/, '');
  if (!name || site.state.drafts.some((file) => isForeign(file, itemid, user))) {
    refuse('invalidparameter');
  }
  if (content.length > uploadLimit) {
    refuse('filetoolarge');
  }
  const area = itemid || newDraftArea(site);
  site.state.drafts = site.state.drafts.filter(
    (file) => file.itemid !== area || file.filename !== name,
  );
  site.state.drafts.push({
    itemid: area,
    userid: user.id,
    filename: name,
    content,
    modified: site.now,
  });
  return { itemid: area, filename: name, filesize: content.length };
}

/** The id of an area that nobody has had before. */
export function newDraftArea(site: DemoSite): number {
  const used = site.state.drafts.map((file) => file.itemid);
  site.state.lastDraftArea = 1 + Math.max(1000, site.state.lastDraftArea ?? 0, ...used);

  return site.state.lastDraftArea;
}

export function deleteDrafts(site: DemoSite, user: Person, itemid: number, names: string[]): void {
  const deleted = draftFiles(site, user, itemid).filter((file) => names.includes(file.filename));
  site.state.drafts = site.state.drafts.filter((file) => !deleted.includes(file));
}

/** The files that somebody has put into a draft area of theirs. */
export function draftFiles(site: DemoSite, user: Person, itemid: number): DraftFile[] {
  return site.state.drafts.filter((file) => file.itemid === itemid && file.userid === user.id);
}

function isForeign(file: DraftFile, itemid: number, user: Person): boolean {
  return file.itemid === itemid && file.userid !== user.id;
}
