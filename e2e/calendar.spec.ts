import type { Page } from '@playwright/test';

import type { DemoSiteControl } from '../demo-site/control.ts';
import { press } from './support/controls.ts';
import { signIn } from './support/sign-in.ts';
import { patience } from './support/slow-phone.ts';
import { swipe } from './support/swipe.ts';
import { expect, test } from './support/test.ts';

/** What the app offers to tests. */
declare const tavrekServices: {
  CoreDb: { app(): { select(sql: string): Promise<object[]> } };
  CoreNavigator: { navigateToSitePath(path: string): Promise<boolean> };
};

const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name }).filter({ visible: true });
/** The large title: for a moment, a page's header shows it as well. */
const heading = (page: Page, name: string | RegExp) =>
  page.getByRole('heading', { name }).filter({ visible: true }).last();
const field = (page: Page, name: string) =>
  page.getByRole('textbox', { name }).filter({ visible: true });

const day = (days: number) => {
  const date = new Date();
  date.setDate(date.getDate() + days);
  return date;
};
const inWords = (date: Date) =>
  [
    date.toLocaleDateString('en', { weekday: 'long' }),
    `${date.getDate()} ${date.toLocaleDateString('en', { month: 'long' })} ${date.getFullYear()}`,
  ].join(', ');

async function choose(page: Page, entry: string): Promise<void> {
  await button(page, 'Options').click();
  await page.getByRole('menuitem', { name: entry, exact: true }).click();
}

const eventsNamed = async (site: DemoSiteControl, name: string, who = 'student') => {
  const period = { timestart: 0, timeend: 1e10 };
  const { events } = await site.callAs(who, 'core_calendar_get_events', period);
  return events.filter((event) => event.name === name);
};

test('a month leads to its days and events, and shows as many as there is room for', async ({
  page,
  site,
}) => {
  await page.setViewportSize({ width: 1280, height: 800 });
  await signIn(page, site);
  const five = day(11);
  await page.goto(`/main/calendar/index;year=${five.getFullYear()};month=${five.getMonth() + 1}`);
  const placeOf = (date: Date) =>
    page.locator('td').filter({ has: page.getByRole('button', { name: inWords(date) }) });
  await expect(placeOf(five)).toContainText('Lari pagi');
  await expect(placeOf(five).locator('.event')).toHaveCount(3);
  await expect(placeOf(five)).toContainText('2 more');
  if (day(12).getMonth() === five.getMonth()) {
    await expect(placeOf(day(12)).locator('.event')).toHaveCount(4);
    await expect(placeOf(day(12))).not.toContainText('more');
  }

  await button(page, 'Filter').click();
  await page.getByRole('switch', { name: 'Your own events' }).click();
  await expect(page.getByText('Lari pagi')).toHaveCount(0);
  await page.getByRole('switch', { name: 'Your own events' }).click();
  await button(page, 'Close').click();

  await button(page, inWords(five)).click();
  await expect(heading(page, inWords(five))).toBeVisible();
  await expect(page.locator('addon-calendar-events-list li')).toHaveCount(5);
  await button(page, 'Next day').click();
  await expect(heading(page, inWords(day(12)))).toBeVisible();
  await button(page, 'Next day').click();
  await expect(page.getByText('Nothing planned').filter({ visible: true })).toBeVisible();
});

test('one swipes from event to event of a day, and what is due leads to its activity', async ({
  page,
  site,
}) => {
  await signIn(page, site);
  const [due] = await eventsNamed(site, 'An hour at the market is due');
  const date = new Date(due.timestart * 1000);
  await page.goto(
    `/main/calendar/day;year=${date.getFullYear()};month=${date.getMonth() + 1};day=${date.getDate()}`,
  );
  await button(page, /Boat trip/).click();
  await expect(page.getByText('Rhizophora', { exact: true })).toBeVisible();
  await swipe(page, 'page-addon-calendar-event ion-content', 'left');
  await expect(heading(page, due.name)).toBeVisible();
  await page.getByRole('link', { name: 'Open the activity' }).click();
  await expect(heading(page, 'An hour at the market')).toBeVisible();
});

