import type { SiteDone, SiteFile, SiteFunction } from '../../services/sites/protocol.contract';
import type { SiteChangeBase, SiteEditId } from '../../services/sync/change-base.contract';
import type { CoreTagItem } from '../tag/tag.contract';

/** Which entries; all that the caller may see when it is empty. */
export interface AddonBlogEntriesFilter {
  /** Their author. */
  userid?: number;
  /** What they are about. */
  courseid?: number;
  cmid?: number;
  entryid?: number;
  groupid?: number;
  tagid?: number;
}

/** What somebody writes into an entry. */
export interface AddonBlogEntryText {
  /** Plain text. */
  subject: string;
  /** Markup. */
  summary: string;
  /** Only its author sees a draft. */
  publishstate: 'draft' | 'site';
  /** The course that it is about; 0 for none. */
  courseid: number;
  /** The activity in that course; 0 for none. */
  coursemoduleid: number;
}

export interface AddonBlogEntry extends AddonBlogEntryText {
  id: number;
  userid: number;
  userfullname: string;
  userpictureurl?: string;
  /** In seconds. */
  created: number;
  lastmodified: number;
  attachmentfiles: SiteFile[];
  tags: CoreTagItem[];
  /** The address of an entry that the site has read in another blog; else empty. */
  uniquehash: string;
  /** Absent where people can't comment. */
  commentcount?: number;
}

declare global {
  interface SiteFunctions {
    /** Page 0 has the newest ten. */
    core_blog_get_entries: SiteFunction<
      AddonBlogEntriesFilter & { page: number },
      { entries: AddonBlogEntry[]; totalentries: number }
    >;
    core_blog_get_access_information: SiteFunction<object, { canwrite: boolean }>;
    core_blog_view_entries: SiteFunction<AddonBlogEntriesFilter, SiteDone>;
    core_blog_add_entry: SiteFunction<
      AddonBlogEntryText & SiteEditId & { attachmentsid: number },
      { entryid: number }
    >;
    /** Only for one's own. Without `attachmentsid`, the files stay as they are. */
    core_blog_update_entry: SiteFunction<
      AddonBlogEntryText & Partial<SiteChangeBase> & { entryid: number; attachmentsid?: number },
      { entryid: number }
    >;
    core_blog_delete_entry: SiteFunction<{ entryid: number }, SiteDone>;
  }
}
