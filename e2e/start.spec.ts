import { readFileSync } from 'node:fs';

import type { Page } from '@playwright/test';

import { accessibilityFaults } from './support/accessibility.ts';
import { untilLoaded } from './support/loaded.ts';
import { signIn } from './support/sign-in.ts';
import { expect, test } from './support/test.ts';

/** What the app offers to tests. */
declare const tavrekServices: {
  CoreConfig: {
    get<Value>(name: string, otherwise: Value): Promise<Value>;
    set(name: string, value: string | number): Promise<void>;
  };
  CoreDb: { app(): { execute(sql: string): Promise<number> } };
};

// Any screen will do, and this one stays as it is.
const SCREEN = '/gallery/dialogs';
const screen = (page: Page) => page.getByRole('button', { name: 'Notice' });
const notice = (page: Page, title: string) => page.getByRole('dialog', { name: title });

for (const [language, text] of [
  ['en-GB', "It will be sent once you're back online."],
  ['id', 'Akan dikirim setelah Anda kembali online.'],
]) {
  test.describe(`A browser that speaks "${language}"`, () => {
    test.use({ ownProfile: true });

    test('gets the app in its language', async ({ page }) => {
      await page.addInitScript(
        (languages) => {
          Object.defineProperty(navigator, 'languages', { value: languages });
        },
        [language],
      );
      await page.goto(SCREEN);
      await screen(page).click();
      await expect(page.getByText(text)).toBeVisible();
    });
  });
}

test('The first screen takes the place of what the page shows before', async ({ page }) => {
  await page.goto('/no/such/page');
  await expect(page.locator('#start')).toHaveCount(0);
  await expect(page).toHaveURL(/\/login/);
  expect(await accessibilityFaults(page)).toEqual([]);
});

test('A start that fails says so, and can be tried again', async ({ page }) => {
  await page.route('**/assets/env.json', (route) => route.abort());
  await page.goto(SCREEN);
  await expect(notice(page, "The app couldn't start")).toBeVisible();
  expect(await accessibilityFaults(page)).toEqual([]);
  // The keyboard can't close it.
  await page.keyboard.press('Escape');
  await page.keyboard.press('Escape');
  await expect(notice(page, "The app couldn't start")).toBeVisible();

  await page.unrouteAll();
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect(screen(page)).toBeVisible();
});

test('A start that stops because the page was left begins anew when somebody comes back', async ({
  page,
}) => {
  const { promise: left, resolve: leave } = Promise.withResolvers<void>();
  await page.route('**/assets/env.json', (route) => left.then(() => route.abort()), { times: 1 });
  const asked = page.waitForRequest('**/assets/env.json');
  await page.goto(SCREEN);
  await asked;
  await setSeen(page, false);
  const failed = page.waitForEvent('console', (message) => message.type() === 'error');
  leave();
  await failed;
  await expect(page.getByRole('dialog')).toHaveCount(0);

  await setSeen(page, true);
  await expect(screen(page)).toBeVisible();
});

test('Databases that fail to open are tried again without losing the start', async ({ page }) => {
  await page.route('**/sqlite3.wasm', (route) => route.abort());
  await page.goto(SCREEN);
  const failed = notice(page, "Your data can't be opened right now");
  await failed.getByText('Details for support').click();
  await expect(failed.locator('pre')).not.toBeEmpty();

  await page.unrouteAll();
  await failed.getByRole('button', { name: 'Try again' }).click();
  await expect(screen(page)).toBeVisible();
});

test('A browser without the needed storage names browsers that have it', async ({ page }) => {
  await page.route('**/worker-*.js', async (route) => {
    const response = await route.fetch();
    const body = `delete FileSystemFileHandle.prototype.createSyncAccessHandle;${await response.text()}`;
    await route.fulfill({ response, body });
  });
  await page.goto(SCREEN);
  await expect(notice(page, "This browser can't keep your work")).toContainText('Firefox');
});

