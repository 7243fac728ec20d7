import type { Page } from '@playwright/test';

import type { DemoSiteControl } from '../demo-site/control.ts';
import { expect, test } from './support/test.ts';

interface Site {
  id: string;
  read(name: string, params: object, preSets?: object): Promise<Record<string, string>>;
  write(name: string, params: object): Promise<unknown>;
  isLoggedOut(): boolean;
  getAutoLoginUrl(url: string, showLoading: boolean): Promise<string>;
}

/** The services that the app offers to tests. */
declare const tavrekServices: {
  CoreSites: {
    checkSite(address: string): Promise<{ siteUrl: string }>;
    getUserToken(
      url: string,
      name: string,
      password: string,
    ): Promise<{ token: string; privateToken: string }>;
    newSite(url: string, token: string, privateToken: string): Promise<string>;
    updateSiteToken(url: string, name: string, token: string, privateToken: string): Promise<void>;
    getSite(id?: string): Promise<Site>;
    getCurrentSiteId(): string;
    loadSite(id: string): Promise<boolean>;
    logout(options: object): Promise<void>;
  };
  CoreDb: Record<'app', () => Database> & Record<'site', (id: string) => Database>;
  CoreUtils: { isWebServiceError(error: unknown): boolean };
  /** Added by `openApp`. */
  describeFailure(error: { errorcode?: string }): string;
  CoreEvents: { on(name: string, callback: (data: { siteId: string }) => void): void };
};
interface Database {
  getRecords(table: string): Promise<object[]>;
  select(sql: string, values?: string[]): Promise<Record<string, string>[]>;
}

const CACHE_FIRST = { readingStrategy: 1 };
const SERVER_ONLY = { readingStrategy: 2 };
const SERVER_FIRST = { readingStrategy: 3 };

async function openApp(page: Page): Promise<void> {
  await page.goto('/');
  // The first screen comes when the start functions have ended.
  await page.locator('ion-app').waitFor({ state: 'attached' });
  await page.evaluate(() => {
    tavrekServices.describeFailure = (error) =>
      tavrekServices.CoreUtils.isWebServiceError(error)
        ? 'refused'
        : (error.errorcode ?? 'not reached');
  });
}

/** Signs in as the login screens do, and answers the id of the stored site. */
async function signIn(page: Page, site: DemoSiteControl, name = 'student'): Promise<string> {
  return page.evaluate(
    async ([address, username]) => {
      const { CoreSites } = tavrekServices;
      const { siteUrl } = await CoreSites.checkSite(address);
      const { token, privateToken } = await CoreSites.getUserToken(siteUrl, username, username);
      return CoreSites.newSite(siteUrl, token, privateToken);
    },
    [site.url, name],
  );
}

/** The value of a preference, or how the read failed. */
const read = (page: Page, preSets: object = {}, siteId?: string) =>
  page.evaluate(
    async ([options, id]) => {
      const site = await tavrekServices.CoreSites.getSite(id);
      return site
        .read('core_user_get_preferences', {}, options)
        .then((answer) => answer['colour'], tavrekServices.describeFailure);
    },
    [{ cacheKey: 'preferences', ...preSets }, siteId] as const,
  );

const choose = (site: DemoSiteControl, value: string, name = 'student') =>
  site.callAs(name, 'core_user_update_preferences', { preferences: [{ name: 'colour', value }] });

const write = (page: Page, value: string) =>
  page.evaluate(async (colour) => {
    const site = await tavrekServices.CoreSites.getSite();
    const preferences = [{ name: 'colour', value: colour }];
    return site
      .write('core_user_update_preferences', { preferences })
      .then(() => 'sent', tavrekServices.describeFailure);
  }, value);

test('somebody signs in, and is still signed in after a reload, with no secret in the clear', async ({
  page,
  site,
}) => {
  const logs: string[] = [];
  page.on('console', (message) => logs.push(message.text()));
  const requests: string[] = [];
  page.on('request', (request) => requests.push(request.url()));
  let token = '';
  page.on('request', (request) => {
    token = request.headers()['authorization']?.replace('Bearer ', '') ?? token;
  });

  await openApp(page);
  const id = await signIn(page, site);
  await choose(site, 'green');
  expect(await read(page)).toBe('green');
  await openApp(page);
  expect(await page.evaluate(() => tavrekServices.CoreSites.getCurrentSiteId())).toBe(id);
  expect(await read(page, SERVER_ONLY)).toBe('green');

  const kept = await page.evaluate(async (siteId) => {
    const { CoreDb } = tavrekServices;
    const rows = [];
    for (const database of [CoreDb.app(), CoreDb.site(siteId)]) {
      for (const { name } of await database.select(
        'select name from sqlite_schema where type = ?',
        ['table'],
      )) {
        rows.push(await database.getRecords(name));
      }
    }
    return JSON.stringify([rows, { ...sessionStorage }, { ...localStorage }, location.href]);
  }, id);
  expect(token).toHaveLength(48);
  expect(kept).toContain('Rahmawati');
  expect([kept, ...logs, ...requests].join()).not.toContain(token);
});