test('an event of a series changes alone, and is deleted with the others', async ({
  page,
  site,
}) => {
  await signIn(page, site);
  const [first] = await eventsNamed(site, 'Badminton');
  await page.goto(`/main/calendar/event/${first.id}`);
  await expect(page.getByText('GOR Cempaka')).toBeVisible();
  await choose(page, 'Edit');
  await field(page, 'Title').fill('Badminton with Lia');
  await page.getByRole('radio', { name: 'Change this event only' }).click();
  await button(page, 'Save').click();
  await expect(heading(page, 'Badminton with Lia')).toBeVisible();
  expect(await eventsNamed(site, 'Badminton')).toHaveLength(4);

  await choose(page, 'Delete');
  await page.getByRole('radio', { name: 'All events of the series' }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).click();
  await expect(page.getByText('The event was deleted.')).toBeVisible();
  expect(await eventsNamed(site, 'Badminton')).toHaveLength(0);
});

test('an event is written down before the site has told what it allows, and keeps what was typed', async ({
  page,
  site,
}) => {
  await signIn(page, site, 'teacher');
  await site.delay('core_calendar_get_allowed_event_types', 12_000 * patience);
  await page.goto('/main/calendar/edit/0');
  await field(page, 'Title').fill('Choir');
  // Teachers who wait for the site begin with an event for a course.
  await expect(page.getByText('For whom: Only me')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Only me' })).toBeVisible();
  await expect(field(page, 'Title')).toHaveValue('Choir');
});

test('a site that can’t be reached hides neither what is stored nor one’s own plans', async ({
  page,
  site,
}) => {
  await signIn(page, site);
  await page.goto('/main/calendar/index;upcoming=true');
  await button(page, /Badminton/)
    .first()
    .waitFor();
  await site.setUnreachable(true);
  await page.reload();
  await button(page, /Badminton/)
    .first()
    .click();
  await expect(page.getByText('GOR Cempaka')).toBeVisible();

  // Half a year ahead, which was never read.
  const far = new Date(new Date().getFullYear() + 1, new Date().getMonth(), 10, 9);
  const ofDay = `year=${far.getFullYear()};month=${far.getMonth() + 1};day=10`;
  await page.goto(`/main/calendar/edit/0;timestamp=${far.getTime()}`);
  await field(page, 'Title').fill('Far away');
  await button(page, 'Save').click();
  await expect(field(page, 'Title')).toHaveCount(0);
  await page.goto(`/main/calendar/day;${ofDay}`);
  await expect(button(page, /Far away/)).toBeVisible();
  // The days beside it say so, too.
  const notice = page
    .getByText('You see only what you have planned')
    .filter({ visible: true })
    .first();
  await expect(notice).toBeVisible();
  await button(page, 'Next day').click();
  await expect(notice).toBeVisible();
  await expect(page.getByText('Nothing planned').filter({ visible: true })).toHaveCount(0);
  await page.goto(`/main/calendar/index;${ofDay}`);
  await expect(notice).toBeVisible();
  await expect(page.getByRole('alertdialog')).toHaveCount(0);
});

test.describe('without a connection', () => {
  test.use({ isInstalled: true });

  test('a week is planned: new, changed and deleted events show at once, and reach the site later', async ({
    page,
    site,
    context,
  }) => {
    // Many steps, and busy machines are slow.
    test.slow();
    await signIn(page, site);
    const [dentist] = await eventsNamed(site, 'Dentist');
    await page.goto('/main/calendar/day');
    await button(page, /Dentist/).click();
    await expect(heading(page, 'Dentist')).toBeVisible();
    await page.locator('page-addon-calendar-event ion-back-button').click();

    await context.setOffline(true);
    await button(page, 'New event').click();
    await field(page, 'Title').fill('Study with Made');
    await page.getByRole('checkbox', { name: 'Every week' }).click();
    const repeats = page.getByRole('spinbutton', { name: 'For how many weeks' });
    const save = async () => {
      // While somebody scrolls down to a field, the button makes room. It is back at the end.
      await page.mouse.wheel(0, 5000);
      await button(page, 'Save').click();
    };
    await repeats.fill('');
    await save();
    await page.getByRole('alertdialog').getByRole('button', { name: 'OK' }).click();
    await repeats.fill('3');
    await save();
    await expect(button(page, /Study with Made.*Not sent yet/)).toBeVisible();

    await button(page, /Dentist/).click();
    await choose(page, 'Delete');
    await page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).click();
    await expect(page.getByText('Waiting to be deleted')).toBeVisible();
    await button(page, 'Restore').click();
    await choose(page, 'Edit');
    // Longer than a line, and without a blank.
    const place = 'https://video.example/j/89876543210?pwd=aBcDeFgHiJkLmNoPqRsTuVwXyZ0123456789';
    await field(page, 'Place').fill(place);
    await button(page, 'Save').click();
    await expect(page.getByText(place)).toBeInViewport({ ratio: 1 });
    expect(await eventsNamed(site, 'Study with Made')).toHaveLength(0);

    await context.setOffline(false);
    await expect.poll(async () => (await eventsNamed(site, 'Study with Made')).length).toBe(3);
    await expect
      .poll(async () => (await eventsNamed(site, 'Dentist')).map(({ location }) => location))
      .toEqual([place]);
    expect((await eventsNamed(site, 'Dentist'))[0].id).toBe(dentist.id);
  });
});

