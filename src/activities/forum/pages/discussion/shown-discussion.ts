import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { CoreRatingOffline } from '@/social/rating/rating-offline';
import type { CoreRatingInfo } from '@/social/rating/rating.contract';
import { AddonModForumHelper, type AddonModForumShownPost } from '../../forum-helper';
import { AddonModForumOffline } from '../../forum-offline';
import { AddonModForum, isClosed } from '../../forum-service';
import type { AddonModForumDiscussionRecord, AddonModForumRecord } from '../../forum.contract';

const { CACHE_FIRST } = CoreSitesReadingStrategy;

/** A discussion as somebody sees it: as the site has it, with what waits on this device. */
export interface ShownDiscussion {
  discussion: AddonModForumDiscussionRecord;
  /** Absent while it can't be read. */
  forum?: AddonModForumRecord;
  posts: AddonModForumShownPost[];
  /** What was new when the page was opened stays marked, though the site knows that it was read. */
  unread: ReadonlySet<number>;
  ratingInfo?: CoreRatingInfo;
  hasUnsent: boolean;
  availabilityMessage: string;
  /** In some forums, people see the answers of others once they have written their own. */
  mustAnswerFirst: boolean;
  /** Why the site doesn't show the discussion any more, such as when somebody has deleted it. */
  refusal?: string;
}

export interface DiscussionPlace {
  discussionId: number;
  /** 0 when it isn't known. */
  cmId: number;
  siteId: string;
}

/** Reads a discussion. `former` is what people see of it now. */
export async function readDiscussion(
  place: DiscussionPlace,
  readingStrategy: CoreSitesReadingStrategy,
  former?: ShownDiscussion,
): Promise<ShownDiscussion> {
  const { siteId, discussionId } = place;
  const options = { ...place, readingStrategy };
  const answer = await AddonModForum.getDiscussionPosts(discussionId, options);
  const { cmid, discussion, ratinginfo: ratingInfo } = answer;
  const [forum, { posts, waiting }, hasRatings] = await Promise.all([
    CoreUtils.ignoreErrors(
      AddonModForum.getForum(cmid, { siteId, readingStrategy }),
      former?.forum,
    ),
    AddonModForumOffline.getPosts(answer, siteId),
    CoreRatingOffline.hasRatings('mod_forum', 'post', 'module', cmid, discussionId, siteId),
  ]);
  const unsent = waiting.map((reply) => AddonModForumHelper.convertOfflineReplyToOnline(reply));
  const all = keepUnchanged(former?.posts, [...posts, ...unsent]);
  // What is stored may have been read since.
  const unread = readingStrategy === CACHE_FIRST ? [] : all.filter((post) => post.unread);
  const me = (await CoreSites.getSite(siteId)).getUserId();

  return {
    discussion,
    forum,
    posts: all,
    unread: new Set([...(former?.unread ?? []), ...unread.map(({ id }) => id)]),
    ratingInfo,
    hasUnsent: !!waiting.length || hasRatings,
    availabilityMessage: forum ? AddonModForumHelper.getAvailabilityMessage(forum) : '',
    mustAnswerFirst:
      forum?.type === 'qanda' &&
      !forum.access.canviewqandawithoutposting &&
      !all.some(({ author }) => author.id === me),
  };
}

/** Whether the person can answer a post. */
export function canReply(
  { forum, posts }: ShownDiscussion,
  { id, capabilities, isprivatereply, offline }: AddonModForumShownPost,
): boolean {
  return (
    capabilities.reply &&
    !isprivatereply &&
    !offline &&
    !(forum && isClosed(forum)) &&
    // One answer that waits is changed rather than followed by another.
    !posts.some((post) => post.offline?.parentid === id)
  );
}

/** What hasn't changed isn't drawn anew, so that a sound or a film goes on while the page reads again. */
function keepUnchanged(
  former: AddonModForumShownPost[] = [],
  posts: AddonModForumShownPost[],
): AddonModForumShownPost[] {
  const known = new Map(former.map((post) => [JSON.stringify(post), post]));

  return posts.map((post) => known.get(JSON.stringify(post)) ?? post);
}
