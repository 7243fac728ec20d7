import type { Page } from '@playwright/test';

/** A finger that moves sideways over an element, by most of its width. */
export async function swipe(
  page: Page,
  selector: string,
  direction: 'left' | 'right',
): Promise<void> {
  const element = page.locator(selector).last();
  // A page that still comes in doesn't feel the finger.
  await element.click({ trial: true });
  const box = (await element.boundingBox())!;
  const y = box.y + Math.min(box.height / 2, 300);
  const left = Math.max(box.x, 0) + 30;
  const right = Math.min(box.x + box.width, page.viewportSize()!.width) - 30;
  const [from, to] = direction === 'left' ? [right, left] : [left, right];

  const devTools = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', x?: number) =>
    devTools.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: x === undefined ? [] : [{ x, y }],
    });
  await touch('touchStart', from);
  for (let step = 1; step <= 8; step++) {
    await touch('touchMove', from + ((to - from) * step) / 8);
  }
  await touch('touchEnd');
  await devTools.detach();
}
