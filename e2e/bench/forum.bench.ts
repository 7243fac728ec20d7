import { signIn } from '../support/sign-in.ts';
import { test } from '../support/test.ts';
import { timeBesideBarePage } from './opening.ts';
import { report } from './report.ts';

/** Its longest discussion has 200 posts. */
const FORUM = 4;

test.setTimeout(300_000);

test('Opening a discussion of 200 posts on a slow phone', async ({ page, site }) => {
  const { discussions } = await site.callAs('student', 'mod_forum_get_discussions', {
    forumid: FORUM,
    groupid: 0,
    sortorder: 5,
    page: 0,
    perpage: 1,
  });
  await signIn(page, site);
  const { times, bareTimes } = await timeBesideBarePage(
    page,
    {
      path: `mod_forum/discussion/${discussions[0].discussion}`,
      row: 'addon-mod-forum-post article',
      page: 'page-addon-mod-forum-discussion',
    },
    { path: '/posts', row: 'page-posts article', page: 'page-posts' },
  );
  const what = 'Opening a discussion of 200 posts, beside a plain page of these texts';
  report(what, times, bareTimes, 1.5);
});
