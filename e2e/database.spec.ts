import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

import { chromium, type Page } from '@playwright/test';

import { button, openActivity } from './support/course.ts';
import { signIn } from './support/sign-in.ts';
import { patience } from './support/slow-phone.ts';
import { expect, test } from './support/test.ts';

interface Database {
  insertRecord(table: string, row: object): Promise<number>;
  getRecords(table: string): Promise<{ text: string }[]>;
  select(sql: string): Promise<object[]>;
}
/** The services that the app offers to tests. */
declare const tavrekServices: {
  CoreDb: {
    app(): Database;
    site(siteId: string): Database;
    applySchemas(database: Database, schemas: object[]): Promise<Database>;
    takeOver(): void;
  };
  CoreSites: {
    getSitesIds(): Promise<string[]>;
    logout(options: { removeAccount: boolean }): Promise<void>;
  };
  CoreSecureStorage: {
    store(collection: string, values: Record<string, string>): Promise<void>;
    get(collection: string, name: string): Promise<string | undefined>;
  };
};

const NOTES = {
  name: 'Notes',
  version: 1,
  tables: [
    {
      name: 'notes',
      columns: [
        { name: 'id', type: 'INTEGER', primaryKey: true, autoIncrement: true },
        { name: 'text', type: 'TEXT', notNull: true },
      ],
    },
  ],
};

/** Opens the app and has it write notes, one after the other. Answers those that it says are stored. */
async function writeNotes(page: Page, url: string, writer: string): Promise<string[]> {
  const stored: string[] = [];
  await page.exposeFunction('tellStored', (text: string) => stored.push(text));
  await page.goto(url);
  await page.waitForFunction(() => 'tavrekServices' in window);
  await page.evaluate(
    ([schema, writer]) => {
      const { CoreDb } = tavrekServices;
      const write = async () => {
        const db = await CoreDb.applySchemas(CoreDb.app(), [schema]);
        for (let count = 0; !('isEnough' in window); count++) {
          const text = `${writer} ${count}`;
          await db.insertRecord('notes', { text });
          (window as unknown as { tellStored(text: string): void }).tellStored(text);
        }
      };
      Object.assign(window, { writing: write() });
    },
    [NOTES, writer] as const,
  );

  return stored;
}

async function waitForMore(stored: string[], count: number): Promise<void> {
  const wanted = stored.length + count;
  // Writing takes its time on a busy machine.
  await expect.poll(() => stored.length).toBeGreaterThan(wanted);
}

async function readNotes(page: Page): Promise<string[]> {
  const { notes, integrity } = await page.evaluate(async (schema) => {
    const { CoreDb } = tavrekServices;
    const db = await CoreDb.applySchemas(CoreDb.app(), [schema]);
    const notes = await db.getRecords('notes');
    return {
      notes: notes.map(({ text }) => text),
      integrity: await db.select('pragma integrity_check'),
    };
  }, NOTES);
  expect(integrity).toEqual([{ integrity_check: 'ok' }]);

  return notes;
}

test('A browser that is killed loses nothing that was stored', async ({ server }, { project }) => {
  // It starts a browser three times.
  test.slow();
  const profile = await mkdtemp(join(tmpdir(), 'profile-'));
  const open = () => chromium.launchPersistentContext(profile, project.use.launchOptions);
  const stored: string[] = [];

  for (const round of [1, 2]) {
    const context = await open();
    const devTools = await context.browser()!.newBrowserCDPSession();
    const { processInfo } = await devTools.send('SystemInfo.getProcessInfo');
    const closed = context.waitForEvent('close');

    const ofRound = await writeNotes(await context.newPage(), server.url, `round ${round}`);
    await waitForMore(ofRound, 50);
    process.kill(processInfo.find(({ type }) => type === 'browser')!.id, 'SIGKILL');
    await closed;
    stored.push(...ofRound);
  }

  const context = await open();
  const page = await context.newPage();
  await page.goto(server.url);
  await page.waitForFunction(() => 'tavrekServices' in window);
  expect(await readNotes(page)).toEqual(expect.arrayContaining(stored));
  await context.close();
  await rm(profile, { recursive: true });
});

test('Tabs that take the databases from each other store every row once', async ({ page }) => {
  const other = await page.context().newPage();
  const stored = await writeNotes(page, '/', 'first');
  const storedByOther = await writeNotes(other, '/', 'second');

  for (const [tab, ofTab] of [
    [other, storedByOther],
    [page, stored],
    [other, storedByOther],
    [page, stored],
  ] as const) {
    await tab.evaluate(() => tavrekServices.CoreDb.takeOver());
    await waitForMore(ofTab, 5);
  }

  // The other tab still waits to store its next row.
  await page.evaluate(async () => {
    Object.assign(window, { isEnough: true });
    await (window as unknown as { writing: Promise<void> }).writing;
  });
  const notes = await readNotes(page);
  expect([...notes].sort()).toEqual([...stored, ...storedByOther].sort());
});

