import type { Page } from '@playwright/test';

import type { DemoSiteControl } from '../../demo-site/control.ts';
import { signIn } from '../support/sign-in.ts';
import { test } from '../support/test.ts';
import { report } from './report.ts';

const ROUNDS = 7;
/** In four weeks of the next month. */
const EVENTS = 200;

/** On the plain page: the month to come, which `swipe` brings into view. */
declare const texts: string[][];

test.setTimeout(300_000);

test('Swiping to a month full of events on a slow computer', async ({ page, site, context }) => {
  await fillNextMonth(site);
  await page.setViewportSize({ width: 1280, height: 800 });
  await signIn(page, site);
  const plain = await context.newPage();
  await plain.setViewportSize({ width: 1280, height: 800 });
  const times: number[] = [];
  const plainTimes: number[] = [];

  for (let round = 0; round < ROUNDS; round++) {
    await page.bringToFront();
    await page.goto('/main/calendar');
    await page.locator('td .event').first().waitFor();
    await page.waitForTimeout(4000);
    times.push(await atQuarterSpeed(page, swipe));

    const rows = await page.evaluate(() =>
      Array.from(document.querySelectorAll('.swiper-slide:not([inert]) tr'), (row) =>
        Array.from(row.children, (cell) => (cell as HTMLElement).innerText),
      ),
    );
    await plain.bringToFront();
    await plain.setContent(PLAIN_PAGE);
    await plain.evaluate((given) => Object.assign(window, { texts: given }), rows);
    plainTimes.push(await atQuarterSpeed(plain, swipePlain));
  }
  const what = `Swiping to a month of ${EVENTS} events, beside a plain table that slides in`;
  report(what, times, plainTimes, 1.5);
  await plain.close();
});

/** The slides of the app take as long. */
const PLAIN_PAGE = `<style>
  body { margin: 0; overflow: hidden }
  div { display: flex; transition: transform 300ms }
  table { flex: none; width: 100vw; table-layout: fixed; border-collapse: collapse }
  td { height: 128px; border: 1px solid #ccc; vertical-align: top; white-space: pre }
</style><div><table><tr><td>1</td></tr></table></div>`;

/** Answers how many milliseconds pass until the next month stands still and shows its events. */
function swipe(page: Page): Promise<number> {
  return page.evaluate(async () => {
    const nextFrame = () => new Promise(requestAnimationFrame);
    const slides = document.querySelector('.swiper-wrapper')!;
    const former = document.querySelector('.swiper-slide:not([inert])');
    const next = document.querySelector<HTMLElement>('.period ion-button:last-of-type')!;
    const start = performance.now();
    const moved = new Promise((resolve) => slides.addEventListener('transitionend', resolve));
    next.click();
    await moved;
    const shown = () => document.querySelector('.swiper-slide:not([inert])');
    while (shown() === former || (shown()?.querySelectorAll('.event').length ?? 0) < 80) {
      await nextFrame();
    }
    await nextFrame();
    return performance.now() - start;
  });
}

function swipePlain(page: Page): Promise<number> {
  return page.evaluate(async () => {
    const nextFrame = () => new Promise(requestAnimationFrame);
    const slides = document.querySelector('div')!;
    const start = performance.now();
    const table = document.createElement('table');
    for (const cells of texts) {
      const row = table.insertRow();
      cells.forEach((text) => (row.insertCell().innerText = text));
    }
    slides.append(table);
    await nextFrame();
    const moved = new Promise((resolve) => slides.addEventListener('transitionend', resolve));
    slides.style.transform = 'translateX(-100vw)';
    await moved;
    await nextFrame();
    return performance.now() - start;
  });
}

async function atQuarterSpeed(
  page: Page,
  measure: (page: Page) => Promise<number>,
): Promise<number> {
  const devTools = await page.context().newCDPSession(page);
  await devTools.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  const time = await measure(page);
  await devTools.send('Emulation.setCPUThrottlingRate', { rate: 1 });
  await devTools.detach();

  return time;
}

async function fillNextMonth(site: DemoSiteControl): Promise<void> {
  const today = new Date();
  for (let number = 0; number < EVENTS / 4; number++) {
    const start = new Date(today.getFullYear(), today.getMonth() + 1, 1 + (number % 7), 8, number);
    await site.callAs('student', 'core_calendar_create_event', {
      name: `Lesson ${number + 1}: ecology of the mangroves`,
      eventtype: 'user',
      timestart: start.getTime() / 1000,
      description: { text: '', format: 1, itemid: 0 },
      location: '',
      duration: 0,
      repeat: true,
      repeats: 4,
      timezone: Intl.DateTimeFormat().resolvedOptions().timeZone,
    });
  }
}
