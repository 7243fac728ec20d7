import { press } from './support/controls.ts';
import { signIn } from './support/sign-in.ts';
import { expect, test } from './support/test.ts';

for (const [device, width, row] of [
  ['small phone', 320, '.card'],
  ['tablet', 1024, 'tbody tr'],
] as const) {
  test(`a report whose third page fails has every row once on a ${device}`, async ({
    page,
    site,
  }) => {
    await page.setViewportSize({ width, height: 768 });
    await signIn(page, site, 'teacher');
    await page.goto('/main/home/reportbuilder');
    await press(page, /Who learns biology/);
    const rows = page.locator(`core-report-builder-report-detail ${row}`);
    const scrollToEnd = () => rows.last().scrollIntoViewIfNeeded();
    await expect(rows).toHaveCount(20);

    await scrollToEnd();
    await expect(rows).toHaveCount(40);
    await site.fail('core_reportbuilder_get_report', 'servererror');
    await scrollToEnd();
    await press(page, 'Try again');
    await expect(rows).not.toHaveCount(40);
    await expect(async () => {
      await scrollToEnd();
      await expect(rows).toHaveCount(66, { timeout: 500 });
    }).toPass();
    const names = async () => new Set(await rows.getByRole('link').allInnerTexts()).size;
    await expect.poll(names).toBe(66);
  });
}

test('a card opens, and a failed refresh leaves the rows', async ({ page, site }) => {
  await signIn(page, site, 'teacher');
  await page.goto('/main/home/reportbuilder/1');
  const card = page.locator('.card').first();
  await expect(card.getByRole('listitem')).toHaveCount(2);
  await card.getByRole('button', { name: 'Show more' }).click();
  await expect(card).toContainText('bulu tangkis');
  await card.getByText('student@').click();
  await expect(card).not.toContainText('bulu tangkis');

  await site.fail('core_reportbuilder_get_report', 'servererror');
  await page
    .locator('core-report-builder-report ion-refresher')
    .evaluate((refresher) => refresher.dispatchEvent(new CustomEvent('ionRefresh')));
  await press(page, 'OK');
  await expect(card).toBeVisible();
  await press(page, 'Information');
  await expect(page.getByText('Changed by')).toBeVisible();
});

test('a report that was never read before says that the site can’t be reached', async ({
  page,
  site,
}) => {
  await signIn(page, site, 'teacher');
  await page.goto('/main/home/reportbuilder');
  const report = page.getByRole('button', { name: /Who learns biology/ });
  await report.waitFor();
  await site.setUnreachable(true);
  await report.click();
  await expect(page.getByText("Can't reach the site.")).toBeVisible();
  await site.setUnreachable(false);
  await press(page, 'Try again');
  await expect(page.locator('.card, tbody tr').first()).toBeVisible();
});
