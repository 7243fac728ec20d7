import { readdirSync, readFileSync } from 'node:fs';

import type { Page } from '@playwright/test';

import { firstScreenFiles, readOutputs } from '../tools/size.ts';
import type { AppServer } from './support/app-server.ts';
import { pluginFiles } from './support/plugins.ts';
import { patience } from './support/slow-phone.ts';
import { expect, test } from './support/test.ts';

test.use({ ownProfile: true });

const screen = (page: Page) => page.locator('ion-router-outlet > .ion-page').first();

/** Opens the app and waits until its service worker says that all of it is stored. */
async function openOnce(page: Page): Promise<void> {
  await page.goto('/');
  await page.evaluate(async () => void (await navigator.serviceWorker.ready));
}

/** Looks for a new service worker. Resolves with what becomes of it: "installed", or "redundant" when it couldn't store the app. */
const update = (page: Page) =>
  page.evaluate(async () => {
    const { installing } = await (await navigator.serviceWorker.ready).update();
    return new Promise((resolve) =>
      installing!.addEventListener('statechange', () => resolve(installing!.state)),
    );
  });

test('After one visit all of the app works without its server', async ({ page, server }) => {
  await openOnce(page);
  await server.stop();

  await page.reload();
  await expect(screen(page)).toBeVisible();

  // Also the screens that nobody has opened yet. What only plug-ins need comes with a site that has some.
  const unneeded = ['sw.js', ...pluginFiles(server)];
  const missing = await page.evaluate(
    async (files) => {
      const isStored = (file: string) =>
        fetch(file).then(
          ({ ok }) => ok,
          () => false,
        );
      const stored = await Promise.all(files.map(isStored));
      return files.filter((_, index) => !stored[index]);
    },
    readdirSync(server.folder).filter(
      (file) => /\.(js|css)$/.test(file) && !unneeded.includes(file),
    ),
  );
  expect(missing).toEqual([]);

  await page.goto('/login?from=a-link');
  await expect(screen(page)).toBeVisible();
  await server.start();
});

test('Icons show when the connection ends before all of the app is stored', async ({
  page,
  context,
}) => {
  await context.route('**/sw.js', (route) => route.abort());
  const iconsLoaded = page.waitForEvent('requestfinished', (request) =>
    request.url().endsWith('icon-set.json'),
  );
  await page.goto('/');
  await iconsLoaded;
  await page.waitForLoadState('networkidle');
  await context.setOffline(true);

  await screen(page).evaluate((element) =>
    element.insertAdjacentHTML('afterbegin', '<ion-icon id="new" name="fas-trash"></ion-icon>'),
  );
  await expect(page.locator('#new svg')).toBeAttached();
});

test('An update shows when the app is opened again, and leaves other pages what they need', async ({
  page,
  server,
  context,
}) => {
  await openOnce(page);
  const removed = releaseNext(server);
  await page.evaluate(async () => void (await (await navigator.serviceWorker.ready).update()));
  const isStored = () =>
    page.evaluate(async () => !(await navigator.serviceWorker.ready).installing);
  await expect.poll(isStored, { timeout: 40_000 * patience }).toBe(true);
  await server.stop();

  // Browsers let the new worker in when the old one has had nothing to do for a while.
  await page.goto('about:blank');
  const devTools = await context.newCDPSession(page);
  const workers = new Map<string, string>();
  devTools.on('ServiceWorker.workerVersionUpdated', ({ versions }) =>
    versions.forEach(({ versionId, status }) => workers.set(versionId, status)),
  );
  await devTools.send('ServiceWorker.enable');
  // This has no answer when the old one is ending by itself.
  devTools.send('ServiceWorker.stopAllWorkers').catch(() => undefined);
  await expect
    .poll(() => [...workers.values()].at(-1), { timeout: 40_000 * patience })
    .toBe('activated');

  // A file of the old version, asked for by a page that isn't the app itself.
  await page.goto('/manifest.webmanifest');
  expect(await page.evaluate(async (file) => (await fetch(file)).ok, removed)).toBe(true);

  await page.goto('/');
  await expect(page.locator('body[data-next]')).toBeVisible();
  const versions = () =>
    page.evaluate(async () => (await caches.keys()).filter((name) => name.startsWith('shell-')));
  await expect.poll(versions).toEqual(['shell-checked-next']);
  await server.start();
});

