import type { Page } from '@playwright/test';

import { signIn } from './support/sign-in.ts';
import { expect, test } from './support/test.ts';

/** The services that the app offers to tests. */
declare const tavrekServices: {
  CoreFile: {
    writeFile(path: string, content: ReadableStream | Blob | string): Promise<object>;
    getFile(path: string): Promise<object>;
    getExternalFile(url: string): Promise<object>;
    readFile(file: object): Promise<File>;
  };
  CoreSites: { getCurrentSiteId(): string };
  CoreFilepool: {
    addToQueueByUrl(
      siteId: string,
      url: string,
      component?: string,
      componentId?: number,
      options?: { timemodified: number },
    ): Promise<void>;
    getFileStateByUrl(siteId: string, url: string): Promise<string>;
    getInternalUrlByUrl(siteId: string, url: string): Promise<string>;
    addFilesToQueue(siteId: string, files: { fileurl: string; filesize: number }[]): Promise<void>;
    removeFileByUrl(siteId: string, url: string): Promise<void>;
  };
};

test.use({ isInstalled: true });

/** Waits until the account is there again. */
async function reload(page: Page): Promise<void> {
  await page.reload();
  await page.waitForFunction(
    () => 'tavrekServices' in window && tavrekServices.CoreSites.getCurrentSiteId(),
  );
}

/** Starts a download, and tells how it ended. */
const download = (page: Page, url: string) =>
  page.evaluate(async (address) => {
    const { CoreSites, CoreFilepool } = tavrekServices;
    return CoreFilepool.addToQueueByUrl(CoreSites.getCurrentSiteId(), address).then(
      () => 'done',
      (error) => error.message as string,
    );
  }, url);

const stateOf = (page: Page, url: string) =>
  page.evaluate(async (address) => {
    const { CoreSites, CoreFilepool } = tavrekServices;
    return CoreFilepool.getFileStateByUrl(CoreSites.getCurrentSiteId(), address);
  }, url);

/** The sizes of the files that lie on the device, save for pictures: those are kept when they were shown. */
const storedFiles = (page: Page) =>
  page.evaluate(async () => {
    const found: number[] = [];
    const look = async (folder: FileSystemDirectoryHandle): Promise<void> => {
      for await (const entry of folder.values()) {
        if (entry instanceof FileSystemFileHandle) {
          if (!entry.name.endsWith('.svg')) {
            // It may be deleted meanwhile.
            const file = await entry.getFile().catch(() => undefined);
            found.push(...(file ? [file.size] : []));
          }
        } else {
          await look(entry as FileSystemDirectoryHandle);
        }
      }
    };
    const root = await navigator.storage.getDirectory();
    await look(await root.getDirectoryHandle('files', { create: true }));
    return found;
  });

test('a download goes on where the connection broke off, and plays without one', async ({
  page,
  context,
  site,
}) => {
  const size = 3_000_044;
  const url = `${site.url}/pluginfile/1/local_tryout/sample/${size}/song.wav`;
  await signIn(page, site);

  await site.drop('file', { afterWork: true });
  expect(await download(page, url)).toBe('done');
  await expect.poll(() => storedFiles(page)).toEqual([size]);

  await context.setOffline(true);
  await reload(page);
  const duration = await page.evaluate(async (address) => {
    const { CoreSites, CoreFilepool } = tavrekServices;
    const id = CoreSites.getCurrentSiteId();
    const player = new Audio(await CoreFilepool.getInternalUrlByUrl(id, address));
    await new Promise((resolve) => player.addEventListener('loadedmetadata', resolve));
    player.currentTime = 20;
    await new Promise((resolve) => player.addEventListener('seeked', resolve));
    return player.duration;
  }, url);
  expect(duration).toBeCloseTo(3_000_000 / 2 / 44_100, 0);
});

test('a download that fails leaves the former state and nothing half-written', async ({
  page,
  context,
  site,
}) => {
  const url = `${site.url}/pluginfile/1/local_tryout/sample/900000/notes.bin`;
  await signIn(page, site);

  await site.hang('file');
  const lost = download(page, url).catch(() => 'gone');
  await expect.poll(() => stateOf(page, url)).toBe('downloading');
  await reload(page);
  await lost;
  expect(await stateOf(page, url)).toBe('notdownloaded');

  const devTools = await context.newCDPSession(page);
  const { origin } = new URL(page.url());
  await devTools.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: 500_000 });
  expect(await download(page, url)).toContain('Free up some space');
  await devTools.send('Storage.overrideQuotaForOrigin', { origin });
  expect(await download(page, `${url}/nothing-here`)).toBe('done');
  expect(await download(page, url.replace('/sample/', '/missing/'))).toContain('may not open it');

  expect(await stateOf(page, url)).toBe('notdownloaded');
  // For a moment after its start, the app tries with a file whether the device has room.
  await expect.poll(() => storedFiles(page)).toEqual([900_000]);
});

