import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';

import type { Page } from '@playwright/test';

import { configurations } from '../../tools/configurations.ts';
import { AppServer } from '../support/app-server.ts';
import { signIn } from '../support/sign-in.ts';
import { test } from '../support/test.ts';
import { openBrowser, storeForWorkOffline } from './own-browser.ts';
import { addRow, report } from './report.ts';

const VISITS = 11;
const LIMIT_KB = 300;

/** Something to type in; without a connection to the site, the word that it can't be reached. */
const FIRST_SCREEN = ['.ion-page:not(.ion-page-invisible) :is(ion-input, core-empty-box)'];
/** The tabs, and the heading of the page in the first one. */
const MAIN_MENU = ['[role="tablist"] [role="tab"]', '#mainmenu-page h1:not(:empty)'];
/** The same as the app draws them from memory, until they are there. Taps wait for them. */
const DRAWN_MENU = ['.last-menu [data-tab]'];

const barePage = new AppServer(process.env.BARE_PAGE_FOLDER ?? 'dist/bare-page');

test.beforeEach(async ({ server, site, oldSite }) => {
  server.configuration = configurations.own(site.url, oldSite.url);
  // People don't load what the app offers to tests.
  server.isTesting = false;
  await barePage.start();
});
test.afterEach(async ({ server }) => {
  server.isTesting = true;
  await barePage.stop();
});

test('The first screen at the first visit', async ({ server }, { project }) => {
  const times = { app: [] as number[], bare: [] as number[] };
  let weight = 0;
  for (let visit = 0; visit < VISITS; visit++) {
    for (const [name, { url }] of [
      ['app', server],
      ['bare', barePage],
    ] as const) {
      const { page, close } = await openBrowser(project.use.launchOptions);
      times[name].push(await timeToShow(page, url, FIRST_SCREEN));
      if (name === 'app') {
        weight = await weigh(page, server.folder);
      }
      await close();
    }
  }

  report('First screen, first visit', times.app, times.bare, 1.5);
  addRow({
    what: 'Scripts and styles of the first screen, compressed',
    app: `${weight.toFixed()} kB`,
    comparison: `${LIMIT_KB} kB allowed`,
    ratio: weight / LIMIT_KB,
    target: 1,
  });
});

test('The first screen again, without a connection', async ({ server }, { project }) => {
  const app = await openBrowser(project.use.launchOptions);
  const bare = await openBrowser(project.use.launchOptions);
  for (const [{ page }, { url }] of [
    [app, server],
    [bare, barePage],
  ] as const) {
    await page.goto(url);
    await storeForWorkOffline(page);
  }

  const times = await compareOffline(app.page, bare.page, server.url, FIRST_SCREEN);
  report('First screen, reloaded without a connection', times.app, times.bare, 1.5);
  await Promise.all([app.close(), bare.close()]);
});

test('The main menu, without a connection', async ({ server, site }, { project }) => {
  const app = await openBrowser(project.use.launchOptions);
  const bare = await openBrowser(project.use.launchOptions);
  await bare.page.goto(barePage.url);
  await storeForWorkOffline(bare.page);
  server.isTesting = true;
  await app.page.goto(server.url);
  await app.page.waitForFunction(() => 'tavrekServices' in window);
  await signIn(app.page, site);
  server.isTesting = false;
  await app.page.goto(`${server.url}main`);
  await storeForWorkOffline(app.page);

  const url = `${server.url}main`;
  const menu = await compareOffline(app.page, bare.page, url, MAIN_MENU);
  report('Main menu of somebody signed in, without a connection', menu.app, menu.bare, 2);
  const drawn = await compareOffline(app.page, bare.page, url, DRAWN_MENU);
  report('The menu as it was last, drawn until then', drawn.app, drawn.bare, 2);
  await Promise.all([app.close(), bare.close()]);
});

/** Opens an address, and answers how many milliseconds pass until people see all these parts. */
async function timeToShow(page: Page, url: string, parts: string[]): Promise<number> {
  await page.goto(url, { waitUntil: 'commit' });

  return page.evaluate(async (selectors) => {
    const isShown = (selector: string) =>
      document
        .querySelector(selector)
        ?.checkVisibility({ opacityProperty: true, visibilityProperty: true });
    while (!selectors.every(isShown)) {
      await new Promise(requestAnimationFrame);
    }

    return performance.now();
  }, parts);
}

async function compareOffline(
  app: Page,
  bare: Page,
  url: string,
  parts: string[],
): Promise<{ app: number[]; bare: number[] }> {
  const times = { app: [] as number[], bare: [] as number[] };
  await Promise.all([app, bare].map((page) => page.context().setOffline(true)));
  // The first visits only warm up.
  for (let visit = -2; visit < VISITS; visit++) {
    const appTime = await timeToShow(app, url, parts);
    await app.waitForTimeout(2000);
    const bareTime = await timeToShow(bare, barePage.url, FIRST_SCREEN);
    await bare.waitForTimeout(500);
    if (visit >= 0) {
      times.app.push(appTime);
      times.bare.push(bareTime);
    }
  }

  return times;
}

/** The scripts and styles that the page has loaded, in kB, without the databases. */
async function weigh(page: Page, folder: string): Promise<number> {
  const files = await page.evaluate(() =>
    performance.getEntriesByType('resource').map(({ name }) => new URL(name).pathname.slice(1)),
  );

  return files
    .filter((file) => /\.(js|css)$/.test(file) && !file.startsWith('worker-'))
    .reduce((sum, file) => sum + gzipSync(readFileSync(join(folder, file))).length / 1000, 0);
}
