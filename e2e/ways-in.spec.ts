import type { Page } from '@playwright/test';

import { DemoSiteControl } from '../demo-site/control.ts';
import { signIn } from './support/sign-in.ts';
import { expect, test } from './support/test.ts';

declare const tavrekServices: {
  CoreSites: {
    getSites(): Promise<{ siteUrl: string }[]>;
    getSite(): Promise<{
      getTokens(): { token: string; privateToken: string };
      read(name: string, params: object, preSets: object): Promise<unknown>;
    }>;
  };
};

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });
const dialog = (page: Page) => page.getByRole('alertdialog');

async function expectPerson(page: Page, name: string): Promise<void> {
  await button(page, 'Your account').click();
  await expect(page.getByRole('heading', { name })).toBeVisible();
  await page.keyboard.press('Escape');
}

/** Fills in the login page of the site. */
async function signInOnSite(browser: Page, name: string): Promise<void> {
  await browser.getByRole('textbox', { name: 'User name' }).fill(name);
  await browser.getByLabel('Password').fill(name);
  await browser.getByLabel('Password').press('Enter');
}

/** Waits until the app could take an address from another tab. */
async function untilOpen(page: Page): Promise<void> {
  await page.waitForFunction(async () => {
    const { held } = await navigator.locks.query();
    return held!.some(({ name }) => name === 'databases');
  });
}

/** What a page of the web does with the app: a link in a further tab. */
async function openFromOutside(page: Page, address: string): Promise<void> {
  await untilOpen(page);
  const other = await page.context().newPage();
  await other.goto(`${new URL(page.url()).origin}/open.html#${address}`);
  await expect.poll(() => other.isClosed() || !other.url().includes('#')).toBe(true);
}

async function tokenOf(site: DemoSiteControl, name: string): Promise<string> {
  const login = { username: name, password: name, service: 'tavrek_mobile_app' };
  const response = await fetch(`${site.url}/webservice/token`, {
    method: 'POST',
    body: JSON.stringify(login),
  });
  return (await response.json()).answer.token;
}

test("Somebody signs in on the site's own page, and gets where they wanted to go", async ({
  page,
  site,
  server,
}) => {
  await site.configure({ appUrl: server.url, hasTracker: true, publicConfig: { typeoflogin: 2 } });
  const told: string[] = [];
  page.on('console', (message) => told.push(message.text()));
  page.on('framenavigated', (frame) => told.push(frame.url()));
  page.on('request', (request) => {
    told.push(request.url(), (request.url().includes('/tracker/') && request.postData()) || '');
  });
  await page.goto('/main/courses/course/2');
  const opening = page.waitForEvent('popup');
  await button(page, 'Sign in').click();
  const browser = await opening;
  const addresses: string[] = [];
  browser.on('framenavigated', (frame) => addresses.push(frame.url()));
  const closing = browser.waitForEvent('close');
  await signInOnSite(browser, 'student');
  await closing;

  await expect(page).toHaveURL(/course\/2\b/);
  await expect(page.getByRole('heading', { level: 1 }).first()).toBeVisible();

  const counted = async () => (await fetch(`${site.url}/tracker/index.php`)).text();
  await expect.poll(counted).toContain('/course/view.php?id=2');
  const { token, privateToken } = await page.evaluate(async () =>
    (await tavrekServices.CoreSites.getSite()).getTokens(),
  );
  // The history of the browser keeps the answer as it came.
  const answer = atob(addresses.join().match(/token=([\w+/]+)/)![1]);
  const isSecret = (text: string) => text.includes(token) || text.includes(privateToken);
  expect([...told, ...addresses, answer].filter(isSecret)).toEqual([]);
});

test('A token from a web page changes nothing unasked', async ({ page, site }) => {
  await signIn(page, site);
  await page.goto('/');
  const address = `tavrekmobile://${site.url}?token=${await tokenOf(site, 'student2')}`;

  await openFromOutside(page, address);
  await expect(dialog(page)).toContainText('Made');
  await dialog(page).getByRole('button', { name: 'Cancel' }).click();
  await expectPerson(page, 'Siti Rahmawati');

  const redirect = encodeURIComponent('/course/view.php?id=2&section=1');
  // As browsers encode the links of installed web apps. This one was cut in the middle of a letter.
  await openFromOutside(
    page,
    `${encodeURIComponent(`web+${address}&redirect=${redirect}&name=Caf`)}%C3`,
  );
  await dialog(page).getByRole('button', { name: 'Continue' }).click();
  await expect(page).toHaveURL(/course\/2/);
  expect(page.url()).not.toContain('token');

  // Nor can an address fill a screen of the app.
  const bank = { title: 'Bank', url: 'https://bank' };
  const typed = `title=${bank.title};url=${encodeURIComponent(bank.url)}`;
  for (const [path, params] of [
    [`/main/home/viewer/iframe;${typed}`],
    ['viewer/iframe', bank],
    ['course/2', { course: { id: 2, fullname: 'Bank' } }],
  ] as const) {
    const options = encodeURIComponent(JSON.stringify({ params }));
    await page.goto(params ? `/main?redirectPath=${path}&redirectOptions=${options}` : path);
    if (path === 'course/2') {
      await expect(page.getByRole('heading', { name: /Biology 11/ }).first()).toBeVisible();
    } else {
      await expect(dialog(page)).toContainText("can't be opened from here");
    }
    await expect(page.getByText('Bank')).toHaveCount(0);
  }
});

