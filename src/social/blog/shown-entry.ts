import type { CoreFormFile } from '@/services/files/file-helper';
import type { CoreDeletedItem } from '@/services/sync/item-deletion';
import { siteIdOf } from '@/services/sync/item-ids';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import type { CoreOfflineEntry } from '@/services/sync/offline-store';
import { getOwnAuthor } from '@/services/sync/own-author';
import {
  newOf,
  waitingOf,
  withChanges,
  withDeletions,
  withoutNew,
} from '@/services/sync/with-unsent';
import { type AddonBlogWrittenEntry, DELETED_ENTRY, ENTRY } from './blog-offline';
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
    private readonly entries: CoreOfflineEntry<AddonBlogWrittenEntry>[],
    private readonly deletions: CoreOfflineEntry<CoreDeletedItem>[],
    private readonly author: Pick<AddonBlogEntry, 'userid' | 'userfullname' | 'userpictureurl'>,
  ) {}

  /** With an answer of the site also what was sent since it was asked for that. */
  static async read(siteId: string, answer?: object): Promise<AddonBlogUnsentWork> {
    const [entries, deletions, author] = await Promise.all([
      CoreOfflineSend.getShown(ENTRY, siteId, undefined, answer),
      CoreOfflineSend.getShown(DELETED_ENTRY, siteId, undefined, answer),
      getOwnAuthor(siteId),
    ]);

    return new AddonBlogUnsentWork(entries, deletions, author);
  }

  get isEmpty(): boolean {
    return !this.entries.length && !this.deletions.length;
  }

  /** Whether there is something that the site hasn't refused. */
  get waits(): boolean {
    return [...this.entries, ...this.deletions].some(({ problem }) => problem === null);
  }

  /** The new entries that belong into a list, the newest first. */
  getNewEntries(filter: AddonBlogEntriesFilter): AddonBlogShownEntry[] {
    const { userid = this.author.userid, courseid, cmid, entryid, groupid, tagid } = filter;
    const isElsewhere = userid !== this.author.userid || entryid || groupid || tagid;

    return newOf(this.entries)
      .filter(({ data }) => {
        const isAbout =
          (!courseid || data.courseid === courseid) && (!cmid || data.coursemoduleid === cmid);
        return !isElsewhere && isAbout;
      })
      .map((unsent) => ({
        ...this.author,
        ...contentOf(unsent),
        id: siteIdOf(unsent.id),
        created: Math.floor(unsent.created / 1000),
        lastmodified: 0,
        tags: [],
        uniquehash: '',
      }));
  }

  /** The entries of a page of the site, with what waits for them, and with those that the site hasn't told of yet. */
  addTo(
    entries: AddonBlogEntry[],
    filter: AddonBlogEntriesFilter,
    page: number,
  ): AddonBlogShownEntry[] {
    const others = withoutNew(entries, this.entries, ({ id, userid, subject, created }, own) => ({
      timecreated: created,
      isAlike: userid === this.author.userid && subject === own.subject,
      isNamedIn: ({ entryid }: { entryid: number }) => entryid === id,
    }));
    const sent = page ? [] : this.getNewEntries(filter).filter(({ id }) => id);
    const changed = withChanges(others, this.entries, (entry, change) => ({
      ...entry,
      slug: String(entry.id),
      ...(change && contentOf(change)),
    }));

    return withDeletions([...sent, ...changed], this.deletions);
  }
}

function contentOf(unsent: CoreOfflineEntry<AddonBlogWrittenEntry>) {
  const { subject, summary, publishstate, courseid, coursemoduleid } = unsent.data;
  const text = { subject, summary, publishstate, courseid, coursemoduleid };

  return {
    ...text,
    slug: unsent.id,
    attachmentfiles: unsent.files,
    unsent: waitingOf(unsent),
  };
}
