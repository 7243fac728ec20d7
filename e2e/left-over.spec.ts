import type { Page } from '@playwright/test';

import { offlineFeatures } from './support/offline-features.ts';
import { signIn } from './support/sign-in.ts';
import { expect, test } from './support/test.ts';

/** What the site says of what people may write. */
const RIGHTS =
  /"(canadd|canedit|timeavailable|creatingsubmissionallowed|modifyingsubmissionallowed|reply)":true/g;

/** From now on, people may write nothing more. */
async function closeAll(page: Page): Promise<void> {
  await page.route('**/webservice/**', async (route) => {
    const response = await route.fetch();
    const body = (await response.text()).replace(RIGHTS, '"$1":false');
    await route.fulfill({ response, body });
  });
}

const withEditor = [
  'an assignment',
  'a reply in a forum',
  'an entry of a database',
  'an entry of a glossary',
  'a submission to a workshop',
  'a page of a wiki',
];

for (const feature of offlineFeatures.filter(({ name }) => withEditor.includes(name))) {
  test(`What somebody has written of ${feature.name} can be read once it has closed`, async ({
    page,
    site,
  }) => {
    const { target, work } = feature;
    // Replies are written in their discussion.
    const isOnPage = !feature.name.includes('forum');
    const text = typeof work === 'string' ? work : (work as { text: string }).text;
    const inSight = (name: string) => page.getByRole('button', { name }).filter({ visible: true });
    await signIn(page, site, feature.who);
    await feature.open(page);
    await feature.fill(page, work);
    await closeAll(page);
    await site.fail(target, 'closed', { message: 'This has closed.' });
    await feature.send(page);
    const refusal = page.getByRole('alertdialog').filter({ hasText: 'This has closed.' });
    await refusal.getByRole('button', { name: 'OK' }).click();
    const notice = page.getByText('can still be read and copied').filter({ visible: true });
    await expect(notice).toBeVisible();
    await expect(page.getByRole('button', { name: 'Save', disabled: false })).toHaveCount(0);

    await page.reload();
    if (isOnPage) {
      await expect(notice).toBeVisible();
      await expect(page.getByText(text).filter({ visible: true })).toBeVisible();
    }
    await feature.open(page);
    await inSight('Show what I wrote').click();
    await expect(page.locator('ion-modal').getByText(text)).toBeVisible();
    await inSight('Close').click();
    await inSight('Discard').click();
    await page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).click();
    await expect(inSight('Show what I wrote')).toHaveCount(0);
  });
}
