import type { BrowserContext, Page } from '@playwright/test';

import type { DemoSiteControl } from '../demo-site/control.ts';
import { button } from './support/course.ts';
import { offlineFeatures, type OfflineFeature } from './support/offline-features.ts';
import { untilLoaded } from './support/loaded.ts';
import { signIn } from './support/sign-in.ts';
import { keepSilent, type Silence } from './support/silence.ts';
import { findOutdated } from './support/stored-answers.ts';
import { expect, test } from './support/test.ts';

/** The services that the app offers to tests. */
declare const tavrekServices: {
  CoreSites: {
    getUserToken(url: string, name: string, password: string): Promise<{ token: string }>;
    updateSiteToken(url: string, name: string, token: string): Promise<void>;
    getCurrentSiteId(): string;
  };
  CoreFile: {
    clearTmpFolder(): Promise<void>;
    clearDeletedSitesFolder(siteIds: string[]): Promise<void>;
  };
  CoreFilepool: { clearSite(siteId: string): Promise<void> };
  CoreCronDelegate: { runForSite(siteId: string, options: { force: true }): Promise<void> };
  CoreDb: {
    site(siteId: string): {
      execute(sql: string): Promise<unknown>;
      select<Row>(sql: string): Promise<Row[]>;
    };
  };
};

interface Situation {
  page: Page;
  context: BrowserContext;
  site: DemoSiteControl;
  feature: OfflineFeature;
}

const READS = '**/webservice/batch';

type Faults = Record<string, (situation: Situation) => Promise<void>>;

/*
 * What may go wrong with work that somebody sends. Each row begins with a filled form. Afterwards, when everything is in
 * order again, the site has to have the work once and the device nothing more to send. Lost requests stay lost: browsers
 * send some of them a second time by themselves.
 */

/** What each feature may get wrong in its own forms and lists, one thing after the other. */
const ownFaults: Faults = {
  async 'the site refuses it, the connection goes, the site refuses it again, and the page ends'(
    situation,
  ) {
    const { page, site, feature, context } = situation;
    const { target, hasFiles } = feature;
    if (hasFiles) {
      await site.fail('upload', 'filetoolarge');
      await feature.send(page);
      await closeMessage(page, 'The file is too large.');
    }
    await site.fail(target, 'nopermissions', { message: 'The forum opens at noon.' });
    await feature.send(page);
    await closeMessage(page, 'The forum opens at noon.');
    expect(await feature.unsent(page)).toBe(0);

    await storeOffline(situation);
    // The app may try it by itself, too.
    const message = 'The forum is closed.';
    await site.fail(target, 'nopermissions', { message, times: Infinity });
    await context.setOffline(false);
    await feature.synchronise(page);
    await expect(page.getByText(message).first()).toBeVisible();
    await expectUnsent(page, feature);

    // From here on, the app may be the first to send it.
    await keepSilent(page, new RegExp(target), { afterWork: true });
    await site.clearFaults();
    await expect
      .poll(async () => {
        await feature.synchronise(page);
        return feature.onSite(site);
      })
      .toHaveLength(1);
    await page.reload();
  },
};

/** For what shows among what the site has. */
const faultsOfShown: Faults = {
  async 'the site takes it, nothing can be read after that, and the page is reloaded'({
    page,
    site,
    feature,
  }) {
    await page.route(READS, (route) => route.abort());
    await feature.send(page);
    await expectOnSite(site, feature);
    await expect.poll(() => feature.unsent(page)).toBe(0);
    // Where the form closes by itself, a reload would end that.
    await feature.open(page);
    await page.reload();
    await feature.open(page);
    await expect(feature.shown!(page).filter({ visible: true }).first()).toBeVisible();
    // The site may have had it before the app knew.
    await expect.poll(() => feature.unsent(page)).toBe(0);
    await page.unroute(READS);
  },
};

/** The second change builds on the first one, which the site knows only by its edit. */
const faultsOfShownChanges: Faults = {
  async 'the site takes it, and it is changed before anything can be read'({
    page,
    site,
    feature,
  }) {
    await page.route(READS, (route) => route.abort());
    await feature.send(page);
    await expectOnSite(site, feature);
    await feature.editUnsent?.(page);
    await feature.fill(page, feature.changed!);
    await feature.send(page);
    await expect.poll(() => feature.onSite(site)).toEqual([feature.changed]);
    await page.unroute(READS);
  },
};

