import type { Frame, Page } from '@playwright/test';
import axe from 'axe-core';

type Fault = [rule: string, element: string];

/** What an automatic check finds that keeps people from using a page: rule and first element. */
export async function accessibilityFaults(page: Page): Promise<Fault[]> {
  return (await check(page)).map(asFault);
}

/** The same for one part of a page, which can't answer for the page's order of headings and landmarks. */
export async function accessibilityFaultsInside(page: Page, part: string): Promise<Fault[]> {
  const faults = await check(page, part);

  return faults.filter(({ impact }) => impact === 'serious' || impact === 'critical').map(asFault);
}

const asFault = ({ id, nodes }: axe.Result): Fault => [id, nodes[0].html];

async function check(page: Page, part?: string): Promise<axe.Result[]> {
  await Promise.all(page.frames().map(addChecker));
  await untilSettled(page);

  return page.evaluate(async (selector) => {
    const place = selector ? { include: [selector] } : document;
    // To tell all that is right as well takes three times as long.
    const { violations } = await window.axe.run(place, { resultTypes: ['violations'] });

    return violations;
  }, part);
}

/** Colours that fade in, and names that come with a dialog, count once they are there. No event tells when all of them are. */
async function untilSettled(page: Page): Promise<void> {
  // eslint-disable-next-line no-restricted-properties
  await page.waitForTimeout(500);
}

/** Once for each page that was loaded. Frames of other sites may refuse it: their contents aren't ours. */
async function addChecker(frame: Frame): Promise<void> {
  const isThere = () => frame.evaluate(() => 'axe' in window);
  const adding = isThere().then((isAdded) => isAdded || frame.evaluate(axe.source));
  await (frame.parentFrame()
    ? Promise.race([adding.catch(() => {}), new Promise((resolve) => setTimeout(resolve, 1000))])
    : adding);
}

declare global {
  interface Window {
    axe: typeof axe;
  }
}
