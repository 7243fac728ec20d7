import type { CoreFormFile } from '@/services/files/file-helper';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import type { CoreOfflineEntry } from '@/services/sync/offline-store';
import { getOwnAuthor } from '@/services/sync/own-author';
import { type CoreUnsentItems, getUnsentItems, withUnsent } from '@/services/sync/unsent-items';
import { newOf, withoutNew } from '@/services/sync/with-unsent';
import type { CoreRatingInfo } from '@/social/rating/rating.contract';
import type { CoreItemOnDevice } from '@/ui/not-sent/item-state';
import { APPROVAL, ENTRY } from './data-sync';
import type {
  AddonModDataContent,
  AddonModDataEntry,
  AddonModDataField,
  AddonModDataRecord,
} from './data.contract';
import { titleOf } from './search/find';
import { type AddonModDataWrittenEntry, contentsOf, isApprovedAtOnce } from './written-entry';

export interface AddonModDataShownContent extends Omit<AddonModDataContent, 'files'> {
  files: CoreFormFile[];
}

/** An entry as somebody sees it: as the site has it, with what waits on this device. */
export interface AddonModDataShownEntry
  extends Omit<AddonModDataEntry, 'contents'>, CoreItemOnDevice {
  contents: AddonModDataShownContent[];
  /** Absent where nobody rates. */
  ratinginfo?: CoreRatingInfo;
}

type AddonModDataAnyEntry = AddonModDataEntry | AddonModDataShownEntry;

/** What waits on this device for a database. */
export class AddonModDataUnsent {
  private constructor(
    /** Entries that the site's own lack, the newest one first. */
    readonly added: AddonModDataShownEntry[],
    private readonly unsent: CoreUnsentItems<AddonModDataWrittenEntry>,
    private readonly approvals: Map<string, CoreOfflineEntry<{ approve: boolean }>>,
    private readonly author: number,
  ) {}

  static async read(database: AddonModDataRecord, siteId: string): Promise<AddonModDataUnsent> {
    const group = String(database.id);
    const [unsent, approvals] = await Promise.all([
      getUnsentItems(ENTRY, siteId, group),
      CoreOfflineSend.getEntries(APPROVAL, siteId, group),
    ]);
    const author = await getOwnAuthor(siteId);
    const added = newOf(unsent.written).map((entry) => ({
      id: Number(entry.id),
      databaseid: database.id,
      groupid: entry.data.groupId,
      ...author,
      timecreated: Math.floor(entry.created / 1000),
      timemodified: Math.floor(entry.saved / 1000),
      approved: isApprovedAtOnce(database),
      canedit: true,
      commentcount: 0,
      tags: [],
      ...writtenIn(entry),
    }));

    return new AddonModDataUnsent(
      added,
      unsent,
      new Map(
        approvals.filter(({ problem }) => problem === null).map((entry) => [entry.id, entry]),
      ),
      author.userid,
    );
  }

  /** Leaves out the entries of the site that are among `added`, as its answer is late or lost. */
  withoutAdded(
    entries: AddonModDataAnyEntry[],
    fields: AddonModDataField[],
  ): AddonModDataAnyEntry[] {
    return withoutNew(entries, this.unsent, ({ id, userid, contents, timecreated }, own) => ({
      timecreated,
      isAlike: userid === this.author && titleOf(contents, fields).trim() === own.title.trim(),
      isNamedIn: ({ entryid }: { entryid: number }) => entryid === id,
    }));
  }

  /** Entries of the site as they will be. */
  applyTo(entries: AddonModDataAnyEntry[]): AddonModDataShownEntry[] {
    return withUnsent(entries, this.unsent, (entry, change) => {
      const approval = this.approvals.get(String(entry.id));
      const { approve: approved = entry.approved } = approval?.data ?? {};

      return {
        ...entry,
        approved,
        ...(approved !== entry.approved && { unsent: approval }),
        ...(change && writtenIn(change)),
      };
    });
  }
}

const writtenIn = (entry: CoreOfflineEntry<AddonModDataWrittenEntry>) => ({
  contents: contentsOf(entry.data, entry.files),
  unsent: entry,
});
