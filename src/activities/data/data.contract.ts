import type { SiteFile, SiteFunction } from '../../services/sites/protocol.contract';
import type { SiteChangeBase, SiteEditId } from '../../services/sync/change-base.contract';
import type { SiteWrittenItem } from '../../services/sync/written-item.contract';
import type { CoreRatingInfo } from '../../social/rating/rating.contract';
import type { CoreTagItem } from '../../social/tag/tag.contract';

/** An address, and the words that lead there. */
export interface AddonModDataLink {
  url: string;
  text: string;
}

/** In degrees; both are empty where there is no place. */
export interface AddonModDataPlace {
  latitude: string;
  longitude: string;
}

/**
 * What stands in the fields of each kind. All are texts as people have typed them, but for `textarea`, which is markup.
 * Numbers are written with a point, dates as in "2026-12-26", and a checkbox that is ticked holds "1". An empty one is "".
 */
export interface AddonModDataValues {
  text: string;
  textarea: string;
  number: string;
  date: string;
  menu: string;
  multimenu: string[];
  checkbox: string;
  url: AddonModDataLink;
  /** What the picture shows, for those who don't see it. */
  picture: string;
  file: string;
  latlong: AddonModDataPlace;
}
export type AddonModDataValue = AddonModDataValues[keyof AddonModDataValues];

export interface AddonModDataField {
  id: number;
  /** One of `AddonModDataValues`; sites may have others. */
  type: string;
  /** Plain text, by which templates call the field. */
  name: string;
  /** What to fill in: plain text, or nothing. */
  description: string;
  required: boolean;
  /** What can be chosen. */
  options?: string[];
}

export interface AddonModDataContent {
  fieldid: number;
  value: AddonModDataValue;
  /** Only pictures and files have some. */
  files: SiteFile[];
}

export interface AddonModDataEntry extends SiteWrittenItem {
  databaseid: number;
  /** 0 where it belongs to everybody. */
  groupid: number;
  /** Others see it only then. */
  approved: boolean;
  commentcount: number;
  tags: CoreTagItem[];
  /** Fields that were never filled in may be missing. */
  contents: AddonModDataContent[];
}

export interface AddonModDataRecord {
  /** The database's own id, not that of its module. */
  id: number;
  cmid: number;
  course: number;
  name: string;
  fields: AddonModDataField[];
  /**
   * How a teacher wants entries to look: markup with marks, such as `[[Name of a field]]` and `##edit##`. Empty without
   * one. The list's header, its entries and its footer are one text, maybe a table.
   */
  listtemplateheader: string;
  listtemplate: string;
  listtemplatefooter: string;
  singletemplate: string;
  csstemplate: string;
  comments: boolean;
  /** Whether entries have to be approved, and whether the caller may do so. */
  approval: boolean;
  canapprove: boolean;
  /** One of `RATING_AGGREGATES`, and the scale. */
  assessed: number;
  scale: number;
  maxbytes: number;
  /** The groups for which the caller may add entries; 0 stands for everybody. */
  addgroups: number[];
  /** Whether it is open now, and from when until when, in seconds; 0 for no limit. */
  timeavailable: boolean;
  timeavailablefrom: number;
  timeavailableto: number;
  /** How many entries the caller has to add before seeing those of others, and in all. */
  entrieslefttoview: number;
  entrieslefttoadd: number;
}

/** What somebody looks for. All that is named has to fit. */
export interface AddonModDataSearch {
  /** In any field. */
  text: string;
  /** Part of the author's name. */
  author: string;
  /** By the ids of fields: what can be chosen fits as a whole, several of a list all together, other texts in part. */
  fields: Record<number, string | string[]>;
}

/** The id of a field, or one of these. */
export const DATA_SORT = { timeadded: 0, timemodified: -1, author: -2 };

export interface AddonModDataOrder {
  sort: number;
  order: 'ASC' | 'DESC';
}

/** What somebody has filled in. Fields that are left out stay as they are. */
export interface AddonModDataWrittenContent {
  fieldid: number;
  value: AddonModDataValue;
  /** The draft area with its files, 0 for none. When absent, they stay as they are. */
  draftid?: number;
}

declare global {
  interface SiteFunctions {
    mod_data_get_data: SiteFunction<{ cmid: number }, AddonModDataRecord>;
    /** A page beyond the last one is empty. */
    mod_data_get_entries: SiteFunction<
      {
        databaseid: number;
        groupid: number;
        page: number;
        perpage: number;
        search?: AddonModDataSearch;
      } & AddonModDataOrder,
      {
        entries: AddonModDataEntry[];
        /** How many fit, and how many there are without a search. */
        count: number;
        countall: number;
        /** Of these entries; absent where nobody rates. */
        ratinginfo?: CoreRatingInfo;
      }
    >;
    mod_data_get_entry: SiteFunction<
      { entryid: number },
      { entry: AddonModDataEntry; ratinginfo?: CoreRatingInfo }
    >;
    mod_data_view_database: SiteFunction<{ databaseid: number }, { status: boolean }>;
    /** A refusal of fields has a line for each: "Name of the field: what is wrong". The same holds for changes. */
    mod_data_add_entry: SiteFunction<
      { databaseid: number; groupid: number; contents: AddonModDataWrittenContent[] } & SiteEditId,
      { entryid: number }
    >;
    mod_data_update_entry: SiteFunction<
      { entryid: number; contents: AddonModDataWrittenContent[] } & Partial<SiteChangeBase>,
      { entryid: number }
    >;
    mod_data_delete_entry: SiteFunction<{ entryid: number }, { status: boolean }>;
    mod_data_approve_entry: SiteFunction<
      { entryid: number; approve: boolean },
      { status: boolean }
    >;
  }
}
