import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { type BrowserContext, chromium, type Page } from '@playwright/test';

import type { DemoSiteControl } from '../demo-site/control.ts';
import { button, openActivity } from './support/course.ts';
import { readKept } from './support/kept.ts';
import { untilLoaded } from './support/loaded.ts';
import { patience } from './support/slow-phone.ts';
import { expect, test } from './support/test.ts';

const RIVER = 1700;
const OLD_COURSE = 1710;
const [READ_ON, FINISH] = ['Next', 'Finish this part'];

/** The part that is played: in a frame of ours, which is in that of the host. */
const partOf = (page: Page) =>
  page
    .locator('core-package-frame iframe')
    .contentFrame()
    .locator('iframe')
    .contentFrame()
    .locator('iframe')
    .contentFrame();

const press = (page: Page, name: string) => partOf(page).getByRole('button', { name }).click();

/** What the site has of the last attempt of a person, by the parts' titles. */
async function attemptOf(site: DemoSiteControl, cmid: number, name = 'student') {
  const { id, attempts, scoes } = await site.callAs(name, 'mod_scorm_get_scorm', { cmid });
  const { data } = await site.callAs(name, 'mod_scorm_get_scorm_user_data', {
    scormid: id,
    attemptkey: attempts.at(-1)?.key,
  });

  return Object.fromEntries(
    data.map(({ scoid, userdata }) => [
      scoes.find((sco) => sco.id === scoid)!.title,
      {
        status: userdata['cmi.core.lesson_status'],
        score: userdata['cmi.core.score.raw'],
        place: userdata['cmi.core.lesson_location'],
        seconds: secondsOf(userdata['cmi.core.total_time']),
      },
    ]),
  );
}

const secondsOf = (span = '0:0:0') =>
  span.split(':').reduce((seconds, part) => 60 * seconds + Number(part), 0);

test.describe('on a device of its own', () => {
  test('a package is played without a connection, survives a killed browser, and reaches the site', async ({
    server,
    site,
  }, { project }) => {
    test.setTimeout(240_000 * patience);
    const profile = await mkdtemp(join(tmpdir(), 'tavrek-'));
    const open = () =>
      chromium.launchPersistentContext(profile, {
        ...project.use,
        ...project.use.launchOptions,
        baseURL: server.url,
      });
    let context = await open();
    context.setDefaultTimeout(40_000);
    try {
      const [page] = context.pages();
      await openActivity(page, site, RIVER);
      // Only downloaded, never opened.
      await page.goto('/main/courses/course/11');
      await button(page, 'Download: Learn').click();
      const item = page.locator('core-course-module', { hasText: 'Down the Ciliwung' });
      await expect(item.getByLabel('Downloaded')).toBeVisible({ timeout: 60_000 * patience });
      await page.evaluate(async () => void (await navigator.serviceWorker.ready));
      await site.setUnreachable(true);
      await context.setOffline(true);

      await page.goto(`/main/courses/mod_scorm/11/${RIVER}`);
      await button(page, 'Open the package').click();
      await press(page, READ_ON);
      await press(page, READ_ON);
      await expect(partOf(page).getByText('What does that tell you?')).toBeVisible();
      await expect.poll(() => readKept(page)).toContain('lesson_location","value":"2"');
      await killBrowser(context);

      context = await open();
      context.setDefaultTimeout(40_000);
      await context.setOffline(true);
      const again = await context.newPage();
      await again.goto(`/main/courses/mod_scorm/11/${RIVER}`);
      await expect(again.getByText('Not sent yet')).toBeVisible();
      await button(again, 'Open the package').click();
      // Where she had stopped.
      const timeSoFar = await partOf(again)
        .locator('body')
        .evaluate(() => (parent as unknown as Scorm).API.LMSGetValue('cmi.core.total_time'));
      expect(secondsOf(timeSoFar)).toBeGreaterThan(0);
      await press(again, 'The water holds much oxygen.');
      await press(again, FINISH);
      await press(again, READ_ON);
      await press(again, READ_ON);
      await press(again, 'More streets');
      await press(again, FINISH);
      await press(again, READ_ON);
      await press(again, 'They hold the mud');
      await press(again, FINISH);
      await expect(partOf(again).getByText('where water comes out of the ground')).toBeVisible();
      await button(again, 'Back').click();
      await expect(again.getByText('Score: 40')).toBeVisible();

      await site.setUnreachable(false);
      await context.setOffline(false);
      await expect
        .poll(() => attemptOf(site, RIVER), { timeout: 60_000 * patience })
        .toMatchObject({
          'Where it begins': { status: 'completed', score: '100', place: '3' },
          'Through the city': { status: 'completed', score: '40', place: '3' },
          'Into the sea': { status: 'passed', score: '100', place: '2' },
          'Words for the river': { status: 'completed' },
        });
      const { seconds } = (await attemptOf(site, RIVER))['Where it begins'];
      expect(seconds).toBeGreaterThan(secondsOf(timeSoFar));
      await expect(again.getByText('Done: Finish all parts')).toBeVisible({
        timeout: 60_000 * patience,
      });
    } finally {
      await context.close().catch(() => undefined);
      await rm(profile, { recursive: true, force: true, maxRetries: 5 });
    }
  });
});