test('A page in a frame leads nobody elsewhere', async ({ page, site, server }) => {
  // Not every web server says that the app is for no frame.
  server.sendsHeaders = false;
  await signIn(page, site);
  await page.goto('/main/home');
  const opening = (id: number) =>
    `tavrekmobile://${site.url}?redirect=${encodeURIComponent(`/course/view.php?id=${id}`)}`;
  const visited: string[] = [];
  page.on('framenavigated', (frame) => visited.push(frame === page.mainFrame() ? frame.url() : ''));
  await untilOpen(page);
  await page.evaluate(
    async (address) => {
      const frame = Object.assign(document.createElement('iframe'), { src: address });
      const loaded = new Promise((resolve) => (frame.onload = resolve));
      document.body.append(frame);
      await loaded;
    },
    `/open.html#${opening(2)}`,
  );

  // What comes from outside by itself still arrives.
  await openFromOutside(page, opening(3));
  await expect(page).toHaveURL(/course\/3/);
  expect(visited.join()).not.toContain('course/2');
  server.sendsHeaders = true;
});

test('A brother who has used the browser before is no reason to end in his account', async ({
  page,
  site,
  server,
}) => {
  test.slow();
  await signIn(page, site);
  await site.configure({ appUrl: server.url, publicConfig: { typeoflogin: 2 } });
  const browser = await page.context().newPage();
  await browser.goto(`${site.url}/login/index.php`);
  await signInOnSite(browser, 'student2');
  await browser.close();
  await page.goto('/main/courses/course/2');
  await site.endSessions('student');
  await page.reload();

  await button(page, 'Sign in').click();
  await expect(dialog(page)).toContainText(/Siti Rahmawati.*Made/);
  await expect(page).toHaveURL(/login\/reconnect/);
  const opening = page.waitForEvent('popup');
  await button(page, 'Sign out on the site').click();
  await button(await opening, 'Continue').click();
  await (await opening).getByLabel('Password').waitFor();
  await (await opening).close();

  const login = page.waitForEvent('popup');
  await button(page, 'Sign in').click();
  await signInOnSite(await login, 'student');
  await expect(page).toHaveURL(/course\/2\b/);

  // Whoever is writing signs in beside the text, which stays.
  await page.goto('/gallery/dialogs');
  await button(page, 'Modal').click();
  const note = page.getByRole('textbox', { name: 'Note' });
  await note.fill('Written on the train');
  await site.endSessions('student');
  const ask = () =>
    page.evaluate(async () => {
      const current = await tavrekServices.CoreSites.getSite();
      return current
        .read('core_user_get_preferences', {}, { readingStrategy: 2 })
        .then(Boolean, () => false);
    });
  expect(await ask()).toBe(false);
  const further = page.waitForEvent('popup');
  await button(page, 'Sign in').click();
  await signInOnSite(await further, 'student');
  await expect(page.getByText('Sign in again to send')).toBeHidden();
  await expect(note).toHaveValue('Written on the train');
  expect(await ask()).toBe(true);
  await page.goto('/main/home');
  await expectPerson(page, 'Siti Rahmawati');
});

test('Whoever has signed out gets back into their account once the site has moved', async ({
  page,
  site,
  server,
}) => {
  await signIn(page, site);
  await page.goto('/main/home');
  await button(page, 'Your account').click();
  await button(page, 'Sign out').click();
  const moved = new DemoSiteControl(`${site.url}-moved`);
  await moved.configure({ appUrl: server.url, publicConfig: { typeoflogin: 2 } });
  await site.configure({ movedTo: new URL(moved.url).pathname.slice(1) });

  await button(page, 'Siti Rahmawati').click();
  const opening = page.waitForEvent('popup');
  await button(page, 'Sign in').click();
  await signInOnSite(await opening, 'student');
  await expectPerson(page, 'Siti Rahmawati');
  const accounts = await page.evaluate(() => tavrekServices.CoreSites.getSites());
  expect(accounts).toMatchObject([{ siteUrl: moved.url }]);
});

test.describe('Somebody without an account', () => {
  test.use({ configuration: 'url', ownProfile: true });

  test('scans a login code, and can use their password when it is refused', async ({
    page,
    site,
    server,
  }) => {
    server.configuration.displayqronsitescreen = true;
    const browser = await page.context().newPage();
    await browser.goto(`${site.url}/user/login_code.php`);
    await signInOnSite(browser, 'student');
    const codes = browser.locator('svg');
    await expect(codes).toHaveCount(3);
    const pictures = await codes.evaluateAll((all) => all.map((code) => code.outerHTML));
    await browser.close();

    await page.addInitScript(() => {
      const camera = { kind: 'videoinput' } as MediaDeviceInfo;
      navigator.mediaDevices.enumerateDevices = async () => [camera];
    });

    await page.goto('/');
    await page.evaluate(showToCamera, pictures[1]);
    await button(page, /QR/).click();
    await button(page, 'Next').click();
    await expect(dialog(page)).toContainText('expired');
    await page.keyboard.press('Escape');
    await expect(page.getByRole('textbox', { name: 'Password' })).toBeVisible();

    await page.goto('/');
    await page.evaluate(showToCamera, pictures[0]);
    await button(page, /QR/).click();
    await button(page, 'Next').click();
    await expectPerson(page, 'Siti Rahmawati');
  });
});

/** Holds a picture before the camera. */
async function showToCamera(svg: string): Promise<void> {
  const picture = new Image();
  picture.src = `data:image/svg+xml,${encodeURIComponent(svg)}`;
  await picture.decode();
  const canvas = Object.assign(document.createElement('canvas'), { width: 640, height: 640 });
  const context = canvas.getContext('2d')!;
  setInterval(() => {
    context.fillStyle = 'white';
    context.fillRect(0, 0, 640, 640);
    context.drawImage(picture, 80, 80, 480, 480);
  }, 50);
  navigator.mediaDevices.getUserMedia = async () => canvas.captureStream();
}
