import type { Page } from '@playwright/test';

import { AppServer } from '../support/app-server.ts';
import { signIn } from '../support/sign-in.ts';
import { test } from '../support/test.ts';
import { atQuarterSpeed, timeToScroll } from './opening.ts';
import { report } from './report.ts';

/** The services that the app offers to tests. */
declare const tavrekServices: {
  CoreNavigator: { navigateToSitePath(path: string): Promise<boolean> };
};
/** What the bare page offers. */
declare const openPage: (path: string) => void;
declare const leavePage: () => void;

/** Its longest discussion has 200 posts. */
const FORUM = 4;
const ROUNDS = 9;

test.setTimeout(300_000);

test('Opening a discussion of 200 posts on a slow phone', async ({ page, site, context }) => {
  const { discussions } = await site.callAs('student', 'mod_forum_get_discussions', {
    forumid: FORUM,
    groupid: 0,
    sortorder: 5,
    page: 0,
    perpage: 1,
  });

  const barePage = new AppServer(process.env.BARE_PAGE_FOLDER ?? 'dist/bare-page');
  await barePage.start();
  const bare = await context.newPage();
  await bare.goto(barePage.url);
  await bare.evaluate(() => Object.assign(window, { openRows: () => openPage('/posts') }));
  // Pages behind another one aren't drawn.
  await page.bringToFront();
  await signIn(page, site);
  await page.goto('/main/more');
  await page.getByRole('heading', { name: 'More' }).waitFor();
  await page.evaluate(
    (path) =>
      Object.assign(window, {
        openRows: () => void tavrekServices.CoreNavigator.navigateToSitePath(path),
      }),
    `mod_forum/discussion/${discussions[0].discussion}`,
  );

  const devTools = await page.context().newCDPSession(page);
  const bareTools = await context.newCDPSession(bare);
  const times: number[] = [];
  const bareTimes: number[] = [];
  for (let round = 0; round <= ROUNDS; round++) {
    await page.bringToFront();
    await atQuarterSpeed(
      devTools,
      async () => void times.push(await timeToScroll(page, 'addon-mod-forum-post article')),
    );
    await page.waitForTimeout(1000);
    await leave(page);

    await bare.bringToFront();
    await atQuarterSpeed(
      bareTools,
      async () => void bareTimes.push(await timeToScroll(bare, 'page-posts article')),
    );
    await bare.evaluate(() => leavePage());
    await bare.locator('page-posts').waitFor({ state: 'detached' });
  }
  // The first round has stored the posts.
  const what = 'Opening a discussion of 200 posts, beside a plain page of these texts';
  report(what, times.slice(1), bareTimes.slice(1), 1.5);
  await bare.close();
  await barePage.stop();
});

async function leave(page: Page): Promise<void> {
  await page.evaluate(() => tavrekServices.CoreNavigator.navigateToSitePath('more'));
  await page.locator('page-addon-mod-forum-discussion').waitFor({ state: 'detached' });
}
