import AxeBuilder from '@axe-core/playwright';
import type { Page } from '@playwright/test';

/**
 * What an automatic check finds that keeps people from using a page: rule and first element.
 * It leaves out frames of other sites, whose contents aren't ours; this takes half the time.
 */
export async function accessibilityFaults(page: Page): Promise<Fault[]> {
  const { violations } = await new AxeBuilder({ page }).setLegacyMode().analyze();

  return violations.map(asFault);
}

/** The same for one part of a page, which can't answer for the page's order of headings and landmarks. */
export async function accessibilityFaultsInside(page: Page, part: string): Promise<Fault[]> {
  const check = new AxeBuilder({ page }).setLegacyMode().include(part);
  const { violations } = await check.analyze();

  return violations
    .filter(({ impact }) => impact === 'serious' || impact === 'critical')
    .map(asFault);
}

type Fault = [rule: string, element: string];

const asFault = ({ id, nodes }: { id: string; nodes: { html: string }[] }): Fault => [
  id,
  nodes[0].html,
];
