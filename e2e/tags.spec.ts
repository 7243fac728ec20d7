import type { Page } from '@playwright/test';

import { accessibilityFaults } from './support/accessibility.ts';
import { signIn } from './support/sign-in.ts';
import { expect, test } from './support/test.ts';

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const heading = (page: Page, name: string) => page.getByRole('heading', { name, exact: true });

test('a tag of any name leads from the cloud to all that carries it', async ({ page, site }) => {
  await signIn(page, site, 'admin');
  await page.goto('/main/tag');
  await expect(page.getByText('These are the first 50 tags.')).toBeVisible();
  expect(await accessibilityFaults(page)).toEqual([]);

  for (const name of ['100 %', 'C#', 'R&D']) {
    await page.getByRole('searchbox').fill(name);
    await page.keyboard.press('Enter');
    await button(page, name).click();
    await expect(heading(page, `Tag: ${name}`)).toBeVisible();
    await expect(button(page, 'Activities and materials')).toBeVisible();
    await button(page, 'Back').click();
  }

  await page.getByRole('searchbox').fill('ten min');
  await page.keyboard.press('Enter');
  await button(page, 'ten minutes').click();
  await expect(page.getByText('10+', { exact: true })).toBeVisible();
  await button(page, 'Activities and materials').click();
  await expect(heading(page, 'ten minutes: Activities and materials')).toBeVisible();
  const items = page.locator('core-course-tagged-items ion-item');
  await items.nth(9).scrollIntoViewIfNeeded();
  await expect.poll(() => items.count()).toBeGreaterThan(10);
  await items.first().click();
  await expect(page.locator('core-course-activity')).toBeVisible();
});

test('tags that can’t be read are no missing tags', async ({ page, site }) => {
  await signIn(page, site);
  await site.fail('core_tag_get_tag_cloud', 'servererror');
  await page.goto('/main/tag');
  await expect(page.getByText('No tags found')).toHaveCount(0);
  await button(page, 'Try again').click();
  await expect(button(page, 'mangrove')).toBeVisible();

  // The next choice goes with the words that still stand in the field.
  await site.fail('core_tag_get_tag_cloud', 'servererror');
  await page.getByRole('searchbox').fill('mangrove');
  await page.keyboard.press('Enter');
  await page.getByRole('alertdialog').getByRole('button').click();
  await page.locator('page-core-tag-search core-combobox').click();
  await page.getByRole('radio', { name: 'General tags' }).click();
  await expect(button(page, 'mangrove')).toBeVisible();
  await expect(button(page, 'ekosistem')).toHaveCount(0);

  await site.fail('core_tag_get_tagindex_per_area', 'servererror');
  await button(page, 'mangrove').click();
  await expect(page.getByText('Nothing is tagged')).toHaveCount(0);
  await button(page, 'Try again').click();
  await expect(button(page, 'Courses')).toBeVisible();
  await expect(page.getByText('can only be seen on the site')).toBeVisible();
});

test('on a wide screen the items show beside their kinds', async ({ page, site }) => {
  await page.setViewportSize({ width: 1280, height: 800 });
  await signIn(page, site);
  await page.goto('/main/tag/index;tagName=mangrove');
  await expect(heading(page, 'mangrove: Courses')).toBeVisible();
  const address = page.url();
  await button(page, 'Activities and materials').click();
  await expect(heading(page, 'mangrove: Activities and materials')).toBeVisible();
  await expect(heading(page, 'mangrove: Courses')).toHaveCount(0);
  await page.reload();
  await expect(heading(page, 'mangrove: Activities and materials')).toBeVisible();
  await expect(page.locator('ion-item[aria-current=page]')).toContainText(
    'Activities and materials',
  );

  // The address also serves those who get it on a phone.
  await page.setViewportSize({ width: 390, height: 844 });
  await page.evaluate(() => sessionStorage.clear());
  await page.goto(address);
  await expect(heading(page, 'mangrove: Courses')).toBeVisible();
});

test('what somebody is interested in leads to all about it', async ({ page, site }) => {
  await signIn(page, site);
  await page.goto('/main/more/user/about;userId=3');
  await button(page, 'mangrove').click();
  await expect(heading(page, 'Tag: mangrove')).toBeVisible();
});
