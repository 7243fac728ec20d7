import type { CoreFormFile } from '@/services/files/file-helper';
import { CoreSites } from '@/services/sites/sites';
import { hasBecome } from '@/services/sync/has-become';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import type { CoreOfflineEntry } from '@/services/sync/offline-store';
import type { CoreRatingInfo } from '@/social/rating/rating.contract';
import {
  type AddonModDataInput,
  type AddonModDataWrittenEntry,
  APPROVAL,
  DELETION,
  ENTRY,
  filesOfField,
} from './data-sync';
import type { AddonModDataContent, AddonModDataEntry, AddonModDataField } from './data.contract';
import { titleOf } from './search/find';

export interface AddonModDataShownContent extends Omit<AddonModDataContent, 'files'> {
  files: CoreFormFile[];
}

/** An entry as somebody sees it: as the site has it, with what waits on this device. */
export interface AddonModDataShownEntry extends Omit<AddonModDataEntry, 'contents'> {
  contents: AddonModDataShownContent[];
  /** Absent where nobody rates. */
  ratinginfo?: CoreRatingInfo;
  /** There when the site doesn't have it yet, or not as it is now; with the reason of a refusal. */
  unsent?: { problem: string | null; isBeingSent?: boolean };
}

/** What waits on this device for a database. */
export class AddonModDataUnsent {
  private constructor(
    /** Entries that the site doesn't have yet, the newest one first. */
    readonly added: AddonModDataShownEntry[],
    private readonly changes: Map<string, CoreOfflineEntry<AddonModDataWrittenEntry>>,
    private readonly approvals: Map<string, boolean>,
    private readonly deleted: Set<string>,
  ) {}

  static async read(databaseId: number, siteId: string): Promise<AddonModDataUnsent> {
    const group = String(databaseId);
    const [entries, approvals, deletions] = await Promise.all([
      CoreOfflineSend.getEntries(ENTRY, siteId, group),
      CoreOfflineSend.getEntries(APPROVAL, siteId, group),
      CoreOfflineSend.getEntries(DELETION, siteId, group),
    ]);
    const author = (await CoreSites.getSite(siteId)).getInfo()!;
    const added = entries
      .filter(({ id }) => Number(id) < 0)
      .reverse()
      .map((entry) => ({
        id: Number(entry.id),
        databaseid: databaseId,
        groupid: entry.data.groupId,
        userid: author.userid,
        userfullname: author.fullname,
        userpictureurl: author.userpictureurl,
        timecreated: Math.floor(entry.created / 1000),
        timemodified: Math.floor(entry.saved / 1000),
        approved: true,
        canedit: true,
        commentcount: 0,
        tags: [],
        ...writtenIn(entry),
      }));

    return new AddonModDataUnsent(
      added,
      new Map(entries.map((entry) => [entry.id, entry])),
      new Map(
        approvals
          .filter(({ problem }) => problem === null)
          .map(({ id, data }) => [id, data.approve]),
      ),
      new Set(deletions.filter(({ problem }) => problem === null).map(({ id }) => id)),
    );
  }

  /** Whether an entry of the site is one of `added`, as the site's answer is late or lost. */
  has(
    { id, userid, contents, timecreated }: AddonModDataShownEntry,
    fields: AddonModDataField[],
  ): boolean {
    return this.added.some((own) => {
      const unsent = this.changes.get(String(own.id))!;

      return hasBecome(unsent, {
        timecreated,
        isAlike:
          userid === own.userid && titleOf(contents, fields).trim() === unsent.data.title.trim(),
        isNamedIn: ({ entryid }: { entryid: number }) => entryid === id,
      });
    });
  }

  /** An entry of the site as it will be; nothing when it will be gone. */
  apply(entry: AddonModDataEntry | AddonModDataShownEntry): AddonModDataShownEntry | undefined {
    const id = String(entry.id);
    if (this.deleted.has(id)) {
      return undefined;
    }
    const change = this.changes.get(id);
    const approved = this.approvals.get(id) ?? entry.approved;

    return {
      ...entry,
      approved,
      ...(approved !== entry.approved && { unsent: { problem: null } }),
      ...(change && writtenIn(change)),
    };
  }
}

function writtenIn({
  data,
  files,
  problem,
  isBeingSent,
}: CoreOfflineEntry<AddonModDataWrittenEntry>) {
  return { contents: contentsOf(data, files), unsent: { problem, isBeingSent } };
}

/** What somebody has filled in, field by field. */
export const contentsOf = (
  { values, fileFields }: AddonModDataInput,
  files: CoreFormFile[],
): AddonModDataShownContent[] =>
  Object.entries(values).map(([id, value]) => ({
    fieldid: Number(id),
    value,
    files: filesOfField(Number(id), fileFields, files),
  }));
