import { signIn } from '../support/sign-in.ts';
import { test } from '../support/test.ts';
import { timeBesideBarePage } from './opening.ts';
import { report } from './report.ts';

test.setTimeout(300_000);

/**
 * A plain page knows its entries. This one first reads the activity, then its entries, then what waits for them and the
 * pictures, as each depends on the one before; and around them stand a description, groups and the ways to other activities.
 * It takes 2.6 to 2.9 times as long from run to run. Databases that answer from memory would bring a tenth.
 */
const TARGET = 3;

test('Opening the entries of a database on a slow phone', async ({ page, site }) => {
  await page.setViewportSize({ width: 390, height: 800 });
  await signIn(page, site);
  const { times, bareTimes } = await timeBesideBarePage(
    page,
    { path: 'mod_data/11/1600', row: '.found', page: 'addon-mod-data-index' },
    { path: '/entries', row: 'page-entries .card', page: 'page-entries' },
  );
  const what = 'Opening 25 entries in the layout of their teacher, beside a plain page of them';
  report(what, times, bareTimes, TARGET);
});
