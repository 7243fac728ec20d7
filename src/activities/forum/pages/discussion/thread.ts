import { AddonModForum } from '../../forum-service';
import type { AddonModForumShownPost } from '../../forum-helper';

/** How people read a discussion: all replies by their time, or each below the post that it answers. */
export type AddonModForumPostsOrder = 'flat-oldest' | 'flat-newest' | 'nested';

export interface ThreadReply {
  post: AddonModForumShownPost;
  /** The post that it answers; the first one of the discussion when that is gone. */
  parent?: AddonModForumShownPost;
  /** How many replies stand above it in its branch. */
  level: number;
}

export interface Thread {
  startingPost?: AddonModForumShownPost;
  replies: ThreadReply[];
}

/** Puts the posts of a discussion, which come in any order, into the one in which they are read. None gets lost. */
export function arrangeThread(
  posts: AddonModForumShownPost[],
  order: AddonModForumPostsOrder,
): Thread {
  const replies = [...posts];
  const startingPost = AddonModForum.extractStartingPost(replies);
  AddonModForum.sortDiscussionPosts(replies, order === 'flat-newest' ? 'DESC' : 'ASC');

  const byId = new Map(replies.map((post) => [post.id, post]));
  const parentOf = ({ parentid }: AddonModForumShownPost) => byId.get(parentid) ?? startingPost;
  if (order !== 'nested') {
    const shown = replies.map((post) => ({ post, parent: parentOf(post), level: 0 }));
    return { startingPost, replies: shown };
  }

  const answers = Map.groupBy(replies, (post) => parentOf(post));
  const branch = (parent: AddonModForumShownPost | undefined, level: number): ThreadReply[] =>
    (answers.get(parent) ?? []).flatMap((post) => [
      { post, parent, level },
      ...branch(post, level + 1),
    ]);

  return { startingPost, replies: branch(startingPost, 0) };
}
