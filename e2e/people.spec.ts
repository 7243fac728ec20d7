import type { Page } from '@playwright/test';

import { signIn } from './support/sign-in.ts';
import { keepSilent } from './support/silence.ts';
import { swipe } from './support/swipe.ts';
import { expect, test } from './support/test.ts';

const person = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const profile = (page: Page, name: string) =>
  page
    .locator('page-core-user-profile:not(.ion-page-hidden)')
    .getByRole('heading', { name })
    .last();
const searchBox = (page: Page) => page.getByPlaceholder('Search for a person');

async function openParticipants(page: Page): Promise<void> {
  await page.goto('/main/courses/course/2');
  await page.getByRole('tab', { name: 'Participants' }).click();
  await expect(person(page, 'Abimanyu Prakoso')).toBeVisible();
}

test('somebody is found in a course, and a swipe leads to the next one found', async ({
  page,
  site,
}) => {
  await signIn(page, site, 'teacher');
  await openParticipants(page);
  await expect(page.getByText('Last here: never').first()).toBeVisible();

  // People type on while the site searches, and see what the last text has found.
  const silence = await keepSilent(page, /core_user_search_participants/);
  await searchBox(page).fill('abi');
  await page.keyboard.press('Enter');
  await silence.begun;
  await searchBox(page).fill('sa');
  await page.keyboard.press('Enter');
  await expect(person(page, 'Budi Santoso')).toBeVisible();
  await silence.end();
  await expect(person(page, 'Abimanyu Prakoso')).toBeHidden();
  await person(page, 'Budi Santoso').click();
  await expect(profile(page, 'Budi Santoso')).toBeVisible();
  await expect(page.getByText('Roles: Teacher')).toBeVisible();
  await swipe(page, 'page-core-user-profile ion-content', 'left');
  await expect(profile(page, 'Citra Permatasari')).toBeVisible();

  await page.getByRole('button', { name: 'Back' }).click();
  await searchBox(page).fill('nobody of that name');
  await page.keyboard.press('Enter');
  await expect(page.getByRole('alert')).toHaveText('Nothing found.');
});

test('the profile says who is gone, away or not in the course', async ({ page, site }) => {
  await signIn(page, site, 'teacher');
  const notices = [
    [8, 'This account is suspended.', true],
    [99, 'This account has been deleted.', false],
    [41, "This person doesn't take part in this course.", false],
  ] as const;
  for (const [userId, notice, isShown] of notices) {
    await page.goto(`/main/home/user/profile;userId=${userId};courseId=2`);
    await expect(page.getByText(notice)).toBeVisible();
    await expect(page.getByText('About this person')).toBeVisible({ visible: isShown });
  }
});

test('a list that can’t be read says why and can be tried again; old sites have no search', async ({
  page,
  oldSite,
}) => {
  await signIn(page, oldSite, 'student');
  await oldSite.fail('core_user_get_participants', 'invalidrecord', {
    message: 'The list is gone.',
  });
  await page.goto('/main/courses/course/2/participants');
  await expect(page.getByText('The list is gone.')).toBeVisible();
  await expect(searchBox(page)).toBeHidden();
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect(person(page, 'Abimanyu Prakoso')).toBeVisible();
  // Students don't see who is suspended.
  await expect(person(page, 'Agus Setiawan')).toBeHidden();
});