test('An update that is still being uploaded leaves the app as it was, and the whole one mends it', async ({
  page,
  server,
}) => {
  const worker = readFileSync(`${server.folder}/sw.js`, 'utf8');
  // A few files are enough here. The first screen does without this one.
  const [script] = pluginFiles(server);
  const entryOf = (file: string) => worker.match(`"${file}":"\\w+"`)![0];
  const release = (version: string, ...files: string[]) =>
    server.replaced.set(
      'sw.js',
      worker
        .replace(/VERSION = '\w+'/, `VERSION = '${version}'`)
        .replace(/APP_FILES = {.*}/, `APP_FILES = {"./":"${version}",${files.map(entryOf)}}`)
        .replace(/PLUGIN_FILES = \[.*\]/, 'PLUGIN_FILES = []'),
    );
  release('first', script);
  await openOnce(page);

  // Web servers answer so for a script that isn't there yet, and the first versions of the app stored that.
  const appPage = readFileSync(`${server.folder}/index.html`, 'utf8');
  await page.evaluate(
    async ([file, wrong]) => {
      await caches.delete('shell-checked-first');
      await (await caches.open('shell-first')).put(file, new Response(wrong));
    },
    [script, appPage],
  );
  server.replaced.set(script, appPage);
  const { config } = JSON.parse(readFileSync(`${server.folder}/assets/env.json`, 'utf8'));
  server.replaced.set('assets/env.json', JSON.stringify({ config, build: { compilationTime: 1 } }));
  release('next', script, 'assets/env.json');
  expect(await update(page)).toBe('redundant');
  await page.reload();
  await expect(screen(page)).toBeVisible();

  server.replaced.delete(script);
  expect(await update(page)).toBe('redundant');
  server.replaced.delete('assets/env.json');
  expect(await update(page)).toBe('installed');
  const found = await page.evaluate(async (file) => (await caches.match(file))!.text(), script);
  expect(found).toBe(readFileSync(`${server.folder}/${script}`, 'utf8'));
});

test('A first visit whose connection ends goes on storing the app', async ({ page, server }) => {
  const file = 'manifest.webmanifest';
  server.replaced.set(file, 'Half of it');
  await page.clock.install();
  await page.goto('/');
  const isGivenUp = async () =>
    !!(await caches.match('missing-file')) && !(await navigator.serviceWorker.getRegistration());
  await expect.poll(() => page.evaluate(isGivenUp), { timeout: 40_000 * patience }).toBe(true);

  server.replaced.delete(file);
  await page.clock.fastForward('01:00');
  await page.evaluate(async () => void (await navigator.serviceWorker.ready));
});

test('An update that has no room leaves people what there is', async ({
  page,
  server,
  context,
}) => {
  await openOnce(page);
  const devTools = await context.newCDPSession(page);
  const room = 1_000_000;
  const usage = await page.evaluate(async () => (await navigator.storage.estimate()).usage!);
  await devTools.send('Storage.overrideQuotaForOrigin', {
    origin: new URL(page.url()).origin,
    quotaSize: usage + room,
  });

  // Some networks change the worker on its way. What is stored already needs no room.
  const worker = readFileSync(`${server.folder}/sw.js`, 'utf8');
  server.replaced.set('sw.js', `${worker}// Counted`);
  expect(await update(page)).toBe('installed');
  // A site has plug-ins now, which need more. The app itself stays.
  await page.evaluate(async () => void (await caches.open('site-plugins')));
  server.replaced.set('sw.js', `${worker}// Counted once more`);
  expect(await update(page)).toBe('redundant');
  const isThere = () => caches.match('./', { ignoreSearch: true }).then(Boolean);
  expect(await page.evaluate(isThere)).toBe(true);
  releaseNext(server);
  expect(await update(page)).toBe('redundant');

  const write = () =>
    page.evaluate(async (size) => {
      const cache = await caches.open('work');
      return cache.put('work', new Response(new ArrayBuffer(size))).then(() => 'written', String);
    }, room / 2);
  await expect.poll(write).toBe('written');
});

test('Pages to which the web server leads from another address open, too', async ({
  page,
  server,
}) => {
  server.redirected.set('/open.html', '/short/open.html');
  server.replaced.set('short/open.html', readFileSync(`${server.folder}/open.html`, 'utf8'));
  await openOnce(page);
  await page.goto('/open.html');
  await expect(screen(page)).toBeVisible();
});

/** Has the server offer a new version that lacks one file of the old one, its answer. */
function releaseNext(server: AppServer): string {
  const read = (file: string) => readFileSync(`${server.folder}/${file}`, 'utf8');
  const worker = read('sw.js');
  // Those of plug-ins aren't stored.
  const needed = (file: string) => !pluginFiles(server).includes(file);
  const removed = worker.match(/chunk-[\w-]+\.js/g)!.find(needed)!;

  // On some networks, all addresses lead to a page of their own at first.
  server.replaced.set('index.html', 'Accept our terms').set(
    'sw.js',
    worker
      .replace(/VERSION = '\w+'/, "VERSION = 'next'")
      .replace('"./":"', '"./":"next')
      .replace('<body', '<body data-next')
      .replace(new RegExp(`"${removed}":"\\w+",`), ''),
  );

  return removed;
}

