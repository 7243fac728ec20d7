import type { CDPSession, Page } from '@playwright/test';

import { signIn } from '../support/sign-in.ts';
import { test } from '../support/test.ts';
import { reportGrowth, reportTime } from './report.ts';

/** The services that the app offers to tests. */
declare const tavrekServices: {
  CoreNavigator: { navigateToSitePath(path: string): Promise<boolean> };
};

/** The page's content, as the kit offers it. */
interface Scroller extends HTMLElement {
  getScrollElement(): Promise<HTMLElement>;
}

/** 300 activities in 30 sections. */
const COURSE = 'course/31';
const FIRST_LIMIT = 1000;
const SECOND_LIMIT = FIRST_LIMIT / 2;
/** By then the browser has compiled what it will, which counts as memory too. */
const WARM_UP = 12;
const ROUNDS = 20;
const MEMORY_LIMIT = 1.1;

test.setTimeout(300_000);

test('Opening a course of 300 activities on a slow phone', async ({ page, site }) => {
  await signIn(page, site);
  await page.goto('/main/more');
  await page.getByRole('heading', { name: 'More' }).waitFor();
  await open(page);
  await leave(page);

  const devTools = await page.context().newCDPSession(page);
  const times: number[][] = [];
  for (let round = 0; round < 8; round++) {
    // The contents are stored by now, but nothing of them is in memory.
    await page.reload();
    await page.getByRole('heading', { name: 'More' }).waitFor();
    await page.waitForTimeout(4000);
    await devTools.send('Emulation.setCPUThrottlingRate', { rate: 4 });
    const first = await open(page);
    await leave(page);
    times.push([first, await open(page)]);
    await devTools.send('Emulation.setCPUThrottlingRate', { rate: 1 });
    await leave(page);
  }
  const opening = 'a course of 300 activities at a quarter of the speed';
  const [first, second] = [0, 1].map((which) => times.map((round) => round[which]));
  reportTime(`Opening ${opening}`, first, FIRST_LIMIT);
  reportTime(`Opening ${opening} again`, second, SECOND_LIMIT);

  for (let round = 0; round < WARM_UP; round++) {
    await open(page);
    await leave(page);
  }
  const before = await memoryOf(devTools);
  for (let round = 0; round < ROUNDS; round++) {
    await open(page);
    await leave(page);
  }
  const after = await memoryOf(devTools);
  reportGrowth(`Memory after opening it ${ROUNDS} times more`, before, after, MEMORY_LIMIT);
});

/** Opens the course, and answers how many milliseconds passed until its activities were there and could be scrolled. */
function open(page: Page): Promise<number> {
  return page.evaluate(async (path) => {
    const nextFrame = () => new Promise(requestAnimationFrame);
    const start = performance.now();
    void tavrekServices.CoreNavigator.navigateToSitePath(path);
    const find = () =>
      document.querySelector('core-course-module h3 button')?.closest<Scroller>('ion-content');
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
  }, COURSE);
}

async function leave(page: Page): Promise<void> {
  await page.evaluate(() => tavrekServices.CoreNavigator.navigateToSitePath('more'));
  await page.locator('page-core-course-index').waitFor({ state: 'detached' });
}

async function memoryOf(devTools: CDPSession): Promise<number> {
  await devTools.send('Performance.enable');
  await devTools.send('HeapProfiler.collectGarbage');
  const { metrics } = await devTools.send('Performance.getMetrics');

  return metrics.find(({ name }) => name === 'JSHeapUsedSize')!.value;
}
