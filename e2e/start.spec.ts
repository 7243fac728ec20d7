import { expect, test } from './support/test.ts';

test('The app opens on its first screen', async ({ page }) => {
  await page.goto('/');
  await expect(page.getByRole('heading', { name: 'Tavrek' })).toBeVisible();
});
