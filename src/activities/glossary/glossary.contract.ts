import type { SiteDone, SiteFile, SiteFunction } from '../../services/sites/protocol.contract';
import type { SiteChangeBase, SiteEditId } from '../../services/sync/change-base.contract';
import type {
  SiteActivityWithItems,
  SiteWrittenItem,
} from '../../services/sync/written-item.contract';
import type { CoreRatingInfo } from '../../social/rating/rating.contract';
import type { CoreTagItem } from '../../social/tag/tag.contract';

/** What somebody writes into an entry. */
export interface AddonModGlossaryEntryText {
  /** The word or words that it explains: plain text. */
  concept: string;
  /** Markup. */
  definition: string;
  /** Other words for the same. */
  aliases: string[];
  /** 0 without one. */
  categoryid: number;
}

export interface AddonModGlossaryEntry extends AddonModGlossaryEntryText, SiteWrittenItem {
  glossaryid: number;
  /** Others see it only then. */
  approved: boolean;
  attachments: SiteFile[];
  tags: CoreTagItem[];
}

export interface AddonModGlossaryRecord extends SiteActivityWithItems {
  course: number;
  /** Whether others see an entry of the caller only once it was approved. */
  approval: boolean;
  allowcomments: boolean;
  maxbytes: number;
  /** How many files an entry may have. */
  maxattachments: number;
  categories: { id: number; name: string }[];
  /** One of `RATING_AGGREGATES`, and the scale. */
  assessed: number;
  scale: number;
  /** Absent where nobody rates. */
  ratinginfo?: CoreRatingInfo;
  /** All that the caller may see. */
  entries: AddonModGlossaryEntry[];
}

declare global {
  interface SiteFunctions {
    mod_glossary_get_glossary: SiteFunction<{ cmid: number }, AddonModGlossaryRecord>;
    mod_glossary_get_entry: SiteFunction<{ entryid: number }, { entry: AddonModGlossaryEntry }>;
    mod_glossary_view_glossary: SiteFunction<{ glossaryid: number }, SiteDone>;
    mod_glossary_view_entry: SiteFunction<{ entryid: number }, SiteDone>;
    mod_glossary_add_entry: SiteFunction<
      AddonModGlossaryEntryText & SiteEditId & { glossaryid: number; attachmentsid: number },
      { entryid: number }
    >;
    /** Without `attachmentsid`, the files stay as they are. */
    mod_glossary_update_entry: SiteFunction<
      AddonModGlossaryEntryText &
        Partial<SiteChangeBase> & { glossaryid: number; entryid: number; attachmentsid?: number },
      { entryid: number }
    >;
    mod_glossary_delete_entry: SiteFunction<{ entryid: number }, SiteDone>;
  }
}
