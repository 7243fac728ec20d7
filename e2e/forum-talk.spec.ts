import type { Page } from '@playwright/test';

import { untilLoaded } from './support/loaded.ts';
import { openOtherBrowser } from './support/other-browser.ts';
import { signIn } from './support/sign-in.ts';
import { expect, test } from './support/test.ts';

const DISCUSSION = 13;
const REPLY = 'mod_forum_add_discussion_post';

const post = (page: Page, text: string) =>
  page.locator('addon-mod-forum-post').filter({ hasText: text }).filter({ visible: true });
const unsent = (page: Page) => page.locator('addon-mod-forum-post.is-unsent');

/** Reads what the other side has written. */
async function read(page: Page, text: string): Promise<void> {
  await page.getByRole('button', { name: 'Options' }).first().click();
  await page.getByRole('menuitem', { name: 'Refresh' }).click();
  await expect(post(page, text)).toBeVisible();
}

async function answer(page: Page, above: string, text: string): Promise<void> {
  // Far below, posts are only texts.
  await post(page, above).scrollIntoViewIfNeeded();
  await post(page, above).getByRole('button', { name: 'Reply' }).click();
  await page.getByRole('textbox', { name: 'Write your reply' }).fill(text);
  await page.getByRole('button', { name: 'Post', exact: true }).click();
  await expect(post(page, text)).toBeVisible();
  await expect(page.locator('addon-mod-forum-post-form')).toHaveCount(0);
}

test.describe('With the app installed', () => {
  test.use({ isInstalled: true });

  test('two people hold a discussion, though one of them loses the connection again and again', async ({
    page,
    context,
    browser,
    server,
    site,
  }) => {
    test.slow();
    const other = await openOtherBrowser(browser, server.url, site, 'student2');
    await signIn(page, site);
    for (const side of [page, other.page]) {
      await side.goto(`/main/courses/mod_forum/2/2800/${DISCUSSION}`);
    }
    await untilLoaded(page);

    const whileOffline = async (write: () => Promise<void>) => {
      await context.setOffline(true);
      await write();
      await expect(unsent(page)).toHaveCount(1);
      await context.setOffline(false);
    };
    const losses: ((write: () => Promise<void>) => Promise<void>)[] = [
      whileOffline,
      async (write) => {
        await site.drop(REPLY, { afterWork: true });
        await write();
      },
      async (write) => {
        await site.drop(REPLY);
        await write();
      },
    ];

    let last = 'The one beside the tower';
    const written: string[] = [];
    for (const [round, lose] of losses.entries()) {
      const [ours, theirs] = [`Siti ${round}`, `Made ${round}`];
      await read(page, last);
      await lose(() => answer(page, last, ours));
      await sendWhatWaits(page);
      await read(other.page, ours);
      await answer(other.page, ours, theirs);
      written.push(ours, theirs);
      last = theirs;
    }

    for (const side of [page, other.page]) {
      await side.reload();
      for (const text of written) {
        await expect(post(side, text)).toHaveCount(1);
      }
      await expect(unsent(side)).toHaveCount(0);
    }
    const { posts } = await site.callAs('teacher', 'mod_forum_get_discussion_posts', {
      discussionid: DISCUSSION,
    });
    expect(posts.slice(1).map(({ message }) => message.replace(/<.*?>/g, ''))).toEqual(written);
    await other.context.close();
  });
});

/** As people do it who are back online. The app may be faster. */
async function sendWhatWaits(page: Page): Promise<void> {
  await expect(async () => {
    const button = page.getByRole('button', { name: 'Send now' }).filter({ visible: true });
    if (await button.isVisible()) {
      await button.click({ timeout: 1000 }).catch(() => undefined);
    }
    await expect(unsent(page)).toHaveCount(0, { timeout: 2000 });
  }).toPass();
}
