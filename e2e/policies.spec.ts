import { button } from './support/course.ts';
import { signIn } from './support/sign-in.ts';
import { expect, test } from './support/test.ts';

test('whoever has policies to answer does so first, and may change their mind later', async ({
  page,
  site,
}) => {
  await signIn(page, site, 'newrules');
  await page.goto('/main/calendar');
  for (const step of [1, 2, 3]) {
    await expect(page.getByText(`Policy ${step} of 3`).first()).toBeVisible();
    await button(page, 'Next').click();
  }
  await button(page, 'Continue').click();
  await expect(page.getByText('An answer is needed')).toHaveCount(3);
  expect(await site.calls('tool_policy_set_acceptances_status')).toEqual([]);

  await page.getByRole('checkbox', { name: /How we treat each other/ }).click();
  await page.getByRole('checkbox', { name: /What the school keeps/ }).click();
  await page.getByRole('radio', { name: /I don't agree/ }).click();
  await button(page, 'Continue').click();
  // This one is agreed to by itself.
  await expect(page.getByRole('heading', { name: 'Exams on your own device' })).toBeVisible();
  await expect(button(page, 'Continue')).toBeDisabled();
  await page.getByRole('checkbox').click();
  await button(page, 'Continue').click();
  await expect(page).toHaveURL(/\/main\/calendar/);

  await page.goto('/main/home/policy/acceptances');
  await button(page, 'Expand: Photos of school life').click();
  await expect(page.getByText('Declined')).toBeVisible();
  await button(page, 'Accept: Photos of school life').click();
  await expect(button(page, 'Take back the agreement: Photos of school life')).toBeVisible();
});

test('a site that insists on an answer but asks nothing ends in a message, and an address signs nobody out', async ({
  page,
  site,
}) => {
  await signIn(page, site);
  await page.goto('/policy/sitepolicy?siteId=other');
  await expect(page).toHaveURL(/\/main\/home/);
  await site.changePerson('student', { condition: 'policynotagreed' });
  await page.goto('/main/calendar');
  await expect(page.getByText('shows none')).toBeVisible();
  await button(page, 'Try again').click();
  await expect(page.getByText('shows none')).toBeVisible();
  await button(page, 'Sign out').click();
  await expect(page).toHaveURL(/login\/sites/);
});

test('one policy at an address shows in the page unless it is a PDF; closing signs out', async ({
  page,
  site,
  oldSite,
}) => {
  await signIn(page, site, 'rulespage');
  await page.goto('/main/home');
  const frame = page.locator('core-iframe iframe');
  await expect(frame.contentFrame().getByText('Be kind, also in writing')).toBeVisible();
  await button(page, 'Cancel').click();
  await expect(page).toHaveURL(/login\/sites/);
  // Nobody else can agree in their place.
  await page.locator('core-sites-list').getByRole('button').click();
  await expect(page.getByRole('textbox', { name: 'Password' })).toBeVisible();

  await signIn(page, site, 'rulespdf');
  await page.goto('/main/home');
  await expect(page.getByRole('link', { name: 'Read the policy' })).toHaveAttribute('href', /pdf$/);
  await expect(frame).toHaveCount(0);
  await button(page, 'Cancel').click();
  await expect(page).toHaveURL(/login\/sites/);

  await signIn(page, oldSite, 'newrules');
  await page.goto('/main/home');
  await expect(page.getByRole('link', { name: 'Read the policy' })).toBeVisible();
  await page.getByRole('checkbox', { name: 'I have read the policy of this site' }).click();
  await button(page, 'Continue').click();
  await expect(page).toHaveURL(/\/main\/home/);
  await expect(page.getByText('My courses').first()).toBeVisible();
});
