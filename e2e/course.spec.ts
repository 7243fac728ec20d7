import type { Locator, Page } from '@playwright/test';

import { accessibilityFaults } from './support/accessibility.ts';
import { signIn } from './support/sign-in.ts';
import { patience } from './support/slow-phone.ts';
import { expect, test } from './support/test.ts';

const button = (page: Page | Locator, name: string) =>
  page.getByRole('button', { name, exact: true });
const activity = (page: Page, name: string) =>
  page.locator('core-course-module').filter({ hasText: name, visible: true });

/** Pulls the page down to refresh it. */
async function pull(page: Page): Promise<void> {
  await page
    .locator('ion-content')
    .last()
    .evaluate((content) => (content as unknown as { scrollToTop(): void }).scrollToTop());
  await page.mouse.move(200, 250);
  await page.mouse.down();
  await page.mouse.move(200, 750, { steps: 15 });
  await page.mouse.up();
}

const READING = 'Three ways to live with salt';
const DONE = `Done: ${READING}. Tap to take the mark back.`;

test.describe('with the app installed', () => {
  test.use({ isInstalled: true });

  test('a course opens; somebody reads a page, marks it as done, and reads on offline', async ({
    page,
    site,
  }) => {
    test.slow();
    await signIn(page, site);
    await page.goto('/main/courses');
    await button(page, 'Favourite: Biology 11: Life in the mangroves').click();
    await expect(page).toHaveURL(/\/course\/2\/contents$/);
    await expect(button(page, `${READING}, Page`)).toBeVisible();
    expect(await accessibilityFaults(page)).toEqual([]);

    await button(page, 'General').click();
    await expect(button(page, 'How this course works, Page')).toBeHidden();

    // Two quick taps are one.
    await button(page, `Mark as done: ${READING}`).dblclick();
    await expect(button(page, DONE)).toBeVisible();

    await button(page, `${READING}, Page`).click();
    await expect(page).toHaveURL(/\/mod_page\/2\/120$/);
    await expect(page.getByText('Lick a leaf of each.')).toBeVisible();
    await expect(button(page, DONE)).toHaveCount(1);
    expect(await accessibilityFaults(page)).toEqual([]);

    await page.getByRole('button', { name: /^Previous/ }).click();
    await expect(page.getByText('We meet twice a week')).toBeVisible();
    await page.getByRole('button', { name: /^Next/ }).click();
    await expect(page.getByText('Lick a leaf of each.')).toBeVisible();

    await site.setUnreachable(true);
    await page.reload();
    await expect(page.getByText('Lick a leaf of each.')).toBeVisible();
    await button(page, 'Back').click();
    await expect(page).toHaveURL(/\/course\/2\/contents$/);
    await expect(button(page, DONE)).toBeVisible();
    await expect(button(page, 'How this course works, Page')).toBeHidden();
  });

  test('a downloaded course is there offline; marks made there are sent later', async ({
    page,
    context,
    site,
  }) => {
    test.slow();
    await signIn(page, site);
    await page.goto('/main/courses');
    await button(page, 'Options: Biology 11: Life in the mangroves').click();
    await page.getByText('Download course').click();
    await expect(page.getByText('On this device').first()).toBeVisible({
      timeout: 45_000 * patience,
    });

    await context.setOffline(true);
    await page.goto('/main/courses/course/2');
    await expect(activity(page, READING).getByLabel('Downloaded')).toBeVisible();
    const picture = page.getByRole('img', { name: /^Three mangrove trees/ });
    await expect(picture).toHaveAttribute('src', /\/_files\//);
    await button(page, `Mark as done: ${READING}`).click();
    await expect(activity(page, READING).getByRole('img', { name: 'Not sent yet' })).toBeVisible();
    await page.goto('/main/courses/mod_page/2/120');
    await expect(page.getByText('Lick a leaf of each.')).toBeVisible();
    await expect(page.locator('addon-mod-page-index img').first()).toHaveAttribute(
      'src',
      /\/_files\//,
    );
    await expect(button(page, DONE)).toBeVisible();

    await page.goto('/main/courses/course/2');
    await expect(button(page, DONE)).toBeVisible();
    await context.setOffline(false);
    const isDone = async () => {
      const contents = await site.callAs('student', 'core_course_get_module', { cmid: 120 });
      return contents.completiondata?.state;
    };
    await expect.poll(isDone).toBe(1);
    await expect(
      activity(page, READING).getByRole('img', { name: /Not sent yet|Being sent/ }),
    ).toBeHidden();
  });
});

test('every state of an activity has its sign, and says what to do', async ({ page, site }) => {
  await signIn(page, site, 'special');
  await page.goto('/main/courses/course/8');
  const item = (name: string) => activity(page, name).first();

  await page.getByRole('heading', { name: 'Every state' }).scrollIntoViewIfNeeded();
  await item('Marked by the teacher').scrollIntoViewIfNeeded();
  await expect(
    button(
      page,
      'Done: Marked by the teacher, marked by Ratna Wulandari. Tap to take the mark back.',
    ),
  ).toBeVisible();
  await expect(item('Counted as done')).toContainText('Marked as done by Ratna Wulandari');
  await expect(item('Opens in two weeks')).toContainText('Opens on');
  await expect(item('With dates')).toContainText('Due:');
  await expect(page.getByText('Hidden from students')).toHaveCount(0);
  await expect(page.getByText('Only by its link')).toHaveCount(0);

  // Reading it is what completes it.
  await expect(item('Done by reading it')).toContainText('To do: Read it');
  await item('Done by reading it').getByText('One page, and no more.').click();
  await expect(page.getByText('That was all.')).toBeVisible();
  const information = page.locator('core-course-module-info');
  await expect(information).toContainText('Done: Read it');
  // Only the table below scrolls.
  await expect(information.getByText('One page, and no more.')).toBeInViewport({ ratio: 1 });
  await expect(button(page, 'Back')).toHaveCount(1);
  await button(page, 'Back').click();
  await expect(item('Done by reading it')).toContainText('Done: Read it');
  await expect(item('Done by reading it')).toContainText('You were here last');
});

test('activities that the app can’t show open on the site; what can’t be read says why', async ({
  page,
  site,
}) => {
  await signIn(page, site, 'admin');
  await page.goto('/main/courses/course/8');
  await page.getByRole('button', { name: /^A crossword that no app knows/ }).click();
  await expect(page).toHaveURL(/\/8\/805\/module-preview$/);
  const opened = page.waitForEvent('popup');
  await page.getByRole('link', { name: 'Open in browser' }).click();
  await opened;

  await signIn(page, site);
  await site.fail('core_course_get_contents', 'repair', { message: 'Back at noon.' });
  await page.goto('/main/courses/course/2');
  await expect(page.getByText('Back at noon.')).toBeVisible();
  await button(page, 'Try again').click();
  await expect(button(page, `${READING}, Page`)).toBeVisible();
});

test('a long course opens at this week; its contents lead anywhere, also one section at a time', async ({
  page,
  site,
}) => {
  await signIn(page, site);
  const contents = page.locator('core-course-course-index');
  await page.goto('/main/courses/course/31');
  await expect(button(page, 'Listen first: On the bus, Page')).toBeInViewport();

  await button(page, 'Contents').click();
  await contents.getByRole('button', { name: /^Week 28: Plans/ }).click();
  await expect(button(page, 'Listen first: Plans, Page')).toBeInViewport();

  // Whoever only has a look reads on where they were.
  const lastRead = page.getByText('Read: Food');
  await lastRead.scrollIntoViewIfNeeded();
  await button(page, 'Contents').click();
  await button(contents, 'Close').click();
  await button(page, 'Contents').click();
  await expect(lastRead).toBeInViewport();

  await contents.getByText('Show one section at a time').click();
  await contents.getByRole('button', { name: /^Week 3: The weather/ }).click();
  await expect(button(page, 'Read: The weather, Page')).toBeVisible();
  await expect(page.getByText('Read: Food')).toHaveCount(0);
  await button(page, 'Week 4: Food').click();
  await expect(button(page, 'Listen first: Food, Page')).toBeInViewport();
  await page.reload();
  await expect(page.getByText('Read: On the bus')).toBeVisible();
  await expect(page.getByText('Read: Food')).toHaveCount(0);

  await button(page, 'Contents').click();
  await contents.getByText('Show one section at a time').click();
  await page.keyboard.press('Escape');
  await expect(page.getByText('Read: Food')).toBeVisible();
});

test('a section is downloaded as a whole, shows what has changed since, and is brought up to date', async ({
  page,
  site,
}) => {
  const changing = activity(page, 'New every ten minutes');
  await signIn(page, site, 'special');
  await page.goto('/main/courses/course/8');
  await page.getByRole('heading', { name: 'Every state' }).scrollIntoViewIfNeeded();
  await button(page, 'Download: Every state').click();
  await expect(changing.getByLabel('Downloaded')).toBeVisible();

  await site.moveClock(700);
  await pull(page);
  await expect(changing.getByLabel('There is a newer version on the site')).toBeVisible();
  await button(page, 'Refresh: Every state').click();
  await expect(changing.getByLabel('Downloaded')).toBeVisible();
});
