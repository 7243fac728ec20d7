import type { SiteFunction } from '../../services/sites/protocol.contract';
import type { CoreRatingInfo } from '../../social/rating/rating.contract';
import type { CoreTagItem } from '../../social/tag/tag.contract';

/** Something to rate, to tag and to comment on. Only demo sites have them. */
export interface TryoutItem {
  id: number;
  name: string;
  /** Who has made it. */
  userid: number;
  scale: number;
  assessed: number;
  tags: CoreTagItem[];
}

declare global {
  interface SiteFunctions {
    local_tryout_get_items: SiteFunction<
      Record<never, never>,
      { items: TryoutItem[]; ratinginfo: CoreRatingInfo }
    >;
  }
}