/** All features send in the same way, so one stands for them in what follows. */
const faults: Faults = {
  async 'there is no connection'(situation) {
    await storeOffline(situation);
    await situation.context.setOffline(false);
  },

  async 'the answer gets lost'({ page, site, feature }) {
    await site.drop(feature.target, { afterWork: true, times: Infinity });
    // Else the app may find out by itself before anybody sees that something waits.
    await site.drop('core_site_get_write_outcome', { times: Infinity });
    await feature.send(page);
    await expectUnsent(page, feature);
  },

  async 'the site refuses it at first'({ page, site, feature }) {
    await site.fail(feature.target, 'nopermissions', { message: 'The forum opens at noon.' });
    await feature.send(page);
    await closeMessage(page, 'The forum opens at noon.');
    expect(await feature.unsent(page)).toBe(0);
    await feature.send(page);
    await expectOnSite(site, feature);
  },

  async 'the site refuses what has waited'(situation) {
    const { page, site, feature, context } = situation;
    await storeOffline(situation);
    // The app may try it by itself, too.
    const message = 'The forum is closed.';
    await site.fail(feature.target, 'nopermissions', { message, times: Infinity });
    await context.setOffline(false);
    await feature.synchronise(page);
    await expect(page.getByText(message).first()).toBeVisible();
    await expectUnsent(page, feature);
  },

  async 'the page is reloaded before the answer comes'({ page, site, feature }) {
    await site.delay(feature.target, 1000);
    await feature.send(page);
    await expectCall(site, feature.target);
    await page.reload();
  },
};

const faultsOfFiles: Faults = {
  async 'an upload breaks off'({ page, site, feature }) {
    await site.drop('upload', { times: Infinity });
    await feature.send(page);
    await expectUnsent(page, feature);
  },

  async 'the site refuses a file at first'({ page, site, feature }) {
    await site.fail('upload', 'filetoolarge');
    await feature.send(page);
    await closeMessage(page, 'The file is too large.');
    await feature.send(page);
    await expectOnSite(site, feature);
  },
};

/** These end with the changed work. */
const faultsOfChanges: Faults = {
  async 'it is changed after the answer got lost'({ page, site, feature }) {
    test.slow();
    const loseAnswers = () => site.drop(feature.target, { afterWork: true, times: Infinity });
    await loseAnswers();
    // Else a page that opens could find out by itself that the work has arrived.
    await site.drop('core_site_get_write_outcome', { times: Infinity });
    await feature.send(page);
    await expectUnsent(page, feature);
    await feature.editUnsent?.(page);
    await feature.fill(page, feature.changed!);
    await site.clearFaults();
    await loseAnswers();
    await feature.send(page);
  },
};

const rareFaults: Faults = {
  async 'somebody taps twice without a connection'({ page, context, feature }) {
    await context.setOffline(true);
    // The second one may come too late to find anything in the form.
    for (let tap = 1; tap <= 2; tap++) {
      feature.send(page).catch(() => undefined);
    }
    await expectUnsent(page, feature);
    await expect(page.getByRole('alertdialog')).toHaveCount(0);
    await context.setOffline(false);
  },

  async 'the request gets lost'({ page, site, feature }) {
    await site.drop(feature.target, { times: Infinity });
    await feature.send(page);
    await expectUnsent(page, feature);
  },

  async 'the page is reloaded while a file goes out'({ page, site, feature }) {
    await site.hang('upload');
    await feature.send(page);
    await expectCall(site, 'core_files_get_unused_draft_itemid');
    await page.reload();
  },

  async 'the browser crashes before the answer comes'({ page, context, site, feature }) {
    const tab = await openTab(context, feature);
    await feature.fill(tab, feature.work);
    await site.delay(feature.target, 1000);
    await feature.send(tab);
    await expectCall(site, feature.target);
    const devTools = await context.newCDPSession(tab);
    await Promise.race([devTools.send('Page.crash'), tab.waitForEvent('crash')]);
    await takeOver(page);
  },

  async 'another tab sends it meanwhile'({ page, context, site, feature }) {
    await site.delay(feature.target, 2000);
    await feature.send(page);
    await expectCall(site, feature.target);
    const tab = await openTab(context, feature);
    await feature.synchronise(tab);
    await expect.poll(() => feature.unsent(tab)).toBe(0);
    await takeOver(page);
  },

  async 'the session has ended'({ page, site, feature }) {
    await site.endSessions('student');
    await feature.send(page);
    await page.getByRole('heading', { name: 'Sign in again' }).waitFor();
    await page.evaluate(async (url) => {
      const { CoreSites } = tavrekServices;
      const { token } = await CoreSites.getUserToken(url, 'student', 'student');
      await CoreSites.updateSiteToken(url, 'student', token);
    }, site.url);
  },

  async 'the device is full at first'({ page, context, site, feature }) {
    // What the device is still reading would leave the form.
    await expect(page.locator('core-attachments ion-spinner')).toHaveCount(0);
    // The app looks for room by itself, too.
    const warning = page.getByRole('alertdialog', { name: 'This device is full' });
    // It may lie below the other message.
    const close = () => button(warning, 'Not now').click({ timeout: 500 });
    await page.addLocatorHandler(warning, () => close().catch(() => {}), { noWaitAfter: true });
    const devTools = await context.newCDPSession(page);
    const { origin } = new URL(page.url());
    await context.setOffline(true);
    await devTools.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: 1 });
    await feature.send(page);
    await closeMessage(page, 'Free up some space');
    await devTools.send('Storage.overrideQuotaForOrigin', { origin });
    await context.setOffline(false);
    await feature.send(page);
    await expectOnSite(site, feature);
    await page.removeLocatorHandler(warning);
  },

  async 'the storage is cleaned up'(situation) {
    await storeOffline(situation);
    await situation.page.evaluate(async () => {
      const { CoreSites, CoreFile, CoreFilepool } = tavrekServices;
      const siteId = CoreSites.getCurrentSiteId();
      await CoreFile.clearTmpFolder();
      await CoreFile.clearDeletedSitesFolder([siteId]);
      await CoreFilepool.clearSite(siteId);
    });
    await situation.context.setOffline(false);
  },
};

