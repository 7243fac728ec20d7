import type { Page } from '@playwright/test';

import { accessibilityFaults } from './support/accessibility.ts';
import { button } from './support/course.ts';
import { readKept } from './support/kept.ts';
import { signInWithPlugins } from './support/plugins.ts';
import { signIn } from './support/sign-in.ts';
import { expect, test } from './support/test.ts';

test.use({ isInstalled: true });

const shown = (page: Page, text: string | RegExp) => page.getByText(text).filter({ visible: true });
const alert = (page: Page) => page.getByRole('alertdialog');
const expectAccessible = async (page: Page) => expect(await accessibilityFaults(page)).toEqual([]);

test('plug-ins draw a course, a block, a field and a classroom, and developers find them', async ({
  page,
  site,
  context,
}) => {
  test.slow();
  await site.configure({ withoutFunctions: ['mod_bigbluebuttonbn_get_bigbluebuttonbn'] });
  await signInWithPlugins(page, site);

  await page.goto('/main/courses/course/34');
  await expect(shown(page, 'Stop 1 of 3')).toBeVisible();
  await button(page, 'Next').click();
  await expect(shown(page, '3 minutes from the last one')).toBeVisible();
  await expectAccessible(page);
  await shown(page, 'The mango tree').click();
  await expect(shown(page, 'planted it in 1987')).toBeVisible();
  await page.goBack();
  await expect(shown(page, 'Stop 2 of 3')).toBeVisible();
  await context.setOffline(true);
  await page.reload();
  await expect(shown(page, 'Stop 1 of 3')).toBeVisible();
  await context.setOffline(false);

  await page.goto('/main/courses/course/38');
  await button(page, 'Announcements and more').click();
  await expect(shown(page, 'Last watered by Made')).toBeVisible();
  await button(page, 'I have watered the beds').click();
  await expect(shown(page, 'Last watered by Siti')).toBeVisible();
  await button(page, 'I have watered the beds').click();
  await expect(alert(page)).toContainText('The beds are still wet.');

  await page.goto('/main/courses/user/about?userId=5&courseId=38');
  await expect(page.locator('core-site-plugins-user-profile-field')).toContainText(
    /Looks after\s*Bed 5 of 6/,
  );

  await page.goto('/main/courses/mod_bigbluebuttonbn/11/2600');
  await expect(shown(page, 'and type 2600')).toBeVisible();

  await page.goto('/settings/about/deviceinfo/dev');
  await expect(shown(page, 'trail (format_trail)')).toBeVisible();
  await page.getByRole('switch', { name: 'Enable site plugin styles' }).click();
  await expect(page.locator('#siteplugin-format_trail')).toHaveAttribute('media', 'disabled');
});

test('a quiz of plug-ins keeps its answers through a reload without a connection', async ({
  page,
  site,
  context,
}) => {
  test.slow();
  const steps = page.locator('core-site-plugins-question li');
  const guess = page.getByRole('radio', { name: 'I’m guessing' });
  const signature = page.getByRole('textbox', { name: 'Sign with your first name' });
  await signInWithPlugins(page, site);
  await page.goto('/main/courses/mod_quiz/38/1190');
  await button(page, 'Take the quiz').click();
  await signature.fill('Made');
  await button(page, 'Start attempt').click();
  await expect(alert(page)).toContainText('your own first name');
  await button(alert(page), 'OK').click();
  await expect(signature).toHaveValue('Made');
  await signature.fill('Siti');
  await button(page, 'Start attempt').click();

  await expect(steps).toContainText(['Leaves', 'Pods', 'Flowers', 'Root']);
  await expectAccessible(page);
  await context.setOffline(true);
  for (const step of ['Root', 'Root', 'Root', 'Flowers']) {
    await button(page, `Move up: ${step}`).click();
  }
  await guess.first().click();
  await page.getByRole('radio', { name: 'False' }).click();
  await expect.poll(() => readKept(page)).toContain('"False"');
  await page.reload();
  await expect(steps).toContainText(['Root', 'Leaves', 'Flowers', 'Pods']);
  await expect(guess.first()).toBeChecked();
  await context.setOffline(false);

  await button(page, 'Submit').click();
  await button(page, 'Submit all and finish').click();
  await button(alert(page), 'Submit').click();
  await expect(button(page, 'Take the quiz again')).toBeVisible();
  // Half of four marks for the guess, and one.
  const read = () => site.callAs('student', 'mod_quiz_get_quiz', { cmid: 1190 });
  await expect.poll(async () => (await read()).attempts[0].sumgrades).toBe(3);
  await page.goto(`/main/courses/mod_quiz/38/1190/review/${(await read()).attempts[0].id}`);
  await expect(steps).toContainText(['Root', 'Leaves', 'Flowers', 'Pods']);
  await expect(guess.first()).toBeDisabled();
});

test('parts of an assignment survive a reload, wait for a connection, and reach the site', async ({
  page,
  site,
  context,
}) => {
  test.slow();
  const week = page.getByRole('spinbutton', { name: 'Week 2' });
  const status = (name: string) =>
    site.callAs(name, 'mod_assign_get_submission_status', { assignid: 90 });
  await signInWithPlugins(page, site);
  await page.goto('/main/courses/mod_assign/38/1090');
  await button(page, 'Start your work').click();
  await page.getByRole('textbox', { name: 'Plant' }).fill('Long bean');
  await week.fill('999');
  await button(page, 'Save').click();
  await expect(alert(page)).toContainText('from 0 to 300');
  await button(alert(page), 'OK').click();
  await week.fill('12');
  await expectAccessible(page);

  await context.setOffline(true);
  await page.reload();
  await expect(week).toHaveValue('12');
  await button(page, 'Save').click();
  await expect(shown(page, 'Week 2: 12 cm')).toBeVisible();
  await expect(shown(page, 'Not sent').first()).toBeVisible();
  await context.setOffline(false);
  await expect
    .poll(async () => (await status('student')).lastattempt?.submission?.plugins[0].data)
    .toEqual({ plant: 'Long bean', weeks: [null, 12, null] });

  await signIn(page, site, 'teacher');
  // The app starts anew for the other account, at a moment of its own.
  await expect(async () => {
    await page.goto('/main/courses/mod_assign/38/1090/submission/4');
    await expect(shown(page, 'Week 2: 12 cm')).toBeVisible();
  }).toPass();
  await page.getByRole('tab', { name: 'Grade' }).click();
  const point = page.getByRole('checkbox', { name: 'Measured each week' });
  await point.click();
  await page.reload();
  await page.getByRole('tab', { name: 'Grade' }).click();
  await expect(point).toBeChecked();
  await button(page, /^(Save|Done)$/).click();
  await expect
    .poll(async () => (await status('student')).feedback?.plugins[1].data)
    .toEqual({ regular: true, explained: false });
});
