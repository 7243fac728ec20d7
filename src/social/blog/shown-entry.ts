import type { CoreFormFile } from '@/services/files/file-helper';
import type { CoreDeletedItem } from '@/services/sync/item-deletion';
import type { CoreOfflineEntry } from '@/services/sync/offline-store';
import { getOwnAuthor } from '@/services/sync/own-author';
import { type CoreUnsentItems, getUnsentItems, withUnsent } from '@/services/sync/unsent-items';
import { newOf, withoutNew } from '@/services/sync/with-unsent';
import { type AddonBlogWrittenEntry, contentOf, ENTRY, isIn } from './blog-offline';
import type { AddonBlogEntriesFilter, AddonBlogEntry } from './blog.contract';

/** An entry as somebody sees it: as the site has it, with what waits on this device. */
export interface AddonBlogShownEntry extends Omit<AddonBlogEntry, 'id' | 'attachmentfiles'> {
  /** Nothing while the site doesn't have it. */
  id?: number;
  /** What names it in the path of its editor. */
  slug: string;
  attachmentfiles: CoreFormFile[];
  /** There when the site doesn't have it yet, or not as it is now. */
  unsent?: CoreOfflineEntry<AddonBlogWrittenEntry>;
  /** There when it will be deleted once there is a connection. */
  deletion?: CoreOfflineEntry<CoreDeletedItem>;
}

/** What the site doesn't know yet about the entries that a person writes. */
export class AddonBlogUnsentWork {
  private constructor(
    private readonly unsent: CoreUnsentItems<AddonBlogWrittenEntry>,
    private readonly author: Pick<AddonBlogEntry, 'userid' | 'userfullname' | 'userpictureurl'>,
  ) {}

  static async read(siteId: string): Promise<AddonBlogUnsentWork> {
    const unsent = await getUnsentItems(ENTRY, siteId);

    return new AddonBlogUnsentWork(unsent, await getOwnAuthor(siteId));
  }

  get isEmpty(): boolean {
    return !this.all.length;
  }

  /** Whether there is something that the site hasn't refused. */
  get waits(): boolean {
    return this.all.some(({ problem }) => problem === null);
  }

  private get all(): CoreOfflineEntry[] {
    return [...this.unsent.written, ...this.unsent.deletions];
  }

  /** The new entries that belong into a list, the newest first. */
  getNewEntries(filter: AddonBlogEntriesFilter): AddonBlogShownEntry[] {
    return newOf(this.unsent.written)
      .filter(({ data }) => isIn(filter, this.author.userid, data))
      .map((unsent) => ({
        ...this.author,
        ...withText(unsent),
        created: Math.floor(unsent.created / 1000),
        lastmodified: 0,
        tags: [],
        uniquehash: '',
      }));
  }

  /** The entries of the site with what waits for them. */
  addTo(entries: AddonBlogEntry[]): AddonBlogShownEntry[] {
    const others = withoutNew(entries, this.unsent, ({ id, userid, subject, created }, own) => ({
      timecreated: created,
      isAlike: userid === this.author.userid && subject === own.subject,
      isNamedIn: ({ entryid }: { entryid: number }) => entryid === id,
    }));

    return withUnsent(others, this.unsent, (entry, change) => ({
      ...entry,
      slug: String(entry.id),
      ...(change && withText(change)),
    }));
  }
}

const withText = (unsent: CoreOfflineEntry<AddonBlogWrittenEntry>) => ({
  ...contentOf(unsent),
  slug: unsent.id,
  unsent,
});
