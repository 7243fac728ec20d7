import { expect, type Page, test as base } from '@playwright/test';

import { AppServer } from './support/app-server.ts';

/** What the small app of e2e/routing-app offers to its tests. */
declare const CoreNavigator: {
  navigate(path: string, options?: object): Promise<boolean>;
  navigateToSitePath(path: string, options?: object): Promise<boolean>;
  navigateToSiteHome(options?: object): Promise<boolean>;
  back(): Promise<boolean>;
  isInSight(element: Element): Promise<boolean>;
  openInnerPage(path: string, options: object): Promise<boolean>;
};
declare const CoreSites: { logout(): Promise<void>; loadSite(siteId: string): Promise<boolean> };

const test = base.extend<object, { server: AppServer }>({
  server: [
    async ({}, use) => {
      const server = new AppServer(process.env.ROUTING_APP_FOLDER ?? 'dist/routing-app');
      await server.start();
      await use(server);
      await server.stop();
    },
    { scope: 'worker' },
  ],
  baseURL: async ({ server }, use) => use(server.url),
});

const WIDE = { width: 1100, height: 800 };
const NARROW = { width: 390, height: 844 };

// The innermost page shown: which instance it is, what it was opened with, what it heard, and its count.
const made = (page: Page) => page.locator('[data-made]:visible').last();
const params = (page: Page) => page.locator('[data-params]:visible').last();
const heard = (page: Page) => page.locator('[data-heard]:visible').last();
const count = (page: Page) => page.locator('[data-count]:visible').last();

/** Opens an address, as somebody does who copied it, or reloads the page. */
async function load(page: Page, address?: string): Promise<void> {
  await (address ? page.goto(address) : page.reload());
  await made(page).waitFor();
}

const open = (page: Page, path: string, options?: object) =>
  page.evaluate(([to, how]) => CoreNavigator.navigateToSitePath(to, how), [path, options] as const);
const back = (page: Page) => page.evaluate(() => CoreNavigator.back());
const headerBack = (page: Page) => page.locator('ion-back-button:visible').last().click();
const tab = (page: Page, name: string) => page.locator(`#tab-button-${name}`).click();
const innerTab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true }).last();
const path = (page: Page) => new URL(page.url()).pathname;
const expectPath = (page: Page, expected: string) => expect.poll(() => path(page)).toBe(expected);

test('main and inner tabs keep their pages, over the browser’s back and forward', async ({
  page,
}) => {
  await load(page, '/');
  await expectPath(page, '/main/home/first');
  await innerTab(page, 'second').click();
  await expectPath(page, '/main/home/second');
  await count(page).click();
  const instance = await made(page).textContent();

  await tab(page, 'tools');
  await expectPath(page, '/main/tools');
  await open(page, 'course/5');
  await expectPath(page, '/main/tools/course/5/first');

  await tab(page, 'home');
  await expectPath(page, '/main/home/second');
  await expect(made(page)).toHaveText(instance!);
  await expect(count(page)).toHaveText('1');

  await page.goBack();
  await expectPath(page, '/main/tools/course/5/first');
  await page.goBack();
  await expectPath(page, '/main/tools');
  await page.goForward();
  await expectPath(page, '/main/tools/course/5/first');
  await page.goForward();
  await expectPath(page, '/main/home/second');
  await expect(made(page)).toHaveText(instance!);
  await expect(count(page)).toHaveText('1');
});

test('a course opens on itself, and its pages survive reloads', async ({ page }) => {
  await load(page, '/main/tools');
  for (let depth = 0; depth < 3; depth++) {
    await open(page, 'course/5', { params: { record: { depth } } });
  }
  await expectPath(page, '/main/tools/course/deep/deep/5/first');

  await load(page);
  await open(page, 'course/5', { params: { record: { depth: 3 } } });
  await expectPath(page, '/main/tools/course/5/first');

  const left = [];
  while (await back(page)) {
    await expect(made(page)).toBeVisible();
    // The course leads on to its first page.
    await expect.poll(() => path(page)).not.toMatch(/\/5$/);
    left.push(path(page));
  }
  expect(left).toEqual([
    '/main/tools/course/deep/deep/5/first',
    '/main/tools/course/deep/5/first',
    '/main/tools/course/5/first',
    '/main/tools',
  ]);
});

