import type { Page } from '@playwright/test';

import { AppServer } from '../support/app-server.ts';
import { signIn } from '../support/sign-in.ts';
import { test } from '../support/test.ts';
import { atQuarterSpeed, memoryOf } from './opening.ts';
import { report, reportGrowth, reportTime } from './report.ts';

/** The services that the app offers to tests. */
declare const tavrekServices: {
  CoreNavigator: { navigateToSitePath(path: string): Promise<boolean> };
};
/** What the bare page offers. */
declare const openPage: (path: string) => void;
declare const leavePage: () => void;
/** Opens the conversation of either. */
declare const openChat: () => void;

/** With 500 messages. */
const MADE = 5;
const ROUNDS = 9;
/**
 * A plain page knows its messages. This one reads them, and what waits to be sent, from the databases, and draws first only
 * those that fill the screen: 1.5 to 1.9 from run to run, whether or not the databases answer from memory.
 */
const TARGET = 2;
/** Two frames late is what nobody notices. */
const LONGEST_PAUSE = 50;
const MEMORY_LIMIT = 1.1;

test.setTimeout(300_000);

test('A conversation of 500 messages on a slow phone', async ({ page, site, context }) => {
  const barePage = new AppServer(process.env.BARE_PAGE_FOLDER ?? 'dist/bare-page');
  await barePage.start();
  const bare = await context.newPage();
  await bare.goto(barePage.url);
  await bare.evaluate(() => Object.assign(window, { openChat: () => openPage('/chat') }));
  // Pages behind another one aren't drawn.
  await page.bringToFront();
  await signIn(page, site);
  await page.goto('/main/more');
  await page.getByRole('heading', { name: 'More' }).waitFor();
  await page.evaluate(
    (path) =>
      Object.assign(window, {
        openChat: () => void tavrekServices.CoreNavigator.navigateToSitePath(path),
      }),
    `messages/discussion/user/${MADE}`,
  );

  const devTools = await page.context().newCDPSession(page);
  const bareTools = await context.newCDPSession(bare);
  const times: number[] = [];
  const bareTimes: number[] = [];
  for (let round = 0; round <= ROUNDS; round++) {
    await page.bringToFront();
    await atQuarterSpeed(
      devTools,
      async () => void times.push(await timeToEnd(page, 'core-message')),
    );
    await page.waitForTimeout(1000);
    await page.evaluate(() => tavrekServices.CoreNavigator.navigateToSitePath('more'));
    await page.locator('page-addon-messages-discussion').waitFor({ state: 'detached' });

    await bare.bringToFront();
    await atQuarterSpeed(
      bareTools,
      async () => void bareTimes.push(await timeToEnd(bare, '.bubble')),
    );
    await bare.evaluate(() => leavePage());
    await bare.locator('page-chat').waitFor({ state: 'detached' });
  }
  // The first round has stored the messages.
  const what = 'Opening a conversation of 500 messages, beside a plain page of 50';
  report(what, times.slice(1), bareTimes.slice(1), TARGET);
  await bare.close();
  await barePage.stop();

  await page.bringToFront();
  await timeToEnd(page, 'core-message');
  await page.waitForTimeout(1000);
  await page.getByRole('textbox', { name: 'New message' }).click();
  const pauses: number[] = [];
  await atQuarterSpeed(devTools, async () => {
    for (let word = 0; word < ROUNDS; word++) {
      await watchFrames(page);
      await page.keyboard.type('mangrove ', { delay: 80 });
      pauses.push(await page.evaluate(() => (window as unknown as { pause: number }).pause));
    }
  });
  reportTime('Longest pause while typing a word below them', pauses, LONGEST_PAUSE);

  const send = (minute: number) =>
    site.callAs('student2', 'core_message_send_message', {
      userid: 4,
      text: `Minute ${minute}`,
      clientid: String(minute),
    });
  const passMinutes = async (from: number, to: number) => {
    for (let minute = from; minute < to; minute++) {
      await site.moveClock(60);
      await send(minute);
      await page.getByText(`Minute ${minute}`, { exact: true }).waitFor();
    }
  };
  await passMinutes(0, 10);
  const before = await memoryOf(devTools);
  await passMinutes(10, 60);
  reportGrowth('Memory after an hour of messages', before, await memoryOf(devTools), MEMORY_LIMIT);
});

/** Answers how many milliseconds pass until the newest message stands at the end of the page. */
function timeToEnd(page: Page, message: string): Promise<number> {
  return page.evaluate(async (selector) => {
    const nextFrame = () => new Promise(requestAnimationFrame);
    const start = performance.now();
    openChat();
    const isAtEnd = () => {
      const last = [...document.querySelectorAll(selector)].at(-1);
      const content = last?.closest('ion-content');
      if (!last?.checkVisibility() || !content) {
        return false;
      }
      const { top, bottom } = last.getBoundingClientRect();
      return bottom > top && bottom <= content.getBoundingClientRect().bottom + 1;
    };
    while (!isAtEnd()) {
      await nextFrame();
    }
    await nextFrame();
    return performance.now() - start;
  }, message);
}

/** Notes the longest time between two frames from now on. */
async function watchFrames(page: Page): Promise<void> {
  await page.evaluate(() => {
    const state = Object.assign(window, { pause: 0, run: Symbol() });
    const { run } = state;
    let last = performance.now();
    const note = () => {
      const now = performance.now();
      state.pause = Math.max(state.pause, now - last);
      last = now;
      if (state.run === run) {
        requestAnimationFrame(note);
      }
    };
    requestAnimationFrame(note);
  });
}
