import { accessibilityFaultsInside } from './support/accessibility.ts';
import { signIn } from './support/sign-in.ts';
import { expect, test } from './support/test.ts';

test('controls stand in their form with what was chosen', async ({ page }) => {
  await page.goto('/gallery/controls');
  const said = page.locator('#said li');
  await page.getByRole('button', { name: 'Read the form' }).click();
  await expect(said.last()).toHaveText(
    '{"email":"siti@","audience":"site","due":"2026-03-05T09:30:00"}',
  );

  await page.locator('core-combobox[name=audience] ion-select').click();
  await page.getByRole('radio', { name: '<br> My group & I' }).click();
  await expect(page.locator('core-combobox[name=audience]')).toContainText('<br> My group & I');
  await expect(page.locator('ion-popover')).toHaveCount(0);
  await page.locator('core-combobox[name=audience] ion-select').click();
  await page.getByRole('radio', { name: 'Only me' }).click();
  await page.getByLabel('Due date').fill('2026-04-01T08:00');
  await page.getByRole('button', { name: 'Read the form' }).click();
  await expect(said.last()).toHaveText(
    '{"email":"siti@","audience":"draft","due":"2026-04-01T08:00:00"}',
  );
});

test('a search needs some letters, and is offered again', async ({ page, site }) => {
  await signIn(page, site);
  await page.goto('/gallery/controls');
  const said = page.locator('#said li');
  const field = page.getByRole('searchbox', { name: 'Search for courses' });
  await field.fill('Ma');
  await field.press('Enter');
  await expect(page.getByRole('alert').filter({ hasText: 'at least 3' })).toBeVisible();
  await field.fill('Maths');
  await field.press('Enter');
  await expect(said).toHaveText(['Search: Maths']);

  await page.getByRole('button', { name: 'Clear search' }).click();
  await field.click();
  await page.getByRole('button', { name: 'maths', exact: true }).click();
  await expect(said).toHaveText(['Search: Maths', 'Cleared', 'Search: maths']);
  await expect(page.getByRole('button', { name: 'maths', exact: true })).toBeHidden();
});

test('a message leaves the field when it is sent', async ({ page }) => {
  await page.goto('/gallery/controls');
  const field = page.getByRole('textbox', { name: 'Write a message' });
  await field.fill('First line');
  await field.press('Shift+Enter');
  await field.pressSequentially('second');
  await field.press('Enter');
  await expect(page.locator('#said li')).toHaveText('Sent: First line\nsecond');
  await expect(field).toHaveValue('');
});

for (const section of ['controls', 'editor']) {
  test(`"${section}" can be used by everybody, light and dark`, async ({ page }) => {
    await page.goto(`/gallery/${section}`);
    await page.getByRole('textbox').first().waitFor();
    await page.emulateMedia({ reducedMotion: 'reduce' });
    for (const scheme of ['', 'scheme-dark']) {
      await page.evaluate((name) => (document.documentElement.className = name), scheme);
      expect(await accessibilityFaultsInside(page, 'ion-content')).toEqual([]);
    }
  });
}