test.describe('A browser that is too old', () => {
  test.use({ ownProfile: true });

  test('says so in both languages, whatever it makes of the app', async ({ page }) => {
    await page.addInitScript(() => delete (Promise as Partial<PromiseConstructor>).withResolvers);
    await page.goto(SCREEN);
    await expect(page.getByText('This browser is too old')).toBeVisible();
    await expect(page.getByText('Peramban ini terlalu lama')).toBeVisible();
    expect(await accessibilityFaults(page)).toEqual([]);
    await expect(page.getByRole('dialog')).toHaveCount(0);
  });
});

test('A second tab takes the databases, and gives them back to unsaved text', async ({ page }) => {
  const isElsewhere = 'The app is open in another tab';
  await page.goto(SCREEN);
  await screen(page).evaluate((button) => button.after(document.createElement('textarea')));
  await page.locator('textarea').fill('Not sent yet');

  const second = await page.context().newPage();
  await second.goto(SCREEN);
  await notice(second, isElsewhere).getByRole('button', { name: 'Use here' }).click();
  await expect(screen(second)).toBeVisible();

  await notice(page, isElsewhere).getByRole('button', { name: 'Use here' }).click();
  await expect(notice(page, isElsewhere)).toBeHidden();
  await expect(page.locator('textarea')).toHaveValue('Not sent yet');
  await expect(page.locator('textarea')).toBeFocused();
  await expect(notice(second, isElsewhere)).toBeVisible();
});

test('A tab loads the newer app that another one has, and never again while it gets none', async ({
  page,
}) => {
  const useHere = (tab: Page) => tab.getByRole('button', { name: 'Use here' });
  await page.goto(SCREEN);
  await expect(screen(page)).toBeVisible();
  const second = await page.context().newPage();
  await second.goto(SCREEN);

  const mark = () => page.evaluate(() => Object.assign(window, { isSame: true }));
  await useHere(second).click();
  // Whatever it opens after that would find them newer, and load it again.
  await expect(useHere(second)).toBeHidden();
  await untilLoaded(second);
  await second.evaluate(() =>
    tavrekServices.CoreDb.app().execute('update schema_versions set version = version + 100'),
  );
  // Else it would take the databases back from a page that loads slowly.
  await setSeen(second, false);
  await mark();
  await useHere(page).click();
  await page.waitForFunction(() => !('isSame' in window));
  await expect(screen(page)).toBeVisible();

  await mark();
  await useHere(second).click();
  await expect(useHere(page)).toBeVisible();
  await useHere(page).click();
  await expect(useHere(page)).toBeHidden();
  await page.evaluate(() => tavrekServices.CoreConfig.set('last', 'words'));
  expect(await page.evaluate(() => 'isSame' in window)).toBe(true);
});

/** What a browser tells a page when people turn to another tab or app, or come back. */
const setSeen = (page: Page, isSeen: boolean) =>
  page.evaluate((hidden) => {
    Object.defineProperty(document, 'hidden', { value: hidden, configurable: true });
    document.dispatchEvent(new Event('visibilitychange', { bubbles: true }));
  }, !isSeen);

