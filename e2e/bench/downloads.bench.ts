import { signIn } from '../support/sign-in.ts';
import { test } from '../support/test.ts';
import { openBrowser, storeForWorkOffline } from './own-browser.ts';
import { report } from './report.ts';

/** The services that the app offers to tests. */
declare const tavrekServices: {
  CoreSites: {
    getCurrentSiteId(): string;
    getSite(): Promise<{ checkAndFixPluginfileURL(url: string): Promise<string> }>;
  };
  CoreFilepool: {
    addFilesToQueue(siteId: string, files: { fileurl: string; filesize: number }[]): Promise<void>;
  };
};

const FILES = 200;
const SIZE = 50_000;

test('Downloading 200 small files', async ({ server, site }, { project }) => {
  const { page, close } = await openBrowser(project.use.launchOptions);
  await page.goto(server.url);
  await page.waitForFunction(() => 'tavrekServices' in window);
  await signIn(page, site);
  // The first visit stores the app itself, which would disturb both.
  await storeForWorkOffline(page);
  await page.waitForFunction(() => 'tavrekServices' in window);
  const times = await page.evaluate(
    async ([address, count, size]) => {
      const { CoreSites, CoreFilepool } = tavrekServices;
      const current = await CoreSites.getSite();
      const filesOf = (round: string) =>
        Array.from({ length: count }, (_, file) => `${address}/${round}-${file}.bin`);
      const timeOf = async (work: () => Promise<unknown>) => {
        const start = performance.now();
        await work();
        return performance.now() - start;
      };

      const measured = { app: [] as number[], plain: [] as number[] };
      for (let round = 0; round < 5; round++) {
        const stored = filesOf(`stored-${round}`).map((fileurl) => ({
          fileurl,
          // As sites list it.
          filesize: size,
        }));
        const fetched = await Promise.all(
          filesOf(`fetched-${round}`).map((url) => current.checkAndFixPluginfileURL(url)),
        );
        measured.app.push(
          await timeOf(() => CoreFilepool.addFilesToQueue(CoreSites.getCurrentSiteId(), stored)),
        );
        measured.plain.push(
          await timeOf(() =>
            Promise.all(fetched.map(async (url) => (await fetch(url)).arrayBuffer())),
          ),
        );
      }
      return measured;
    },
    [`${site.url}/pluginfile/1/local_tryout/sample/${SIZE}`, FILES, SIZE] as const,
  );

  report(
    '200 files of 50 kB, downloaded and stored, against fetching them',
    times.app,
    times.plain,
    1.5,
  );
  await close();
});
