import type { CoreFormFile } from '@/services/files/file-helper';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import type { CoreOfflineEntry } from '@/services/sync/offline-store';
import { getOwnAuthor } from '@/services/sync/own-author';
import { newOf, withChanges, withoutNew } from '@/services/sync/with-unsent';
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

type AddonModDataAnyEntry = AddonModDataEntry | AddonModDataShownEntry;

/** What waits on this device for a database. */
export class AddonModDataUnsent {
  private constructor(
    /** Entries that the site doesn't have yet, the newest one first. */
    readonly added: AddonModDataShownEntry[],
    private readonly entries: CoreOfflineEntry<AddonModDataWrittenEntry>[],
    private readonly approvals: Map<string, boolean>,
    private readonly deleted: Set<string>,
    private readonly author: number,
  ) {}

  static async read(databaseId: number, siteId: string): Promise<AddonModDataUnsent> {
    const group = String(databaseId);
    const [entries, approvals, deletions] = await Promise.all([
      CoreOfflineSend.getEntries(ENTRY, siteId, group),
      CoreOfflineSend.getEntries(APPROVAL, siteId, group),
      CoreOfflineSend.getEntries(DELETION, siteId, group),
    ]);
    const author = await getOwnAuthor(siteId);
    const added = newOf(entries).map((entry) => ({
      id: Number(entry.id),
      databaseid: databaseId,
      groupid: entry.data.groupId,
      ...author,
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
      entries,
      new Map(
        approvals
          .filter(({ problem }) => problem === null)
          .map(({ id, data }) => [id, data.approve]),
      ),
      new Set(deletions.filter(({ problem }) => problem === null).map(({ id }) => id)),
      author.userid,
    );
  }

  /** Leaves out the entries of the site that are among `added`, as its answer is late or lost. */
  withoutAdded(
    entries: AddonModDataAnyEntry[],
    fields: AddonModDataField[],
  ): AddonModDataAnyEntry[] {
    return withoutNew(entries, this.entries, ({ id, userid, contents, timecreated }, own) => ({
      timecreated,
      isAlike: userid === this.author && titleOf(contents, fields).trim() === own.title.trim(),
      isNamedIn: ({ entryid }: { entryid: number }) => entryid === id,
    }));
  }

  /** Entries of the site as they will be, without those that will be gone. */
  applyTo(entries: AddonModDataAnyEntry[]): AddonModDataShownEntry[] {
    const left = entries.filter(({ id }) => !this.deleted.has(String(id)));

    return withChanges(left, this.entries, (entry, change) => {
      const approved = this.approvals.get(String(entry.id)) ?? entry.approved;

      return {
        ...entry,
        approved,
        ...(approved !== entry.approved && { unsent: { problem: null } }),
        ...(change && writtenIn(change)),
      };
    });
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