test("the sign-in page of a train's network is stored in place of no file", async ({
  page,
  context,
  site,
}) => {
  const fileOf = (size: number, name: string) =>
    `${site.url}/pluginfile/1/local_tryout/sample/${size}/${name}`;
  await signIn(page, site);

  const signInPage = { contentType: 'text/html', body: 'Welcome aboard! Please sign in.' };
  await context.route(/./, (route) => route.fulfill(signInPage));
  for (const name of ['notes.bin', 'notes.pdf', 'page.html']) {
    expect(await download(page, fileOf(9000, name))).toContain("Can't reach the site");
  }
  await context.unrouteAll();

  // It comes in the midst of a large file.
  await site.drop('file', { afterWork: true });
  let isNext = false;
  await context.route(/song\.wav/, async (route) => {
    const isSignIn = isNext;
    isNext = !isNext && !(await route.request().headerValue('range'));
    return isSignIn ? route.fulfill(signInPage) : route.continue();
  });
  expect(await download(page, fileOf(3_000_044, 'song.wav'))).toBe('done');
  await expect.poll(() => storedFiles(page)).toEqual([3_000_044]);
});

test('a file that changes on the site is stored neither old nor mixed', async ({ page, site }) => {
  const url = `${site.url}/pluginfile/1/local_tryout/daily/3000000/plan.txt`;
  await signIn(page, site);
  const daysIn = async (timemodified: number) => {
    const days = await page.evaluate(
      async ([address, time]) => {
        const { CoreSites, CoreFilepool, CoreFile } = tavrekServices;
        const id = CoreSites.getCurrentSiteId();
        const options = { timemodified: time };
        await CoreFilepool.addToQueueByUrl(id, address, undefined, undefined, options);
        const copy = await CoreFilepool.getInternalUrlByUrl(id, address);
        const file = await CoreFile.readFile(await CoreFile.getExternalFile(copy));
        return [...new Set((await file.text()).match(/day \d{5} /g))];
      },
      [url, timemodified] as const,
    );
    expect(days).toHaveLength(1);
    return Number(days[0].slice(4));
  };

  const first = await daysIn(1);
  await site.moveClock(86_400);
  expect(await daysIn(2)).toBe(first + 1);
  await site.moveClock(86_400);
  await site.drop('file', { afterWork: true });
  const broken = page.waitForEvent('requestfailed');
  const last = daysIn(3);
  await broken;
  await site.moveClock(86_400);
  expect(await last).toBe(first + 3);
});

