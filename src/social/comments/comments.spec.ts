import { CoreEvents } from '@/services/events/events';
import { notReachedError } from '@/services/sites/failures';
import { CoreSites } from '@/services/sites/sites';
import { TestAccounts } from '@/testing/accounts';
import { Refusal } from '@/testing/site';
import type { AddonBlogEntry } from '../blog/blog.contract';
import { CoreComments } from './comments';
import { type CoreCommentsAreaKey, toParams } from './comments-area';
import { CoreCommentsOffline } from './comments-offline';
import { CoreCommentsSync, CoreCommentsSyncProvider } from './comments-sync';

const area: CoreCommentsAreaKey = ['user', 3, 'blog', 9, 'format_blog'];

it('counts comments once, wherever the site has told of them', async () => {
  const accounts = new TestAccounts();
  const { answers } = accounts.sites;
  const siteId = await accounts.signIn('https://school.example');
  const comments = Array.from({ length: 11 }, (_, index) => ({
    id: 11 - index,
    content: '',
    timecreated: 0,
    userid: 4,
  }));
  answers.core_comment_get_comments = ({ page }) => ({
    comments: comments.slice(10 * page, 10 * page + 10),
    count: 11,
    canpost: true,
  });
  answers.core_blog_get_entries = () => ({
    entries: [{ id: 9, commentcount: 11 } as AddonBlogEntry],
    totalentries: 1,
  });
  answers.core_comment_add_comment = () => ({ ...comments[0], id: 12 });
  answers.core_comment_delete_comment = () => ({ status: true });
  const site = await CoreSites.getSite(siteId);
  const count = async () => {
    const pages = await Promise.all([0, 1].map((page) => CoreComments.getComments(...area, page)));
    const { entries } = await site.read('core_blog_get_entries', { page: 0 });

    return [pages[0].count, pages.flatMap((page) => page.comments).length, entries[0].commentcount];
  };
  const remove = (id: number) =>
    CoreComments.deleteComment({ ...toParams(area), id, content: '' }, siteId);

  expect(await count()).toEqual([11, 11, 11]);
  await CoreComments.addComment('Well seen', ...area);
  accounts.sites.isOffline = true;
  expect(await count()).toEqual([12, 12, 12]);

  // It stands on the second page.
  accounts.sites.isOffline = false;
  await remove(1);
  accounts.sites.isOffline = true;
  expect(await count()).toEqual([11, 11, 11]);

  await remove(2);
  expect(await CoreCommentsOffline.getDeletedComments(...area)).toMatchObject([{ commentid: 2 }]);
  await CoreCommentsOffline.undoDeleteComment(2);
  expect(await CoreCommentsOffline.getDeletedComments(...area)).toEqual([]);
});

it('tells open screens that the site has refused what waited', async () => {
  const accounts = new TestAccounts();
  const siteId = await accounts.signIn('https://school.example');
  accounts.sites.answers.core_comment_add_comment = ({ itemid }) =>
    Promise.reject(itemid === 9 ? new Refusal('nopermissions') : notReachedError());
  accounts.sites.isOffline = true;
  await CoreComments.addComment('Well seen', ...area);
  accounts.sites.isOffline = false;
  const hear = vi.fn();
  CoreEvents.on(CoreCommentsSyncProvider.AUTO_SYNCED, hear, siteId);

  await CoreCommentsSync.syncAllComments(siteId);
  // The comment itself tells why.
  expect(hear).toHaveBeenCalledWith(expect.objectContaining({ itemId: 9, warnings: [] }));

  accounts.sites.isOffline = true;
  await CoreComments.addComment('Never seen', 'user', 3, 'blog', 10, 'format_blog');
  accounts.sites.isOffline = false;
  // That is no success, whatever else the site has refused.
  await expect(CoreCommentsSync.syncAllComments(siteId, true)).rejects.toThrow();
});