test('Downloaded files are served, in parts too, and their pages have no access to the app', async ({
  page,
}) => {
  await openOnce(page);
  await page.evaluate(async () => {
    const root = await navigator.storage.getDirectory();
    const files = await root.getDirectoryHandle('files', { create: true });
    const folder = await files.getDirectoryHandle('a site', { create: true });
    for (const [name, content] of [
      ['notes é.txt', '0123456789'],
      ['page.html', '<p>Hello</p>'],
      ['script.js', 'self.harm = true; self.postMessage?.("harm", "*")'],
    ]) {
      const writable = await (await folder.getFileHandle(name, { create: true })).createWritable();
      await writable.write(content);
      await writable.close();
    }
  });
  const get = (path: string, range?: string) =>
    page.evaluate(
      async ([path, range]) => {
        const response = await fetch(`/_files/${path}`, { headers: range ? { range } : {} });
        const { status, headers } = response;
        return {
          status,
          text: await response.text(),
          type: headers.get('content-type'),
          range: headers.get('content-range'),
          policy: headers.get('content-security-policy'),
        };
      },
      [path, range] as const,
    );

  const file = 'a%20site/notes%20%C3%A9.txt';
  expect(await get(file)).toMatchObject({ status: 200, text: '0123456789' });
  for (const [range, text] of [
    ['bytes=2-4', '234'],
    ['bytes=7-', '789'],
    ['bytes=-2', '89'],
  ]) {
    expect(await get(file, range)).toMatchObject({ status: 206, text });
  }
  expect(await get(file, 'bytes=10-')).toMatchObject({ status: 416, range: 'bytes */10' });
  expect(await get('a%20site/page.html')).toMatchObject({
    type: 'text/html',
    policy: 'sandbox allow-scripts',
  });
  expect(await get('a%20site/script.js')).toMatchObject({ status: 200 });
  // As a script of the app it could do all that the app can.
  const outcomes = await page.evaluate(async () => {
    const address = '/_files/a%20site/script.js';
    const script = Object.assign(document.createElement('script'), { src: address });
    const worker = new Worker(address);
    document.head.append(script);
    return Promise.all(
      [script, worker].map(
        (source) =>
          new Promise((resolve) => {
            for (const type of ['load', 'message', 'error']) {
              source.addEventListener(type, () => resolve(type));
            }
          }),
      ),
    );
  });
  expect(outcomes).toEqual(['error', 'error']);
  expect(await get('a%20site/none.txt')).toMatchObject({ status: 404 });
  expect(await get('..%2Fsecret')).toMatchObject({ status: 404 });
});

test('The app can be installed', async ({ page, context }) => {
  await openOnce(page);
  const devTools = await context.newCDPSession(page);
  const { manifest, errors } = await devTools.send('Page.getAppManifest');
  const { installabilityErrors } = await devTools.send('Page.getInstallabilityErrors');

  expect({ errors, installabilityErrors }).toEqual({ errors: [], installabilityErrors: [] });
  for (const { url } of manifest!.icons!) {
    expect((await page.request.get(url)).ok(), url).toBe(true);
  }
});

test('The first screen loads the code of no other', async ({ page, server }) => {
  await page.goto('/');
  await page.waitForLoadState('networkidle');
  const files = await page.evaluate(() =>
    performance.getEntriesByType('resource').map(({ name }) => new URL(name).pathname.slice(1)),
  );

  // The build weighs what it takes for the first screen, and has it loaded ahead.
  const weighed = firstScreenFiles(server.folder);
  const outputs = readOutputs(server.folder);
  const offeredToTests = Object.values(outputs)
    .filter(({ entryPoint }) => entryPoint === 'src/app/testing-access.ts')
    .flatMap(({ imports }) => imports.map(({ path }) => path));
  // On a slow machine, what starts a second after the first screen has begun by now.
  const rest = files.findIndex((file) => outputs[file]?.entryPoint?.endsWith('/keep-menu.ts'));
  const others = (rest < 0 ? files : files.slice(0, rest))
    .filter((file) => !weighed.includes(file) && !offeredToTests.includes(file))
    .map((file) => outputs[file]?.entryPoint)
    .filter((source) => /-(page|lazy\.module)\.ts$/.test(source ?? ''));
  expect(others).toEqual([]);
});
