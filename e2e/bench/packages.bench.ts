import { signIn } from '../support/sign-in.ts';
import { test } from '../support/test.ts';
import { openBrowser, storeForWorkOffline } from './own-browser.ts';
import { reportTime } from './report.ts';

/** The services that the app offers to tests. */
declare const tavrekServices: {
  CoreNavigator: { navigateToSitePath(path: string): Promise<boolean> };
};

/** A presentation whose package has 1,745 files. */
const DELTA = 'mod_h5pactivity/8/1804';
const ROUNDS = 4;

test('Opening an interactive content of 1,745 files', async ({ server, site }, { project }) => {
  const { page, close } = await openBrowser(project.use.launchOptions);
  await page.goto(server.url);
  await page.waitForFunction(() => 'tavrekServices' in window);
  await signIn(page, site, 'special');
  await storeForWorkOffline(page);
  await page.waitForFunction(() => 'tavrekServices' in window);

  const question = page
    .frameLocator('core-package-frame iframe')
    .frameLocator('iframe')
    .getByText('What builds a delta?');
  const times: number[] = [];
  for (let round = 0; round <= ROUNDS; round++) {
    const start = performance.now();
    await page.evaluate((path) => tavrekServices.CoreNavigator.navigateToSitePath(path), DELTA);
    await question.waitFor();
    times.push(performance.now() - start);
    await page.getByRole('button', { name: 'Back', exact: true }).click();
    await question.waitFor({ state: 'detached' });
  }
  // The first round has downloaded it.
  reportTime('Opening an interactive content of 1,745 files', times.slice(1), 2000);
  await close();
});
