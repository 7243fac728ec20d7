import type { Page } from '@playwright/test';

import { choose } from './support/controls.ts';
import { button, openActivity } from './support/course.ts';
import { signIn } from './support/sign-in.ts';
import { keepSilent } from './support/silence.ts';
import { expect, test } from './support/test.ts';

declare const tavrekServices: {
  CoreConfig: { set(name: string, value: string): Promise<void> };
  CoreSites: {
    getSite(): Promise<{ read(name: string, params: object, how: object): Promise<unknown> }>;
  };
};

const timeline = (page: Page) => page.locator('addon-block-timeline').filter({ visible: true });
const events = (page: Page) => timeline(page).locator('li').filter({ visible: true });
const recent = (page: Page) =>
  page.locator('addon-block-recentlyaccesseditems').filter({ visible: true }).locator('li');

const filter = (page: Page, option: string) =>
  choose(timeline(page), 'Filter your to-do list', option);

test('23 overdue tasks don’t hide the four of the next week, by dates and by courses', async ({
  page,
  site,
}) => {
  await signIn(page, site, 'manycourses');
  await page.goto('/');
  await filter(page, 'Next 7 days');
  await expect(events(page)).toHaveCount(4);
  await choose(timeline(page), 'Sort by', 'Sort by courses');
  await expect(timeline(page).locator('[data-course-id]')).toHaveCount(3);
  await expect(events(page)).toHaveCount(4);

  await filter(page, 'Overdue');
  await expect(events(page)).toHaveCount(21);
  await button(timeline(page), 'Load more').click();
  await expect(events(page)).toHaveCount(23);

  // Both choices stay.
  await page.reload();
  await expect(timeline(page).locator('[data-course-id]')).toHaveCount(3);
  await expect(events(page).first()).toContainText('Overdue');
});

test('the latest choice wins, and what can’t be read is not called done', async ({
  page,
  site,
}) => {
  await signIn(page, site);
  await site.fail('core_calendar_get_action_events_by_timesort', 'repair', {
    message: 'Back at noon.',
  });
  await page.goto('/');
  await expect(timeline(page)).toContainText('Back at noon.');
  await button(timeline(page), 'Try again').click();
  await expect(timeline(page)).toContainText('Three ways to live with salt');

  const silence = await keepSilent(page, /get_action_events_by_timesort/);
  const search = timeline(page).getByRole('searchbox');
  await search.fill('salt');
  await search.press('Enter');
  await search.fill('market');
  await search.press('Enter');
  await expect(events(page)).toHaveText([/An hour at the market/, /A day at the market/]);
  await silence.end();
  // Whatever the app makes of that answer, it has made of it before it gets the next one.
  await page.evaluate(async () => {
    const current = await tavrekServices.CoreSites.getSite();
    await current.read('core_site_get_time', {}, { getFromCache: false });
  });
  await expect(events(page)).toHaveText([/An hour at the market/, /A day at the market/]);

  // On phones, the text stays in sight, and covers nothing.
  await timeline(page).getByRole('heading', { name: 'To do' }).click();
  await timeline(page).locator('core-combobox.sort').click();
  await page.getByRole('radio', { name: 'Sort by courses' }).click();
  // A list that closes takes the focus back.
  await expect(page.locator('ion-popover')).toHaveCount(0);
  await expect(timeline(page).locator('[data-course-id]')).not.toHaveCount(0);
  await expect(timeline(page).locator('core-combobox.filter')).toBeVisible();
  await search.fill('');
  await expect(timeline(page)).toContainText('Three ways to live with salt');
});

test('a task leads to its activity, and is gone when it is done', async ({ page, site }) => {
  await signIn(page, site);
  await page.goto('/');
  const task = events(page).filter({ hasText: 'An hour at the market' });
  await button(task, /An hour at the market/).click();
  await expect(page).toHaveURL(/mod_page\/3\/300$/);
  await button(page, /^Mark as done/)
    .first()
    .click();
  await button(page, 'Back').click();
  await expect(events(page).first()).toBeVisible();
  await expect(task).toHaveCount(0);
});

test('very large letters push no task off the screen, nor the way to the next activity', async ({
  page,
  site,
}) => {
  await page.setViewportSize({ width: 360, height: 740 });
  await signIn(page, site);
  // Indonesian has longer words.
  await page.evaluate(() => tavrekServices.CoreConfig.set('current_language', 'id'));
  await page.goto('/');
  const task = events(page).filter({ hasText: 'Kumpulkan' }).first();
  await expect(task).toBeVisible();
  await page.evaluate(() => (document.documentElement.style.fontSize = '32px'));
  const { x, width } = (await task.boundingBox())!;
  expect(x + width).toBeLessThan(page.viewportSize()!.width);

  await task.getByRole('button').first().click();
  const arrows = page.locator('core-course-module-navigation ion-icon');
  await expect(arrows).toHaveCount(2);
  await expect(arrows.first()).toBeInViewport({ ratio: 0.99 });
  await expect(arrows.last()).toBeInViewport({ ratio: 0.99 });
});

test('what was opened last comes first, also after a visit elsewhere', async ({ page, site }) => {
  await openActivity(page, site, 100);
  const expectViews = (count: number) =>
    expect.poll(async () => (await site.calls('mod_page_view_page')).length).toBe(count);
  await expectViews(1);
  await page.goto('/');
  await expect(recent(page).first()).toContainText('How this course works');
  await button(recent(page), /Kebo Giro/).click();
  await expect(page).toHaveURL(/mod_page\/5\/513$/);
  await expectViews(2);
  await button(page, 'Back').click();
  await expect(recent(page).first()).toContainText('Kebo Giro');
});

test('blocks beside pages lead to the school’s main menu and to one’s own progress', async ({
  page,
  site,
}) => {
  await signIn(page, site);
  await page.goto('/main/home/site');
  await button(page, 'Announcements and more').click();
  const menu = page.locator('addon-block-sitemainmenu');
  // The news stand on the page itself.
  await expect(menu.getByRole('button')).toHaveText(['Bells and breaks']);
  await button(menu, /Bells and breaks/).click();
  await expect(page.getByText('Lessons begin at 7:00')).toBeVisible();

  await page.goto('/main/courses/course/2');
  await button(page, 'Announcements and more').click();
  await button(page, 'Are you done?').click();
  await expect(page).toHaveURL(/coursecompletion/);
  await expect(page.locator('ion-modal')).toHaveCount(0);

  await page.goto('/main/courses/course/2');
  await button(page, 'Announcements and more').click();
  await button(page, 'Search forums').click();
  await expect(page.getByRole('searchbox')).toBeVisible();
});