test('a page that still slides away is out of sight', async ({ page }) => {
  await load(page, '/main/tools/list');
  await open(page, 'course/5');
  await expectPath(page, '/main/tools/course/5/first');
  const looks = await made(page).evaluate(async (left) => {
    const before = await CoreNavigator.isInSight(left);
    await CoreNavigator.back();
    return [before, await CoreNavigator.isInSight(left)];
  });
  expect(looks).toEqual([true, false]);
});

test('of what people choose in quick succession, the last comes', async ({ page }) => {
  await load(page, '/main/tools/list');
  const list = '/main/tools/list';
  await page.evaluate((path) => {
    void CoreNavigator.navigate(`${path}/1`);
    void CoreNavigator.navigate(`${path}/2`);
    // What opens by itself is no choice.
    void CoreNavigator.openInnerPage(`${path}/3`, { insteadOf: path });
  }, list);
  await expectPath(page, `${list}/2`);
  await page.evaluate((path) => {
    void CoreNavigator.back();
    void CoreNavigator.navigate(`${path}/3`);
  }, list);
  await expectPath(page, `${list}/3`);
  await headerBack(page);
  await expectPath(page, list);

  // Nobody has to wait for a page that doesn't load.
  await page.evaluate(() => void CoreNavigator.navigate('/main/tools/unreachable'));
  await page.getByRole('button', { name: 'Item 1' }).click();
  await expectPath(page, `${list}/1`);
  await headerBack(page);
  await headerBack(page);
  await expectPath(page, '/main/tools');
});

test('people who tap twice mean it once', async ({ page }) => {
  await load(page, '/main/tools/list');
  const item = (id: number) => page.getByRole('button', { name: `Item ${id}` });
  await item(1).dblclick();
  await expectPath(page, '/main/tools/list/1');
  await page.locator('ion-back-button:visible').last().dblclick();
  await expectPath(page, '/main/tools/list');

  // The list can still be seen when its first item has come.
  await page.evaluate(async () => {
    const [first, second] = document.querySelectorAll<HTMLElement>('core-split-view ion-button');
    first.click();
    while (!location.pathname.endsWith('/1')) {
      await Promise.resolve();
    }
    second.click();
  });
  await expectPath(page, '/main/tools/list/2');
  await headerBack(page);
  await expectPath(page, '/main/tools/list');
});

test('pages get their parameters with their types, and differ by them', async ({ page }) => {
  await load(page, '/main/tools');
  await open(page, 'user', { params: { userId: 5, record: { name: 'Sri' } } });
  await expectPath(page, '/main/tools/user;userId=5/profile');
  await expect(params(page)).toHaveText('5 {"name":"Sri"}');

  await open(page, 'user', { params: { userId: 6 } });
  await expect(params(page)).toHaveText('6');
  await back(page);
  await expect(params(page)).toHaveText('5 {"name":"Sri"}');

  await load(page);
  await expect(params(page)).toHaveText('5 {"name":"Sri"}');
  const copy = await page.context().newPage();
  await load(copy, page.url());
  await expect(params(copy)).toHaveText('"5"');
  await copy.close();
});

