import { expect, type Page } from '@playwright/test';

/** Waits until a page that was just opened has read all that it wants, so that the connection may go. */
export async function untilLoaded(page: Page): Promise<void> {
  await page.locator('ion-content').filter({ visible: true }).first().waitFor();
  await expect(page.locator('[aria-busy=true]:visible, #start')).toHaveCount(0);
  await page.waitForLoadState('networkidle');
}