test('A page that is reloaded while the databases are busy gets them back by itself', async ({
  page,
}) => {
  const open = () => page.waitForFunction(() => 'tavrekServices' in window);
  await page.goto('/');
  await open();
  await page.evaluate(async () => {
    const app = tavrekServices.CoreDb.app();
    await app.select('select 1');
    void app.select(`with recursive numbers(n) as (select 1 union all select n + 1 from numbers
      where n < 300000000) select count(*) from numbers`);
  });
  await page.reload();
  await open();
  await page.evaluate(() => tavrekServices.CoreDb.app().select('select 1'));
  await expect(page.getByRole('button', { name: 'Use here' })).toBeHidden();
});

test('A full device starts, and leads to the downloads that can be deleted', async ({
  page,
  context,
  site,
}) => {
  await signIn(page, site);
  await page.goto('/main');
  const course = page.getByText('Gamelan for beginners').first();
  await course.waitFor();
  const devTools = await context.newCDPSession(page);
  const { origin } = new URL(page.url());
  await devTools.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: 1 });

  await page.reload();
  await course.waitFor();
  await page.getByRole('button', { name: 'Choose downloads' }).click();
  await page.getByRole('heading', { name: 'Manage downloads' }).waitFor();
  await devTools.send('Storage.overrideQuotaForOrigin', { origin });
});

test('Accounts that were added on a full device store things once there is room', async ({
  page,
  context,
  site,
}) => {
  // A first start that was cut off has left few places for their databases.
  await page.goto('/assets/env.json');
  await page.evaluate(async () => {
    const root = await navigator.storage.getDirectory();
    const pool = await root.getDirectoryHandle('.opfs-sahpool', { create: true });
    const places = await pool.getDirectoryHandle('.opaque', { create: true });
    await places.getFileHandle('place', { create: true });
  });
  // Firefox tells only by a number that there was no room.
  await page.route(/worker-\w+\.js$/, async (route) => {
    const response = await route.fetch();
    const begin = `const files = FileSystemSyncAccessHandle.prototype;
      const { write } = files;
      files.write = function (...given) {
        try { return write.apply(this, given); } catch { return 0; }
      };`;
    await route.fulfill({ response, body: `{ ${begin} }\n${await response.text()}` });
  });
  await page.goto('/');
  await page.waitForFunction(() => 'tavrekServices' in window);
  const usage = await page.evaluate(async () => {
    await tavrekServices.CoreDb.app().select('select 1');
    return (await navigator.storage.estimate()).usage!;
  });
  const devTools = await context.newCDPSession(page);
  const { origin } = new URL(page.url());
  // New files can be made here, but nothing written to them.
  await devTools.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: usage + 300_000 });
  const store = () =>
    page.evaluate(async (schema) => {
      const { CoreDb, CoreSites } = tavrekServices;
      const storing = (await CoreSites.getSitesIds()).map(async (id) => {
        const database = await CoreDb.applySchemas(CoreDb.site(id), [schema]);
        await database.insertRecord('notes', { text: 'Kept' });
      });
      return (await Promise.allSettled(storing)).map(({ status }) => status);
    }, NOTES);
  for (const name of ['student', 'student2', 'teacher']) {
    await signIn(page, site, name);
    await store();
  }

  await devTools.send('Storage.overrideQuotaForOrigin', { origin });
  expect(await store()).toEqual(Array(3).fill('fulfilled'));
});

test.describe('A device without room for another byte', () => {
  test.use({ isInstalled: true });

  test('has downloads deleted, sends what has waited, and lets people sign out and remove their account', async ({
    page,
    context,
    site,
  }) => {
    // A whole course is downloaded.
    test.slow();
    await openActivity(page, site, 2100);
    await page.goto('/main/home/storage/5');
    await button(page, 'Download course').click();
    await expect(button(page, 'Downloaded. Look for changes')).toBeVisible({
      timeout: 60_000 * patience,
    });
    await page.goto('/main/courses/mod_choice/2/2100');
    await page.getByRole('radio', { name: 'Roots and mud' }).click();
    await context.setOffline(true);
    await button(page, 'Save my choice').click();
    const waiting = page.locator('core-course-unsent-work core-notice');
    await expect(waiting).toHaveCount(1);

    const { origin } = new URL(page.url());
    await page.goto('about:blank');
    const devTools = await context.newCDPSession(page);
    await devTools.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: 1 });
    await context.setOffline(false);
    await page.goto('/main/home/storage');
    const alert = page.getByRole('alertdialog');
    const closeNotice = () =>
      button(alert.filter({ hasText: 'This device is full' }), 'Not now').click();
    await closeNotice();
    const deletion = button(page, /^Delete what this device keeps of Gamelan/);
    await deletion.click();
    await button(alert, 'Delete').click();
    await expect(deletion).toHaveCount(0);

    await page.goto('/main/courses/mod_choice/2/2100');
    await expect
      .poll(async () => {
        const { options } = await site.callAs('student', 'mod_choice_get_choice', { cmid: 2100 });
        return options.filter(({ checked }) => checked).map(({ text }) => text);
      })
      .toEqual(['Roots and mud']);
    await expect(waiting).toHaveCount(0);
    await page.goto('/main/home/storage');
    await page.getByText('Gamelan').or(page.getByText('No course')).first().waitFor();
    await expect(deletion).toHaveCount(0);

    await page.goto('/main');
    await closeNotice();
    await button(page, 'Your account').click();
    await button(page, 'Sign out').click();
    const accounts = page.getByRole('heading', { name: 'Accounts' });
    await expect(accounts).toBeVisible();
    await page.reload();
    await expect(accounts).toBeVisible();
    await closeNotice();
    await button(page, 'Remove accounts').click();
    await button(page, 'Remove this account').click();
    await button(alert, 'Delete').click();
    await expect(page.getByRole('heading', { name: 'Sign in' })).toBeVisible();

    // There is no room for the database of another one.
    await page.goto('about:blank');
    await signIn(page, site, 'teacher');
    await page.evaluate(() => tavrekServices.CoreSites.logout({ removeAccount: true }));
    await devTools.send('Storage.overrideQuotaForOrigin', { origin });
  });
});

