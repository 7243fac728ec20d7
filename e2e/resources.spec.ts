import type { Page } from '@playwright/test';

import { button, openActivity, openCourse } from './support/course.ts';
import { signIn } from './support/sign-in.ts';
import { patience } from './support/slow-phone.ts';
import { expect, test } from './support/test.ts';

const PAGE = 523;
const GAMELAN = 5;

/** The frames of a packed page: the host's own, the page in it, and the one inside that. */
function packedPage(page: Page) {
  const outer = page.frameLocator('core-package-frame iframe').frameLocator('iframe');

  return { outer, inner: outer.frameLocator('iframe') };
}

test.describe('on a device of its own', () => {
  test.use({ ownProfile: true });

  test('all materials of a downloaded course are there without a connection', async ({
    page,
    context,
    site,
  }) => {
    test.setTimeout(240_000 * patience);
    await signIn(page, site);
    await page.goto('/main/courses');
    await button(page, 'Options: Gamelan for beginners').click();
    await page.getByText('Download course').click();
    await expect(page.getByText('On this device').first()).toBeVisible({
      timeout: 90_000 * patience,
    });
    // The host of packages is prepared in the background.
    await expect.poll(() => context.serviceWorkers().length).toBe(2);
    await expect(page.locator('body > iframe')).toHaveCount(0);
    await page.evaluate(async () => void (await navigator.serviceWorker.ready));

    await context.setOffline(true);
    await page.goto(`/main/courses/course/${GAMELAN}`);
    const label = page.getByAltText('Gongs and a saron');
    await label.scrollIntoViewIfNeeded();
    await expect.poll(() => label.evaluate(isDrawn)).toBe(true);

    await openActivity(page, site, 521);
    await expect.poll(() => page.getByAltText('letak.svg').evaluate(isDrawn)).toBe(true);
    await openActivity(page, site, 522);
    const video = page.locator('core-format-text video');
    await expect.poll(() => video.evaluate((v: HTMLVideoElement) => v.videoWidth)).toBe(480);

    await openActivity(page, site, PAGE);
    const { outer, inner } = packedPage(page);
    await expect(outer.locator('body')).toHaveCSS('background-color', 'rgb(246, 234, 210)');
    await inner.getByRole('button', { name: 'Gong' }).click();
    await expect(inner.locator('output')).toHaveText('1');

    await openActivity(page, site, 531);
    const words = page.waitForEvent('popup');
    await button(page, 'Open the file').click();
    await expect((await words).getByText('Gugur gunung')).toBeVisible();

    await openActivity(page, site, 2400);
    const file = page.waitForEvent('popup');
    await button(page, /^baca dulu\.txt/).click();
    await expect((await file).getByText('Begin with the slow ones.')).toBeVisible();

    await openActivity(page, site, 2300);
    await button(page, 'The great gong').click();
    await expect(page.getByText('Kyai Guntur')).toBeVisible();

    await openActivity(page, site, 540);
    await expect(page.getByText('https://museum.example/gamelan')).toBeVisible();
  });

  test('a packed page keeps its own data, and gets none of the app', async ({ page, site }) => {
    await openActivity(page, site, PAGE);
    const { inner } = packedPage(page);
    await inner.getByRole('button', { name: 'Gong' }).click();
    const found = await inner.locator('body').evaluate(async () => {
      const files = [];
      const root = await navigator.storage.getDirectory();
      for await (const name of root.keys()) {
        files.push(name);
      }
      const read = (look: () => unknown) => {
        try {
          return look();
        } catch {
          return 'refused';
        }
      };
      return {
        files,
        stored: Object.keys(localStorage).sort(),
        databases: await indexedDB.databases(),
        cookie: document.cookie,
        app: read(() => window.top!.document.title),
        served: (await fetch('/_files/sites')).status,
      };
    });
    expect(found).toEqual({
      files: [],
      // The host keeps some room for what packages save.
      stored: ['gongs', 'room for what is saved'],
      databases: [],
      cookie: '',
      app: 'refused',
      served: 404,
    });
  });

  test('a page with a missing picture opens with a warning, also offline', async ({
    page,
    context,
    site,
  }) => {
    await openActivity(page, site, 811);
    const { outer } = packedPage(page);
    const warning = page.getByText("Some files couldn't be downloaded.");
    await expect(outer.getByText('We have moved')).toBeVisible();
    await expect(warning).toBeVisible();

    await context.setOffline(true);
    await page.reload();
    await expect(outer.getByText('We have moved')).toBeVisible();
    await expect(warning).toBeVisible();
  });
});