test('a page with input asks once before it is left, and may stay', async ({ page }) => {
  await load(page, '/main/home');
  await expectPath(page, '/main/home/first');
  await tab(page, 'tools');
  await open(page, 'form');
  const instance = await made(page).textContent();

  // Unchanged, it lives on.
  await tab(page, 'home');
  await tab(page, 'tools');
  await expect(made(page)).toHaveText(instance!);

  await back(page);
  await open(page, 'form');
  await page.getByLabel('Text').last().fill('Precious');
  const stay = page.getByRole('button', { name: 'Stay' });
  for (let time = 0; time < 3; time++) {
    await page.evaluate(() => history.back());
    await stay.waitFor();
    await page.evaluate(() => history.back());
    await expect(stay).toHaveCount(1);
    await stay.click();
    await expect(stay).toHaveCount(0);
    await expectPath(page, '/main/tools/form');
  }

  // The address of this tab redirects, which is no reason to ask again.
  await tab(page, 'messages');
  await page.getByRole('button', { name: 'Leave', exact: true }).click();
  await expectPath(page, '/main/messages/index');
  await expect(page.locator('core-alert')).toHaveCount(0);

  // What was given up is gone.
  await tab(page, 'tools');
  await expectPath(page, '/main/tools');
  await open(page, 'form');
  await expect(page.getByLabel('Text')).toHaveValue('');
});

test('a page asks again when the first answer led nowhere', async ({ page }) => {
  await load(page, '/main/tools/form');
  await tab(page, 'home');
  await expectPath(page, '/main/home/first');
  await tab(page, 'tools');
  await page.getByLabel('Text').fill('Precious');
  const leave = page.getByRole('button', { name: 'Leave', exact: true });

  // The second step back leads to the same page.
  await page.evaluate(() => history.back());
  await leave.waitFor();
  await page.goBack();
  await leave.click();
  await expect(leave).toHaveCount(0);
  await expect(page.getByLabel('Text')).toHaveValue('Precious');

  await tab(page, 'home');
  await leave.click();
  await expectPath(page, '/main/home/first');
});

test('back leads out of a page, however many pages have turned in its frames', async ({ page }) => {
  await load(page, '/main/tools');
  await open(page, 'form');
  await page.evaluate(() => {
    const srcdoc = [1, 2, 3].map((id) => `<a href="about:srcdoc#${id}">${id}</a>`).join(' ');
    const frame = Object.assign(document.createElement('iframe'), { srcdoc });
    frame.style.cssText = 'position: absolute; top: 50%';
    document.body.append(frame);
  });
  for (const name of ['1', '2', '3']) {
    await page.frameLocator('iframe').getByRole('link', { name }).click();
  }

  // Who stays finds the frame as it was.
  await page.getByLabel('Text').fill('Precious');
  const left = back(page);
  await page.getByRole('button', { name: 'Stay' }).click();
  await left;
  await expectPath(page, '/main/tools/form');
  expect(await page.frames()[1].evaluate(() => location.hash)).toBe('#3');

  void back(page);
  await page.getByRole('button', { name: 'Leave', exact: true }).click();
  await expectPath(page, '/main/tools');

  // Browsers drop the oldest entries.
  await open(page, 'list');
  await page.frames()[1].evaluate(() => {
    for (let turned = 0; turned < 60; turned++) {
      location.hash = `#${turned}`;
    }
  });
  await headerBack(page);
  await expectPath(page, '/main/tools');
});

test('closing the window asks while there is unsaved input', async ({ page }) => {
  const questions: string[] = [];
  page.on('dialog', (dialog) => {
    questions.push(dialog.type());
    void dialog.accept();
  });
  await load(page, '/main/tools/form');
  await load(page);
  expect(questions).toEqual([]);
  await page.getByLabel('Text').pressSequentially('a');
  await load(page);
  expect(questions).toEqual(['beforeunload']);
});

