import { signIn } from './support/sign-in.ts';
import { expect, test } from './support/test.ts';

test('somebody looks at their badges, and follows a notification to one', async ({
  page,
  site,
}) => {
  await signIn(page, site);
  await page.goto('/main/home/badges');
  const rows = page.locator('page-addon-badges-user-badges ion-item');
  await expect(rows).toHaveCount(3);
  await expect(rows.filter({ hasText: 'Reader of the month' })).toContainText('Expired');
  await rows.filter({ hasText: 'Friend of the mangroves' }).click();
  const badge = page.locator('page-addon-badges-issued-badge');
  await expect(badge).toContainText('Awarded to Siti');
  await expect(badge).toContainText('Balai Taman Hutan');
  await expect(badge.getByRole('link', { name: 'Life on land' })).toBeVisible();

  // Somebody else's, by its address alone.
  await page.goto('/main/home/badge/77be4d');
  await expect(badge).toContainText('Awarded to Made');
  await page.goto('/main/home/badgeclass/2');
  await expect(page.locator('page-addon-badges-badge-class')).toContainText('until help comes');
});

test('a badge that can’t be read says so and can be tried again', async ({ page, site }) => {
  await signIn(page, site);
  await site.fail('core_badges_get_user_badges', 'servererror');
  await page.goto('/main/home/badge/5f0c1b');
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect(page.getByText('Awarded to Siti')).toBeVisible();

  await page.goto('/main/home/badge/unknown');
  await expect(page.getByText('Error getting badge data.')).toBeVisible();
});
