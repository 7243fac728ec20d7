import type { Page } from '@playwright/test';

import { press } from './support/controls.ts';
import { signIn } from './support/sign-in.ts';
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
  await press(page, 'Sciences in class 10');
  await expect(page.getByText('1 of 2 reached')).toBeVisible();
  await press(page, 'Measures with care');
  await expect(page.locator('page-addon-competency-competency')).toContainText('With help');

  // The list around it can't be read, but the competency can.
  await site.fail('tool_lp_data_for_plan_page', 'servererror', { times: Infinity });
  await page.goto('/main/home/learningplans/1/plan/3');
  await expect(page.getByText('Under way')).toBeVisible();
  await press(page, 'Sciences');
  await expect(page.getByText('How the world works.')).toBeVisible();
  await press(page, 'Back');
  await expect(page.getByText('Under way')).toBeVisible();
});
