import type { Page } from '@playwright/test';

import type { DemoSiteControl } from '../demo-site/control.ts';
import { choose, press } from './support/controls.ts';
import { button, openActivity } from './support/course.ts';
import { untilLoaded } from './support/loaded.ts';
import { keepSilent } from './support/silence.ts';
import { expect, test } from './support/test.ts';

/** What the app offers to tests. */
declare const tavrekServices: { CoreSites: { visitLink(url: string): Promise<void> } };

/** All kinds of fields, in a layout of the teacher's own. */
const RIVER_LIFE = 1600;
const HOSTILE = 1610;
const UPSTREAM = 3;

const found = (page: Page) => page.locator('.found').filter({ visible: true });
const field = (page: Page, name: string) =>
  page.locator('page-addon-mod-data-edit').getByRole('textbox', { name, exact: true });

const picture = {
  name: 'heron.svg',
  mimeType: 'image/svg+xml',
  buffer: Buffer.from(
    '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 4 4"><circle r="4"/></svg>',
  ),
};

async function addPicture(page: Page): Promise<void> {
  const choosing = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: 'Add a file' }).first().click();
  await (await choosing).setFiles(picture);
  await expect(page.getByText(picture.name)).toBeVisible();
}

/** What the site has in a group, by its names. */
async function entriesOnSite(site: DemoSiteControl) {
  const pages = [0, 1].map((page) =>
    site.callAs('teacher', 'mod_data_get_entries', {
      databaseid: 1,
      groupid: UPSTREAM,
      page,
      perpage: 25,
      sort: 0,
      order: 'DESC',
    }),
  );
  const entries = (await Promise.all(pages)).flatMap((page) => page.entries);

  return new Map(entries.map(({ contents }) => [contents[0].value, contents]));
}

test('a student turns pages, searches, goes from entry to entry and adds one', async ({
  page,
  site,
}) => {
  await openActivity(page, site, RIVER_LIFE);
  await expect(found(page)).toHaveCount(25);
  await press(page, 'Next');
  await expect(found(page)).toHaveCount(4);
  // What was never read isn't called empty.
  await site.setUnreachable(true);
  await choose(page, 'Visible groups', 'Downstream');
  await expect(page.getByText('There are no entries on this device.')).toBeVisible();
  await site.setUnreachable(false);
  await choose(page, 'Visible groups', 'Upstream');
  await choose(page, 'Visible groups', 'Downstream');
  await expect(found(page)).toHaveCount(3);
  await choose(page, 'Visible groups', 'Upstream');

  await press(page, 'Search');
  const form = page.locator('addon-mod-data-search-form');
  await choose(form, 'Kind', 'Fish');
  await form.getByRole('checkbox', { name: 'Came from elsewhere' }).click();
  const silence = await keepSilent(page, /mod_data_get_entries/);
  await form.getByRole('button', { name: 'Search' }).click();
  await expect(button(page, 'Show all')).toBeVisible();
  await expect(page.getByText('Found 29 of 29')).toHaveCount(0);
  await silence.end();
  await expect(page.getByText('Found 2 of 29 entries.')).toBeVisible();
  await button(page, 'Open the entry: Armoured catfish').click();
  await expect(page.getByText('Eleven in one net')).toBeVisible();
  await press(page, /Next.*Nile tilapia/);
  await expect(page.getByText('After the flood')).toBeVisible();
  await button(page, '5').click();
  await expect(page.getByText('Average: 5 (1)')).toBeVisible();

  await press(page, 'Back');
  await press(page, 'Show all');
  await press(page, 'New entry');
  await press(page, 'Save');
  await expect(page.getByRole('alert').filter({ hasText: 'still empty' })).toHaveCount(2);
  await field(page, 'Name').fill('Night heron');
  await choose(page, 'Kind', 'Bird');
  // Somebody has second thoughts.
  const day = page.locator('page-addon-mod-data-edit').getByLabel('Seen on');
  await day.fill('2026-12-01');
  await day.fill('');
  await page.context().grantPermissions(['geolocation']);
  await page.context().setGeolocation({ latitude: -6.2, longitude: 106.8166661 });
  await press(page, 'Where I am now');
  await expect(field(page, 'Longitude (east is positive)')).toHaveValue('106.816666');
  await field(page, 'Length in cm').fill('70000');
  await press(page, 'Save');
  await press(page, 'OK');
  await expect(page.getByText('as small or as long').filter({ visible: true })).toBeVisible();
  await field(page, 'Length in cm').fill('58.5');
  const choosing = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: 'Add a file' }).last().click();
  await (await choosing).setFiles({ ...picture, name: 'sketch.svg' });
  await press(page, 'Save');
  await expect(found(page)).toContainText('58.5');
  // The teacher wants pictures as wide as the entry. That is no matter of the icon beside a file's name.
  const file = found(page).locator('core-file-row', { hasText: 'sketch.svg' });
  await expect.poll(async () => (await file.boundingBox())?.height).toBeLessThan(100);
  await expect(page.getByText('Not approved yet.')).toBeVisible();
});

