import type { CoreFormFile } from '@/services/files/file-helper';
import { type CoreDeletedItem, deletionOf } from '@/services/sync/item-deletion';
import { CoreOfflineSend, type CoreOfflineWork } from '@/services/sync/offline-send';
import type { CoreOfflineEntry } from '@/services/sync/offline-store';
import { getOwnAuthor } from '@/services/sync/own-author';
import {
  newOf,
  waitingOf,
  withChanges,
  withDeletions,
  withoutNew,
} from '@/services/sync/with-unsent';
import type { CoreRatingInfo } from '@/social/rating/rating.contract';
import type { CoreItemOnDevice } from '@/ui/not-sent/item-state';
import {
  type AddonModDataInput,
  type AddonModDataWrittenEntry,
  APPROVAL,
  ENTRY,
  filesOfField,
} from './data-sync';
import type { AddonModDataContent, AddonModDataEntry, AddonModDataField } from './data.contract';
import { titleOf } from './search/find';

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
    private readonly entries: CoreOfflineEntry<AddonModDataWrittenEntry>[],
    private readonly approvals: Map<string, CoreOfflineEntry<{ approve: boolean }>>,
    private readonly deletions: CoreOfflineEntry<CoreDeletedItem>[],
    private readonly author: number,
  ) {}

  /** With an answer of the site also what was sent since it was asked for that, be it a list or one entry. */
  static async read(
    databaseId: number,
    siteId: string,
    answer?: object,
    entryId?: number,
  ): Promise<AddonModDataUnsent> {
    const group = String(databaseId);
    const isAbout = ({ id }: { id: string }) => !entryId || id === String(entryId);
    const getShown = <Data>(work: CoreOfflineWork<Data>) =>
      CoreOfflineSend.getShown(work, siteId, group, answer, isAbout);
    const [entries, approvals, deletions] = await Promise.all([
      getShown(ENTRY),
      getShown(APPROVAL),
      getShown(deletionOf(ENTRY)),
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
        approvals.filter(({ problem }) => problem === null).map((entry) => [entry.id, entry]),
      ),
      deletions,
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

  /** Entries of the site as they will be. */
  applyTo(entries: AddonModDataAnyEntry[]): AddonModDataShownEntry[] {
    const changed = withChanges(entries, this.entries, (entry, change) => {
      const approval = this.approvals.get(String(entry.id));
      const { approve: approved = entry.approved } = approval?.data ?? {};

      return {
        ...entry,
        approved,
        ...(approved !== entry.approved && { unsent: waitingOf(approval) }),
        ...(change && writtenIn(change)),
      };
    });

    return withDeletions(changed, this.deletions);
  }
}

const writtenIn = (entry: CoreOfflineEntry<AddonModDataWrittenEntry>) => ({
  contents: contentsOf(entry.data, entry.files),
  unsent: waitingOf(entry),
});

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
