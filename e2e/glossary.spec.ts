import { button, openActivity } from './support/course.ts';
import { expect, test } from './support/test.ts';

const GLOSSARY = 1500;

test('somebody browses, searches, reads and rates an entry, and adds one', async ({
  page,
  site,
}) => {
  await openActivity(page, site, GLOSSARY);
  await page.locator('ion-select').click();
  await page.getByRole('radio', { name: 'By category' }).click();
  await expect(page.getByRole('heading', { name: 'Animals' })).toBeVisible();
  await page.getByRole('searchbox').fill('breathe');
  await page.keyboard.press('Enter');
  await expect(button(page, /Fiddler crab/)).toHaveCount(0);
  await button(page, /Mangrove/).click();

  await expect(page.getByText('Also called: Rhizophora')).toBeVisible();
  await expect(page.getByText('laut')).toBeVisible();
  await expect(button(page, 'Comments 1')).toBeVisible();
  await button(page, '4').click();

  await button(page, 'Back').click();
  await button(page, 'New entry').click();
  await page.getByRole('textbox', { name: 'Word' }).fill('Jetty');
  await page.getByRole('textbox', { name: 'What it means' }).fill('Where the boats are tied.');
  await button(page, 'Save').click();
  await button(page, 'Clear search').click();
  await expect(button(page, /Jetty/)).toBeVisible();
  await expect(page.getByText('Done: Add an entry')).toBeVisible();
});

test('an entry that was written without a connection is sent later, or changed before', async ({
  page,
  context,
  site,
}) => {
  await openActivity(page, site, GLOSSARY);
  // What the app loads later comes before the connection goes.
  await button(page, /Tide/).click();
  await button(page, 'Edit').click();
  await expect(page.getByRole('textbox', { name: 'Word' })).toHaveValue('Tide');
  // The entry may still be on its way out.
  await button(page, 'Back').last().click();
  await expect(page.locator('page-addon-mod-glossary-edit')).toHaveCount(0);
  await button(page, 'Back').click();
  await button(page, 'New entry').click();
  const meaning = page.getByRole('textbox', { name: 'What it means' });
  await page.getByRole('textbox', { name: 'Word' }).fill('Jetty');
  await meaning.fill('Where the boats are tied.');
  await context.setOffline(true);
  await button(page, 'Save').click();
  await button(page, /Jetty/).click();
  await button(page, 'Edit').click();
  await meaning.fill('Where the boats wait.');
  await button(page, 'Save').click();
  await expect(page.getByText('Where the boats wait.')).toBeVisible();
  await context.setOffline(false);
  await expect
    .poll(async () => {
      const { entries } = await site.callAs('student2', 'mod_glossary_get_glossary', {
        cmid: GLOSSARY,
      });
      return entries.filter(({ concept }) => concept === 'Jetty').map((entry) => entry.definition);
    })
    .toEqual([expect.stringContaining('Where the boats wait.')]);
});
