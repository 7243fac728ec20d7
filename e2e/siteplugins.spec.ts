import type { Page } from '@playwright/test';

import type { DemoSiteControl } from '../demo-site/control.ts';
import { GARDEN } from '../demo-site/siteplugins/courses.ts';
import type { SiteFunctionName } from '../src/services/sites/protocol.contract.ts';
import { button } from './support/course.ts';
import { allowsScripts, pluginFiles, signInWithPlugins } from './support/plugins.ts';
import { signIn } from './support/sign-in.ts';
import { keepSilent } from './support/silence.ts';
import { patience } from './support/slow-phone.ts';
import { expect, test } from './support/test.ts';

declare const tavrekServices: {
  CoreNavigator: { navigateToSitePath(path: string, options: object): Promise<boolean> };
  CoreSites: { getCurrentSiteId(): string };
};

const COURSE = `/main/courses/course/${GARDEN}`;
const activity = (cmid: number) => `siteplugins/module/${GARDEN}/${cmid}`;
const LOGBOOK = `/main/courses/${activity(3300)}`;
const ADD_ENTRY = 'mod_logbook_add_entry' as SiteFunctionName;

const shown = (page: Page, text: string | RegExp) => page.getByText(text).filter({ visible: true });
const height = (page: Page) => page.getByLabel('Height in cm');
const dialog = (page: Page) => page.getByRole('alertdialog');

/** Once the page before has gone. */
async function back(page: Page): Promise<void> {
  await expect(button(page, 'Back')).toHaveCount(1);
  await button(page, 'Back').click();
}

const pull = (page: Page) =>
  page
    .locator('ion-refresher')
    .last()
    .evaluate((refresher) => refresher.dispatchEvent(new CustomEvent('ionRefresh')));

/** Those of the files that the service worker has. */
const storedOf = (page: Page, files: string[]) =>
  page.evaluate(async (all) => {
    const stored = await Promise.all(all.map((file) => caches.match(file)));
    return all.filter((_, index) => stored[index]);
  }, files);