const rareFaultsOfChanges: Faults = {
  async 'it is changed while it goes out'(situation) {
    const { page, feature } = situation;
    const silence = await changeWhileItGoesOut(situation);
    await feature.send(page);
    await silence.end();
  },

  async 'it is changed while another tab sends it'(situation) {
    const { page, feature, context } = situation;
    await storeOffline(situation);
    await feature.editUnsent?.(page);
    await context.setOffline(false);
    const tab = await openTab(context, feature);
    await feature.synchronise(tab);
    await expectUnsent(tab, feature);
    await takeOver(page);
    await feature.fill(page, feature.changed!);
    await feature.send(page);
  },

  async 'it is changed while it goes out, and sent again afterwards'(situation) {
    const { page, site, feature } = situation;
    const silence = await changeWhileItGoesOut(situation);
    await silence.end();
    await expectOnSite(site, feature);
    await expect.poll(() => feature.unsent(page)).toBe(0);
    await feature.send(page);
  },
};

for (const feature of offlineFeatures) {
  const { work, changed, isThorough } = feature;

  test.describe(`What is sent with ${feature.name} arrives once when`, () => {
    // The form of the gallery loads some of its scripts only when it sends.
    test.use({ isInstalled: !!isThorough });

    const expectAfter = (rows: Faults, expected: unknown) => {
      for (const [name, happen] of Object.entries(rows)) {
        test(name, async ({ page, context, site }) => {
          // The whole app is stored first.
          test.slow(!!isThorough);
          const situation = { page, context, site, feature };
          await signIn(page, site, feature.who);
          if (rows === ownFaults) {
            await keepForLater(situation);
          }
          await survive(situation, happen, expected);
          if (rows === ownFaults) {
            await expectSameOnceMore(situation);
          }
        });
      }
    };
    expectAfter(isThorough ? { ...faults, ...faultsOfFiles, ...rareFaults } : ownFaults, work);
    if (feature.shown) {
      expectAfter(faultsOfShown, work);
    }
    if (changed !== undefined) {
      const ofShown = feature.canGoOn && faultsOfShownChanges;
      expectAfter(
        { ...faultsOfChanges, ...ofShown, ...(isThorough && rareFaultsOfChanges) },
        changed,
      );
    }
  });
}

async function survive(
  situation: Situation,
  happen: Faults[string],
  expected: unknown,
): Promise<void> {
  const { page, site, feature } = situation;
  await fillForm(situation);
  await happen(situation);

  await site.clearFaults();
  await feature.open(page);
  await expect
    .poll(async () => {
      await feature.synchronise(page);
      return { unsent: await feature.unsent(page), onSite: await feature.onSite(site) };
    })
    .toEqual({ unsent: 0, onSite: [expected] });
}