test.describe('with the app installed', () => {
  test.use({ isInstalled: true });

  test('whoever refreshes a file hears that the one on this device is older', async ({
    page,
    context,
    site,
  }) => {
    await openActivity(page, site, 814);
    const opened = page.waitForEvent('popup');
    await button(page, 'Open the file').click();
    await opened;
    await site.moveClock(700);
    await button(page, 'Information').click();
    await button(page, 'Refresh').click();
    await expect(page.getByText('has changed on the site since it was downloaded')).toBeVisible();
    await context.setOffline(true);
    await button(page, 'Open the file').click();
    const alert = page.getByRole('alertdialog');
    await expect(alert).toContainText('the version that you have');
    const former = page.waitForEvent('popup');
    await alert.getByRole('button').click();
    await former;

    await context.setOffline(false);
    await button(page, 'Information').click();
    await expect(page.getByText('There is a newer version on the site')).toBeVisible();
    await button(page, 'Download “A plan that changes”').click();
    await expect(page.getByText('There is a newer version on the site')).toHaveCount(0);
    await button(page, 'Close').click();
    await expect(page.getByText('has changed on the site since it was downloaded')).toHaveCount(0);
  });
});

test('without a service worker, pictures and files come from the site', async ({ page, site }) => {
  await page.addInitScript(() => {
    navigator.serviceWorker.register = () => Promise.reject(new Error('A private window'));
  });
  await openActivity(page, site, 521);
  await expect.poll(() => page.getByAltText('letak.svg').evaluate(isDrawn)).toBe(true);
  await openActivity(page, site, 2400);
  await button(page, /^baca dulu\.txt/).click();
  const file = page.waitForEvent('popup');
  await button(page, 'Open in browser').click();
  await expect((await file).getByText('Begin with the slow ones.')).toBeVisible();
  expect((await file).url()).toContain(site.url);
});

const isDrawn = (picture: Element) => (picture as HTMLImageElement).naturalWidth > 0;

test('links say where they lead, and refuse to run scripts', async ({ page, site }) => {
  await openActivity(page, site, 812);
  await expect(page.getByText('javascript:alert(document.domain)')).toBeVisible();
  await button(page, 'Open the link').click();
  await expect(page.getByRole('alertdialog')).toContainText('may not be safe');
  await page.getByRole('alertdialog').getByRole('button').first().click();

  await openActivity(page, site, 542);
  await expect(page.getByAltText('A picture from the palace')).toBeVisible();
  await openActivity(page, site, 541);
  const frame = page.frameLocator('core-iframe iframe');
  await expect(frame.getByRole('heading').first()).toBeVisible();
  await expect(button(page, 'Open the link')).toBeVisible();
});

test('a tool is posted what the site has signed, and nothing stands in its address', async ({
  page,
  site,
}) => {
  await openCourse(page, site, GAMELAN);
  // Far down, a course has only names at first.
  await page.getByText('Practice room').scrollIntoViewIfNeeded();
  const opened = page.waitForEvent('popup');
  await button(page, /Open the tool/).click();
  const tool = await opened;
  await expect(tool.getByText('Siti')).toBeVisible();
  expect(tool.url()).toMatch(/\/practice-room$/);
  await expect(page.getByText('Done: Go there once')).toBeVisible();
});

test('a book opens where somebody has stopped, and a refresh stays there', async ({
  page,
  site,
}) => {
  const chapter = (text: string) =>
    page.locator('.swiper-slide:not([inert])').filter({ hasText: text });
  await openActivity(page, site, 2300);
  await button(page, 'Start reading').click();
  await expect(chapter('not many instruments but one')).toBeVisible();
  await button(page, 'Next: Bronze and wood').click();
  await expect(chapter('The keys are of bronze')).toBeVisible();
  await button(page, 'Contents').click();
  await page.locator('ion-modal').getByRole('button', { name: 'Two scales' }).click();
  await expect(chapter('Slendro')).toBeVisible();

  await page
    .locator('page-addon-mod-book-contents ion-refresher')
    .evaluate((refresher) => refresher.dispatchEvent(new CustomEvent('ionRefresh')));
  await expect(chapter('Slendro')).toBeVisible();
  await page.goBack();
  await expect(button(page, 'Continue reading')).toBeVisible();
  await page.reload();
  await button(page, 'Continue reading').click();
  await expect(chapter('Slendro')).toBeVisible();
  await button(page, 'Next: Listening').click();
  await expect(chapter('reached the end')).toBeVisible();
  await page.goBack();
  await expect(page.getByText('Done: Read it to the end')).toBeVisible();
});

test('links to chapters and subsections open just there', async ({ page, site }) => {
  await openCourse(page, site, GAMELAN);
  await expect(page.getByText('The slendro scale')).toBeVisible();
  const visit = (path: string) =>
    page.evaluate((url) => tavrekServices.CoreSites.visitLink(url), `${site.url}${path}`);
  await visit('/mod/subsection/view.php?id=2700');
  await expect(page.getByText('Nobody will ask you about this.')).toBeInViewport();
  await visit('/mod/book/view.php?id=2300&chapterid=1');
  await page.getByRole('link', { name: 'its own tuning' }).click();
  await expect(page.getByText('Slendro', { exact: true })).toBeInViewport();
  // That was one book.
  await page.locator('page-addon-mod-book-contents ion-back-button').click();
  await expect(button(page, 'Continue reading')).toBeVisible();
  await page.locator('page-core-course-activity ion-back-button').click();
  await expect(page.getByText('The slendro scale')).toBeVisible();
});

declare const tavrekServices: { CoreSites: { visitLink(url: string): Promise<void> } };