test.describe('with the app installed', () => {
  test.use({ isInstalled: true });

  test('somebody fills in the form of an activity, whatever goes wrong', async ({ page, site }) => {
    await signInWithPlugins(page, site);
    await page.goto(COURSE);
    await shown(page, 'Now 20 cm').waitFor();
    await shown(page, 'Our long beans').click();

    await test.step('the call at its start completes it', async () => {
      await expect(shown(page, /Done:\s*View/)).toBeVisible();
    });

    await test.step('what was typed outlasts a refusal, a failed refresh, and "back"', async () => {
      await height(page).fill('900');
      await button(page, 'Add measurement').click();
      await expect(dialog(page)).toContainText('Enter a height of up to 500 cm.');
      await button(dialog(page), 'OK').click();

      await site.fail('tool_mobile_get_content', 'servererror');
      await pull(page);
      await button(dialog(page), 'OK').click();

      await back(page);
      await button(dialog(page), 'Cancel').click();
      await expect(height(page)).toHaveValue('900');
    });

    await test.step('what was sent stands in the form no more, though the next page gets lost', async () => {
      await height(page).fill('26');
      await site.drop('tool_mobile_get_content', { times: Infinity });
      await button(page, 'Add measurement').click();
      await expect(height(page)).toHaveValue('');
      await expect(dialog(page)).toHaveCount(0);
      await site.clearFaults();
      await pull(page);
      await expect(page.getByRole('heading', { name: '26 cm' })).toHaveCount(1);
    });

    await test.step('the same form sent twice arrives twice', async () => {
      for (const count of [1, 2]) {
        await height(page).fill('25');
        await button(page, 'Add measurement').click();
        await expect(page.getByRole('heading', { name: '25 cm' })).toHaveCount(count);
      }
      await expect(shown(page, 'Your measurement was added').first()).toBeVisible();
      expect((await site.calls(ADD_ENTRY)).at(-1)!.params).toEqual({
        cmid: 3300,
        height: '25',
        note: '',
      });
    });

    await test.step('other content comes in its place, or on pages of its own', async () => {
      await button(page, 'Show only mine').click();
      await expect(button(page, 'Show all')).toBeVisible();
      await expect(shown(page, 'Maria Simbolon')).toHaveCount(0);

      // Whoever follows a notification meanwhile stays there.
      const silence = await keepSilent(page, /get_growth/);
      await button(page, 'How fast does it grow?').click();
      await silence.begun;
      await page.evaluate(() => tavrekServices.CoreNavigator.navigateToSitePath('calendar', {}));
      await silence.end();
      await expect(page.getByRole('dialog', { name: 'Loading' })).toHaveCount(0);
      await expect(page).toHaveURL(/\/calendar/);
      await back(page);

      await button(page, 'How fast does it grow?').click();
      await expect(shown(page, 'in a day, on average')).toBeVisible();
      await expect(page.locator('.logbook-height')).toHaveText(/^2(\.\d)? cm$/);
      await back(page);

      await page.getByRole('heading', { name: '25 cm' }).first().click();
      await button(page, 'Delete').click();
      await expect(dialog(page)).toContainText('Delete this measurement?');
      await button(dialog(page), 'OK').click();
      await expect(page.getByRole('heading', { name: '25 cm' })).toHaveCount(1);
    });

    await test.step('the course has read this one activity again', async () => {
      await back(page);
      await expect(shown(page, 'Now 25 cm')).toBeVisible();
    });
  });

  test('an activity shows offline after a download and a reload', async ({
    page,
    server,
    site,
  }) => {
    await signInWithPlugins(page, site);
    await page.goto(COURSE);
    await button(page, 'Download: Growing').click();
    await expect(page.getByLabel('Downloaded').first()).toBeVisible({ timeout: 45_000 * patience });
    await expect.poll(() => storedOf(page, pluginFiles(server))).toEqual(pluginFiles(server));

    await page.context().setOffline(true);
    await page.reload();
    await shown(page, 'Our long beans').click();
    await page.getByRole('heading', { name: '11 cm' }).click();
    await expect(shown(page, 'Mulai melilit ajir.')).toBeVisible();
    await page.reload();
    await expect(shown(page, 'Mulai melilit ajir.')).toBeVisible();
    await expect(page.getByRole('heading', { name: 'Measurement' })).toBeVisible();

    await page.goto(LOGBOOK);
    await height(page).fill('30');
    await button(page, 'Add measurement').click();
    await button(dialog(page), 'OK').click();
    // The stored answer doesn't take the place of what was typed.
    await pull(page);
    await button(dialog(page), 'OK').click();
    await page.context().setOffline(false);
    await button(page, 'Add measurement').click();
    await expect(page.getByRole('heading', { name: '30 cm' })).toHaveCount(1);
    const asksBeforeClosing = () => !dispatchEvent(new Event('beforeunload', { cancelable: true }));
    expect(await page.evaluate(asksBeforeClosing)).toBe(false);
    await height(page).fill('31');
    expect(await page.evaluate(asksBeforeClosing)).toBe(true);
  });

  test('plug-ins stand in the lists of the app, and none takes others down', async ({
    page,
    site,
  }) => {
    await signInWithPlugins(page, site);

    await test.step('a tab of the home screen, also after a reload', async () => {
      await page.getByRole('tab', { name: 'Harvest' }).click();
      await expect(shown(page, 'Chillies')).toBeVisible();
      await page.reload();
      await expect(shown(page, 'Chillies')).toBeVisible();
    });

    await test.step('the main menu, the user menu and the settings', async () => {
      await page.getByRole('tab', { name: 'More' }).click();
      await shown(page, 'How much seed?').click();
      await page.getByLabel('Length of the bed').fill('5');
      await expect(shown(page, 'You need 40 bean seeds.')).toBeVisible();
      await back(page);

      await page.locator('core-user-menu-button').filter({ visible: true }).click();
      await shown(page, 'Days in the garden').click();
      await expect(shown(page, 'Friday')).toBeVisible();

      await page.goto('/main/more/preferences');
      await shown(page, /^\s*Garden\s*$/).click();
      await shown(page, 'Remind me when it is my turn').click();
      await button(page, 'Save').click();
      await expect
        .poll(() => site.calls('local_garden_set_reminder' as SiteFunctionName))
        .toMatchObject([{ params: { remind: true } }]);
      await back(page);
    });

    await test.step('a tab of the one course that it is for', async () => {
      await page.goto(COURSE);
      await page.getByRole('tab', { name: 'Watering' }).click();
      await button(page, 'I’ll do it').first().click();
      await expect(dialog(page)).toContainText('Are you sure?');
      await button(dialog(page), 'OK').click();
      await expect(shown(page, 'Siti Rahmawati')).toHaveCount(2);
    });

    await test.step('those that fail say so in their place', async () => {
      await page.goto(`/main/courses/${activity(3310)}`);
      await expect(shown(page, 'The weather station doesn’t answer.')).toHaveCount(1);
      await button(page, /Compost thermometer/).click();
      await expect(shown(page, 'The thermometer was never calibrated')).toHaveCount(1);
      await expect(dialog(page)).toHaveCount(0);
    });

    await test.step('one that is slow comes, and its broken question locks nobody in', async () => {
      await button(page, /Seed bank/).click();
      await expect(shown(page, '42 kinds of seed are in store.')).toBeVisible();
      await back(page);
      await expect(dialog(page)).toContainText('Leave this page?');
      await button(dialog(page), 'Leave').click();
      await expect(shown(page, '42 kinds')).toHaveCount(0);
    });
  });

  test('markup has the whole template language, and what is broken shows one error', async ({
    page,
    site,
  }) => {
    const BROKEN = /This plug-in of your site doesn.t work/;
    const contents: Record<string, { html: string; javascript?: string }> = {
      rich: {
        html: `
          @switch (list.length) { @case (1) { One } @default { Many } }
          <p *ngFor="let entry of record | keyvalue" [ngClass]="{ odd: true }" [ngStyle]="{ order: 1 }">
            {{ entry.key | titlecase }} {{ entry.value | number: '1.2' }}
          </p>
          <output>{{ AddonCalendarSyncProvider.SYNC_ID }}</output>
          <button core-course-download-module-main-file [moduleId]="531">Songs</button>
          <button (click)="addLater()">Add</button> <button (click)="absent()">Fail</button>`,
        javascript: `
          Object.assign(this, { list: [1], record: { rice: 2 } });
          this.addLater = async () => {
            await fetch('manifest.webmanifest');
            this.list.push(2);
          };`,
      },
      shed: {
        html: `<button (click)="openContent('Monday, 10:30', key, '', 'lock')">Unlock</button>`,
        javascript: `this.key = { token: 'clay pot', password: 'bean' };`,
      },
      lock: {
        html: '<p>{{ CONTENT_OTHERDATA.password }} below the {{ CONTENT_OTHERDATA.token }}</p>',
      },
      unreadable: { html: '@if (open) { <p>' },
      drawing: { html: '@if (true) { <p>Hello {{ nobody.name }}</p> }' },
      script: { html: '<p>Hello</p>', javascript: 'this.is.broken' },
      survey: {
        html: `<p>{{ question.text }}</p> <button (click)="refreshContent()">Send</button>`,
        javascript: `this.question = { text: 'Are they ripe?' };`,
      },
    };
    await page.route('**/call/tool_mobile_get_content', async (route) => {
      const { method, args } = route.request().postDataJSON();
      const content = contents[method];
      const response = await route.fetch();
      const templates = [{ id: 'main', html: content?.html }];
      const answer = { ...content, templates, otherdata: args };
      await route.fulfill({ response, json: content && { answer } });
    });
    await signInWithPlugins(page, site);
    const open = (method: string) =>
      page.evaluate(
        (path) => tavrekServices.CoreNavigator.navigateToSitePath(path, {}),
        `siteplugins/content/local_garden/${method}/0`,
      );

    await open('rich');
    await expect(page.locator('p.odd')).toHaveText('Rice 2.00');
    // That is another page of the plug-in.
    await expect(page.getByRole('heading', { name: 'How much seed?' })).toHaveCount(0);
    await expect(page.locator('output')).toHaveText('calendar');
    const songs = page.waitForEvent('popup');
    await button(page, 'Songs').click();
    await expect((await songs).getByText('Gugur gunung')).toBeVisible();
    await (await songs).close();
    await button(page, 'Add').click();
    await expect(shown(page, 'Many')).toBeVisible();
    await button(page, 'Fail').click();
    await expect(dialog(page)).toContainText(BROKEN);
    await button(dialog(page), 'OK').click();
    await expect(shown(page, 'Many')).toBeVisible();

    await open('survey');
    await expect(shown(page, 'Are they ripe?')).toBeVisible();
    contents['survey'] = {
      html: '<p>{{ thanks.text }}</p>',
      javascript: `this.thanks = { text: 'Thank you' };`,
    };
    await button(page, 'Send').click();
    await expect(shown(page, 'Thank you')).toBeVisible();
    await expect(shown(page, BROKEN)).toHaveCount(0);

    await open('shed');
    await button(page, 'Unlock').click();
    await expect(shown(page, 'bean below the clay pot')).toBeVisible();
    await page.reload();
    await expect(shown(page, 'bean below the clay pot')).toBeVisible();
    await expect(page.getByRole('heading', { name: 'Monday, 10:30' })).toBeVisible();

    for (const method of ['unreadable', 'drawing', 'script']) {
      await open(method);
      const place = page.locator('page-core-site-plugins-plugin').last();
      await expect(place.getByText(BROKEN), method).toHaveCount(1);
      await expect(place).not.toContainText('Hello');
    }
    // Some answers may still be on their way.
    await page.unrouteAll({ behavior: 'ignoreErrors' });
  });

  test('a plug-in whose start never ends closes the account only once', async ({ page, site }) => {
    await page.context().route('**/call/tool_mobile_get_content', async (route) => {
      const { component, method } = route.request().postDataJSON();
      // The page may be gone before its answer comes.
      const response = await route.fetch().catch(() => undefined);
      const isEndless = component === 'mod_compost' && method === 'init';
      const answer = { templates: [], otherdata: {}, javascript: 'while (true) {}' };
      await route
        .fulfill({ response, ...(isEndless && { json: { answer } }) })
        .catch(() => undefined);
    });
    await site.configure({ plugins: true });
    await signIn(page, site);
    await page.evaluate(async () => {
      await Promise.all([caches.open('site-plugins'), navigator.serviceWorker.ready]);
    });
    const next = await page.context().newPage();
    await page.goto('/main', { waitUntil: 'commit' });
    await expect(async () => {
      const answers = page.evaluate(() => true).catch(() => true);
      const isStuck = new Promise((resolve) => setTimeout(() => resolve(false), 1500 * patience));
      expect(await Promise.race([answers, isStuck])).toBe(false);
    }).toPass();
    await page.close();

    // Browsers need a moment to end such a page, which keeps the databases until then.
    const takeOver = button(next, 'Use here');
    await next.addLocatorHandler(takeOver, () => takeOver.click());
    await next.goto(`/main/courses/${activity(3311)}`);
    await expect(shown(next, /kept the app from starting/)).toBeVisible();
    await expect(button(next, 'Try again')).toBeVisible();
    await next.context().unrouteAll({ behavior: 'ignoreErrors' });
  });

  test('each account has the plug-ins of its own site', async ({ page, site, oldSite }) => {
    test.slow();
    const add = async (to: DemoSiteControl) => {
      await signInWithPlugins(page, to);
      return page.evaluate(() => tavrekServices.CoreSites.getCurrentSiteId());
    };
    const open = (siteId: string) =>
      page.evaluate(
        ([path, siteId]) => void tavrekServices.CoreNavigator.navigateToSitePath(path, { siteId }),
        [activity(3300), siteId],
      );
    const [newId, oldId] = [await add(site), await add(oldSite)];
    const old = shown(page, 'Harvest of the year 2019: 14 kg');
    await page.goto(LOGBOOK);
    await expect(old).toHaveCSS('border-top-style', 'double');

    for (const siteId of [newId, oldId, newId]) {
      // The scripts of the account before end with the page.
      await Promise.all([page.waitForEvent('load'), open(siteId)]);
      await expect(siteId === oldId ? old : height(page)).toBeVisible();
      await expect(siteId === oldId ? height(page) : old).toHaveCount(0);
      await expect(page.locator('style#siteplugin-mod_logbook')).toHaveCount(1);
    }

    await page.goto('/main');
    await button(page, 'Your account').click();
    await Promise.all([page.waitForEvent('load'), button(page, 'Sign out').click()]);
    await expect(page).toHaveURL(/login\/sites/);
    expect(await allowsScripts(page)).toBe(false);
  });
});

