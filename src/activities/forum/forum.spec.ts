import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreEvents } from '@/services/events/events';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreUrl } from '@/services/text/url';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import { TestAccounts } from '@/testing/accounts';
import { makeModule } from '@/testing/courses';
import { Refusal } from '@/testing/site';
import type {
  AddonModForumPostRecord,
  AddonModForumPosts,
  AddonModForumRecord,
} from './forum.contract';
import { AddonModForumModuleHandlerService } from './forum.module';
import { AddonModForumHelper } from './forum-helper';
import { openDiscussion, openNotifiedPost } from './forum-links';
import { AddonModForumOffline } from './forum-offline';
import { ADDON_MOD_FORUM_MARK_READ_EVENT, AddonModForum } from './forum-service';
import { NEW_DISCUSSION, newDiscussionId } from './forum-sync';
import { readDiscussion } from './pages/discussion/shown-discussion';

const url = 'https://school.example';

describe('Forums', () => {
  let accounts: TestAccounts;
  let siteId: string;

  beforeEach(async () => {
    accounts = new TestAccounts();
    siteId = await accounts.signIn(url);
  });

  const path = (id: number) => `mod_forum/discussion/${id}`;
  const ids = { cmid: '130', instance: '7', postid: '15' };
  it.each([
    ['d=42#p99', undefined, 42, { postId: 99 }],
    ['d=42&parent=6', undefined, 42, { parent: 6 }],
    ['d=7#p1', ids, 7, { cmId: 130, forumId: 7, postId: 15 }],
  ])('opens discussions from links: %s', async (query, data, id, expected) => {
    const params = CoreUrl.extractUrlParams(`${url}/mod/forum/discuss.php?${query}`);
    await openDiscussion({ params, data, courseId: 2, siteId });
    expect(accounts.navigator.navigateToSitePath).toHaveBeenCalledWith(path(id), {
      siteId,
      params: expect.objectContaining({ courseId: 2, ...expected }),
    });
  });

  it('opens the post that a notification is about, also without an address', async () => {
    const customdata = { ...ids, discussionid: '7' };
    await openNotifiedPost({ site: siteId, courseid: '2', customdata });
    expect(accounts.navigator.navigateToSitePath).toHaveBeenCalledWith(path(7), {
      siteId,
      params: expect.objectContaining({ courseId: 2, cmId: 130, postId: 15 }),
    });
  });

  it('shows in the course how many posts are new, until they are read', async () => {
    const handler = new AddonModForumModuleHandlerService({ modName: 'forum' });
    const getData = (changes: object) =>
      handler.getData(makeModule(130, { modname: 'forum', ...changes }), 2);
    const afterlink = '<span><a href="/mod/forum/view.php?id=130">3 unread posts</a></span>';
    const data = await getData({ afterlink });
    expect(data.extraBadge).toBeTruthy();
    expect((await getData({ afterlink: '' })).extraBadge).toBeFalsy();
    const customdata = '{"trackingtype":"0"}';
    expect((await getData({ afterlink, customdata })).extraBadge).toBeFalsy();

    // Their profile says whether they want it. Nobody waits for that, nor stays out when it can't be read.
    const profile = Promise.withResolvers<never>();
    accounts.sites.answers.core_user_get_profile = () => profile.promise;
    const optional = await getData({ afterlink, customdata: '{"trackingtype":"1"}' });
    profile.reject(new Refusal('nopermissions'));
    await vi.waitFor(() => expect(optional.extraBadge).toBe(data.extraBadge));

    accounts.sites.answers.mod_forum_get_forum = () =>
      ({ unreadpostscount: 0 }) as AddonModForumRecord;
    // Somebody closes the section and opens it again.
    data.onDestroy?.();
    CoreEvents.trigger(ADDON_MOD_FORUM_MARK_READ_EVENT, { courseId: 2, moduleId: 130 }, siteId);
    await vi.waitFor(() => expect(data.extraBadge).toBe(''));
  });

  it('keeps what some groups didn’t take, so that its author can give it to others', async () => {
    accounts.sites.answers.mod_forum_add_discussion = () => ({
      discussions: [{ groupid: 1, discussionid: 50 }],
      refused: [{ groupid: 2, name: 'B' }],
    });
    const data = {
      forumid: 7,
      subject: 'Plans',
      message: '<p>Who comes?</p>',
      groupids: [1, 2],
      discussionsubscribe: true,
      discussionpinned: false,
      timecreated: 1000,
    };
    const toSend = { siteId, id: newDiscussionId(data), group: '7', data };
    expect(await CoreOfflineSend.run(NEW_DISCUSSION, toSend)).toMatchObject({ state: 'sent' });

    const [left, ...others] = await AddonModForumOffline.getNewDiscussions(7);
    expect(left).toMatchObject({ subject: 'Plans', groupids: [2] });
    expect(others).toEqual([]);

    // What the others have taken can be read, though the connection has ended since.
    accounts.sites.isOffline = true;
    const place = { discussionId: 50, cmId: 130, siteId };
    expect(await readDiscussion(place, CoreSitesReadingStrategy.CACHE_FIRST)).toMatchObject({
      discussion: { name: 'Plans' },
      posts: [{ message: '<p>Who comes?</p>' }],
    });
  });

  it('says that a post is deleted only when the site has done it', async () => {
    vi.spyOn(console, 'error').mockReturnValue();
    const showError = vi.spyOn(CoreDomUtils, 'showErrorModal').mockResolvedValue(undefined);
    const post = { id: 15, parentid: 2 };
    let status = false;
    accounts.sites.answers.mod_forum_delete_post = () => ({ status });
    expect(await AddonModForumHelper.deletePost(7, 42, post)).toBe(false);
    expect(showError).toHaveBeenCalledOnce();
    status = true;
    expect(await AddonModForumHelper.deletePost(7, 42, post)).toBe(true);
  });

  it('shows a star and a lock that were just set, until the site tells of them', async () => {
    accounts.sites.answers.mod_forum_toggle_favourite_state = () => ({ status: true });
    accounts.sites.answers.mod_forum_set_lock_state = () => ({ locked: true });
    accounts.sites.answers.mod_forum_get_discussion_posts = () =>
      ({ discussion: { discussion: 42, starred: false, locked: false } }) as AddonModForumPosts;
    const read = async (readingStrategy: CoreSitesReadingStrategy) =>
      (await AddonModForum.getDiscussionPosts(42, { readingStrategy })).discussion;
    await read(CoreSitesReadingStrategy.SERVER_FIRST);
    await AddonModForumHelper.toggleFavouriteState(7, 42, true);
    await AddonModForumHelper.setLockState(7, 42, true);
    expect(await read(CoreSitesReadingStrategy.CACHE_FIRST)).toEqual({
      discussion: 42,
      starred: true,
      locked: true,
    });
    expect(await read(CoreSitesReadingStrategy.SERVER_FIRST)).toMatchObject({ starred: false });
  });

  it('sorts posts by time; those that wait are the newest', () => {
    const posts = [
      { id: -2000, timecreated: undefined },
      { id: 3, timecreated: 20 },
      { id: 2, timecreated: 20 },
      { id: -1000, timecreated: undefined },
      { id: 4, timecreated: 10 },
    ] as AddonModForumPostRecord[];
    AddonModForum.sortDiscussionPosts(posts, 'ASC');
    expect(posts.map(({ id }) => id)).toEqual([4, 2, 3, -1000, -2000]);
    AddonModForum.sortDiscussionPosts(posts, 'DESC');
    expect(posts.map(({ id }) => id)).toEqual([-2000, -1000, 3, 2, 4]);
  });

  it('tells the site only of the posts that somebody has seen', async () => {
    const views: object[] = [];
    accounts.sites.answers.mod_forum_view_forum_discussion = (params) => {
      views.push(params);
      return { status: true };
    };
    expect(CoreSites.getCurrentSiteId()).toBe(siteId);
    const forum = { id: 7, cmid: 130, course: 2, istracked: true };
    await AddonModForum.logDiscussionView(42, forum, [{ id: 9 }, { id: 12 }, { id: -5 }]);
    expect(views).toEqual([{ discussionid: 42, lastpostid: 12 }]);
  });
});
