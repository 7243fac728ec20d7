import type { Page } from '@playwright/test';

import { choose, press } from './support/controls.ts';
import { button, openActivity, openCourse } from './support/course.ts';
import { untilLoaded } from './support/loaded.ts';
import { swipe } from './support/swipe.ts';
import { expect, test } from './support/test.ts';

const GLOSSARY = 1500;
/** A text in which the site has linked words of the glossary. */
const TEXT = 1510;
/** A course that is one glossary. */
const COURSE = 33;

const heading = (page: Page, name: string) =>
  page.getByRole('heading', { name, exact: true }).filter({ visible: true }).last();
const word = (page: Page) => page.getByRole('textbox', { name: 'Word' });
const meaning = (page: Page) => page.getByRole('textbox', { name: 'What it means' });

test('somebody browses, finds words also without accents, reads, rates, and adds one', async ({
  page,
  site,
}) => {
  await openActivity(page, site, GLOSSARY);
  await expect(heading(page, 'F')).toBeVisible();
  await choose(page, 'Browse', 'By category');
  await choose(page, 'Show', 'Water and people');
  await expect(heading(page, 'Water and people')).toBeVisible();
  await expect(button(page, /Kingfisher/)).toHaveCount(0);

  await page.getByRole('searchbox').pressSequentially('debit');
  await expect(button(page, /^(Discharge|Water monitor|Dragonfly)/)).toHaveCount(1);
  await page.getByRole('searchbox').fill('monitor');
  await button(page, /Water monitor/).click();
  await expect(page.getByText('Also called: Varanus salvator')).toBeVisible();
  await expect(button(page, 'Comments 2')).toBeVisible();
  await button(page, '4').click();
  await expect(page.getByText('Average: 4.5 (4)')).toBeVisible();

  await press(page, 'Back');
  await press(page, 'New entry');
  await word(page).fill('Kingfisher');
  // The back button closes a list of choices, and leaves the page as it is.
  await page.getByRole('button', { name: /^Category, / }).press('Enter');
  await page.getByRole('radio', { name: 'Water and people' }).waitFor();
  await page.evaluate(() => history.back());
  await expect(page.locator('ion-popover')).toHaveCount(0);
  await expect(page.getByRole('alertdialog')).toHaveCount(0);
  await meaning(page).fill('Where the boats are tied.');
  await press(page, 'Save');
  await expect(page.getByRole('alertdialog')).toContainText('is in the glossary already');
  await press(page, 'OK');
  await word(page).fill('Jetty');
  await press(page, 'Save');
  await expect(heading(page, 'Jetty')).toBeVisible();
  await expect(page.getByText('Not approved yet.')).toBeVisible();
  await press(page, 'Back');
  await expect(page.getByText('Done: Add an entry')).toBeVisible();
});

