import { openActivity } from '../support/course.ts';
import { test } from '../support/test.ts';
import { openBrowser, storeForWorkOffline } from './own-browser.ts';
import { reportTime } from './report.ts';

/** A presentation whose package has 1,745 files. */
const DELTA = 1804;
const ROUNDS = 4;

test('Opening a content of hundreds of files', async ({ server, site }, { project }) => {
  const { page, close } = await openBrowser(project.use.launchOptions);
  await page.goto(server.url);
  await openActivity(page, site, DELTA, 'special');
  const content = page.frameLocator('core-package-frame iframe').frameLocator('iframe');
  await content.getByText('What builds a delta?').waitFor();
  await storeForWorkOffline(page);

  const times: number[] = [];
  for (let round = 0; round < ROUNDS; round++) {
    await page.getByRole('button', { name: 'Back' }).click();
    await content.getByText('What builds a delta?').waitFor({ state: 'detached' });
    const start = performance.now();
    await page.getByRole('button', { name: 'A presentation about the delta' }).click();
    await content.getByText('What builds a delta?').waitFor();
    times.push(performance.now() - start);
  }
  reportTime('Opening an interactive content of 1,745 files again', times, 2000);
  await close();
});