test('an event that waits leaves once its form is closed', async ({ page, site }) => {
  await signIn(page, site);
  await page.goto('/main/calendar/day');
  await site.setUnreachable(true);
  await button(page, 'New event').click();
  await field(page, 'Title').fill('Buy paint');
  await button(page, 'Save').click();
  await button(page, /Buy paint.*Not sent yet/).click();
  await expect(page.locator('page-addon-calendar-day')).toBeHidden();
  await choose(page, 'Edit');
  await expect(field(page, 'Title')).toHaveValue('Buy paint');
  await site.setUnreachable(false);
  await press(page, 'Back');
  await expect.poll(async () => (await eventsNamed(site, 'Buy paint')).length).toBe(1);
});

test('an event that is sent while its form opens goes on as the site’s event', async ({
  page,
  site,
  context,
}) => {
  await signIn(page, site);
  await page.goto('/main/calendar/index;upcoming=true');
  await button(page, 'New event').click();
  await field(page, 'Title').waitFor();
  await context.setOffline(true);
  await field(page, 'Title').fill('Buy paint');
  await button(page, 'Save').click();
  await button(page, /Buy paint.*Not sent yet/).click();
  await expect(heading(page, 'Buy paint')).toBeVisible();
  await expect(page.locator('page-addon-calendar-index')).toBeHidden();

  await site.delay('core_calendar_create_event', 2000);
  await context.setOffline(false);
  await button(page, 'Options').click();
  await page.getByRole('menuitem', { name: 'Synchronise now' }).click();
  await page.getByRole('menuitem', { name: 'Edit' }).click();
  await expect(field(page, 'Title')).toHaveValue('Buy paint');
  await field(page, 'Title').fill('Buy blue paint');
  await button(page, 'Save').click();
  await expect(heading(page, 'Buy blue paint')).toBeVisible();
  await expect.poll(async () => (await eventsNamed(site, 'Buy blue paint')).length).toBe(1);
  expect(await eventsNamed(site, 'Buy paint')).toHaveLength(0);
});

test('what the site refuses stays in the form, and a teacher plans for a group', async ({
  page,
  site,
}) => {
  await signIn(page, site, 'teacher');
  await page.goto('/main/calendar/edit/0');
  await field(page, 'Title').fill('Skip school');
  const select = async (name: string, option: string | RegExp) => {
    await page.locator(`ion-select[formcontrolname=${name}]`).click();
    await page.locator('ion-action-sheet').getByText(option).last().click();
    await expect(page.locator('ion-action-sheet')).toHaveCount(0);
  };
  await select('eventtype', 'Group');
  await button(page, 'Save').click();
  await expect(page.getByRole('alertdialog')).toContainText('Choose a course');
  await page.getByRole('alertdialog').getByRole('button', { name: 'OK' }).click();
  await select('groupcourseid', /Biology 11/);
  await select('groupid', 'Rhizophora');
  await button(page, 'Save').click();
  await expect(page.getByRole('alertdialog')).toContainText('doesn’t take that name');
  await page.getByRole('alertdialog').getByRole('button', { name: 'OK' }).click();
  await field(page, 'Title').fill('Meet at the boat');
  await button(page, 'Save').click();
  await expect.poll(async () => (await eventsNamed(site, 'Meet at the boat')).length).toBe(1);
  expect(await eventsNamed(site, 'Meet at the boat', 'student2')).toHaveLength(0);

  // The course of the calendar’s filter is chosen from the start.
  await page.goto('/main/calendar/edit/0;courseId=2');
  await select('eventtype', 'Group');
  await select('groupid', 'Rhizophora');
});

test('the form names the course of an event also to those who don’t take part there', async ({
  page,
  site,
}) => {
  await signIn(page, site, 'admin');
  await page.goto('/main/calendar/edit/33');
  await expect(page.locator('ion-select[formcontrolname=courseid]')).toContainText('Biology 11');
});

