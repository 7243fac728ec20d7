import type { Page } from '@playwright/test';

import { swipe } from './support/swipe.ts';
import { expect, test } from './support/test.ts';

/** The services that the app offers to tests. */
declare const tavrekServices: { CoreNavigator: { navigate(path: string): Promise<boolean> } };

const PHONE = { width: 390, height: 844 };
const TABLET = { width: 1000, height: 800 };

const list = (page: Page) => page.locator('page-gallery-people');
const row = (page: Page, name: string) => list(page).getByRole('button', { name }).first();
// While one page takes the place of another, both are there.
const item = (page: Page, name: string) =>
  page.locator('page-gallery-person').getByRole('heading', { name }).last();
const back = (page: Page) => page.getByRole('button', { name: 'Back' });
const expectPath = (page: Page, path: string) =>
  expect.poll(() => new URL(page.url()).pathname).toBe(path);

test('a list stands beside its item, or becomes a page before it, as the window wants', async ({
  page,
}) => {
  await page.setViewportSize(TABLET);
  await page.goto('/gallery/people');
  await page.getByText('People').waitFor();
  await page.evaluate(() => tavrekServices.CoreNavigator.navigate('/gallery/list'));
  await expect(item(page, 'Ayu Wijaya')).toBeVisible();
  await row(page, 'Citra Lestari').click();
  await expect(item(page, 'Citra Lestari')).toBeVisible();
  await expect(list(page).locator('[aria-current]')).toHaveText('Citra Lestari');

  await page.setViewportSize(PHONE);
  await expect(row(page, 'Citra Lestari')).toBeHidden();
  await expect(item(page, 'Citra Lestari')).toBeVisible();
  await expect(back(page)).toHaveCount(1);
  await back(page).click();
  await expectPath(page, '/gallery/list');
  await expect(list(page).locator('[aria-current]')).toHaveCount(0);

  // Wide again, there is always an item; and the way back leads past the list.
  await page.setViewportSize(TABLET);
  await expect(item(page, 'Ayu Wijaya')).toBeVisible();
  // The item that was open before may still be on its way out.
  await back(page).first().click();
  await expectPath(page, '/gallery/people');
});

test('swiping leads from item to item, in the order of the list', async ({ page }) => {
  const content = 'page-gallery-person ion-content';
  await page.goto('/gallery/list');
  await row(page, 'Budi Santoso').click();
  await expect(item(page, 'Budi Santoso')).toBeVisible();
  // No finger moves a page that is still coming in.
  await expect(row(page, 'Budi Santoso')).toBeHidden();
  await swipe(page, content, 'left');
  await expectPath(page, '/gallery/list/3');
  await expect(item(page, 'Citra Lestari')).toBeVisible();

  // What scrolls sideways by itself does only that.
  await swipe(page, 'page-gallery-person .wide', 'left');
  await expect
    .poll(() =>
      page
        .locator('.wide')
        .last()
        .evaluate((element) => element.scrollLeft),
    )
    .toBeGreaterThan(50);
  await expectPath(page, '/gallery/list/3');

  await swipe(page, content, 'right');
  await expectPath(page, '/gallery/list/2');
  await swipe(page, content, 'right');
  await expectPath(page, '/gallery/list/1');
  // There is nothing before the first one.
  await swipe(page, content, 'right');
  await expect(item(page, 'Ayu Wijaya')).toBeInViewport({ ratio: 1 });

  // The items took each other's place.
  await back(page).click();
  await expect(row(page, 'Ayu Wijaya')).toBeVisible();
});

test('a copied address of an item can be swiped too, into pages not loaded yet', async ({
  page,
}) => {
  await page.goto('/gallery/list/25');
  await expect(item(page, 'Gilang Nugroho')).toBeVisible();
  await swipe(page, 'page-gallery-person ion-content', 'left');
  await expectPath(page, '/gallery/list/26');
  await expect(item(page, 'Hana Rahmawati')).toBeVisible();
});

test('slides have no end, and only the one shown can be used', async ({ page }) => {
  await page.goto('/gallery/slides');
  const heading = (name: string) => page.getByRole('heading', { name });
  await expect(heading('Monday, March 30')).toBeVisible();
  await page.getByRole('button', { name: 'Next day' }).click();
  await expect(heading('Tuesday, March 31')).toBeInViewport({ ratio: 1 });
  for (const name of ['Wednesday, April 1', 'Thursday, April 2', 'Friday, April 3']) {
    await swipe(page, 'core-swipe-slides', 'left');
    await expect(heading(name)).toBeInViewport({ ratio: 1 });
  }

  // The keyboard finds the events of this day only.
  await page.getByRole('button', { name: 'New year' }).focus();
  await page.keyboard.press('Tab');
  await expect(page.locator(':focus')).toBeInViewport({ ratio: 1 });
  await page.getByRole('button', { name: 'New year' }).click();
  await expect(heading('Friday, January 1')).toBeVisible();
  await swipe(page, 'core-swipe-slides', 'right');
  await expect(heading('Thursday, December 31')).toBeInViewport({ ratio: 1 });
});
