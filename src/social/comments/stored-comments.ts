import type { CoreSite } from '@/services/sites/site';
import { withItem } from '@/services/sync/with-item';
import { cacheKeyOf, type CoreCommentsAreaKey, toParams } from './comments-area';
import type { CoreCommentsItem, CoreCommentsPageResult } from './comments.contract';

/** How features tell of items that people can comment on, such as the entries of a blog. */
interface TellingOfItems {
  entries?: CommentedItem[];
  entry?: CommentedItem;
}

interface CommentedItem {
  id: number;
  commentcount?: number;
}

/** Puts a comment into what the site has told of an item. Only a new one is added: others may stand on a page that wasn't read. */
export async function keepComment(
  site: CoreSite,
  area: CoreCommentsAreaKey,
  comment: CoreCommentsItem,
  isNew: boolean,
): Promise<void> {
  const newest = await findPage(site, area, (_, page) => page === 0);
  const isAdded = isNew && !!newest && !newest.comments.some(({ id }) => id === comment.id);
  await site.updateAnswers('core_comment_get_comments', toParams(area), (list, { page }) => {
    const isIn = (former?: CoreCommentsItem) => former || (isNew && !page);
    const comments = withItem(list.comments, comment.id, (one) => (isIn(one) ? comment : one));

    return withCount({ ...list, comments }, isAdded && list.count === newest.count ? 1 : 0);
  });
  await updateCount(site, area);
}

/** Takes a comment out. */
export async function removeComment(
  site: CoreSite,
  area: CoreCommentsAreaKey,
  commentId: number,
): Promise<void> {
  const isOther = ({ id }: CoreCommentsItem) => id !== commentId;
  const former = await findPage(site, area, (list) => !list.comments.every(isOther));
  await site.updateAnswers('core_comment_get_comments', toParams(area), (list) =>
    withCount(
      { ...list, comments: list.comments.filter(isOther) },
      former && list.count === former.count ? -1 : 0,
    ),
  );
  await updateCount(site, area);
}

/** All pages tell how many comments there are. Those with another number know of the change already. */
const withCount = (list: CoreCommentsPageResult, change: number): CoreCommentsPageResult =>
  list.count === undefined ? list : { ...list, count: list.count + change };

const findPage = (
  site: CoreSite,
  area: CoreCommentsAreaKey,
  isMeant: (list: CoreCommentsPageResult, page: number) => boolean,
): Promise<CoreCommentsPageResult | undefined> =>
  site.findInAnswers(['core_comment_get_comments'], cacheKeyOf(area), (list, { page }) =>
    isMeant(list, page) ? list : undefined,
  );

/** The item tells how many comments it has, too. */
async function updateCount(site: CoreSite, area: CoreCommentsAreaKey): Promise<void> {
  const [, , component, itemId] = area;
  const count = (await findPage(site, area, (_, page) => page === 0))?.count;
  if (count === undefined) {
    return;
  }
  const update = (item: CommentedItem) =>
    item.id === itemId && item.commentcount !== undefined ? { ...item, commentcount: count } : item;
  const feature = component.startsWith('mod_') ? component : `core_${component}`;
  await site.updateRelatedAnswers<TellingOfItems>(
    `${feature}_get_entr`,
    '"commentcount"',
    ({ entries, entry, ...answer }) => ({
      ...answer,
      ...(entries && { entries: entries.map(update) }),
      ...(entry && { entry: update(entry) }),
    }),
  );
}
