import type { BrowserContext, Page } from '@playwright/test';

/** `SLOW=1 npx playwright test` plays a cheap phone on a slow line. */
export const isSlow = !!process.env.SLOW;

/** How much longer tests wait there. */
export const patience = isSlow ? 4 : 1;

/** By how many milliseconds each answer of the site is late. */
export const latency = isSlow ? 300 : 0;

/** All pages of the browser get a quarter of the processor's speed, where a slow phone is played. */
export async function slowDown(context: BrowserContext): Promise<void> {
  const slowPageDown = async (page: Page) => {
    const devTools = await context.newCDPSession(page);
    await devTools.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  };
  if (isSlow) {
    // Some pages are closed at once.
    context.on('page', (page) => void slowPageDown(page).catch(() => {}));
    await Promise.all(context.pages().map(slowPageDown));
  }
}
