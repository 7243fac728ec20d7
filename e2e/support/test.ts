import { test as base, type Browser, type CDPSession, type Page } from '@playwright/test';

import { DemoSiteControl } from '../../demo-site/control.ts';
import { startDemoSites, type DemoSites } from '../../demo-site/server.ts';
import { configurations, type ConfigurationName } from '../../tools/configurations.ts';
import { AppServer } from './app-server.ts';

export { expect } from '@playwright/test';

interface TestFixtures {
  /** How the app offers sites: `test.use({ configuration: 'url' })`. */
  configuration: ConfigurationName;
  /**
   * A browser profile of its own, in which the service worker runs: `test.use({ ownProfile: true })`. It takes longer.
   * For tests of work offline and of downloaded files, and for those that change the page for good, as `page.clock` does.
   */
  ownProfile: boolean;
  /** A demo site of this test's own, starting from the seed, and the means to control it. */
  site: DemoSiteControl;
  /** The same, of an old release. */
  oldSite: DemoSiteControl;
}

interface WorkerFixtures {
  /** Serves the built app. */
  server: AppServer;
  demoSites: DemoSites;
  sharedPage: SharedPage;
}

let siteNumber = 0;

/**
 * Browser tests get an empty browser, an app that is served under the wanted configuration, and a demo site:
 * `test('...', async ({ page, site }) => { await page.goto('/'); ... })`.
 */
export const test = base.extend<TestFixtures, WorkerFixtures>({
  configuration: ['own', { option: true }],
  ownProfile: [false, { option: true }],

  server: [
    async ({}, use) => {
      const server = new AppServer();
      await server.start();
      await use(server);
      await server.stop();
    },
    { scope: 'worker' },
  ],
  demoSites: [
    async ({}, use) => {
      const sites = await startDemoSites({ test: true });
      await use(sites);
      await sites.stop();
    },
    { scope: 'worker' },
  ],
  sharedPage: [
    async ({ browser, server }, use, { project }) => {
      const shared = await SharedPage.open(browser, { ...project.use, baseURL: server.url });
      await use(shared);
      await shared.close();
    },
    { scope: 'worker' },
  ],

  site: async ({ demoSites }, use) =>
    use(new DemoSiteControl(`${demoSites.current}/test${++siteNumber}`)),
  oldSite: async ({ demoSites }, use) =>
    use(new DemoSiteControl(`${demoSites.old}/test${++siteNumber}`)),

  page: async (
    { browser, server, sharedPage, configuration, ownProfile, site, oldSite },
    use,
    { project },
  ) => {
    server.configuration = configurations[configuration](site.url, oldSite.url);
    server.replaced.clear();

    if (ownProfile) {
      const context = await browser.newContext({ ...project.use, baseURL: server.url });
      await use(await context.newPage());
      await context.close();
    } else {
      await use(await sharedPage.empty());
    }
  },
  context: async ({ page }, use) => use(page.context()),
});

/** One page for all tests of a worker: opening a new one for each would take longer than most tests do. */
class SharedPage {
  private readonly page: Page;
  private readonly devTools: CDPSession;
  private readonly origin: string;

  private constructor(page: Page, devTools: CDPSession, origin: string) {
    this.page = page;
    this.devTools = devTools;
    this.origin = origin;
  }

  static async open(
    browser: Browser,
    options: NonNullable<Parameters<Browser['newContext']>[0]> & { baseURL: string },
  ): Promise<SharedPage> {
    const context = await browser.newContext({ ...options, serviceWorkers: 'block' });
    const page = await context.newPage();

    return new SharedPage(page, await context.newCDPSession(page), options.baseURL);
  }

  /** Takes away what the last test has left: storage, history, settings, further pages. */
  async empty(): Promise<Page> {
    const { page, devTools, origin } = this;
    const context = page.context();

    await Promise.all(context.pages().map((other) => other !== page && other.close()));
    page.removeAllListeners();
    await page.unrouteAll({ behavior: 'ignoreErrors' });
    await context.setOffline(false);
    await context.clearPermissions();
    await page.emulateMedia({ colorScheme: null, reducedMotion: null, contrast: null });
    await page.setViewportSize({ width: 390, height: 844 });
    await page.goto('about:blank');
    await devTools.send('Storage.clearDataForOrigin', { origin, storageTypes: 'all' });
    await devTools.send('Page.resetNavigationHistory');

    return page;
  }

  async close(): Promise<void> {
    await this.page.context().close();
  }
}
