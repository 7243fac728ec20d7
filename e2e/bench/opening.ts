import type { CDPSession, Page } from '@playwright/test';

/** Opens what is measured. Benches put it into the window. */
declare const openRows: () => void;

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