/** The paths and the contents of all files that the app keeps in this browser. */
const storedFiles = (page: Page) =>
  page.evaluate(async () => {
    const found: string[] = [];
    const visit = async (folder: FileSystemDirectoryHandle): Promise<void> => {
      for await (const [name, entry] of folder.entries()) {
        found.push(name);
        if (entry instanceof FileSystemDirectoryHandle) {
          await visit(entry);
        } else {
          const content = await (await (entry as FileSystemFileHandle).getFile()).arrayBuffer();
          found.push(new TextDecoder('latin1').decode(content));
        }
      }
    };
    await visit(await navigator.storage.getDirectory());
    return found.join('\n');
  });

test('nothing on the device is left of an account that was removed', async ({ page, site }) => {
  await openApp(page);
  const id = await signIn(page, site);
  await page.goto('/main');
  await expect(page.getByText('Biology 11').first()).toBeVisible();
  // Files come and go while they are looked through.
  await expect(async () => expect(await storedFiles(page)).toContain('Rahmawati')).toPass();

  await page.evaluate(() => tavrekServices.CoreSites.logout({ removeAccount: true }));
  await expect(async () => {
    const files = await storedFiles(page);
    for (const trace of [id, 'Rahmawati', site.url]) {
      expect(files.includes(trace), trace).toBe(false);
    }
  }).toPass();
});

test('reads follow their strategy, with and without the site', async ({ page, site }) => {
  await openApp(page);
  await signIn(page, site);
  await choose(site, 'green');
  expect(await read(page, CACHE_FIRST)).toBe('green');

  await choose(site, 'blue');
  expect(await read(page)).toBe('green');
  expect(await read(page, CACHE_FIRST)).toBe('green');
  expect(await read(page, SERVER_FIRST)).toBe('blue');

  await choose(site, 'red');
  expect(await read(page, SERVER_ONLY)).toBe('red');

  await site.setUnreachable(true);
  expect(await read(page, SERVER_FIRST)).toBe('red');
  expect(await read(page, SERVER_ONLY)).toBe('not reached');
  expect(await write(page, 'white')).toBe('not reached');

  await site.setUnreachable(false);
  expect(await write(page, 'white')).toBe('sent');
  expect(await read(page, SERVER_ONLY)).toBe('white');
  await site.fail('core_user_update_preferences', 'nopermissions');
  expect(await write(page, 'black')).toBe('refused');
});

test('an ended session is told once, costs no text, and ends with a new token', async ({
  page,
  site,
}) => {
  await openApp(page);
  await signIn(page, site);
  await page.evaluate(() => {
    const told: string[] = [];
    Object.assign(window, { told });
    tavrekServices.CoreEvents.on('session_expired', ({ siteId }) => told.push(siteId));
  });
  await choose(site, 'green');
  await read(page);
  await site.endSessions('student');

  expect(await write(page, 'blue')).toBe('sessionended');
  expect(await read(page, SERVER_ONLY)).toBe('sessionended');
  expect(await read(page)).toBe('green');
  const isLoggedOut = () =>
    page.evaluate(async () => (await tavrekServices.CoreSites.getSite()).isLoggedOut());
  expect(await isLoggedOut()).toBe(true);
  expect(await page.evaluate(() => (window as never as { told: string[] }).told.length)).toBe(1);

  await page.evaluate(async (url) => {
    const { CoreSites } = tavrekServices;
    const { token, privateToken } = await CoreSites.getUserToken(url, 'student', 'student');
    await CoreSites.updateSiteToken(url, 'student', token, privateToken);
  }, site.url);
  expect(await isLoggedOut()).toBe(false);
  expect(await write(page, 'blue')).toBe('sent');
});

test('two accounts with equal ids stay apart, also when an answer comes after a switch', async ({
  page,
  site,
  oldSite,
}) => {
  await openApp(page);
  const first = await signIn(page, site);
  await choose(site, 'green');
  await choose(oldSite, 'blue');

  await site.delay('core_user_get_preferences', 1000);
  const late = read(page, {}, first);
  const second = await signIn(page, oldSite);
  expect(await read(page)).toBe('blue');
  expect(await late).toBe('green');

  expect(second).not.toBe(first);
  await site.setUnreachable(true);
  expect(await read(page, CACHE_FIRST)).toBe('blue');
  expect(await read(page, CACHE_FIRST, first)).toBe('green');
});

test('leaving a site opens the login screens, for good', async ({ page, site }) => {
  await openApp(page);
  const id = await signIn(page, site);
  await page.evaluate(() => tavrekServices.CoreSites.logout({ forceLogout: true }));
  await expect(page).toHaveURL(/\/login/);

  await openApp(page);
  expect(await page.evaluate(() => tavrekServices.CoreSites.getCurrentSiteId())).toBe('');
  expect(await page.evaluate((siteId) => tavrekServices.CoreSites.loadSite(siteId), id)).toBe(
    false,
  );
});

test('the site’s own pages open signed in', async ({ page, site }) => {
  await openApp(page);
  await signIn(page, site);
  const url = await page.evaluate(
    async (address) => (await tavrekServices.CoreSites.getSite()).getAutoLoginUrl(address, false),
    `${site.url}/my/`,
  );
  await page.goto(url);

  await expect(page).toHaveURL(`${site.url}/my/`);
  await expect(page.getByText('Siti Rahmawati').first()).toBeVisible();
});