test.describe('of a site that anybody may have added', () => {
  test.use({ configuration: 'url', isInstalled: true });

  test('nothing runs beside an account elsewhere before somebody has agreed', async ({
    page,
    site,
    oldSite,
  }) => {
    test.slow();
    const harvest = page.getByRole('tab', { name: 'Harvest' });
    await signIn(page, oldSite);
    await signInWithPlugins(page, site);
    await expect(dialog(page)).toContainText(site.url.replace('http://', ''));
    await expect(harvest).toHaveCount(0);

    await button(dialog(page), 'Allow them').click();
    await expect(harvest).toBeVisible();
    await page.reload();
    await expect(harvest).toBeVisible();
  });
});

test.describe('at the first visit', () => {
  test.use({ ownProfile: true });

  test('only while the site has plug-ins, the app loads them and may run scripts', async ({
    page,
    server,
    site,
    oldSite,
  }) => {
    await signIn(page, oldSite);
    await page.goto('/main');
    await page.evaluate(async () => void (await navigator.serviceWorker.ready));
    expect(await allowsScripts(page)).toBe(false);
    expect(await storedOf(page, pluginFiles(server))).toEqual([]);
    expect(await oldSite.calls('tool_mobile_get_plugins')).toEqual([]);

    await site.configure({ plugins: true });
    const addAccount = async (to: DemoSiteControl) => {
      await Promise.all([page.waitForEvent('load'), signIn(page, to)]);
      await expect(page.getByRole('tab', { name: 'Dashboard' })).toBeVisible();
    };
    await addAccount(site);
    expect(await allowsScripts(page)).toBe(true);
    await expect(page.getByRole('tab', { name: 'Harvest' })).toBeVisible();

    await addAccount(oldSite);
    expect(await allowsScripts(page)).toBe(false);
    await expect(page.getByRole('tab', { name: 'Harvest' })).toHaveCount(0);
  });
});

test('an open screen takes up a plug-in that comes late; without a service worker it says why it can’t run', async ({
  page,
  site,
}) => {
  await site.configure({ plugins: true });
  await site.delay('tool_mobile_get_plugins', 3000, Infinity);
  await signIn(page, site);
  await page.goto(`/main/courses/course/${GARDEN}/3300/module-preview`);

  await expect(shown(page, /browser window doesn.t let the app run it/)).toBeVisible();
  await expect(page).toHaveURL(new RegExp(activity(3300)));
});
