import type { BrowserContext, CDPSession, Page } from '@playwright/test';

/** `SLOW=1 npx playwright test` plays a cheap phone on a slow line. */
export const isSlow = !!process.env.SLOW;

/** How much longer tests wait there. */
export const patience = isSlow ? 4 : 1;

/** By how many milliseconds each answer of the site is late. */
export const latency = isSlow ? 300 : 0;

/** All pages of the browser get a quarter of the processor's speed, where a slow phone is played. */
export async function slowDown(context: BrowserContext): Promise<void> {
  // Some pages are closed at once.
  context.on('page', (page) => void setSlow(page).catch(() => {}));
  await Promise.all(context.pages().map((page) => setSlow(page)));
}

/** The same for one page, or its end: a slow page keeps a whole core busy, also when it does nothing. */
export async function setSlow(page: Page, wantsSlow = true): Promise<void> {
  if (isSlow) {
    const devTools = sessions.get(page) ?? page.context().newCDPSession(page);
    sessions.set(page, devTools);
    await (await devTools).send('Emulation.setCPUThrottlingRate', { rate: wantsSlow ? 4 : 1 });
  }
}

const sessions = new WeakMap<Page, Promise<CDPSession>>();