test('An old page that the browser has kept gets the new version at once', async ({
  page,
  server,
}) => {
  const whole = readFileSync(`${server.folder}/index.html`, 'utf8');
  await page.route(
    `**${SCREEN}`,
    (route) =>
      route.fulfill({
        contentType: 'text/html',
        body: whole.replace(/main-[\w-]+\.js" type/, 'main-of-old.js" type'),
      }),
    { times: 1 },
  );
  await page.goto(SCREEN);
  await expect(screen(page)).toBeVisible();
});

test('A script of which the browser has kept only half is loaded anew', async ({
  page,
  server,
}) => {
  const read = (file: string) => readFileSync(`${server.folder}/${file}`, 'utf8');
  const whole = read('index.html');
  const [script] = whole.match(/main-[\w-]+\.js/)!;
  // Its name lets browsers keep it, and none has it yet.
  const uploaded = 'main-uploaded.js';
  server.replaced.set('index.html', whole.replaceAll(script, uploaded));
  server.replaced.set(uploaded, read(script).slice(0, 10_000));
  await page.goto(SCREEN);
  await page.waitForLoadState('networkidle');

  server.replaced.set(uploaded, read(script));
  await page.goto(SCREEN);
  await expect(screen(page)).toBeVisible();
});

test('Without a service worker, people get the new version once parts of theirs are gone', async ({
  page,
  site,
  server,
}) => {
  await signIn(page, site);
  await page.goto('/main/courses/course/2/contents');
  const participants = page.getByRole('tab', { name: 'Participants' });
  await participants.waitFor();

  const next = readFileSync(`${server.folder}/index.html`, 'utf8')
    .replaceAll('"main-', '"./main-')
    .replace('<body', '<body data-next');
  server.replaced.set('index.html', next);
  await page.route('**/chunk-*', (route) => route.abort());
  await participants.click();
  await expect(page.getByText('The app was updated.')).toBeVisible();

  await page.unrouteAll();
  await page.getByRole('button', { name: 'Continue', exact: true }).click();
  await expect(page.locator('body[data-next]')).toBeVisible();
  await participants.click();
  await expect(page).toHaveURL(/participants$/);
});

test('On iPhones, the tab that people look at has the databases, and nobody is asked', async ({
  page,
}) => {
  const second = await page.context().newPage();
  for (const tab of [page, second]) {
    await tab.goto(SCREEN);
    await expect(screen(tab)).toBeVisible();
    await tab.evaluate(() => Object.assign(navigator, { standalone: false }));
    await setSeen(tab, false);
  }
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await page.locator('body').evaluate((body) => body.append(document.createElement('textarea')));
  await page.locator('textarea').fill('Not sent yet');

  for (const [tab, other] of [
    [page, second],
    [second, page],
    [page, second],
  ]) {
    await setSeen(tab, true);
    await tab.evaluate(() => tavrekServices.CoreConfig.set('last', 'words'));
    await setSeen(tab, false);
    await expect(other.getByRole('dialog')).toHaveCount(0);
  }
  await expect(page.locator('textarea')).toHaveValue('Not sent yet');
});

/** What Safari does with a page that was left: it sleeps, and may come back. */
const leave = (page: Page) =>
  page.evaluate(() => {
    dispatchEvent(new PageTransitionEvent('pagehide', { persisted: true }));
    document.dispatchEvent(new Event('visibilitychange', { bubbles: true }));
  });
const comeBackTo = (page: Page) =>
  page.evaluate(() => dispatchEvent(new PageTransitionEvent('pageshow', { persisted: true })));

test('A page that is left lets go of the databases, and has them again when somebody comes back', async ({
  page,
}) => {
  const count = (tab: Page, work: 'add' | 'read') =>
    tab.evaluate(async (what) => {
      const { CoreConfig } = tavrekServices;
      const number = await CoreConfig.get('visits', 0);
      return what === 'read' ? number : CoreConfig.set('visits', number + 1);
    }, work);
  const notices = (tab: Page) => tab.getByRole('dialog');
  await page.goto(SCREEN);
  await expect(screen(page)).toBeVisible();
  await count(page, 'add');

  // The tab of another test may have been in front of it.
  await page.bringToFront();
  await expect.poll(() => page.evaluate(() => document.hidden)).toBe(false);

  // What is saved in this very moment is stored before, and only once.
  await page.evaluate(() => {
    const { CoreConfig } = tavrekServices;
    document.addEventListener('visibilitychange', () => void CoreConfig.set('last', 'words'), {
      once: true,
    });
  });
  await leave(page);
  const next = await page.context().newPage();
  await next.goto(SCREEN);
  await expect(screen(next)).toBeVisible();
  await count(next, 'add');
  expect(await next.evaluate(() => tavrekServices.CoreConfig.get('last', ''))).toBe('words');
  await expect(notices(next)).toHaveCount(0);

  // This one is still looking for the databases.
  await leave(next);
  let release = () => {};
  const isReleased = new Promise<void>((resolve) => (release = resolve));
  await page.context().route('**/sqlite3.wasm', (route) => isReleased.then(() => route.continue()));
  const opening = await page.context().newPage();
  const asked = opening.waitForRequest('**/sqlite3.wasm');
  await opening.goto(SCREEN);
  await asked;
  await leave(opening);

  const adding = count(page, 'add');
  await comeBackTo(page);
  await adding;
  expect(await count(page, 'read')).toBe(3);
  await expect(notices(page)).toHaveCount(0);

  release();
  await leave(page);
  await comeBackTo(opening);
  expect(await count(opening, 'read')).toBe(3);
});
