import type { CDPSession, Page } from '@playwright/test';

import { signIn } from '../support/sign-in.ts';
import { test } from '../support/test.ts';
import { reportGrowth } from './report.ts';

/** The services that the app offers to tests. */
declare const tavrekServices: {
  CoreNavigator: {
    navigate(path: string): Promise<boolean>;
    navigateToSitePath(path: string): Promise<boolean>;
  };
};

/** By then the browser has compiled what it will, which counts as memory too. */
const WARM_UP = 12;
const ROUNDS = 20;
const LIMIT = 1.1;
/** The page that was left last is let go once the other one has come in, a moment later. */
const LET_GO_AFTER = 1000;
const MEASURED = { Nodes: 'Page nodes', JSEventListeners: 'Listeners', JSHeapUsedSize: 'Memory' };

test.setTimeout(300_000);

const lists = [
  { path: 'settings', list: 'page-core-settings-index', item: 'page-core-app-settings-general' },
  { path: '/gallery/list', list: 'page-gallery-people', item: 'page-gallery-person' },
];

for (const { path, list, item } of lists) {
  for (const width of [390, 1000]) {
    test(`Opening and leaving "${path}" with an item, ${width} px wide`, async ({ page, site }) => {
      await page.setViewportSize({ width, height: 800 });
      await signIn(page, site);
      await page.goto('/main/more');
      await page.getByRole('heading', { name: 'More' }).waitFor();
      const openAndLeave = async () => {
        await open(page, path);
        // Not by a tap: the browser keeps the last ripple, and with it the page.
        await page.locator(`${list} ion-item`).first().dispatchEvent('click');
        await page.locator(item).last().waitFor();
        await open(page, 'more');
        await page.locator(list).waitFor({ state: 'detached' });
      };

      for (let round = 0; round < WARM_UP; round++) {
        await openAndLeave();
      }
      const devTools = await page.context().newCDPSession(page);
      const before = await measure(page, devTools);
      for (let round = 0; round < ROUNDS; round++) {
        await openAndLeave();
      }
      const after = await measure(page, devTools);

      for (const [metric, name] of Object.entries(MEASURED)) {
        const what = `${name} after opening "${path}" ${ROUNDS} times, ${width} px wide`;
        reportGrowth(what, before[metric], after[metric], LIMIT);
      }
    });
  }
}

const open = (page: Page, path: string) =>
  page.evaluate((to) => {
    const { CoreNavigator } = tavrekServices;
    // The gallery lies outside the main menu.
    return to.startsWith('/') ? CoreNavigator.navigate(to) : CoreNavigator.navigateToSitePath(to);
  }, path);

async function measure(page: Page, devTools: CDPSession): Promise<Record<string, number>> {
  await page.waitForTimeout(LET_GO_AFTER);
  await devTools.send('Performance.enable');
  await devTools.send('HeapProfiler.collectGarbage');
  const { metrics } = await devTools.send('Performance.getMetrics');

  return Object.fromEntries(metrics.map(({ name, value }) => [name, value]));
}
