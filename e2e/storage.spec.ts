import type { Page } from '@playwright/test';

import { accessibilityFaults } from './support/accessibility.ts';
import { button, openActivity } from './support/course.ts';
import { signIn } from './support/sign-in.ts';
import { patience } from './support/slow-phone.ts';
import { expect, test } from './support/test.ts';

const text = (page: Page) => page.getByRole('textbox', { name: 'Text' });
const alert = (page: Page) => page.getByRole('alertdialog');
const agree = (page: Page, answer: string) => button(alert(page), answer).click();

test.describe('What this device keeps', () => {
  test.use({ isInstalled: true });

  test('half a course that is deleted tells so everywhere, and the rest opens offline', async ({
    page,
    context,
    site,
  }) => {
    test.slow();
    await page.setViewportSize({ width: 390, height: 844 });
    await signIn(page, site);
    await page.goto('/main/home/storage');
    await expect(page.getByText('No course takes room on this device')).toBeVisible();
    // A section without a name.
    await page.goto('/main/home/storage/1');
    await expect(button(page, 'General')).toBeVisible();
    await page.goto('/main/home/storage/5');
    await button(page, 'Download course').click();
    await expect(button(page, 'Downloaded. Look for changes')).toBeVisible({
      timeout: 60_000 * patience,
    });
    expect(await accessibilityFaults(page)).toEqual([]);

    const deletion = button(page, 'Delete what this device keeps of The instruments');
    await deletion.click();
    await agree(page, 'Delete');
    await expect(button(page, 'Download course')).toBeVisible();
    await expect(deletion).toBeHidden();
    const size = await page.getByText('On this device:').locator('strong').textContent();

    await context.setOffline(true);
    await page.goto('/main/home/storage');
    const row = page.getByRole('listitem').filter({ hasText: 'Gamelan' });
    await expect(row).toContainText(size!);
    expect(await accessibilityFaults(page)).toEqual([]);
    await page.goto('/main/courses');
    const card = page.locator('[data-course-id="5"]');
    await expect(card).toBeVisible();
    await expect(card.getByText('On this device')).toHaveCount(0);
    await page.goto('/main/courses/course/5');
    await expect(page.getByLabel('Downloaded').first()).toBeVisible();

    await page.goto('/main/home/storage');
    await button(page, /^Delete what this device keeps of Gamelan/).click();
    await agree(page, 'Delete');
    await expect(page.getByText('No course takes room on this device')).toBeVisible();
  });

  test('a file from another app is handed in offline, and stays among the shared files', async ({
    page,
    context,
    site,
  }) => {
    test.slow();
    await page.setViewportSize({ width: 390, height: 844 });
    await signIn(page, site);
    // As the device's "share" menu does.
    await page.evaluate(async () => {
      for (const name of ['ice.txt', 'gong.wav']) {
        const form = new FormData();
        form.append('files', new File(['30 blocks'], name));
        await fetch('/_share', { method: 'POST', body: form });
      }
    });
    await page.goto('/');
    await expect(page.getByText('ice.txt')).toBeVisible();
    expect(await accessibilityFaults(page)).toEqual([]);
    await button(page, 'Keep').click();
    await expect(page.getByText('Kept among your shared files')).toBeVisible();
    await expect(page.getByText('gong.wav')).toBeVisible();
    await button(page, 'Keep').click();
    await expect(button(page, 'Keep')).toHaveCount(0);

    await openActivity(page, site, 1000);
    await button(page, 'Start your work').click();
    await context.setOffline(true);
    await text(page).fill('He sells ice from a bicycle.');
    await button(page, 'Add a file').click();
    await page.getByText('Shared files').click();
    await button(page, /^ice\.txt/).click();
    await expect(page.locator('core-attachments')).toContainText('ice.txt');
    await button(page, 'Save').click();
    const work = page.locator('addon-mod-assign-submission').filter({ visible: true });
    await expect(work).toContainText('Not sent yet');
    await context.setOffline(false);
    await expect(work).toContainText('Handed in');
    await expect(work).toContainText('ice.txt');

    await page.goto('/settings/sharedfiles/list/root;manage=true');
    await expect(page.getByText('ice.txt')).toBeVisible();
    await expect(page.getByText('gong.wav')).toBeVisible();
  });
});

test('people look after their own files, and open those of the site', async ({ page, site }) => {
  test.slow();
  await page.setViewportSize({ width: 390, height: 844 });
  await signIn(page, site);
  await page.goto('/main/home/private');
  await expect(page.getByText('8.7 MB of 10 MB used')).toBeVisible();
  expect(await accessibilityFaults(page)).toEqual([]);
  const choosing = page.waitForEvent('filechooser');
  await button(page, 'Add a file').click();
  // Two of one name, as they may come from two folders.
  const files = ['Kamis', 'Jumat'].map((text) => ({
    name: 'Jadwal piket.txt',
    mimeType: 'text/plain',
    buffer: Buffer.from(text),
  }));
  // The site has it, but its answer gets lost.
  await site.drop('core_files_add_private_files', { afterWork: true, times: Infinity });
  await (await choosing).setFiles(files);
  await expect(page.getByText('Jadwal piket (1).txt')).toBeVisible();
  await expect(page.getByText('Jadwal piket (2).txt')).toBeVisible();
  await expect(page.getByText('Jadwal piket (3).txt')).toHaveCount(0);

  // What names a folder stands in its address.
  await button(page, /Biologi$/).click();
  await button(page, /Kunjungan lapangan \(2\)$/).click();
  await expect(page.getByText('Daftar barang.txt')).toBeVisible();
  await page.reload();
  await expect(page.getByText('Daftar barang.txt')).toBeVisible();

  await page.goto('/main/home/private');
  await button(page, 'Choose what to delete').click();
  await page.getByRole('checkbox', { name: 'Biologi' }).click();
  await page.getByRole('checkbox', { name: 'Jadwal piket.txt' }).click();
  await button(page, 'Delete').click();
  await agree(page, 'Delete');
  await expect(page.getByText('Deleted: 2 Files')).toBeVisible();
  await expect(page.getByText('Biologi', { exact: true })).toHaveCount(0);
  await expect(page.getByText('Latihan pidato.wav')).toBeVisible();

  // Answers that come late don't put the site's files under the buttons for one's own.
  await page.getByRole('button', { name: /My files/ }).press('Enter');
  await page.getByRole('radio', { name: 'Files of the site' }).click();
  await expect(page.getByText('Kalender sekolah.pdf')).toBeVisible();
  await expect(button(page, 'Choose what to delete')).toHaveCount(0);
  await expect(button(page, 'Add a file')).toHaveCount(0);
});