test('Tokens outlive a restart, and are missing once the device has lost its key', async ({
  page,
}) => {
  const open = async () => {
    await page.goto('/');
    await page.waitForFunction(() => 'tavrekServices' in window);
  };
  const readToken = () =>
    page.evaluate(() => tavrekServices.CoreSecureStorage.get('site', 'token'));

  await open();
  await page.evaluate(() => tavrekServices.CoreSecureStorage.store('site', { token: 'secret' }));
  await open();
  expect(await readToken()).toBe('secret');

  await page.evaluate(() => void indexedDB.deleteDatabase('keys'));
  await open();
  expect(await readToken()).toBeUndefined();
});

test.describe('A start whose databases take their time', () => {
  // The scripts that delay them stay for good.
  test.use({ ownProfile: true });

  test('shows what was stored last, unless that is no longer true', async ({ page, site }) => {
    // The app starts again and again.
    test.slow();
    await signIn(page, site);
    const school = page.getByRole('heading', { name: 'Nusantara Secondary School' });
    const course = page.getByText('Gamelan for beginners').first();
    // A start that takes long asks some of it too late.
    await expect(async () => {
      await page.goto('/main');
      await course.waitFor();
      for (const name of ['Nusantara', 'Gamelan']) {
        await expect.poll(() => readStartAnswers(page), { timeout: 5000 }).toContain(name);
      }
    }).toPass();

    await page.addInitScript(() => {
      const { promise: opened, resolve } = Promise.withResolvers<void>();
      Object.assign(window, { openDatabases: resolve });
      window.Worker = class extends Worker {
        constructor(url: string | URL, options?: WorkerOptions) {
          super(url, options);
          const receive = (handle: (event: MessageEvent) => void) =>
            this.addEventListener('message', (event) => opened.then(() => handle(event)));
          Object.defineProperty(this, 'onmessage', { set: receive });
        }
      };
    });
    const openDatabases = () =>
      page.evaluate(() => (window as unknown as { openDatabases(): void }).openDatabases());
    await page.reload();
    await expect(school).toBeVisible();
    await expect(course).toBeVisible();

    // As after a power cut that the databases have survived better. The site would tell the truth.
    await page.route(`${site.url}/**`, (route) => route.abort());
    await page.goto('/assets/img/logo.svg');
    await renameSchool(page);
    await page.goto('/main');
    await expect(page.getByRole('heading', { name: 'Another Secondary School' })).toBeVisible();
    const restart = page.waitForEvent('load');
    await openDatabases();
    await restart;
    await openDatabases();
    await expect(school).toBeVisible();

    await expect.poll(() => readStartAnswers(page)).toContain('Nusantara');

    // What somebody writes meanwhile comes first.
    await page.goto('/assets/img/logo.svg');
    await renameSchool(page);
    await page.goto('/gallery/unsent-work');
    const text = page.getByRole('textbox', { name: 'Text' });
    await text.fill('Typed before the databases came');
    await openDatabases();
    await page.waitForFunction(() => tavrekServices.CoreDb.app().select('select 1'));
    await expect(text).toHaveValue('Typed before the databases came');
    const restartWhenSaved = page.waitForEvent('load');
    await text.fill('');
    await restartWhenSaved;
  });
});

/** Nothing while there are none. */
function readStartAnswers(page: Page): Promise<string> {
  return page.evaluate(async () => {
    const folder = await navigator.storage.getDirectory();
    const handle = await folder.getFileHandle('start-answers.json').catch(() => undefined);

    const file = await handle?.getFile();

    // The app may be writing it.
    return file?.text().catch(() => '') ?? '';
  });
}

async function renameSchool(page: Page): Promise<void> {
  const answers = await readStartAnswers(page);
  await page.evaluate(
    async (content) => {
      const folder = await navigator.storage.getDirectory();
      const file = await (await folder.getFileHandle('start-answers.json')).createWritable();
      await file.write(content);
      await file.close();
    },
    answers.replaceAll('Nusantara', 'Another'),
  );
}
