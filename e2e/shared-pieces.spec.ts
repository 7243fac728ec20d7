import type { Page } from '@playwright/test';

import { accessibilityFaultsInside } from './support/accessibility.ts';
import { expect, test } from './support/test.ts';

const open = async (page: Page, section: string) => {
  await page.goto(`/gallery/${section}`);
  await page.getByRole('heading', { level: 1 }).first().waitFor();
};

const scrollTop = (page: Page) =>
  page
    .locator('ion-content')
    .last()
    .evaluate(async (content: HTMLElement & { getScrollElement(): Promise<Element> }) =>
      Math.round((await content.getScrollElement()).scrollTop),
    );

test('hostile markup runs nothing, leads nowhere and covers nothing', async ({ page }) => {
  const outside: string[] = [];
  await page.context().route(/evil\.example/, (route) => {
    outside.push(route.request().url());
    return route.abort();
  });
  page.on('popup', (popup) => outside.push(popup.url()));

  await open(page, 'unsafe-texts');
  const texts = page.locator('core-format-text');
  await expect(page.locator('#shown')).toHaveText(String(await texts.count()));
  await texts.locator('a, button, summary, input, text').evaluateAll((elements) =>
    elements.forEach((element) => {
      element.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true }));
      (element as HTMLElement).focus();
    }),
  );

  // Scripts that came through would have run by the time all of this was found.
  await expect(page.getByRole('button', { name: 'Direction' })).toBeVisible();
  const cover = page.locator('#cover');
  expect((await cover.boundingBox())!.height).toBeLessThan(60);
  // A text can't change the formulas of another.
  await expect(page.locator('#after')).not.toContainText('replaced');
  await expect(page.locator('#after mjx-container')).toBeVisible();
  expect(new URL(page.url()).pathname).toBe('/gallery/unsafe-texts');
  expect(outside).toEqual([]);
  expect(await page.evaluate(() => (window as { harm?: number }).harm)).toBeUndefined();
});

test('a text shows its formulas, leads to its own places, and unfolds', async ({ page }) => {
  await open(page, 'texts');
  const text = page.locator('core-format-text').first();
  await expect(text.locator('mjx-container')).toHaveCount(3);
  await expect(page.locator('#renderings')).toHaveText('Shown 1 time(s)');
  expect(await text.evaluate((element) => element.scrollWidth <= element.clientWidth)).toBe(true);
  await expect(page.getByText('Two lines,')).toHaveCSS('white-space', 'pre-wrap');
  const box = page.getByText('A box of a fixed height');
  await expect.poll(() => box.evaluate((e) => e.scrollHeight - e.clientHeight)).toBe(0);
  // How large a picture is may show only once it is there.
  const icon = page.getByText('Beside an icon');
  await icon.scrollIntoViewIfNeeded();
  await expect(icon).not.toHaveClass('core-own-background');
  await expect(page.getByText('On it', { exact: true })).toHaveClass('core-own-background');
  // In a name, a picture is as high as the line.
  expect((await page.getByAltText('A', { exact: true }).boundingBox())!.height).toBeLessThan(30);
  // The app has a place of this name, too.
  await expect(text.locator('#start')).toHaveCSS('position', 'static');

  await text.getByRole('link', { name: 'answers' }).click();
  await expect(text.getByRole('heading', { name: 'Answers' })).toBeInViewport();
  expect(new URL(page.url()).hash).toBe('');

  await text.getByRole('link', { name: 'an article' }).click();
  await expect(page.getByRole('alertdialog')).toContainText('example.com');
  await page.keyboard.press('Escape');

  const collapsed = page.locator('#collapsed');
  const heightOf = async () => (await collapsed.boundingBox())!.height;
  expect(await heightOf()).toBeLessThan(150);
  await collapsed.getByRole('button', { name: 'Show more' }).click();
  expect(await heightOf()).toBeGreaterThan(1000);
  await collapsed.getByRole('button', { name: 'Show less' }).click();
  expect(await heightOf()).toBeLessThan(150);
});

test('a list loads on by scrolling and on request, and stays where it was', async ({ page }) => {
  await open(page, 'loading');
  const entry = (number: number) => page.getByText(`Entry ${number}`, { exact: true });
  await entry(15).scrollIntoViewIfNeeded();
  await expect(entry(30)).toBeAttached();

  await page.getByRole('button', { name: 'Failing: false' }).click();
  await entry(30).scrollIntoViewIfNeeded();
  const list = page.locator('core-infinite-loading');
  const again = list.getByRole('button', { name: 'Try again' });
  await expect(again).toBeVisible();
  await page.getByRole('button', { name: 'Failing: true' }).click();
  await again.click();
  await expect(entry(45)).toBeAttached();

  await entry(20).scrollIntoViewIfNeeded();
  const before = await scrollTop(page);
  // In the header, where the section has put it.
  await page.locator('ion-header').getByRole('button', { name: 'Reload' }).click();
  await expect(entry(20)).toBeHidden();
  await expect(entry(20)).toBeVisible();
  await expect.poll(() => scrollTop(page)).toBe(before);
});

test('only the site itself can answer its question for people', async ({ page }) => {
  await page.route('https://school.example/login/captcha.php*', (route) =>
    route.fulfill({
      contentType: 'text/html',
      body: `<button onclick="parent.postMessage({ captchaAnswer: 'yes' }, '*')">I can fly</button>`,
    }),
  );
  await open(page, 'loading');
  await page.getByRole('button', { name: "Show that you're a person" }).click();
  const answer = page.frameLocator('iframe').getByRole('button', { name: 'I can fly' });
  await answer.waitFor();
  await page.evaluate(() => window.postMessage({ captchaAnswer: 'forged' }, '*'));
  await expect(page.getByRole('dialog')).toBeVisible();

  await answer.click();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  await expect(page.getByText("You've shown that you're a person")).toBeVisible();
});

for (const section of [
  'texts',
  'people',
  'loading',
  'pages',
  'activities',
  'conversation',
  'viewers',
  'editor',
  'files',
  'slides',
]) {
  test(`"${section}" can be used by everybody, light and dark, in both directions`, async ({
    page,
  }) => {
    // The check passes over whatever isn't in the window.
    await page.setViewportSize({ width: 390, height: 8000 });
    await open(page, section);
    await page.emulateMedia({ reducedMotion: 'reduce' });
    for (const scheme of ['', 'scheme-dark']) {
      await page.evaluate((name) => (document.documentElement.className = name), scheme);
      await page.getByRole('button', { name: 'Direction' }).click();
      await page.getByRole('heading', { level: 1 }).first().waitFor();
      expect(await accessibilityFaultsInside(page, 'ion-content')).toEqual([]);
    }
  });
}
