import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import { CoreUser } from '@/services/user/user';
import { CoreUtils } from '@/services/util/utils';
import { CoreComments, CoreCommentsProvider } from '../comments';
import type { CoreCommentsAreaKey } from '../comments-area';
import type { CoreCommentsItem, CoreCommentsPageResult } from '../comments.contract';
import { arrange, type ShownComment } from './conversation';

/** What people see of the comments on an item. */
export interface ShownComments {
  comments: ShownComment[];
  canpost: boolean;
  /** How many there are on the site, where it tells. */
  count?: number;
  canLoadMore: boolean;
}

/** Reads the comments of some pages, with who has written them; page 0 has the newest ones. */
export async function readComments(
  key: CoreCommentsAreaKey,
  pages: { from?: number; to: number },
  options: CoreSitesCommonWSOptions & { siteId: string },
): Promise<CoreCommentsPageResult> {
  const { from = 0, to } = pages;
  const answers = await Promise.all(
    Array.from({ length: to - from + 1 }, (_, page) =>
      CoreComments.getComments(...key, from + page, options),
    ),
  );
  const comments = answers.flatMap((answer) => answer.comments);

  return {
    ...answers[0],
    comments: await Promise.all(comments.map((comment) => addAuthor(comment, options.siteId))),
  };
}

export async function addAuthor(
  comment: CoreCommentsItem,
  siteId: string,
): Promise<CoreCommentsItem> {
  const author = await CoreUtils.ignoreErrors(
    CoreUser.getProfile(comment.userid, undefined, true, siteId),
  );

  return author
    ? { ...comment, ...{ fullname: author.fullname, profileimageurl: author.profileimageurl } }
    : comment;
}

/** Puts what was read among the comments that are shown already. */
export function addTo(
  shown: ShownComment[],
  { comments, canpost, count }: CoreCommentsPageResult,
): ShownComments {
  const all = arrange([...shown, ...comments]);
  const hasMore =
    count === undefined ? comments.length >= CoreCommentsProvider.pageSize : all.length < count;

  return { comments: all, canpost, count, canLoadMore: all.length > shown.length && hasMore };
}