test.describe('online', () => {
  test.use({ isInstalled: true });

  const attempts = async (site: DemoSiteControl, cmid: number) =>
    (await site.callAs('student', 'mod_scorm_get_scorm', { cmid })).attempts;

  test('attempts that were begun on two devices both count, and a page loaded anew begins no other', async ({
    page,
    context,
    site,
  }) => {
    test.slow();
    await openActivity(page, site, 1703);
    await page.getByText('Start a new attempt').click();
    await button(page, 'Open the package').click();
    await expect(partOf(page).getByRole('button', { name: READ_ON })).toBeVisible();
    await page.reload();
    await expect(partOf(page).getByRole('button', { name: READ_ON })).toBeVisible();
    expect(await attempts(site, 1703)).toHaveLength(2);

    await context.setOffline(true);
    await press(page, READ_ON);
    const other = { scormid: 4, attemptkey: 'of another device', tracks: [] };
    await site.callAs('student', 'mod_scorm_save_tracks', other);
    // The site gets it, but its answer doesn't come back.
    await site.drop('mod_scorm_save_tracks', { afterWork: true });
    await context.setOffline(false);
    await button(page, 'Back').click();
    await expect(page.getByText('Attempt 3')).toBeVisible();
    await expect(page.getByText(/Not sent yet|Being sent/)).toBeHidden();
    expect(await attempts(site, 1703)).toHaveLength(3);
  });

  test('whoever plays on in another tab and comes back is where they stopped there', async ({
    page,
    context,
    site,
  }) => {
    test.slow();
    await openActivity(page, site, RIVER);
    await button(page, 'Open the package').click();
    await press(page, READ_ON);
    await expect.poll(async () => Object.values(await attemptOf(site, RIVER))[0].place).toBe('1');

    const tab = await context.newPage();
    await tab.goto(page.url());
    await button(tab, 'Use here').click();
    await press(tab, READ_ON);
    await expect(partOf(tab).getByText('What does that tell you?')).toBeVisible();
    await expect.poll(async () => Object.values(await attemptOf(site, RIVER))[0].place).toBe('2');
    await button(page, 'Use here').click();
    await expect(partOf(page).getByText('What does that tell you?')).toBeVisible();
    await button(page, 'Back').click();
    await expect(page.getByText(/Not sent yet|Being sent/)).toBeHidden();
    expect(Object.values(await attemptOf(site, RIVER))[0].place).toBe('2');
  });

  test('an attempt that came too late stays on the device, and says why it does not count', async ({
    page,
    site,
  }) => {
    await openActivity(page, site, 1702, 'student2');
    await site.drop('mod_scorm_save_tracks', { times: 100 });
    await button(page, 'Open the package').click();
    await expect(partOf(page).getByRole('button', { name: READ_ON })).toBeVisible();
    await site.clearFaults();
    const other = { scormid: 3, attemptkey: 'of another device', tracks: [] };
    await site.callAs('student2', 'mod_scorm_save_tracks', other);

    await press(page, READ_ON);
    await expect(page.getByText('You have used all your attempts')).toBeVisible();
    await button(page, 'Back').click();
    await expect(page.locator('core-course-unsent-work')).toContainText('used all your attempts');
  });

  test('whoever goes back while a package is being loaded isn’t fetched back, and begins nothing', async ({
    page,
    site,
  }) => {
    await openActivity(page, site, RIVER);
    const goesOn = Promise.withResolvers<void>();
    const isAsked = Promise.withResolvers<void>();
    await page.route(/pluginfile.*\.zip/, async (route) => {
      isAsked.resolve();
      await goesOn.promise;
      await route.continue();
    });
    await button(page, 'Open the package').click();
    await isAsked.promise;
    await button(page, 'Back').click();
    await expect(button(page, 'Open the package')).toHaveCount(0);
    const loaded = page.waitForEvent('requestfinished', (one) => one.url().includes('.zip'));
    goesOn.resolve();
    await loaded;
    await untilLoaded(page);
    await expect(page).toHaveURL(/\/course\/11/);
    expect(await attempts(site, RIVER)).toEqual([]);
  });

  test('whoever gets straight to a package sees that it is being loaded', async ({
    page,
    site,
  }) => {
    const goesOn = Promise.withResolvers<void>();
    await page.route(/pluginfile.*\.zip/, async (route) => {
      await goesOn.promise;
      await route.continue();
    });
    await openActivity(page, site, 1708);
    await expect(page.getByRole('status').getByText('Downloading the package')).toBeVisible();
    goesOn.resolve();
    await expect(page).toHaveURL(/\/player/);
  });

  test('a score counts that was reached while the former one was on its way', async ({
    page,
    site,
  }) => {
    await openActivity(page, site, RIVER);
    await button(page, 'Open the package').click();
    await expect(partOf(page).getByRole('button', { name: READ_ON })).toBeVisible();
    const first = async () => (await attemptOf(site, RIVER))['Where it begins'];
    await expect.poll(first).toMatchObject({ status: 'incomplete' });
    await site.delay('mod_scorm_save_tracks', 3000);
    await partOf(page)
      .locator('body')
      .evaluate(async () => {
        const { API } = parent as unknown as Scorm;
        for (const score of ['20', '85']) {
          API.LMSSetValue('cmi.core.score.raw', score);
          API.LMSCommit('');
          await new Promise((resolve) => setTimeout(resolve, 500));
        }
      });
    await expect.poll(first).toMatchObject({ score: '85' });
  });

  test('in a course made of frames, the menu leads the text beside it, and Back leads out', async ({
    page,
    context,
    site,
  }) => {
    test.slow();
    await openActivity(page, site, OLD_COURSE);
    await expect(button(page, 'Open the package')).toBeVisible();
    const address = page.url();
    // A link to the player leads there from the package's own screen, too.
    await page.evaluate(
      (url) => tavrekServices.CoreSites.visitLink(url),
      `${site.url}/mod/scorm/player.php?id=${OLD_COURSE}`,
    );
    const [menu, text] = ['menu', 'main'].map((name) =>
      partOf(page).locator(`frame[name=${name}]`).contentFrame(),
    );
    await expect(text.getByText(/Welcome, .+!/)).toBeVisible();
    await context.setOffline(true);
    for (const [name, sentence] of [
      ['The square', 'centre of the old town'],
      ['The harbour', 'Sunda Kelapa'],
      ['The bridge', 'built in 1628'],
      ['A coffee', 'Café Batavia'],
      ['The fish market', 'opens at four'],
      ['From the beginning', 'Welcome'],
    ]) {
      await menu.getByRole('link', { name }).click();
      await expect(text.getByText(sentence)).toBeVisible();
    }
    // Browsers show none in a sandbox.
    const download = page.waitForEvent('download');
    await menu.getByRole('link', { name: 'A plan to print' }).click();
    expect((await download).suggestedFilename()).toBe('plan.pdf');
    await expect(text.getByText('Welcome')).toBeVisible();
    await menu.getByLabel('Word').fill('kali');
    await menu.getByRole('button', { name: 'Look it up' }).click();
    await expect(text.getByText('Kali: a river')).toBeVisible();

    await button(page, 'Full screen').click();
    await page.keyboard.press('Escape');
    await expect(button(page, 'Exit full screen')).toHaveCount(0);
    await button(page, 'Back').click();
    await expect(page).toHaveURL(address);
    await expect(button(page, 'Open the package')).toBeVisible();
    await context.setOffline(false);
  });

  test('what keeps a package closed also holds for those who come by a link', async ({
    page,
    context,
    site,
  }) => {
    for (const [cmid, reason] of [
      [1702, 'You have used all your attempts.'],
      [1706, 'This package opens on Monday'],
      [1709, "This package can't be opened in the app."],
    ] as const) {
      await openActivity(page, site, cmid);
      await page.goto(`${page.url()}/player`);
      await expect(page.getByRole('alertdialog')).toContainText(reason);
    }
    await openActivity(page, site, RIVER);
    await expect(button(page, 'Open the package')).toBeVisible();
    await untilLoaded(page);
    await context.setOffline(true);
    await page.goto(`${page.url()}/player`);
    // The driver's browser may take itself for online after such a load. The app then says so in other words.
    await expect(page.getByRole('alertdialog')).toContainText(
      /isn't on your device yet|hasn't been downloaded to this device/,
    );
  });

  test('whoever has failed is offered a new attempt, not a look at the last one', async ({
    page,
    site,
  }) => {
    test.slow();
    const { id, scoes, ...scorm } = await site.callAs('student', 'mod_scorm_get_scorm', {
      cmid: 1703,
    });
    await site.callAs('student', 'mod_scorm_save_tracks', {
      scormid: id,
      attemptkey: scorm.attempts[0].key,
      tracks: scoes
        .filter(({ launch }) => launch)
        .map((sco) => ({
          scoid: sco.id,
          element: 'cmi.core.lesson_status',
          value: 'failed',
          age: 0,
        })),
    });
    await openActivity(page, site, 1703);
    await expect(page.getByRole('checkbox', { name: 'Start a new attempt' })).toBeChecked();
    await button(page, 'Open the package').click();
    await expect(partOf(page).getByRole('button', { name: READ_ON })).toBeVisible();
    expect(await attempts(site, 1703)).toHaveLength(2);
  });

  test('a look back changes nothing, and a curious package finds nothing of the app', async ({
    page,
    site,
  }) => {
    await openActivity(page, site, 1703);
    const before = await attemptOf(site, 1703);
    await button(page, 'Open the package').click();
    await expect(page.getByText('You are looking at a finished attempt')).toBeVisible();
    await press(page, FINISH);
    await expect(page.getByRole('heading', { name: 'Through the city' })).toBeVisible();
    await button(page, 'Back').click();
    await expect(button(page, 'Open the package')).toBeVisible();
    expect(await attemptOf(site, 1703)).toEqual(before);
    expect(await site.calls('mod_scorm_save_tracks')).toEqual([]);

    // It opens by itself, once.
    await openActivity(page, site, 1708);
    await expect(partOf(page).locator('pre')).toContainText('accounts');
    expect(JSON.parse((await partOf(page).locator('pre').textContent())!)).toEqual({
      accounts: 'refused',
      page: 'refused',
      cookies: '',
      databases: [],
      files: [],
      caches: [],
      downloads: 404,
    });
    await button(page, 'Back').click();
    await expect(button(page, 'Open the package')).toBeVisible();
  });
});

declare const tavrekServices: { CoreSites: { visitLink(url: string): Promise<void> } };

/** What parts find in the frames around them. */
interface Scorm {
  API: {
    LMSGetValue(name: string): string;
    LMSSetValue(name: string, value: string): string;
    LMSCommit(nothing: ''): string;
  };
}

async function killBrowser(context: BrowserContext): Promise<void> {
  const devTools = await context.browser()!.newBrowserCDPSession();
  const { processInfo } = await devTools.send('SystemInfo.getProcessInfo');
  const closed = context.waitForEvent('close');
  process.kill(processInfo.find(({ type }) => type === 'browser')!.id, 'SIGKILL');
  await closed;
}