test.describe('overnight', () => {
  test.use({ ownProfile: true });

  test('"Tomorrow" becomes "Today" while the app stays open, also without a connection', async ({
    page,
    site,
  }) => {
    const noon = day(1).setHours(12, 0, 0, 0) / 1000;
    await site.callAs('student', 'core_calendar_create_event', {
      ...{ name: 'Choir', eventtype: 'user', timestart: noon, location: '', timezone: 'UTC' },
      ...{ description: { text: '', format: 1, itemid: 0 }, duration: 0, repeat: false },
    });
    await page.clock.install({ time: day(0).setHours(21, 0, 0, 0) });
    await signIn(page, site);
    await page.goto('/main/calendar/index?upcoming=true');
    const dayOfChoir = page.locator('section').filter({ has: button(page, /Choir/) });
    await expect(dayOfChoir.getByRole('heading')).toHaveText('Tomorrow');
    await button(page, /Choir/).click();
    await expect(page.getByText('Tomorrow, 12:00')).toBeVisible();

    await site.setUnreachable(true);
    await page.clock.fastForward('10:00:00');
    await expect(page.getByText('Today, 12:00')).toBeVisible();
    await button(page, 'Back').click();
    await expect(dayOfChoir.getByRole('heading')).toHaveText('Today');
    await expect(page.locator('page-addon-calendar-event')).toHaveCount(0);
    await choose(page, 'Month');
    await expect(page.locator('td.today button.day')).toHaveText(`${day(1).getDate()}`);
  });
});

test.describe('reminders', () => {
  test.use({ ownProfile: true });

  test('come once, at the time chosen, and lead to their event', async ({ page, server, site }) => {
    // Reminders only want somebody who is there: the real worker would first store the whole app.
    server.replaced.set('sw.js', '');
    // The browser of the tests never shows notifications.
    await page.addInitScript(() => {
      Object.defineProperty(Notification, 'permission', { get: () => 'granted' });
      ServiceWorkerRegistration.prototype.showNotification = async (title, options) => {
        const shown = JSON.parse(localStorage.getItem('shown') ?? '[]');
        localStorage.setItem('shown', JSON.stringify([...shown, { title, data: options?.data }]));
      };
    });
    const shown = async () => {
      const all: { title: string }[] = await page.evaluate(() =>
        JSON.parse(localStorage.getItem('shown') ?? '[]'),
      );
      // Something else may begin meanwhile.
      return all.map(({ title }) => title).filter((title) => title.startsWith('Leave for '));
    };
    const planned = () =>
      page.evaluate(() =>
        tavrekServices.CoreDb.app().select('select title from local_notifications'),
      );
    await page.clock.install();

    await signIn(page, site);
    await page.goto('/main/calendar/calendar-settings');
    await page.getByText('Remind me of events').click();
    const menu = page.getByRole('dialog', { name: 'Remind me' });
    await menu.getByRole('button', { name: 'At that time' }).click();
    // The menu has the same words before the choice is stored.
    await expect(page.locator('page-addon-calendar-settings')).toContainText('At that time');
    await page.evaluate(async () => void (await navigator.serviceWorker.ready));

    const waitForEvent = async (name: string) => {
      const { id } = await site.callAs('student', 'core_calendar_create_event', {
        name,
        eventtype: 'user',
        timestart: (await page.evaluate(() => Math.floor(Date.now() / 1000))) + 300,
        description: { text: '', format: 1, itemid: 0 },
        location: '',
        duration: 0,
        repeat: false,
        timezone: 'UTC',
      });
      await page.evaluate(
        (path) => tavrekServices.CoreNavigator.navigateToSitePath(path),
        `calendar/event/${id}`,
      );
      await expect(heading(page, name)).toBeVisible();
      await expect.poll(planned).toContainEqual({ title: name });
      await page.clock.fastForward('05:00');
    };
    await waitForEvent('Leave for school');
    await expect.poll(shown).toEqual(['Leave for school']);

    // A tap leaves its data here: the app may not be running.
    await page.evaluate(async () => {
      const all: { title: string; data: object }[] = JSON.parse(localStorage.getItem('shown')!);
      const { data } = all.find(({ title }) => title === 'Leave for school')!;
      const cache = await caches.open('notifications');
      await cache.put('tapped', new Response(JSON.stringify(data)));
    });
    await page.goto('/main/more');
    await expect(heading(page, 'Leave for school')).toBeVisible();
    await waitForEvent('Leave for home');
    await expect.poll(shown).toEqual(['Leave for school', 'Leave for home']);
  });
});