for (const { where, list } of [
  { where: 'in a page of its own', list: '/main/tools/list' },
  { where: 'inside an inner tab', list: '/main/tools/course/5/first' },
]) {
  test(`an item stays beside or above its list when the window changes, ${where}`, async ({
    page,
  }) => {
    await page.setViewportSize(WIDE);
    await load(page, '/main/tools');
    await open(page, list);
    await expect(page.getByText('core.chooseitem')).toBeVisible();
    const item = (id: number) => page.getByRole('button', { name: `Item ${id}` });
    await item(1).click();
    await expectPath(page, `${list}/1`);
    await item(2).click();
    await expectPath(page, `${list}/2`);
    await expect(item(1)).toBeVisible();
    await expect(params(page)).toContainText('"2"');

    await page.setViewportSize(NARROW);
    await expect(item(1)).toBeHidden();
    await expect(params(page)).toContainText('"2"');
    await headerBack(page);
    await expectPath(page, list);
    await expect(item(1)).toBeVisible();
    await item(3).click();
    await expect(item(1)).toBeHidden();

    await page.setViewportSize(WIDE);
    await expect(item(1)).toBeVisible();
    await expect(params(page)).toContainText('"3"');
    await expect(page.locator('[data-params]:visible')).toHaveCount(2);
    expect(await back(page)).toBe(true);
  });
}

test('turning the device asks nothing, and keeps what was written beside a list', async ({
  page,
}) => {
  await page.setViewportSize(WIDE);
  await load(page, '/main/tools/list');
  await page.getByRole('button', { name: 'Edit' }).click();
  await page.getByLabel('Text').fill('Precious');
  await page.setViewportSize(NARROW);
  await expect(page.getByRole('button', { name: 'Item 1' })).toBeHidden();
  await expect(page.getByLabel('Text')).toHaveValue('Precious');
  await page.setViewportSize(WIDE);
  await expect(page.getByRole('button', { name: 'Item 1' })).toBeVisible();
  await expect(page.getByLabel('Text')).toHaveValue('Precious');
  await expect(page.locator('core-alert')).toHaveCount(0);
});

test('the way back works from a copied address and after a reload', async ({ page }) => {
  await load(page, '/main/tools/list/2');
  await headerBack(page);
  await expectPath(page, '/main/tools');
  await expect(page.locator('ion-back-button:visible')).toHaveCount(0);
  expect(await back(page)).toBe(false);

  await open(page, 'list');
  await page.getByRole('button', { name: 'Item 1' }).click();
  await expectPath(page, '/main/tools/list/1');
  await load(page);
  await headerBack(page);
  await expectPath(page, '/main/tools/list');
  await page.goForward();
  await expectPath(page, '/main/tools/list/1');
  await headerBack(page);
  await headerBack(page);
  await expectPath(page, '/main/tools');
});

test('inner pages hear when their outer page comes and goes', async ({ page }) => {
  await load(page, '/main/home/second');
  await expect(heard(page)).toHaveText('enter');
  await tab(page, 'tools');
  await expectPath(page, '/main/tools');
  await tab(page, 'home');
  await expect(heard(page)).toHaveText('enter leave enter');
  await innerTab(page, 'first').click();
  await expect(heard(page)).toHaveText('enter');

  // An open tab gets changed parameters.
  await expect(params(page)).toHaveText('{"name":"first"}');
  await page.getByRole('button', { name: 'Change' }).click();
  await expect(params(page)).toHaveText('{"name":"changed"}');
  await page.getByRole('tab', { name: 'first' }).press('ArrowRight');
  await expectPath(page, '/main/home/second');
  await expect(innerTab(page, 'second')).toBeFocused();
});