test.describe('without a connection', () => {
  test.use({ isInstalled: true });

  test('entries are added, changed and deleted, and the site has exactly that', async ({
    page,
    context,
    site,
  }) => {
    await openActivity(page, site, RIVER_LIFE, 'teacher');
    await untilLoaded(page);
    await expect(found(page)).toHaveCount(25);
    await context.setOffline(true);

    await press(page, 'New entry');
    await field(page, 'Name').fill('Night heron');
    await choose(page, 'Kind', 'Bird');
    await addPicture(page);
    await press(page, 'Save');
    await expect(found(page)).toContainText('Not sent yet');
    await expect(found(page).locator('img')).toBeVisible();
    await press(page, 'Back');

    await button(page, 'Open the entry: Snakehead').click();
    await press(page, 'Edit');
    await expect(field(page, 'Name')).toHaveValue('Snakehead');
    await field(page, 'Name').fill('Striped snakehead');
    await press(page, 'Save');
    await expect(found(page)).toContainText('Striped snakehead');
    await press(page, 'Back');

    await button(page, 'Open the entry: Water strider').click();
    const entry = page.locator('page-addon-mod-data-entry').filter({ hasText: 'Water strider' });
    await entry.getByRole('button', { name: 'Options' }).click();
    await page.getByRole('menuitem', { name: 'Delete' }).click();
    await page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).click();
    await expect(found(page).filter({ hasText: 'Not sent yet' })).toHaveCount(2);
    const waiting = found(page).filter({ hasText: 'Waiting to be deleted' });
    await expect(waiting).toContainText('Water strider');
    await button(page, 'Open the entry: Water strider').click();
    await expect(entry.getByText('Waiting to be deleted')).toHaveCount(1);
    await press(page, 'Back');

    const before = await entriesOnSite(site);
    await context.setOffline(false);
    await expect(page.getByText(/Not sent yet|Being sent/).filter({ visible: true })).toHaveCount(
      0,
    );
    await expect(waiting).toHaveCount(0);
    const after = await entriesOnSite(site);
    expect([...after.keys()].filter((name) => !before.has(name)).sort()).toEqual([
      'Night heron',
      'Striped snakehead',
    ]);
    expect([...before.keys()].filter((name) => !after.has(name)).sort()).toEqual([
      'Snakehead',
      'Water strider',
    ]);
    const filesOf = (name: string) => after.get(name)!.flatMap(({ files }) => files);
    expect(filesOf('Night heron').map(({ filename }) => filename)).toEqual(['heron.svg']);
    expect(filesOf('Striped snakehead').map(({ filename }) => filename)).toEqual(['snakehead.svg']);
  });
});

test('nothing of an entry or its layout runs, leaves its frame or restyles the app', async ({
  page,
  site,
}) => {
  await openActivity(page, site, HOSTILE);
  const row = page.getByRole('row').filter({ hasText: '{{constructor}}<img' });
  await expect(row).toBeVisible();
  // Its styles see the address that the teacher wrote. The one in use may hold the key to somebody's files.
  await expect(page.locator('core-safe-template > * > img')).toHaveCSS('opacity', '1');
  await row.getByRole('button', { name: /^Open the entry/ }).click();
  const entry = page.locator('page-addon-mod-data-entry').filter({ visible: true });
  const heading = entry.getByRole('heading', { name: '{{constructor}}<img' });
  await expect(heading).toHaveCSS('color', 'rgb(102, 51, 153)');
  // The teacher saw it on one line.
  await expect.poll(() => heading.evaluate((e) => e.scrollHeight - e.clientHeight)).toBe(0);
  await expect(entry.getByRole('button', { name: 'Back' })).toBeVisible();
  await expect(entry.locator('.found, a[href^="javascript:"]')).toHaveCount(0);
  // A colour that was chosen for a white page.
  await page.evaluate(() => document.documentElement.classList.add('scheme-dark'));
  await expect(heading).not.toHaveCSS('color', 'rgb(102, 51, 153)');
  const seen = await page.evaluate(() => ({
    harmed: document.body.dataset['harmed'],
    hasHeader: !!document.elementFromPoint(innerWidth / 2, 10)?.closest('ion-header'),
    ground: getComputedStyle(document.body).backgroundColor,
  }));
  expect(seen).toEqual({ hasHeader: true, ground: expect.not.stringContaining('rgb(255, 0, 0)') });
});

test('links lead to an entry, or to a place in the list of a group', async ({ page, site }) => {
  const follow = (query: string) =>
    void page.evaluate(
      (url) => tavrekServices.CoreSites.visitLink(url),
      `${site.url}/mod/data/view.php?${query}`,
    );
  await openActivity(page, site, RIVER_LIFE);
  await expect(found(page)).toHaveCount(25);
  follow('d=1&rid=5&mode=single&page=2');
  await expect(page.getByText('Its blue claws')).toBeVisible();

  follow('d=1&mode=single&page=1&group=4');
  // The page moves from the place to the entry, so there are two for a moment.
  await expect(page.getByText('In the ponds behind the harbour').last()).toBeVisible();
  await expect(button(page, /Previous.*Mud crab/)).toBeVisible();
  const entry = page.locator('page-addon-mod-data-entry').filter({ hasText: 'Milkfish' });
  await choose(entry, 'Visible groups', 'Upstream');
  await expect(page.getByText('It lay on the warm pipe')).toBeVisible();

  follow(`id=${RIVER_LIFE}&rid=5`);
  await expect(page).toHaveURL(/mod_data\/11\/1600$/);
});

test('a teacher approves an entry, and takes that back', async ({ page, site }) => {
  const otter = 29;
  const isApproved = async () => {
    const { entry } = await site.callAs('teacher', 'mod_data_get_entry', { entryid: otter });
    return entry.approved;
  };
  await openActivity(page, site, RIVER_LIFE, 'teacher');
  await page.goto(`/main/courses/mod_data/11/${RIVER_LIFE}/${otter}`);
  await press(page, 'Approve');
  await expect(button(page, 'Approve')).toHaveCount(0);
  expect(await isApproved()).toBe(true);
  await press(page, 'Options');
  await page.getByRole('menuitem', { name: 'Take the approval back' }).click();
  await expect(button(page, 'Approve')).toBeVisible();
  expect(await isApproved()).toBe(false);
});
