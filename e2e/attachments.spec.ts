import type { Page } from '@playwright/test';

import { offlineFeatures } from './support/offline-features.ts';
import { signIn } from './support/sign-in.ts';
import { expect, test } from './support/test.ts';

const [form] = offlineFeatures;

// What the app loads later has to come also without a connection.
test.use({ isInstalled: true });

test('files are attached, renamed and removed, wait offline with their text, and go out with it', async ({
  page,
  context,
  site,
}) => {
  await signIn(page, site);
  await form.open(page);
  const files = { 'draft.txt': 'First thoughts', 'notes.txt': 'Roots, salt, crabs' };
  await form.fill(page, { text: 'Mangroves', files });
  const card = page.locator('core-attachments');
  await drop(page, 'table.csv', '1;2;3');

  await card.getByRole('button', { name: 'Edit: notes.txt' }).click();
  const name = card.getByRole('textbox', { name: 'File name' });
  for (const refused of ['', '..', 'a/b.txt', 'a\\b.txt']) {
    await name.fill(refused);
    await card.getByRole('button', { name: 'Save' }).click();
    await expect(page.getByRole('alertdialog')).toContainText("can't have this name");
    await page.getByRole('alertdialog').getByRole('button', { name: 'OK' }).click();
  }
  await name.fill('crabs.txt');
  // The form around it isn't sent.
  await name.press('Enter');
  await card.getByRole('button', { name: 'Edit: crabs.txt' }).waitFor();
  expect(await form.onSite(site)).toEqual([]);

  await card.getByRole('button', { name: 'Delete: draft.txt' }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).click();
  await expect(card.getByText('draft.txt')).toHaveCount(0);

  await context.setOffline(true);
  await form.send(page);
  await expect(page.locator('#unsent core-local-file')).toHaveText([/crabs\.txt/, /table\.csv/]);
  await expect(card).toContainText('No files attached');
  await context.setOffline(false);
  await form.synchronise(page);
  const sent = { 'crabs.txt': files['notes.txt'], 'table.csv': '1;2;3' };
  await expect.poll(() => form.onSite(site)).toEqual([{ text: 'Mangroves', files: sent }]);

  const kept = page.locator('#sent core-file').first();
  await kept.getByRole('button', { name: 'Download: crabs.txt' }).click();
  await expect(kept.getByRole('img', { name: 'Downloaded' })).toBeVisible();
});

async function drop(page: Page, name: string, content: string): Promise<void> {
  const dataTransfer = await page.evaluateHandle(
    ([fileName, text]) => {
      const transfer = new DataTransfer();
      transfer.items.add(new File([text], fileName, { type: 'text/csv' }));
      return transfer;
    },
    [name, content],
  );
  await page.locator('core-attachments').dispatchEvent('drop', { dataTransfer });
  await page.getByText(name).waitFor();
}
