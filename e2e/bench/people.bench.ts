import type { Page } from '@playwright/test';

import { AppServer } from '../support/app-server.ts';
import { signIn } from '../support/sign-in.ts';
import { test } from '../support/test.ts';
import { atQuarterSpeed, timeToScroll } from './opening.ts';
import { addRow, report } from './report.ts';

/** The services that the app offers to tests. */
declare const tavrekServices: {
  CoreNavigator: { navigateToSitePath(path: string): Promise<boolean> };
  CoreSites: {
    getRequiredCurrentSite(): { read(name: string, params: { offset: number }): Promise<unknown> };
  };
};
/** What the bare page offers. */
declare const openPage: (path: string) => void;
declare const leavePage: () => void;

const ROUNDS = 9;
/**
 * A plain table knows its grades, and has nothing to unfold. Ours reads them from the databases, and draws the next rows for
 * whoever scrolls at once: 1.8 to 2.4 from run to run. Fewer rows at a time would bring a tenth, and gaps for those who scroll
 * fast.
 */
const GRADES_TARGET = 2.5;
const PEOPLE = 500;
/** Narrower ones fold the categories, and leave nothing to scroll. */
const WINDOW = { width: 1200, height: 800 };

test('Opening 60 grades on a slow device', async ({ page, site, context }) => {
  const barePage = new AppServer(process.env.BARE_PAGE_FOLDER ?? 'dist/bare-page');
  await barePage.start();
  const bare = await context.newPage();
  await bare.setViewportSize(WINDOW);
  await bare.goto(barePage.url);
  await page.bringToFront();
  await page.setViewportSize(WINDOW);
  await signIn(page, site);
  await page.goto('/main/more');
  await page.getByRole('heading', { name: 'More' }).waitFor();

  const devTools = await page.context().newCDPSession(page);
  const bareTools = await context.newCDPSession(bare);
  const times: number[] = [];
  const bareTimes: number[] = [];
  // The first round only has both loaded.
  for (let round = 0; round <= ROUNDS; round++) {
    await page.bringToFront();
    await page.evaluate(() =>
      Object.assign(window, {
        openRows: () => void tavrekServices.CoreNavigator.navigateToSitePath('grades/course/2'),
      }),
    );
    await atQuarterSpeed(devTools, async () => {
      times.push(await timeToScroll(page, 'core-grades-table tr'));
    });
    await open(page, 'more');
    await page.locator('page-core-grades-course').waitFor({ state: 'detached' });

    await bare.bringToFront();
    await bare.evaluate(() => Object.assign(window, { openRows: () => openPage('/table') }));
    await atQuarterSpeed(bareTools, async () => {
      bareTimes.push(await timeToScroll(bare, 'page-table tr'));
    });
    await bare.evaluate(() => leavePage());
    await bare.locator('page-table').waitFor({ state: 'detached' });
  }
  const what = 'Opening 60 grades at a quarter speed, beside a plain table';
  report(what, times.slice(1), bareTimes.slice(1), GRADES_TARGET);
  await bare.close();
  await barePage.stop();
});

test('Scrolling through 500 people', async ({ page, site }) => {
  await signIn(page, site);
  await page.evaluate((all) => {
    const current = tavrekServices.CoreSites.getRequiredCurrentSite();
    const read = current.read.bind(current);
    current.read = async (name, params) => {
      if (name !== 'core_user_get_participants') {
        return read(name, params);
      }
      const participants = Array.from({ length: Math.min(50, all - params.offset) }, (_, index) => {
        const id = params.offset + index + 1;
        return { id, fullname: `Person ${id}`, lastcourseaccess: 0 };
      });
      return { participants, total: all };
    };
  }, PEOPLE);
  await open(page, 'course/2/participants');
  await page.getByText('Person 1', { exact: true }).waitFor();

  const { frames, blank } = await page.evaluate(async (last) => {
    const content = document.querySelector('page-core-user-participants ion-content')!;
    const scroll = await (
      content as unknown as { getScrollElement(): Promise<HTMLElement> }
    ).getScrollElement();
    const count = { frames: 0, blank: 0 };
    const rows = content.getElementsByTagName('ion-item');
    const isAtEnd = () => scroll.scrollTop + scroll.clientHeight >= scroll.scrollHeight - 1;
    while (rows.length < last || !isAtEnd()) {
      // A quick thumb: four screens in a second.
      scroll.scrollBy({ top: 50, behavior: 'instant' });
      await new Promise(requestAnimationFrame);
      const middle = document.elementFromPoint(200, 500);
      count.frames++;
      count.blank += middle?.closest('ion-item') ? 0 : 1;
    }
    return count;
  }, PEOPLE);
  addRow({
    what: 'Frames without a row while scrolling through 500 people',
    app: String(blank),
    comparison: `${frames} frames`,
    ratio: blank / frames,
    target: 0.01,
  });
});

const open = (page: Page, path: string) =>
  page.evaluate((to) => tavrekServices.CoreNavigator.navigateToSitePath(to), path);