test('another account finds nothing of the one before', async ({ page }) => {
  await load(page, '/main/tools');
  await open(page, 'course/5', { params: { record: { secret: 1 } } });
  await expectPath(page, '/main/tools/course/5/first');
  const before = Number(await made(page).textContent());

  // A page of the other account: through the logout and the login screens to that page, once.
  await open(page, 'course/5', { siteId: 'two', params: { record: { own: true } } });
  await expectPath(page, '/main/home/course/5/first');
  expect(await page.evaluate(() => CoreNavigator.back())).toBe(true);
  await expectPath(page, '/main/home/first');
  const alive = await page.locator('[data-made]').allTextContents();
  expect(alive.filter((instance) => Number(instance) <= before)).toEqual([]);
  expect(await page.evaluate(() => JSON.stringify(sessionStorage))).not.toContain('secret');

  await page.goBack();
  await expectPath(page, '/main/home/first');
  await load(page);
  await expectPath(page, '/main/home/first');

  await page.evaluate(() => CoreSites.logout());
  await expectPath(page, '/login');
  await page.goBack();
  await expectPath(page, '/login');
  await expect(page.locator('page-main')).toHaveCount(0);

  // The login screens open again for another site, and the main menu doesn't lead back to them.
  for (const record of ['a', 'b']) {
    await page.evaluate(
      (site) => CoreNavigator.navigate('/login/credentials', { params: { record: site } }),
      record,
    );
    await expect(params(page)).toHaveText(JSON.stringify(record));
  }
  await page.evaluate(() => CoreSites.loadSite('three'));
  await page.evaluate(() =>
    CoreNavigator.navigateToSiteHome({ params: { redirectPath: 'course/6' } }),
  );
  await expectPath(page, '/main/home/course/6/first');
  await page.goBack();
  await expectPath(page, '/main/home/first');
  // Who taps twice is at the second entry before the app follows to the first.
  await page.evaluate(async () => {
    const nextMove = () =>
      new Promise((resolve) => addEventListener('popstate', resolve, { once: true }));
    const moves = nextMove().then(nextMove);
    history.back();
    setTimeout(() => history.back());
    await moves;
  });
  await expectPath(page, '/main/home/first');

  // A copied address has nothing to do with the entries before.
  await load(page, '/main/tools');
  await expectPath(page, '/main/tools');
});

test('the main menu follows a redirect once, and drops it from the address', async ({ page }) => {
  await load(
    page,
    '/main?redirectPath=user&redirectOptions={"params":{"userId":7}}&urlToOpen=https://a.b/c',
  );
  await expectPath(page, '/main/home/user;userId=7/profile');
  await expect(page).toHaveTitle('Opened https://a.b/c');
  expect(new URL(page.url()).search).toBe('');
  await load(page);
  await back(page);
  await expectPath(page, '/main/home/first');
  await tab(page, 'tools');
  await expectPath(page, '/main/tools');
});

test('paths open in the current tab, in their own, and with a page that follows', async ({
  page,
}) => {
  await load(page, '/main/tools');
  await open(page, 'list', { nextNavigation: { path: '2', options: { params: { record: [1] } } } });
  await expectPath(page, '/main/tools/list/2');
  await expect(params(page)).toContainText('[1]');
  await back(page);
  await expectPath(page, '/main/tools/list');
  // Also when the first page is shown already, but not past one that refuses to be left.
  const next = { params: { record: [2] }, nextNavigation: { path: '../form' } };
  await open(page, 'list', next);
  await expectPath(page, '/main/tools/form');
  await page.getByLabel('Text').fill('Precious');
  const isOpened = open(page, 'list', { nextNavigation: { path: '3' } });
  await page.getByRole('button', { name: 'Stay' }).click();
  expect(await isOpened).toBe(false);
  await expectPath(page, '/main/tools/form');
  await page.getByLabel('Text').fill('');

  await open(page, 'messages/user', { params: { userId: 3 } });
  await expectPath(page, '/main/messages/user;userId=3/profile');
  await open(page, '/home/second', { preferCurrentTab: false });
  await expectPath(page, '/main/home/second');
  await load(page, '/main/home/nowhere');
  await expectPath(page, '/main/home/first');

  await open(page, 'tools');
  await expectPath(page, '/main/home/tools');
  for (const [siteId, preferCurrentTab, path] of [
    ['two', true, '/main/home/tools'],
    ['three', false, '/main/tools'],
  ] as const) {
    await open(page, 'tools', { siteId, preferCurrentTab });
    await expectPath(page, path);
  }
});
