import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { SiteParams } from '@/services/sites/protocol.contract';
import { CoreSites } from '@/services/sites/sites';
import type { SiteChangeBase } from '@/services/sync/change-base.contract';
import { deletionOf, restoreItem } from '@/services/sync/item-deletion';
import { itemWork } from '@/services/sync/item-work';
import type { CoreSentItem } from '@/services/sync/offline-work';
import { getOwnAuthor } from '@/services/sync/own-author';
import { withItem } from '@/services/sync/with-item';
import type { AddonBlogEntriesFilter, AddonBlogEntry, AddonBlogEntryText } from './blog.contract';

/** What somebody has written into an entry. */
export interface AddonBlogWrittenEntry extends AddonBlogEntryText, SiteChangeBase {
  /** Whether the site has these files already. */
  hasSameFiles: boolean;
}

/** What somebody has written, as entries have it. */
export function contentOf<File>({ data, files }: { data: AddonBlogWrittenEntry; files: File[] }) {
  const { subject, summary, publishstate, courseid, coursemoduleid } = data;

  return { subject, summary, publishstate, courseid, coursemoduleid, attachmentfiles: files };
}

type About = Pick<AddonBlogEntryText, 'courseid' | 'coursemoduleid'>;

/** Whether an entry that somebody has written belongs into a list. */
export function isIn(filter: AddonBlogEntriesFilter, author: number, about: About): boolean {
  const { userid = author, entryid, groupid, tagid } = filter;
  const isElsewhere = userid !== author || entryid || groupid || tagid;

  return !isElsewhere && isAbout(filter, about);
}

const isAbout = ({ courseid, cmid }: AddonBlogEntriesFilter, about: About): boolean =>
  (!courseid || about.courseid === courseid) && (!cmid || about.coursemoduleid === cmid);

const updateEntry = (
  { site, id }: CoreSentItem,
  update: (
    former: AddonBlogEntry | undefined,
    place: SiteParams<'core_blog_get_entries'>,
  ) => AddonBlogEntry | undefined,
) =>
  site.updateAnswers('core_blog_get_entries', {}, (list, place) => {
    const entries = withItem(list.entries, id, (former) => update(former, place));
    const totalentries = list.totalentries + entries.length - list.entries.length;

    return entries === list.entries ? list : { entries, totalentries };
  });

/** A new entry, or a change of one that the site has. */
export const ENTRY = itemWork({
  name: 'core_blog_entry',
  getTitle: ({ subject }: AddonBlogWrittenEntry) => subject,
  getText: ({ summary }) => summary,
  async updateAnswers(sent) {
    const { site, id, data, isNew, time } = sent;
    const author = await getOwnAuthor(site.id);
    const text = contentOf(sent);
    const blank = { id, created: time, lastmodified: time, tags: [], uniquehash: '' };
    await updateEntry(sent, (former, place) => {
      if (former) {
        const lastmodified = isNew ? former.lastmodified : time;
        return isAbout(place, data) ? { ...former, ...text, lastmodified } : undefined;
      }

      return isNew && !place.page && isIn(place, author.userid, data)
        ? { ...blank, ...author, ...text }
        : undefined;
    });
  },
  add: 'core_blog_add_entry',
  update: 'core_blog_update_entry',
  idName: 'entryid',
  deletion: {
    name: 'core_blog_deletion',
    function: 'core_blog_delete_entry',
    idName: 'entryid',
    updateAnswers: (deleted) => updateEntry(deleted, () => undefined),
  },
});

/** An entry that somebody takes back. */
export const DELETED_ENTRY = deletionOf(ENTRY);

/** What the site doesn't know yet about somebody's blog. */
@Injectable({ providedIn: 'root' })
export class AddonBlogOfflineProvider {
  /** Keeps an entry that was to be deleted. */
  async unmarkEntryAsRemoved(
    entryId: number,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    await restoreItem(ENTRY, siteId, String(entryId));
  }
}

export const AddonBlogOffline = makeSingleton(AddonBlogOfflineProvider);
