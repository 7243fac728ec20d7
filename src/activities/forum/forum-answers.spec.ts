import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { modulesOf, readSections } from '@/services/course/sections';
import { CoreSites } from '@/services/sites/sites';
import { TestAccounts } from '@/testing/accounts';
import { makeModule, makeSection } from '@/testing/courses';
import { sortDiscussions } from './discussion-order';
import type {
  AddonModForumDiscussionRecord,
  AddonModForumPostRecord,
  AddonModForumPosts,
  AddonModForumRecord,
} from './forum.contract';
import { AddonModForumHelper } from './forum-helper';
import { AddonModForum } from './forum-service';

const { CACHE_FIRST, SERVER_FIRST } = CoreSitesReadingStrategy;
const FORUM = { id: 7, cmid: 130, course: 2, istracked: true };
const [BY_LAST_POST, OLDEST_FIRST] = [1, 4];

describe('What was just done in a forum, while the site can’t be asked', () => {
  let accounts: TestAccounts;

  const post = (id: number, changes: Partial<AddonModForumPostRecord> = {}) =>
    ({
      ...{ id, parentid: 0, subject: `Subject ${id}`, message: `<p>Text ${id}</p>` },
      ...{ timecreated: id, author: { id: 9, fullname: 'Made' }, unread: false, ...changes },
    }) as AddonModForumPostRecord;

  /** Discussion 5 has three posts, of which one is new. The odd ones are for all, the others for the groups 1 and 2 in turn. */
  const discussions = Array.from({ length: 12 }, (_, index) => index + 1).map(
    (id) =>
      ({
        ...{ id, discussion: id, name: `Subject ${id}`, groupid: id % 2 ? 0 : 1 + ((id / 2) % 2) },
        ...{ created: id, timemodified: id, usermodifiedfullname: 'Made' },
        ...{ numreplies: id === 5 ? 2 : 0, numunread: id === 5 ? 1 : 0 },
        ...{ pinned: id === 3, starred: false, locked: false },
      }) as AddonModForumDiscussionRecord,
  );

  beforeEach(async () => {
    accounts = new TestAccounts();
    await accounts.signIn('https://school.example');
    const { answers } = accounts.sites;
    answers.mod_forum_get_forum = () =>
      ({
        ...{ ...FORUM, type: 'eachuser', unreadpostscount: 4, cancreatediscussions: true },
        canadd: [{ groupid: 0, status: true }],
      }) as AddonModForumRecord;
    answers.mod_forum_get_discussions = ({ groupid, sortorder, page, perpage }) => {
      const isHere = (one: AddonModForumDiscussionRecord) =>
        !groupid || !one.groupid || one.groupid === groupid;
      const all = sortDiscussions(discussions.filter(isHere), sortorder);
      const end = (page + 1) * perpage;

      return { discussions: all.slice(page * perpage, end), canLoadMore: all.length > end };
    };
    answers.mod_forum_get_discussion_posts = ({ discussionid }) =>
      ({
        ...{ forumid: 7, cmid: 130, courseid: 2 },
        discussion: discussions.find(({ discussion }) => discussion === discussionid),
        posts: [post(5), post(50, { parentid: 5 }), post(51, { parentid: 50, unread: true })],
      }) as AddonModForumPosts;

    answers.core_course_get_contents = () => [
      makeSection(1, [makeModule(130, { afterlink: '<a href="/mod/forum">4 unread posts</a>' })]),
    ];

    await AddonModForum.getForum(130);
    await readCourse(SERVER_FIRST);
    await AddonModForum.getDiscussionPosts(5, { cmId: 130 });
    await readLists(SERVER_FIRST);
    accounts.sites.answers.mod_forum_get_discussions = () => Promise.reject(new TypeError());
    accounts.sites.answers.mod_forum_get_discussion_posts = () => Promise.reject(new TypeError());
    accounts.sites.answers.mod_forum_get_forum = () => Promise.reject(new TypeError());
  });

  const readList = (
    sortOrder: number,
    groupId: number,
    readingStrategy: CoreSitesReadingStrategy = CACHE_FIRST,
  ) =>
    AddonModForum.getDiscussionsInPages(FORUM, {
      ...{ sortOrder, groupId, readingStrategy },
      numPages: 5,
    });

  /** The discussions by their last post, from the oldest on, and those of a group. */
  async function readLists(strategy: CoreSitesReadingStrategy = CACHE_FIRST) {
    const lists = [
      await readList(BY_LAST_POST, 0, strategy),
      await readList(OLDEST_FIRST, 0, strategy),
      await readList(BY_LAST_POST, 2, strategy),
    ];

    return lists.map((list) => list.map(({ discussion }) => discussion));
  }

  it('puts a new discussion into each list, where it belongs', async () => {
    accounts.sites.answers.mod_forum_add_discussion = () => ({
      discussions: [
        { groupid: 0, discussionid: 20 },
        { groupid: 1, discussionid: 21 },
      ],
      refused: [],
    });
    const toSend = {
      ...{ forumid: 7, subject: 'Plans', message: '<p>Who comes?</p>', groupids: [0, 1] },
      ...{ discussionsubscribe: true, discussionpinned: false, timecreated: 1000 },
    };
    await AddonModForumHelper.addNewDiscussion(toSend, []);
    expect(await readLists()).toEqual([
      [3, 20, 21, 12, 11, 10, 9, 8, 7, 6, 5, 4, 2, 1],
      [3, 1, 2, 4, 5, 6, 7, 8, 9, 10, 11, 12, 20, 21],
      [3, 20, 11, 10, 9, 7, 6, 5, 2, 1],
    ]);
    // Everybody starts one there.
    expect(await AddonModForum.getForum(130, { readingStrategy: CACHE_FIRST })).toMatchObject({
      canadd: [{ status: false }],
    });
  });

  it('counts a reply, and brings its discussion up', async () => {
    accounts.sites.answers.mod_forum_add_discussion_post = () => ({ postid: 60 });
    const reply = { ...{ discussionid: 5, parentid: 5, isprivatereply: false }, timecreated: 1000 };
    const text = { subject: 'Re: Subject 5', message: '<p>Me, too</p>' };
    await AddonModForumHelper.replyPost(7, '5 1000', { ...reply, ...text }, []);
    expect((await readLists())[0]).toEqual([3, 5, 12, 11, 10, 9, 8, 7, 6, 4, 2, 1]);
    const { discussion, posts } = await readPosts();
    expect(posts).toHaveLength(4);
    expect(discussion).toMatchObject({ numreplies: 3, usermodifiedfullname: 'Ani Wijaya' });
    expect((await readList(BY_LAST_POST, 2))[1]).toMatchObject({ discussion: 5, numreplies: 3 });
  });

  it('names a discussion after its changed first post, whose author stays', async () => {
    accounts.sites.answers.mod_forum_update_discussion_post = () => ({ status: true });
    const place = { ...{ discussionid: 5, parentid: 0, isprivatereply: false }, timecreated: 1000 };
    const text = { subject: 'Crabs', message: '<p>They<br>walk</p>' };
    await AddonModForumHelper.replyPost(7, '5', { ...place, ...text }, []);
    const { posts } = await readPosts();
    expect(posts[0]).toMatchObject({ subject: 'Crabs', author: { fullname: 'Made' } });
    for (const order of [BY_LAST_POST, OLDEST_FIRST]) {
      expect(await readList(order, 0)).toContainEqual(
        expect.objectContaining({ name: 'Crabs', summary: 'They walk', numreplies: 2 }),
      );
    }
  });

  it('takes out a deleted post with its replies, and a deleted discussion from all lists', async () => {
    accounts.sites.answers.mod_forum_delete_post = () => ({ status: true });
    await AddonModForumHelper.deletePost(7, 5, { id: 50, parentid: 5 });
    const { discussion, posts } = await readPosts();
    expect(posts.map(({ id }) => id)).toEqual([5]);
    expect(discussion).toMatchObject({ numreplies: 0, numunread: 0, timemodified: 5 });
    await AddonModForumHelper.deletePost(7, 5, { id: 5, parentid: 0 });
    expect(await readLists()).toEqual([
      [3, 12, 11, 10, 9, 8, 7, 6, 4, 2, 1],
      [3, 1, 2, 4, 6, 7, 8, 9, 10, 11, 12],
      [3, 11, 10, 9, 7, 6, 2, 1],
    ]);
  });

  it('puts a starred discussion first', async () => {
    accounts.sites.answers.mod_forum_toggle_favourite_state = () => ({ status: true });
    await AddonModForumHelper.toggleFavouriteState(7, 1, true);
    expect((await readLists())[2]).toEqual([3, 1, 11, 10, 9, 7, 6, 5, 2]);
  });

  it.each([
    ['at once', () => ({ status: true })],
    ['later', () => Promise.reject(new TypeError())],
  ])('counts what was read, also in the course: the site hears of it %s', async (_, view) => {
    accounts.sites.answers.mod_forum_view_forum_discussion = view;
    await AddonModForum.logDiscussionView(5, FORUM, [{ id: 51 }]);
    expect((await readPosts()).discussion.numunread).toBe(0);
    expect(
      (await readList(BY_LAST_POST, 2)).find(({ discussion }) => discussion === 5),
    ).toMatchObject({ numunread: 0 });
    expect(await AddonModForum.getForum(130, { readingStrategy: CACHE_FIRST })).toMatchObject({
      unreadpostscount: 3,
    });
    expect(modulesOf(await readCourse(CACHE_FIRST))[0].afterlink).toContain('>3 unread posts<');
  });

  const readCourse = async (strategy: CoreSitesReadingStrategy) =>
    readSections(await CoreSites.getSite(), 2, strategy);

  const readPosts = () => AddonModForum.getDiscussionPosts(5, { readingStrategy: CACHE_FIRST });
});
