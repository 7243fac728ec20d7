import type { CoreItemWithReactions } from '@/social/reactions/reactions';
import type { AddonModDataRecord } from './data.contract';
import type { AddonModDataShownEntry } from './shown-entry';

/** What others think of an entry. Nobody can rate one that waits for its approval. */
export function reactionsTo(
  { cmid, course, assessed, scale, comments, approval }: AddonModDataRecord,
  { id, userid, approved, commentcount, tags, ratinginfo }: AddonModDataShownEntry,
): CoreItemWithReactions {
  const canRate = approved || !approval;

  return {
    id,
    userId: userid,
    instanceId: cmid,
    courseId: course,
    component: 'mod_data',
    tags,
    rating: {
      assessed,
      scale,
      ratinginfo: ratinginfo && {
        ...ratinginfo,
        ratings: ratinginfo.ratings.map((rating) => ({
          ...rating,
          canrate: rating.canrate && canRate,
        })),
      },
    },
    commentArea: comments ? 'database_entry' : undefined,
    commentCount: commentcount,
  };
}
