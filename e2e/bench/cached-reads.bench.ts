import { test } from '../support/test.ts';
import { report } from './report.ts';

/** The services that the app offers to tests. */
declare const tavrekServices: {
  CoreSites: {
    getUserToken(url: string, name: string, password: string): Promise<{ token: string }>;
    newSite(url: string, token: string): Promise<string>;
    getSite(): Promise<{ read(name: string, params: object): Promise<object> }>;
  };
  CoreDb: {
    site(id: string): { getRecord(table: string, conditions: object): Promise<{ answer: string }> };
  };
};

test('200 cached reads of a 20 kB answer', async ({ page, site }) => {
  const value = 'Terima kasih. '.repeat(20_000 / 14);
  await site.callAs('student', 'core_user_update_preferences', {
    preferences: [{ name: 'notes', value }],
  });
  await page.goto('/');
  await page.locator('ion-app').waitFor({ state: 'attached' });

  const times = await page.evaluate(async (url) => {
    const { CoreSites, CoreDb } = tavrekServices;
    const { token } = await CoreSites.getUserToken(url, 'student', 'student');
    const database = CoreDb.site(await CoreSites.newSite(url, token));
    const current = await CoreSites.getSite();

    const timeOf = async (read: () => Promise<unknown>) => {
      const start = performance.now();
      await read();
      return performance.now() - start;
    };
    const readSite = () => current.read('core_user_get_preferences', {});
    const readDatabase = () =>
      database.getRecord('site_answers', { id: 'core_user_get_preferences:{}' });

    await readSite();
    const results = { site: [] as number[], database: [] as number[] };
    for (let round = 0; round < 9; round++) {
      let [site, plain] = [0, 0];
      // In turns, so that whatever else the machine does meets both.
      for (let count = 0; count < 200; count++) {
        site += await timeOf(readSite);
        plain += await timeOf(readDatabase);
      }
      results.site.push(site);
      results.database.push(plain);
    }
    return results;
  }, site.url);

  report('200 cached reads of a 20 kB answer', times.site, times.database, 1.5);
});
