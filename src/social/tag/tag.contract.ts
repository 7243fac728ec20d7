import type { SiteFunction } from '../../services/sites/protocol.contract';

/** A tag of an item, as it comes with the item. */
export interface CoreTagItem {
  id: number;
  name: string;
  collectionid: number;
}

export interface CoreTagCollectionRecord {
  id: number;
  /** May be empty. */
  name: string;
  isdefault: boolean;
}

export interface CoreTagCloudEntry {
  name: string;
  /** How much it is used, from 0 to 20. */
  size: number;
  /** The page of the tag on the site, percent-encoded. */
  viewurl: string;
}

export interface CoreTagCloudAnswer {
  tags: CoreTagCloudEntry[];
  /** There may be more than came. */
  totalcount: number;
}

/** A page of the items of one kind that carry a tag. */
export interface CoreTagAreaResult {
  /** The area's id. */
  ta: number;
  component: string;
  itemtype: string;
  /** The items as markup. */
  content: string;
  /** Empty at the last page. */
  nextpageurl: string;
}

/** 0 and empty texts stand for "any". */
export interface CoreTagIndexParams {
  tagid: number;
  tagname: string;
  collectionid: number;
  areaid: number;
  fromcontextid: number;
  contextid: number;
  recursive: boolean;
}

declare global {
  interface SiteFunctions {
    core_tag_get_tag_collections: SiteFunction<
      Record<never, never>,
      { collections: CoreTagCollectionRecord[] }
    >;
    core_tag_get_tag_cloud: SiteFunction<
      {
        collectionid: number;
        isstandard?: boolean;
        limit?: number;
        search: string;
      },
      CoreTagCloudAnswer
    >;
    /** The areas that have items, in the site's order. */
    core_tag_get_tagindex_per_area: SiteFunction<
      CoreTagIndexParams & { page: number },
      CoreTagAreaResult[]
    >;
  }
}
