import type { Page } from '@playwright/test';

import { press } from './support/controls.ts';
import { button, openActivity } from './support/course.ts';
import { untilLoaded } from './support/loaded.ts';
import { isSlow } from './support/slow-phone.ts';
import { expect, test } from './support/test.ts';

const BOOK = 1400;
const OF_GROUPS = 1401;
const EMPTY = 1403;
const RULES = 1404;

const heading = (page: Page, name: string) =>
  page.getByRole('heading', { name, exact: true }).filter({ visible: true });
const link = (page: Page, name: string) =>
  page.getByRole('link', { name, exact: true }).filter({ visible: true });
const text = (page: Page) => page.getByRole('textbox', { name: 'Text' }).filter({ visible: true });

test('somebody reads from page to page and back, and changes one section while others do, too', async ({
  page,
  site,
}) => {
  test.slow();
  await openActivity(page, site, BOOK);
  await link(page, 'The spring').click();
  await expect(heading(page, 'The spring')).toBeVisible();
  await link(page, 'Our river').click();
  await expect(heading(page, 'Our river')).toBeVisible();
  await press(page, 'Back');
  await expect(heading(page, 'The spring')).toBeVisible();
  await press(page, 'Back');

  // What people pass on doesn't hold the key to their files.
  const disc = page.getByAltText('A black and white disc');
  await expect(disc).toHaveAttribute('src', /tokenpluginfile/);
  const copied = await disc.evaluate((picture) => {
    getSelection()!.selectAllChildren(picture.parentElement!);
    const clipboardData = new DataTransfer();
    picture.dispatchEvent(new ClipboardEvent('copy', { clipboardData, bubbles: true }));
    return clipboardData.getData('text/html');
  });
  expect(copied).toMatch(/<img src="[^"]+\/pluginfile\//);

  const section = { pageid: 1, section: 'Rain + high tide' };
  await site.callAs('student2', 'mod_wiki_get_page_for_editing', section);
  await link(page, 'Edit: Rain + high tide').click();
  await expect(text(page)).toContainText('When both come on one day');
  await expect(text(page)).not.toContainText('Four million people');
  await expect(page.getByText('Made Pratama is writing here')).toBeVisible();
  await text(page).fill('We carry the television upstairs.');

  const theirs = { content: '<h3>Rain + high tide</h3><p>Call Made!</p>', editid: 'a' };
  const far = { timemodified: 1e10 };
  await site.callAs('student2', 'mod_wiki_edit_page', { ...section, ...theirs, ...far });
  await press(page, 'Save');
  await expect(page.getByRole('alertdialog')).toContainText('newer version');
  await press(page, 'OK');
  await expect(page.getByText('Call Made!')).toBeVisible();
  await expect(text(page)).toHaveText('We carry the television upstairs.');

  // One's own change is none of somebody else.
  await site.drop('mod_wiki_edit_page', { afterWork: true, times: Infinity });
  await site.drop('core_site_get_write_outcome', { times: Infinity });
  await press(page, 'Save');
  await press(page, 'OK');
  await text(page).fill('We carry the television upstairs, and the cat.');
  await site.clearFaults();
  await press(page, 'Save');
  await expect(page.getByText('and the cat.').filter({ visible: true })).toBeVisible();
  await expect(page.getByText('Four million people').filter({ visible: true })).toBeVisible();
});

test('a link to a page that nobody has written leads to its form, and then to the page', async ({
  page,
  site,
}) => {
  await openActivity(page, site, RULES);
  await expect(button(page, 'New page')).toHaveCount(0);
  await press(page, 'All pages');
  await press(page, 'Where we meet');
  await link(page, 'Lost + found').click();
  await expect(heading(page, 'Edit: Lost + found').first()).toBeVisible();
  await text(page).fill('One left shoe.');
  // What the site has taken is there, also when it can't be read at once.
  await site.fail('mod_wiki_get_page', 'servererror', { times: Infinity });
  await press(page, 'Save');
  await expect(page.getByText('Something went wrong')).toBeVisible();
  await site.clearFaults();
  await press(page, 'Back');
  await link(page, 'Lost + found').click();
  await expect(heading(page, 'Lost + found')).toBeVisible();
  await expect(page.getByText('One left shoe.')).toBeVisible();
});

