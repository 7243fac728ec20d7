import type { Page } from '@playwright/test';

import { AppServer } from '../support/app-server.ts';
import { signIn } from '../support/sign-in.ts';
import { test } from '../support/test.ts';
import { atQuarterSpeed, memoryOf, timeToScroll } from './opening.ts';
import { report, reportGrowth } from './report.ts';

/** The services that the app offers to tests. */
declare const tavrekServices: {
  CoreNavigator: { navigateToSitePath(path: string): Promise<boolean> };
};
/** What the bare page offers. */
declare const openPage: (path: string) => void;
declare const leavePage: () => void;

/** 300 activities in 30 sections. */
const COURSE = 'course/31';
const ROUNDS_TIMED = 9;
/** By then the browser has compiled what it will, which counts as memory too. */
const WARM_UP = 12;
const ROUNDS = 20;
const MEMORY_LIMIT = 1.1;

test.setTimeout(300_000);

test('Opening a course of 300 activities on a slow phone', async ({ page, site, context }) => {
  const barePage = new AppServer(process.env.BARE_PAGE_FOLDER ?? 'dist/bare-page');
  await barePage.start();
  const bare = await context.newPage();
  await bare.goto(barePage.url);
  // Pages behind another one aren't drawn.
  await page.bringToFront();
  await signIn(page, site);
  await page.goto('/main/more');
  await page.getByRole('heading', { name: 'More' }).waitFor();
  await open(page);
  await leave(page);

  const devTools = await page.context().newCDPSession(page);
  const bareTools = await context.newCDPSession(bare);
  const times = { first: [] as number[], again: [] as number[] };
  const bareTimes = { first: [] as number[], again: [] as number[] };
  for (let round = 0; round < ROUNDS_TIMED; round++) {
    // The contents are stored by now, but nothing of them is in memory.
    await page.bringToFront();
    await page.reload();
    await page.getByRole('heading', { name: 'More' }).waitFor();
    await page.waitForTimeout(4000);
    await atQuarterSpeed(devTools, async () => {
      times.first.push(await open(page));
      await leave(page);
      times.again.push(await open(page));
    });
    await leave(page);

    await bare.bringToFront();
    await bare.goto(barePage.url);
    await bare.locator('ion-input').first().waitFor();
    await bare.waitForTimeout(1000);
    await atQuarterSpeed(bareTools, async () => {
      bareTimes.first.push(await openBare(bare));
      await leaveBare(bare);
      bareTimes.again.push(await openBare(bare));
    });
  }
  const opening = 'Opening a course of 300 activities';
  report(`${opening}, beside a plain page of these rows`, times.first, bareTimes.first, 1.5);
  report(`${opening} again, beside the same`, times.again, bareTimes.again, 1.5);
  await bare.close();
  await barePage.stop();
  await page.bringToFront();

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

async function open(page: Page): Promise<number> {
  await page.evaluate(
    (path) =>
      Object.assign(window, {
        openRows: () => void tavrekServices.CoreNavigator.navigateToSitePath(path),
      }),
    COURSE,
  );

  return timeToScroll(page, 'core-course-module h3 button');
}

async function openBare(page: Page): Promise<number> {
  await page.evaluate(() => Object.assign(window, { openRows: () => openPage('/rows') }));

  return timeToScroll(page, 'page-rows h3');
}

async function leaveBare(page: Page): Promise<void> {
  await page.evaluate(() => leavePage());
  await page.locator('page-rows').waitFor({ state: 'detached' });
}

async function leave(page: Page): Promise<void> {
  await page.evaluate(() => tavrekServices.CoreNavigator.navigateToSitePath('more'));
  await page.locator('page-core-course-index').waitFor({ state: 'detached' });
}
