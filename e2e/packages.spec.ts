import type { Page } from '@playwright/test';

import { openActivity } from './support/course.ts';
import { signIn } from './support/sign-in.ts';
import { expect, test } from './support/test.ts';

/** A packed page about a gamelan, which counts how often its gong was struck. */
const PAGE = 523;
const LESSONS = 1700;

test.use({ ownProfile: true });

/** The page of the package that the app shows. */
async function findPackage(page: Page) {
  const frame = page.locator('core-package-frame iframe').contentFrame().locator('iframe');
  const body = frame.contentFrame().locator('body');
  await expect(body).toBeVisible();

  return body;
}

test('what packages store goes with the account', async ({ page, site }) => {
  await openActivity(page, site, PAGE);
  const address = await (
    await findPackage(page)
  ).evaluate(() => {
    localStorage.setItem('secret', 'of Siti');
    document.cookie = 'secret=of Siti; path=/';
    return new Promise<string>((resolve) => {
      const request = indexedDB.open('secrets');
      request.onsuccess = () => resolve(`${location.origin}/`);
    });
  });

  await page.evaluate(async () => {
    const { CoreSites } = tavrekServices;
    await CoreSites.deleteSite(CoreSites.getCurrentSiteId());
  });
  const other = await page.context().newPage();
  const left = async () => {
    // An address without a page: the host itself would come back.
    await other.goto(`${address}nothing`);
    return other.evaluate(async () => [
      ...Object.keys(localStorage),
      ...(await indexedDB.databases()),
      ...(await navigator.serviceWorker.getRegistrations()),
      document.cookie,
    ]);
  };
  await expect.poll(left).toEqual(['']);

  // The same person gets another place.
  await signIn(page, site);
  await openActivity(page, site, PAGE);
  const again = await findPackage(page);
  expect(await again.evaluate(() => `${location.origin}/`)).not.toBe(address);
});

test('old contents find what browsers have given up', async ({ page, site }) => {
  await openActivity(page, site, PAGE);
  const body = await findPackage(page);
  const found = await body.evaluate(() => {
    const request = new XMLHttpRequest();
    request.open('GET', `${location.pathname.split('/').pop()}?no=2`, false);
    request.send();
    // Several libraries look at the type of the event.
    addEventListener('unload', ({ type }) => {
      localStorage.setItem('left', `${localStorage.getItem('left') ?? ''} ${type}`);
    });
    document.cookie = 'place=3; path=/';
    document.cookie = 'gone=1';
    document.cookie = 'gone=; expires=Thu, 01-Jan-70 00:00:01 GMT';
    return { status: request.status, isWhole: request.responseText.includes('</html>') };
  });
  expect(found).toEqual({ status: 200, isWhole: true });

  // Scripts write pages into empty frames and windows, and put addresses together.
  await body.evaluate(() => {
    const frame = document.body.appendChild(document.createElement('iframe'));
    const pages = [frame.contentDocument!, open('', 'larger')!.document];
    pages.forEach((page) => page.write('<link rel="stylesheet" href=".//style.css">'));
    Object.assign(window, { pages });
  });
  const countRules = () =>
    body.evaluate(() =>
      (window as unknown as { pages: Document[] }).pages.map(
        ({ styleSheets }) => styleSheets[0]?.cssRules.length > 0,
      ),
    );
  await expect.poll(countRules).toEqual([true, true]);

  await body.evaluate(() => location.reload());
  await expect.poll(() => body.evaluate(() => localStorage.getItem('left'))).toBe(' unload');
  expect(await body.evaluate(() => document.compatMode)).toBe('CSS1Compat');
  expect(await body.evaluate(() => document.cookie)).toBe('place=3');

  // The fields are lost, but not the page.
  await body.evaluate(() => {
    const form = document.body.appendChild(document.createElement('form'));
    form.method = 'post';
    form.submit();
  });
  await expect(body.frameLocator('iframe').getByRole('button', { name: 'Gong' })).toBeVisible();
});

test('where the worker can read no files, the page reads what is asked for', async ({
  page,
  site,
}) => {
  await openActivity(page, site, PAGE);
  const { host } = new URL(await (await findPackage(page)).evaluate(() => location.href));
  const worker = page
    .context()
    .serviceWorkers()
    .find((found) => new URL(found.url()).host === host)!;
  // As in Safari, while the page of the worker is inside that of another site.
  await worker.evaluate(() => {
    const refuse = () => Promise.reject(new Error('No file'));
    Object.assign(Blob.prototype, { text: refuse, arrayBuffer: refuse, stream: undefined });
    self.Response = class extends Response {
      constructor(content?: BodyInit | null, options?: ResponseInit) {
        super(content instanceof Blob ? null : content, options);
      }
    };
  });

  await page.reload();
  const body = await findPackage(page);
  await expect(body.frameLocator('iframe').getByRole('button', { name: 'Gong' })).toBeVisible();
  const parts = await body.evaluate(async () => {
    const read = async (range: string) => {
      const response = await fetch('style.css', { headers: { range } });
      return [response.status, response.headers.get('content-range'), await response.text()];
    };
    const whole = await (await fetch('style.css')).text();
    return { whole, parts: [await read('bytes=5-8'), await read('bytes=-4')] };
  });
  const { length } = parts.whole;
  expect(parts.parts).toEqual([
    [206, `bytes 5-8/${length}`, parts.whole.slice(5, 9)],
    [206, `bytes ${length - 4}-${length - 1}/${length}`, parts.whole.slice(-4)],
  ]);
});

test('a browser that keeps no data for pages inside others is named, with the way to the site', async ({
  page,
  site,
}) => {
  await page.addInitScript(() => {
    ServiceWorkerContainer.prototype.register = () => Promise.reject(new Error('Blocked'));
  });
  await openActivity(page, site, LESSONS);
  await page.getByRole('button', { name: 'Open the package' }).click();
  const dialog = page.getByRole('alertdialog');
  await expect(dialog).toContainText('keeps no data for pages inside others');
  await dialog.getByRole('button', { name: 'Open in browser' }).click();
  await expect.poll(() => site.calls('tool_mobile_create_login_key')).toHaveLength(1);
});

test('a package that takes all room and all addresses leaves the others alone', async ({
  page,
  site,
}) => {
  await openActivity(page, site, LESSONS);
  await page.getByRole('button', { name: 'Open the package' }).click();
  const part = (await findPackage(page)).locator('iframe').contentFrame().locator('body');
  const isSaved = await part.evaluate(async () => {
    for (const start of '0123456789abcdef') {
      await navigator.serviceWorker.register('/sw.js', { scope: `/${start}` });
    }
    for (let size = 2 ** 20, count = 0; size >= 1; count++) {
      try {
        localStorage.setItem(`mine ${count}`, 'x'.repeat(size));
      } catch {
        size /= 2;
      }
    }
    const { API } = parent as unknown as { API: Record<string, (...texts: string[]) => string> };
    API.LMSInitialize('');
    API.LMSSetValue('cmi.suspend_data', 'Precious');
    return API.LMSCommit('');
  });
  expect(isSaved).toBe('true');

  await page.reload();
  await expect(part.getByRole('button', { name: 'Next' })).toBeVisible();
  const kept = await part.evaluate(async () => [
    Object.keys(localStorage).some((key) => key.startsWith('mine')),
    (await navigator.serviceWorker.getRegistrations()).length,
  ]);
  expect(kept).toEqual([true, 1]);
});

declare const tavrekServices: {
  CoreSites: { getCurrentSiteId(): string; deleteSite(id: string): Promise<void> };
};
