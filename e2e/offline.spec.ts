import { readdirSync } from 'node:fs';

import type { Page } from '@playwright/test';

import { expect, test } from './support/test.ts';

test.use({ ownProfile: true });

/** Opens the app and waits until its service worker says that all of it is stored. */
async function openOnce(page: Page): Promise<void> {
  await page.goto('/');
  await page.evaluate(async () => void (await navigator.serviceWorker.ready));
}

test('After one visit all of the app works without its server', async ({ page, server }) => {
  await openOnce(page);
  await server.stop();

  await page.reload();
  await expect(page.getByRole('heading', { name: 'Tavrek' })).toBeVisible();

  // Also the screens that nobody has opened yet.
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
    readdirSync(server.folder).filter((file) => /\.(js|css)$/.test(file) && file !== 'sw.js'),
  );
  expect(missing).toEqual([]);

  await page.goto('/login?from=a-link');
  await expect(page.getByRole('heading', { name: 'Tavrek' })).toBeVisible();
  await server.start();
});

test('An update leaves open pages as they are, and shows when the app is opened again', async ({
  page,
  server,
}) => {
  await openOnce(page);
  await page.reload();
  const [chunk] = readdirSync(server.folder).filter((file) => file.startsWith('chunk-'));
  const worker = await (await page.request.get('/sw.js')).text();
  const page2 = await (await page.request.get('/')).text();
  server.replaced
    .set('sw.js', worker.replace(/VERSION = '\w+'/, "VERSION = 'next'").replace(`"${chunk}",`, ''))
    .set('index.html', page2.replace('<title>Tavrek', '<title>New'));
  const versions = () => page.evaluate(() => caches.keys());

  const [old] = await versions();
  // Browsers put the new worker off while the old one has something to do.
  await page.waitForLoadState('networkidle');
  await page.evaluate(async () => {
    const changed = new Promise((resolve) =>
      navigator.serviceWorker.addEventListener('controllerchange', resolve),
    );
    await (await navigator.serviceWorker.ready).update();
    await changed;
  });
  expect(await versions()).toEqual([old, 'shell-next']);
  await server.stop();
  expect(await page.evaluate(async (file) => (await fetch(file)).ok, chunk)).toBe(true);

  await page.reload();
  await expect(page).toHaveTitle('New');
  await expect.poll(versions).toEqual(['shell-next']);
  await server.start();
});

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
