import type { Page } from '@playwright/test';

import { accessibilityFaults } from './support/accessibility.ts';
import { signIn } from './support/sign-in.ts';
import { expect, test } from './support/test.ts';

const item = (page: Page, name: string) => page.locator('article', { hasText: name });

test('one tap rates, in points or words, and counts once', async ({ page, site }) => {
  await signIn(page, site);
  await page.goto('/gallery/rated-items');
  const picture = item(page, 'Mangroves at low tide');
  await expect(picture).toContainText('Average: 4.5 (2)');
  expect(await accessibilityFaults(page)).toEqual([]);

  await picture.getByRole('button', { name: '1', exact: true }).click();
  await picture.getByRole('button', { name: '3', exact: true }).dblclick();
  await expect(picture).toContainText('Average: 4 (3)');
  await expect(picture.getByRole('button', { name: '3', exact: true })).toHaveAttribute(
    'aria-pressed',
    'true',
  );
  // A second tap takes it back.
  await picture.getByRole('button', { name: '3', exact: true }).click();
  await expect(picture).toContainText('Average: 4.5 (2)');

  const model = item(page, 'Our model of a cell');
  await model.getByRole('button', { name: 'Not yet' }).click();
  await expect(model).toContainText('Average: Good (2)');

  const poster = item(page, 'Poster on volcanoes');
  await poster.locator('ion-select').click();
  await page.getByRole('radio', { name: '87', exact: true }).click();
  await expect(poster).toContainText('Highest: 87 (1)');

  const own = item(page, 'Siti’s herbarium');
  await expect(own).toContainText('Sum: 8 (2)');
  await expect(own.locator('core-rating-rate')).toHaveText('');
});

test('a refused rating goes back to what it was', async ({ page, site }) => {
  await signIn(page, site);
  await page.goto('/gallery/rated-items');
  const model = item(page, 'Our model of a cell');
  await site.fail('core_rating_add_rating', 'nopermissions', { message: 'The vote is over.' });
  await model.getByRole('button', { name: 'Good' }).click();
  await expect(page.getByRole('alertdialog')).toContainText('The vote is over.');
  await page.getByRole('button', { name: 'OK' }).click();
  await expect(model.locator('[aria-pressed=true]')).toHaveCount(0);
});

test('teachers see who has given what, or that it can’t be read', async ({ page, site }) => {
  await signIn(page, site, 'teacher');
  await page.goto('/gallery/rated-items');
  await site.fail('core_rating_get_item_ratings', 'servererror');
  await page.getByRole('button', { name: 'Average: 4.5 (2)' }).click();
  await expect(page.locator('core-load-error')).toBeVisible();
  await expect(page.getByRole('alertdialog')).toHaveCount(0);
  const list = page.locator('core-rating-ratings');
  await expect(list).not.toContainText('Nobody has rated');
  await list.getByRole('button', { name: 'Try again' }).click();
  await expect(list.getByRole('listitem').or(list.locator('ion-item'))).toHaveCount(2);
  await expect(list).toContainText('Made Pratama');
  await list.getByRole('button', { name: 'Close' }).click();
  await expect(list).toHaveCount(0);
});