test('groups write their own pages, and read those of others', async ({ page, site }) => {
  await openActivity(page, site, OF_GROUPS);
  await expect(heading(page, 'Upstream, in Puncak')).toBeVisible();
  await press(page, 'Other pages to read');
  await page.getByRole('dialog').getByRole('button', { name: 'Downstream' }).click();
  await expect(heading(page, 'Downstream, in Muara Angke')).toBeVisible();
  await expect(button(page, 'New page')).toHaveCount(0);
  await press(page, 'Back');
  await expect(button(page, 'New page')).toBeVisible();
});

test.describe('without a connection', () => {
  test.use({ isInstalled: true });

  test('pages lead to each other, and one whose title somebody else has taken gets another', async ({
    page,
    context,
    site,
  }) => {
    test.slow();
    await openActivity(page, site, EMPTY);
    await untilLoaded(page);
    await expect(page.getByText('Nobody has written anything here yet.')).toBeVisible();
    await context.setOffline(true);
    await press(page, 'New page');
    await page.getByRole('textbox', { name: 'Title' }).fill('C++');
    await text(page).fill('We count fish with it. See [[Nets]].');
    await press(page, 'Save');
    await expect(heading(page, 'C++')).toBeVisible();
    await link(page, 'Nets').click();
    await text(page).fill('Ours has a hole.');
    await press(page, 'Save');
    await expect(heading(page, 'Nets')).toBeVisible();
    await press(page, 'Back');
    await expect(heading(page, 'C++')).toBeVisible();

    const owner = { wikiid: 4, groupid: 0, userid: 0 };
    const theirs = { ...owner, title: 'C++', content: '<p>Mine.</p>' };
    await site.callAs('student2', 'mod_wiki_new_page', theirs);
    await context.setOffline(false);
    // The app may do so by itself at this very moment.
    await button(page, 'Send now')
      .click({ timeout: 3000 })
      .catch(() => undefined);
    await expect(page.getByText('Give yours another title').first()).toBeVisible();
    await press(page, 'Options');
    await page.getByRole('menuitem', { name: 'Edit' }).click();
    await page.getByRole('textbox', { name: 'Title' }).fill('C++ for fish');
    await press(page, 'Save');
    await expect(heading(page, 'C++ for fish')).toBeVisible();
    const { subwikis } = await site.callAs('student', 'mod_wiki_get_wiki', { cmid: EMPTY });
    expect(subwikis[0].pages.map(({ title }) => title).sort()).toEqual([
      'C++',
      'C++ for fish',
      'Nets',
    ]);
  });

  test('a change that was interrupted can be read, and waits for "Save"', async ({
    page,
    context,
    site,
  }) => {
    test.skip(isSlow, 'A slowed-down Chromium calls itself online when it loads a page offline.');
    test.slow();
    await openActivity(page, site, BOOK);
    await untilLoaded(page);
    await press(page, 'Options');
    await page.getByRole('menuitem', { name: 'Edit' }).click();
    await text(page).fill('The river begins here.');
    await context.setOffline(true);
    await page.goto(`/main/courses/mod_wiki/11/${BOOK}`);
    await press(page, 'Options');
    await page.getByRole('menuitem', { name: 'Edit' }).click();
    await expect(text(page)).toContainText('The river begins here.');
    await expect(button(page, 'Save')).toBeDisabled();
    await context.setOffline(false);
    await expect(button(page, 'Save')).toBeEnabled();

    // Others write meanwhile: whoever returns reads what the site has now.
    const theirs = { pageid: 1, section: '', content: '<p>Four rivers.</p>', editid: 'a' };
    await site.callAs('student2', 'mod_wiki_edit_page', { ...theirs, timemodified: 1e10 });
    await page.goto(`/main/courses/mod_wiki/11/${BOOK}`);
    await expect(page.getByText('Four rivers.').filter({ visible: true })).toBeVisible();
  });
});
