import type { Page } from '@playwright/test';

import { signIn } from './support/sign-in.ts';
import { expect, test } from './support/test.ts';

/** The services that the app offers to tests. */
declare const tavrekServices: {
  CoreSites: { getCurrentSiteId(): string };
  CoreFilepool: {
    addToQueueByUrl(siteId: string, url: string): Promise<void>;
    getFileStateByUrl(siteId: string, url: string): Promise<string>;
    getInternalUrlByUrl(siteId: string, url: string): Promise<string>;
  };
};

test.use({ ownProfile: true });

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
            found.push((await entry.getFile()).size);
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
  await page.evaluate(async () => void (await navigator.serviceWorker.ready));

  await site.drop('file', { afterWork: true });
  expect(await download(page, url)).toBe('done');
  expect(await storedFiles(page)).toEqual([size]);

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
  expect(await storedFiles(page)).toEqual([900_000]);
});
