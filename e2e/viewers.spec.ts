import type { Page } from '@playwright/test';

import { signIn } from './support/sign-in.ts';
import { expect, test } from './support/test.ts';

declare const tavrekServices: {
  CoreNavigator: { navigateToSitePath(path: string, options: object): Promise<boolean> };
};

const serve = (page: Page, address: string, body: string) =>
  page.route(address, (route) => route.fulfill({ contentType: 'text/html', body }));

test('a page in a frame gets the full screen when it asks, and nobody else does', async ({
  page,
}) => {
  const ask = (message: string) => `<button onclick="parent.postMessage('${message}', '*')">`;
  await serve(
    page,
    'https://school.example/**',
    `${ask('enterFullScreen')}Fill</button>${ask('exitFullScreen')}Leave</button>`,
  );
  await page.goto('/gallery/viewers');
  const frame = page.frameLocator('#gallery-frame');
  const filled = page.locator('core-iframe.is-full-screen');
  await frame.getByRole('button', { name: 'Fill' }).waitFor();
  await page.evaluate(() => window.postMessage('enterFullScreen', '*'));
  await expect(filled).toHaveCount(0);

  await frame.getByRole('button', { name: 'Fill' }).click();
  expect(await filled.boundingBox()).toEqual({ x: 0, y: 0, ...page.viewportSize()! });
  await frame.getByRole('button', { name: 'Leave' }).click();
  await expect(filled).toHaveCount(0);

  await page.getByRole('button', { name: 'Full screen', exact: true }).click();
  await page.getByRole('button', { name: 'Exit full screen' }).click();
  await expect(filled).toHaveCount(0);
});

test('styles for a part of a page stay there, whatever they leave open', async ({ page }) => {
  await page.goto('/gallery/viewers');
  await expect(page.getByRole('cell', { name: /Bercerita/ })).toHaveCSS('font-weight', '700');
  await expect(page.getByRole('heading', { name: 'Components of handlers' })).toBeVisible();
});

test('a page of the site opens signed in, and no other site gets a key', async ({ page, site }) => {
  const visited: string[] = [];
  page.on('request', (request) => {
    if (request.isNavigationRequest()) {
      visited.push(request.url());
    }
  });
  await serve(page, 'https://elsewhere.example/**', 'Elsewhere');
  await signIn(page, site);
  const open = (url: string) =>
    page.evaluate(
      (params) => tavrekServices.CoreNavigator.navigateToSitePath('viewer/iframe', { params }),
      { title: 'Library', url },
    );

  await open(`${site.url}/library`);
  await expect(page.getByRole('heading', { name: 'Library' })).toBeVisible();
  await page.reload();
  await expect(page.getByRole('heading', { name: 'Library' })).toBeVisible();
  await expect.poll(() => visited.join('\n')).toContain('urltogo=');

  await open('https://elsewhere.example/library');
  await page.frameLocator('iframe').last().getByText('Elsewhere').waitFor();
  await expect(page.getByText('elsewhere.example')).toBeVisible();
  expect(visited.filter((url) => url.includes('elsewhere'))).toEqual([
    'https://elsewhere.example/library',
  ]);
});

test('a long text opens above the page and can be copied', async ({ page, context }) => {
  await context.grantPermissions(['clipboard-read', 'clipboard-write']);
  await page.goto('/gallery/viewers');
  await page.getByRole('button', { name: 'Long text' }).click();
  const dialog = page.getByRole('dialog', { name: 'Instructions' });
  await expect(dialog).toBeVisible();
  await page.getByRole('button', { name: 'Copy', exact: true }).click();
  await expect(page.getByText('Copied', { exact: true })).toBeVisible();
  expect(await page.evaluate(() => navigator.clipboard.readText())).not.toContain('<');
  await page.getByRole('button', { name: 'Close' }).click();
  await expect(dialog).toHaveCount(0);
});
