import type { Page } from '@playwright/test';

import { press } from './support/controls.ts';
import { signIn } from './support/sign-in.ts';
import { swipe } from './support/swipe.ts';
import { expect, test } from './support/test.ts';

const heading = (page: Page, name: string) =>
  page.getByRole('main').getByRole('heading', { name, exact: true }).filter({ visible: true });

test('a teacher follows a link to what a learner can do, and on to an activity, also offline', async ({
  page,
  site,
}) => {
  const address = `${site.url}/admin/tool/lp/user_competency_in_course.php?courseid=11&competencyid=3&userid=4`;
  await site.callAs('student', 'core_message_send_message', {
    userid: 3,
    text: `Is this enough? ${address}`,
    clientid: 'question',
  });
  await signIn(page, site, 'teacher');

  const visit = async () => {
    await page.goto('/main/messages/discussion/user/4');
    await page.getByRole('link', { name: /user_competency/ }).click();
    await expect(heading(page, 'Asks questions that can be answered')).toBeVisible();
    await expect(page.getByText('Siti Rahmawati').filter({ visible: true }).first()).toBeVisible();
    await expect(page.getByText('Taken over from the biology olympiad')).toBeVisible();
    await page.getByRole('link', { name: 'From the spring to the sea' }).click();
    await expect(page.getByText(/rises on Mount Pangrango/)).toBeVisible();
    await press(page, 'Back');
    await expect(heading(page, 'Asks questions that can be answered')).toBeVisible();
  };
  await visit();
  await site.setUnreachable(true);
  await visit();
});

test('somebody looks at their plans, and at what they still have to learn', async ({
  page,
  site,
}) => {
  await signIn(page, site);
  await site.fail('tool_lp_data_for_plans_page', 'servererror');
  await page.goto('/main/home/learningplans');
  await press(page, 'Try again');
  await expect(page.locator('page-addon-competency-planlist ion-item')).toHaveCount(5);

  // A finished plan keeps the rating of its day.
  await press(page, /Sciences in class 10/);
  await expect(page.getByText('1 of 2 reached')).toBeVisible();
  await press(page, /Measures with care/);
  await expect(page.locator('page-addon-competency-competency')).toContainText('With help');
  // No finger moves a page that is still coming in.
  await expect(page.locator('page-addon-competency-plan')).toBeHidden();
  await swipe(page, 'page-addon-competency-competency ion-content', 'left');
  await expect(page.getByText('without reading from a sheet')).toBeVisible();

  // The list around it can't be read, but the competency can.
  await site.fail('tool_lp_data_for_plan_page', 'servererror', { times: Infinity });
  await page.goto('/main/home/learningplans/1/plan/3');
  await expect(page.getByText('Being reviewed')).toBeVisible();
  await press(page, 'Sciences');
  await expect(page.getByText('How the world works.')).toBeVisible();
  await press(page, 'Back');
  await expect(page.getByText('Being reviewed')).toBeVisible();
});

test('where there is room, plans and competencies open beside their lists', async ({
  page,
  site,
}) => {
  await page.setViewportSize({ width: 1280, height: 800 });
  await signIn(page, site);
  await page.goto('/main/home/learningplans');
  const lists = page.locator('core-split-view > .list').filter({ visible: true });
  const item = page.getByRole('main').filter({ visible: true });
  await lists.getByText('Sciences in class 10').click();
  await expect(item).toContainText('1 of 2 reached');
  await item.getByText('Measures with care').click();
  await expect(lists.locator('ion-item')).toHaveCount(2);
  await expect(item).toContainText('Done with the course “Chemistry 11”');
  await lists.getByText('Speaks in front of others').click();
  await expect(item).toContainText('without reading from a sheet');
  await press(page, 'Back');
  await expect(lists.locator('ion-item')).toHaveCount(5);
  await expect(item).toContainText('1 of 2 reached');
});
