import { chromium, type BrowserContext, type Page } from '@playwright/test';

import { setSlow, slowDown } from './slow-phone.ts';

type Options = NonNullable<Parameters<typeof chromium.launchPersistentContext>[1]> & {
  baseURL: string;
};

/**
 * One browser for many tests, with its profile on the disk: only there does it keep the code that it has made of the app's
 * scripts. To make that anew would take longer than most tests do.
 */
export class SharedBrowser {
  private readonly options: Options;
  private context?: BrowserContext;
  private page?: Page;

  constructor(options: Options) {
    this.options = options;
  }

  /** Its page, without what the last test has left: storage, history, settings, further pages. */
  async emptyPage(): Promise<Page> {
    const context = (this.context ??= await this.launch());
    const page = await this.onlyPage(context);
    await setSlow(page, false);
    // A tab that the browser takes for hidden draws nothing, and leaves the databases to others.
    await page.bringToFront();

    page.removeAllListeners();
    await page.unrouteAll({ behavior: 'ignoreErrors' });
    await context.unrouteAll({ behavior: 'ignoreErrors' });
    await context.setOffline(false);
    await context.clearPermissions();
    await context.clearCookies();
    await page.emulateMedia({ colorScheme: null, reducedMotion: null, contrast: null });
    await page.setViewportSize(this.options.viewport!);
    await page.goto(PLAIN_FILE);
    // The app has let go of its files by then.
    await page.waitForFunction(async () => !(await navigator.locks.query()).held!.length);
    if (this.hasServiceWorker) {
      await renewCaches(page);
    }
    await page.goto('about:blank');

    const devTools = await context.newCDPSession(page);
    const { origin } = new URL(this.options.baseURL);
    await devTools.send('Storage.overrideQuotaForOrigin', { origin });
    await devTools.send('Storage.clearDataForOrigin', {
      origin,
      storageTypes: this.hasServiceWorker ? 'file_systems,indexeddb,local_storage' : 'all',
    });
    // Those of packages share a process with the page. Once that has crashed, the driver waits for their answers for ever.
    for (const worker of context.serviceWorkers()) {
      const { origin: other } = new URL(worker.url());
      if (other !== origin) {
        await devTools.send('Storage.clearDataForOrigin', { origin: other, storageTypes: 'all' });
      }
    }
    await devTools.send('Page.resetNavigationHistory');
    await devTools.detach();
    await setSlow(page);

    return page;
  }

  /** Ends the app that the last test has left running, while tests use another browser. */
  async rest(): Promise<void> {
    if (this.context) {
      const page = await this.onlyPage(this.context);
      await page.goto('about:blank');
      await setSlow(page, false);
    }
  }

  async close(): Promise<void> {
    await this.context?.close();
  }

  private get hasServiceWorker(): boolean {
    return this.options.serviceWorkers !== 'block';
  }

  private async launch(): Promise<BrowserContext> {
    const context = await chromium.launchPersistentContext('', this.options);
    await slowDown(context);
    if (this.hasServiceWorker) {
      const [page] = context.pages();
      await page.goto(PLAIN_FILE);
      await page.evaluate(async () => {
        await navigator.serviceWorker.register('/sw.js');
        await navigator.serviceWorker.ready;
      });
    }

    return context;
  }

  /** The same as before, unless a test has closed it or let it crash. */
  private async onlyPage(context: BrowserContext): Promise<Page> {
    const isAlive = await this.page?.evaluate(() => true).catch(() => false);
    const page = (this.page = isAlive ? this.page! : await context.newPage());
    await Promise.all(context.pages().map((other) => other !== page && other.close()));

    return page;
  }
}

/** Something of the app's origin in which the app doesn't run. */
const PLAIN_FILE = '/assets/env.json';

/** Leaves only the app itself with the service worker, under the configuration that the server has now. */
async function renewCaches(page: Page): Promise<void> {
  await page.evaluate(async (configuration) => {
    sessionStorage.clear();
    for (const name of await caches.keys()) {
      if (name.startsWith('shell-')) {
        const cache = await caches.open(name);
        const [stored] = await cache.keys(configuration, { ignoreSearch: true });
        await cache.delete(stored);
        await cache.put(stored, await fetch(configuration));
      } else {
        await caches.delete(name);
      }
    }
  }, PLAIN_FILE);
}
