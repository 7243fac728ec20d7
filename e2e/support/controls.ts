import type { Locator, Page } from '@playwright/test';

import { button } from './course.ts';
import { patience } from './slow-phone.ts';
import { expect } from './test.ts';

/** Picks from one of the lists that drop down, on the page or inside a part of it. */
export async function choose(
  inside: Page | Locator,
  label: string,
  option: string | RegExp,
): Promise<void> {
  await inside.getByRole('button', { name: new RegExp(`^${label}, `) }).press('Enter');
  const page = 'page' in inside ? inside.page() : inside;
  const list = page.locator('ion-popover');
  await list.getByRole('radio', { name: option, exact: true }).click();
  // A list that closes takes the focus back.
  await expect(list).toHaveCount(0);
}

/** Presses a button of the page in front: while one page takes the place of another, both may have such a button. */
export async function press(page: Page, name: string | RegExp): Promise<void> {
  // A click that finds two fails without having pressed any.
  await expect(() => button(page, name).click()).toPass({ timeout: 30_000 * patience });
}
