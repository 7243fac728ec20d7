import type { SiteDone, SiteFile, SiteFunction } from '../../services/sites/protocol.contract';
import type { SiteChangeBase, SiteEditId } from '../../services/sync/change-base.contract';
import type { CoreTagItem } from '../../social/tag/tag.contract';

/** Whose pages they are: those of a group, of a person, or with 0 and 0 those of all. */
export interface AddonModWikiOwner {
  wikiid: number;
  groupid: number;
  userid: number;
}

/** Pages that belong together. A wiki has one such collection, or one for each group or person. */
export interface AddonModWikiSubwiki extends AddonModWikiOwner {
  /** 0 until somebody has written its first page. */
  id: number;
  /** The group or the person; empty when the pages are those of all. */
  name: string;
  canedit: boolean;
  /** The first one is where people begin to read. Titles are text. */
  pages: { id: number; title: string; timecreated: number }[];
}

export interface AddonModWikiRecord {
  /** The wiki's own id, not that of its module. */
  id: number;
  cmid: number;
  course: number;
  name: string;
  /** Whether its pages belong to groups. */
  hasgroups: boolean;
  /** All that the caller may see. Their own comes first. */
  subwikis: AddonModWikiSubwiki[];
}

export interface AddonModWikiPage extends AddonModWikiOwner {
  id: number;
  subwikiid: number;
  title: string;
  /** As people read it: links lead to pages and, at headings, to the editor. */
  cachedcontent: string;
  caneditpage: boolean;
  tags: CoreTagItem[];
}

/** A page, or one section of it, as somebody writes it: `[[Another page]]` becomes a link. */
export interface AddonModWikiPageForEditing {
  title: string;
  /** The text names its files by placeholders. */
  content?: string;
  files: SiteFile[];
  /** When that part was changed last, in seconds. */
  timemodified: number;
  /** Who else is writing there now. */
  lockedby?: string;
}

/** What links tell of a wiki: its own id, or that of something in it. */
export type AddonModWikiClue = { wikiid: number } | { subwikiid: number } | { pageid: number };

declare global {
  interface SiteFunctions {
    mod_wiki_get_wiki: SiteFunction<{ cmid: number }, AddonModWikiRecord>;
    mod_wiki_find_wiki: SiteFunction<AddonModWikiClue, { cmid: number; course: number }>;
    mod_wiki_get_page: SiteFunction<{ pageid: number }, AddonModWikiPage>;
    /** Tells others for a while that the caller is writing there. Without a section, it's the whole page. */
    mod_wiki_get_page_for_editing: SiteFunction<
      { pageid: number; section: string },
      AddonModWikiPageForEditing
    >;
    mod_wiki_view_wiki: SiteFunction<{ wikiid: number }, SiteDone>;
    mod_wiki_view_page: SiteFunction<{ pageid: number }, SiteDone>;
    mod_wiki_new_page: SiteFunction<
      AddonModWikiOwner & SiteEditId & { title: string; content: string },
      { pageid: number; timemodified: number }
    >;
    /**
     * What is saved again in one edit takes the place of what it has saved before, also when that had another heading. The
     * title changes only with a page that was new when the caller changed it.
     */
    mod_wiki_edit_page: SiteFunction<
      SiteChangeBase & { pageid: number; section: string; content: string; title?: string },
      { pageid: number }
    >;
  }
}