/** Has the device keep what is sent from now on, and what the site tells of it on the home page and in its course. */
async function keepForLater({ page, feature }: Situation): Promise<void> {
  await changeDatabase(page, [
    'create table sent_entries as select * from offline_entries where false',
    `create trigger keep_sent before delete on offline_entries when old.steps like '%"outcome"%'
      begin insert into sent_entries select * from offline_entries where rowid = old.rowid; end`,
  ]);
  await feature.open(page);
  const [, courseId] = /\/mod_\w+\/(\d+)/.exec(page.url()) ?? [];
  for (const address of ['home', ...(courseId ? [`courses/course/${courseId}`] : [])]) {
    await page.goto(`/main/${address}`);
    await untilLoaded(page);
  }
}

/**
 * What this device keeps of the site's answers says the same as the site, also on screens that nobody has opened since. An app
 * that ends at the wrong moment brings them up to date once more, which counts nothing twice, and adds nothing.
 */
async function expectSameOnceMore({ page, site, feature }: Situation): Promise<void> {
  const outdated = () => findOutdated(page, site, feature.who ?? 'student');
  await feature.open(page);
  // The page may have been loaded anew.
  await page.waitForFunction(
    () => 'tavrekServices' in window && tavrekServices.CoreSites.getCurrentSiteId(),
  );
  await expect.poll(outdated).toEqual([]);

  await page.route(READS, (route) => route.abort());
  await changeDatabase(page, [
    'drop trigger keep_sent',
    'insert or replace into offline_entries select * from sent_entries',
  ]);
  const sent = await page.evaluate(async () => {
    const { CoreCronDelegate, CoreDb, CoreSites } = tavrekServices;
    const siteId = CoreSites.getCurrentSiteId();
    await CoreCronDelegate.runForSite(siteId, { force: true }).catch(() => undefined);
    return CoreDb.site(siteId).select(
      'select sent.kind, waiting.id from sent_entries sent left join offline_entries waiting using (kind, id)',
    );
  });
  expect(sent).toContainEqual(expect.objectContaining({ id: null }));
  expect(await outdated()).toEqual([]);
}

async function changeDatabase(page: Page, statements: string[]): Promise<void> {
  await page.evaluate(async (all) => {
    const { CoreDb, CoreSites } = tavrekServices;
    for (const sql of all) {
      await CoreDb.site(CoreSites.getCurrentSiteId()).execute(sql);
    }
  }, statements);
}

async function fillForm({ page, feature }: Situation): Promise<void> {
  await feature.open(page);
  await feature.fill(page, feature.work);
}

/** Opens the form in another tab, to which the app then moves. */
async function openTab(context: BrowserContext, feature: OfflineFeature): Promise<Page> {
  const tab = await context.newPage();
  const opening = feature.open(tab);
  await takeOver(tab);
  await opening;

  return tab;
}

async function takeOver(page: Page): Promise<void> {
  const button = page.getByRole('button', { name: 'Use here' });
  await button.click();
  await button.waitFor({ state: 'detached' });
}

/** The answer comes when the test ends the silence: with it, a form that nobody has changed would empty itself. */
async function changeWhileItGoesOut(situation: Situation): Promise<Silence> {
  const { page, feature, context } = situation;
  await storeOffline(situation);
  await context.setOffline(false);
  await feature.editUnsent?.(page);
  const silence = await keepSilent(page, new RegExp(feature.target), { afterWork: true });
  await feature.send(page);
  await silence.begun;
  await feature.fill(page, feature.changed!);

  return silence;
}

async function storeOffline({ page, context, feature }: Situation): Promise<void> {
  await context.setOffline(true);
  await feature.send(page);
  await expectUnsent(page, feature);
}

async function expectUnsent(page: Page, feature: OfflineFeature): Promise<void> {
  await expect.poll(() => feature.unsent(page)).toBe(1);
}

async function expectOnSite(site: DemoSiteControl, feature: OfflineFeature): Promise<void> {
  await expect.poll(() => feature.onSite(site)).toHaveLength(1);
}

async function expectCall(site: DemoSiteControl, name: string): Promise<void> {
  await expect.poll(async () => (await site.calls()).map((call) => call.function)).toContain(name);
}

async function closeMessage(page: Page, message: string): Promise<void> {
  await button(page.getByRole('alertdialog').filter({ hasText: message }), 'OK').click();
}