test.describe('without a connection', () => {
  test.use({ isInstalled: true });

  test('entries are written and changed, and arrive once', async ({ page, context, site }) => {
    await openActivity(page, site, GLOSSARY);
    await untilLoaded(page);
    await context.setOffline(true);
    await press(page, 'New entry');
    await word(page).fill('Jetty');
    await meaning(page).fill('Where the boats are tied.');
    await press(page, 'Save');
    await expect(page.getByText('Not sent yet').filter({ visible: true })).toBeVisible();
    await press(page, 'Edit');
    await meaning(page).fill('Where the boats wait.');
    await press(page, 'Save');
    await expect(button(page, 'Save')).toHaveCount(0);
    await expect(page.getByText('Where the boats wait.').filter({ visible: true })).toBeVisible();
    await press(page, 'Back');

    // So does the change of an entry that the site has.
    await page.getByRole('searchbox').fill('micro');
    await button(page, /Microplastic/).click();
    await press(page, 'Edit');
    await expect(word(page)).toHaveValue('Microplastic');
    await word(page).fill('Microplastics');
    await press(page, 'Save');
    await expect(page.getByText('Not sent yet').filter({ visible: true })).toBeVisible();

    await context.setOffline(false);
    await expect
      .poll(async () => {
        const { entries } = await site.callAs('student', 'mod_glossary_get_glossary', {
          cmid: GLOSSARY,
        });
        return entries
          .filter(({ concept }) => /Jetty|Micro/.test(concept))
          .map(({ concept, definition }) => `${concept}: ${definition}`);
      })
      .toEqual([
        expect.stringContaining('Microplastics: '),
        expect.stringMatching(/Jetty: .*Where the boats wait\./),
      ]);
    await expect(page.getByText(/Not sent yet|Being sent/).filter({ visible: true })).toHaveCount(
      0,
    );
  });

  test('an entry that waits to be deleted can be kept, and one that is gone already counts as deleted', async ({
    page,
    context,
    site,
  }) => {
    await openActivity(page, site, GLOSSARY, 'teacher');
    await untilLoaded(page);
    await context.setOffline(true);
    const waiting = page.getByText('Waiting to be deleted').filter({ visible: true });
    for (const name of ['Raft', 'Sediment']) {
      await button(page, new RegExp(`^${name}`)).click();
      await page.locator('core-item').getByRole('button', { name: 'Options' }).click();
      await page.getByRole('menuitem', { name: 'Delete' }).click();
      await press(page, 'Delete');
      await expect(button(page, new RegExp(`^${name}.*Waiting to be deleted`))).toBeVisible();
    }
    await button(page, /^Raft/).click();
    await press(page, 'Restore');
    await expect(button(page, 'Restore')).toHaveCount(0);
    await press(page, 'Back');
    await expect(button(page, /^Raft.*Bamboo/)).toBeVisible();
    await expect(waiting).toHaveCount(1);

    const read = async () =>
      (await site.callAs('teacher', 'mod_glossary_get_glossary', { cmid: GLOSSARY })).entries;
    const sediment = (await read()).find(({ concept }) => concept === 'Sediment')!;
    await site.callAs('teacher', 'mod_glossary_delete_entry', { entryid: sediment.id });
    await context.setOffline(false);
    await expect(waiting).toHaveCount(0);
    await expect(button(page, /^Sediment/)).toHaveCount(0);
    expect((await read()).map(({ concept }) => concept)).toContain('Raft');
  });

  test('a word that the site has linked in a text opens its entry', async ({
    page,
    context,
    site,
  }) => {
    await openActivity(page, site, GLOSSARY);
    await expect(heading(page, 'F')).toBeVisible();
    await openActivity(page, site, TEXT);
    await page.getByRole('link', { name: 'floodgate' }).click();
    await expect(page.getByText('A door for the river.')).toBeVisible();
    await press(page, 'Back');

    await context.setOffline(true);
    await page.getByRole('link', { name: 'mayfly' }).click();
    await expect(page.getByText('Its larvae live only in')).toBeVisible();
  });
});

for (const [screen, width] of [
  ['a phone', 390],
  ['a wide window', 1280],
] as const) {
  test(`a course that is one glossary leads to its words, on ${screen}`, async ({ page, site }) => {
    await page.setViewportSize({ width, height: 800 });
    await openCourse(page, site, COURSE);
    await expect(button(page, /^Angkot/)).toBeVisible();
    await page.getByRole('searchbox').fill('ma');
    await button(page, /^Macet/).click();
    const entry = page.locator('page-addon-mod-glossary-entry').filter({ visible: true });
    await expect(entry.filter({ hasText: 'The cars don’t move' })).toBeVisible();
    await swipe(page, 'page-addon-mod-glossary-entry ion-content', 'left');
    await expect(entry.filter({ hasText: 'To eat' })).toBeVisible();
    if (width < 768) {
      await press(page, 'Back');
    }
    await expect(page.getByRole('searchbox')).toHaveValue('ma');
  });
}