test('small files that come together stay apart, and give their space back', async ({
  page,
  context,
  site,
}) => {
  const content = (number: number) => `<${number}>`.repeat(1000 + number);
  const names = Array.from({ length: 8 }, (_, number) => `part ${number}.txt`);
  const sizes = names.map((_, number) => content(number).length);
  const urls = names.map((name) => `${site.url}/pluginfile/1/local_tryout/sample/1/${name}`);
  const files = urls.map((fileurl, number) => ({ fileurl, filesize: sizes[number] }));
  await context.route(/part%20\d\.txt/, (route) =>
    route.fulfill({
      body: content(Number(/part%20(\d)/.exec(route.request().url())![1])),
      headers: { 'access-control-allow-origin': '*', 'content-type': 'text/plain' },
    }),
  );
  await signIn(page, site);
  await page.evaluate(async (list) => {
    const { CoreSites, CoreFilepool } = tavrekServices;
    await CoreFilepool.addFilesToQueue(CoreSites.getCurrentSiteId(), list);
  }, files);
  const sum = (list: number[]) => list.reduce((total, size) => total + size, 0);
  await expect.poll(() => storedFiles(page)).toEqual([sum(sizes)]);

  // What a browser leaves that is closed while it writes.
  await page.evaluate(async () => {
    let folder = await navigator.storage.getDirectory();
    const { CoreSites } = tavrekServices;
    for (const name of ['files', 'sites', CoreSites.getCurrentSiteId(), 'pool', 'packs']) {
      folder = await folder.getDirectoryHandle(name);
      if (name === 'pool' || name === 'packs') {
        const file = await folder.getFileHandle('9-left', { create: true });
        const writable = await file.createWritable();
        await writable.write('left over');
        await writable.close();
      }
    }
  });
  await context.setOffline(true);
  await reload(page);
  await expect.poll(() => storedFiles(page)).toEqual([sum(sizes)]);

  const addresses = await page.evaluate(async (list) => {
    const { CoreSites, CoreFilepool } = tavrekServices;
    const id = CoreSites.getCurrentSiteId();
    return Promise.all(list.map((url) => CoreFilepool.getInternalUrlByUrl(id, url)));
  }, urls);
  const read = (numbers: number[]) =>
    page.evaluate(
      (list) =>
        Promise.all(
          list.map(async (address) => {
            const [whole, part] = await Promise.all([
              fetch(address),
              fetch(address, { headers: { range: 'bytes=3-8' } }),
            ]);
            const { CoreFile } = tavrekServices;
            const file = await CoreFile.readFile(await CoreFile.getExternalFile(address));
            return [
              (await file.text()) === (await whole.clone().text()),
              whole.headers.get('content-type'),
              whole.headers.get('content-disposition'),
              await whole.text(),
              part.headers.get('content-range'),
              await part.text(),
            ];
          }),
        ),
      numbers.map((number) => addresses[number]),
    );
  const expected = (numbers: number[]) =>
    numbers.map((number) => [
      true,
      'text/plain; charset=utf-8',
      `inline; filename*=UTF-8''${encodeURIComponent(names[number])}`,
      content(number),
      `bytes 3-8/${sizes[number]}`,
      content(number).slice(3, 9),
    ]);
  const all = names.map((_, number) => number);
  expect(await read(all)).toEqual(expected(all));

  const remove = (numbers: number[]) =>
    page.evaluate(
      async (list) => {
        const { CoreSites, CoreFilepool } = tavrekServices;
        const id = CoreSites.getCurrentSiteId();
        await Promise.all(list.map((url) => CoreFilepool.removeFileByUrl(id, url)));
      },
      numbers.map((number) => urls[number]),
    );
  await remove([0, 1, 3, 4, 6]);
  const sortedFiles = async () => (await storedFiles(page)).toSorted();
  await expect.poll(sortedFiles).toEqual([sizes[2], sizes[5], sizes[7]]);
  expect(await read([2, 5, 7])).toEqual(expected([2, 5, 7]));
  await remove([2, 5, 7]);
  await expect.poll(sortedFiles).toEqual([]);
});

test.describe('A browser in which only workers write files', () => {
  test.use({ ownProfile: true });

  test('stores downloads and whatever else is written, and tells when the device is full', async ({
    page,
    context,
    site,
  }) => {
    // As Safari before its version 26.
    await page.addInitScript(() => {
      delete (FileSystemFileHandle.prototype as Partial<FileSystemFileHandle>).createWritable;
    });
    await signIn(page, site);
    await page.evaluate(() => navigator.serviceWorker.ready);
    const fileOf = (size: number) =>
      `${site.url}/pluginfile/1/local_tryout/sample/${size}/notes.bin`;
    const sizes = [3, 9_000_000];
    for (const size of sizes) {
      expect(await download(page, fileOf(size))).toBe('done');
    }
    await expect.poll(() => storedFiles(page)).toEqual(expect.arrayContaining(sizes));

    const written = await page.evaluate(async () => {
      const { CoreFile } = tavrekServices;
      const read = async () =>
        (await CoreFile.readFile(await CoreFile.getFile('sites/a/shared/b.txt'))).text();
      const write = (content: ReadableStream | Blob | string) =>
        CoreFile.writeFile('sites/a/shared/b.txt', content).then(read, read);
      const cut = new ReadableStream({
        pull(stream) {
          stream.enqueue(new TextEncoder().encode('half'));
          stream.error(new Error('The connection is gone'));
        },
      });
      return [
        await write(''),
        await write('first'),
        await write(new Blob(['second'])),
        await write(new Blob(['third']).stream()),
        await write(cut),
      ];
    });
    expect(written).toEqual(['', 'first', 'second', 'third', 'third']);

    const isFull = page.getByText('This device is full');
    await expect(isFull).toHaveCount(0);
    const devTools = await context.newCDPSession(page);
    const { origin } = new URL(page.url());
    await devTools.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: 1 });
    expect(await download(page, fileOf(500_000))).toContain('Free up some space');
    await reload(page);
    await expect(isFull).toBeVisible();
    await devTools.send('Storage.overrideQuotaForOrigin', { origin });
  });
});
