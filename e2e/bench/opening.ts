import type { CDPSession, Page } from '@playwright/test';

import { AppServer } from '../support/app-server.ts';

/** Opens what is measured. Benches put it into the window. */
declare const openRows: () => void;
/** The services that the app offers to tests. */
declare const tavrekServices: {
  CoreNavigator: { navigateToSitePath(path: string): Promise<boolean> };
};
/** What the bare page offers. */
declare const openPage: (path: string) => void;
declare const leavePage: () => void;

const ROUNDS = 9;

/** A screen of the app, and what shows that it is there. */
interface Opened {
  path: string;
  row: string;
  /** The component of its page. */
  page: string;
}

/** The page's content, as the kit offers it. */
interface Scroller extends HTMLElement {
  getScrollElement(): Promise<HTMLElement>;
}

export async function atQuarterSpeed(
  devTools: CDPSession,
  task: () => Promise<void>,
): Promise<void> {
  await devTools.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  await task();
  await devTools.send('Emulation.setCPUThrottlingRate', { rate: 1 });
}

/** Answers how many milliseconds pass until the rows are there and can be scrolled. */
export function timeToScroll(page: Page, row: string): Promise<number> {
  return page.evaluate(async (selector) => {
    const nextFrame = () => new Promise(requestAnimationFrame);
    const start = performance.now();
    openRows();
    const find = () => document.querySelector(selector)?.closest<Scroller>('ion-content');
    while (!find()?.checkVisibility()) {
      await nextFrame();
    }
    const scroll = await find()!.getScrollElement();
    const from = scroll.scrollTop;
    while (scroll.scrollTop === from) {
      scroll.scrollBy({ top: 500, behavior: 'instant' });
      await nextFrame();
    }
    await nextFrame();
    return performance.now() - start;
  }, row);
}

/** How much the page keeps, in bytes. */
export async function memoryOf(devTools: CDPSession): Promise<number> {
  await devTools.send('Performance.enable');
  await devTools.send('HeapProfiler.collectGarbage');
  const { metrics } = await devTools.send('Performance.getMetrics');

  return metrics.find(({ name }) => name === 'JSHeapUsedSize')!.value;
}

/**
 * Opens a screen of the app, with somebody signed in, and a page of the same content that does nothing else, by turns on a
 * slow phone. Answers the milliseconds that either took each time.
 */
export async function timeBesideBarePage(
  page: Page,
  opened: Opened,
  bareOpened: Opened,
): Promise<{ times: number[]; bareTimes: number[] }> {
  const barePage = new AppServer(process.env.BARE_PAGE_FOLDER ?? 'dist/bare-page');
  await barePage.start();
  const bare = await page.context().newPage();
  await bare.goto(barePage.url);
  await bare.evaluate(
    (path) => Object.assign(window, { openRows: () => openPage(path) }),
    bareOpened.path,
  );
  // Pages behind another one aren't drawn.
  await page.bringToFront();
  await page.goto('/main/more');
  await page.getByRole('heading', { name: 'More' }).waitFor();
  await page.evaluate(
    (path) =>
      Object.assign(window, {
        openRows: () => void tavrekServices.CoreNavigator.navigateToSitePath(path),
      }),
    opened.path,
  );

  const devTools = await page.context().newCDPSession(page);
  const bareTools = await page.context().newCDPSession(bare);
  const times: number[] = [];
  const bareTimes: number[] = [];
  for (let round = 0; round <= ROUNDS; round++) {
    await page.bringToFront();
    await atQuarterSpeed(
      devTools,
      async () => void times.push(await timeToScroll(page, opened.row)),
    );
    await page.waitForTimeout(1000);
    await page.evaluate(() => tavrekServices.CoreNavigator.navigateToSitePath('more'));
    await page.locator(opened.page).waitFor({ state: 'detached' });

    await bare.bringToFront();
    await atQuarterSpeed(
      bareTools,
      async () => void bareTimes.push(await timeToScroll(bare, bareOpened.row)),
    );
    await bare.evaluate(() => leavePage());
    await bare.locator(bareOpened.page).waitFor({ state: 'detached' });
  }
  await bare.close();
  await barePage.stop();

  // The first round has stored what it read.
  return { times: times.slice(1), bareTimes: bareTimes.slice(1) };
}
