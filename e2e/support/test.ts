import { test as base } from '@playwright/test';

import { DemoSiteControl } from '../../demo-site/control.ts';
import { startDemoSites, type DemoSites } from '../../demo-site/server.ts';
import type { CoreAppConfig } from '../../src/services/constants.ts';
import { configurations, type ConfigurationName } from '../../tools/configurations.ts';
import { AppServer } from './app-server.ts';
import { SharedBrowser } from './shared-browser.ts';
import { latency, slowDown } from './slow-phone.ts';

export { expect } from '@playwright/test';

interface TestFixtures {
  /** How the app offers sites: `test.use({ configuration: 'url' })`. */
  configuration: ConfigurationName;
  /** The service worker runs and has the whole app, for work offline and downloaded files: `test.use({ isInstalled: true })`. */
  isInstalled: boolean;
  /**
   * A browser that has never seen the app, and in which the service worker may run: `test.use({ ownProfile: true })`. It takes
   * much longer. For tests of the first visit and of updates, and for those that change the browser for good, as
   * `addInitScript` and `page.clock` do.
   */
  ownProfile: boolean;
  /** Serves the built app. */
  server: AppServer;
  /** A demo site of this test's own, starting from the seed, and the means to control it. */
  site: DemoSiteControl;
  /** The same, of an old release. */
  oldSite: DemoSiteControl;
}

interface WorkerFixtures {
  /**
   * Browsers look for a new service worker by themselves, also while they rest. The shared ones would take what a test offers to
   * a browser of its own, which therefore has another server.
   */
  servers: { shared: AppServer; own: AppServer };
  demoSites: DemoSites;
  sharedBrowsers: { plain: SharedBrowser; installed: SharedBrowser };
}

/** What tests read on screens and in addresses, whatever school the app is built for. */
const BRANDING: Partial<CoreAppConfig> = {
  appname: 'Tavrek',
  customurlscheme: 'tavrekmobile',
  default_lang: 'id',
  languages: { en: 'English', id: 'Bahasa Indonesia' },
};

let siteNumber = 0;

/**
 * Browser tests get an empty browser, an app that is served under the wanted configuration, and a demo site:
 * `test('...', async ({ page, site }) => { await page.goto('/'); ... })`.
 */
export const test = base.extend<TestFixtures, WorkerFixtures>({
  configuration: ['own', { option: true }],
  isInstalled: [false, { option: true }],
  ownProfile: [false, { option: true }],

  servers: [
    async ({}, use) => {
      const servers = { shared: new AppServer(), own: new AppServer() };
      await Promise.all([servers.shared.start(), servers.own.start()]);
      await use(servers);
      await Promise.all([servers.shared.stop(), servers.own.stop()]);
    },
    { scope: 'worker' },
  ],
  server: async ({ servers, ownProfile }, use) => use(ownProfile ? servers.own : servers.shared),
  demoSites: [
    async ({}, use) => {
      const sites = await startDemoSites({ test: true, latency });
      await use(sites);
      await sites.stop();
    },
    { scope: 'worker' },
  ],
  sharedBrowsers: [
    async ({ servers }, use, { project }) => {
      const baseURL = servers.shared.url;
      const options = { ...project.use, ...project.use.launchOptions, baseURL };
      const plain = new SharedBrowser({ ...options, serviceWorkers: 'block' });
      const installed = new SharedBrowser(options);
      await use({ plain, installed });
      await Promise.all([plain.close(), installed.close()]);
    },
    { scope: 'worker' },
  ],

  site: async ({ demoSites }, use) =>
    use(new DemoSiteControl(`${demoSites.current}/test${++siteNumber}`)),
  oldSite: async ({ demoSites }, use) =>
    use(new DemoSiteControl(`${demoSites.old}/test${++siteNumber}`)),

  page: async (
    { browser, server, sharedBrowsers, configuration, isInstalled, ownProfile, site, oldSite },
    use,
    { project },
  ) => {
    server.configuration = { ...BRANDING, ...configurations[configuration](site.url, oldSite.url) };
    server.replaced.clear();
    server.redirected.clear();
    // Else nobody would notice that the service worker lacks a file.
    server.letsBrowserKeep = !ownProfile && !isInstalled;

    if (ownProfile) {
      await Promise.all(Object.values(sharedBrowsers).map((shared) => shared.rest()));
      const context = await browser.newContext({ ...project.use, baseURL: server.url });
      await slowDown(context);
      await use(await context.newPage());
      await context.close();
    } else {
      const { plain, installed } = sharedBrowsers;
      await (isInstalled ? plain : installed).rest();
      await use(await (isInstalled ? installed : plain).emptyPage());
    }
  },
  context: async ({ page }, use) => use(page.context()),
});
