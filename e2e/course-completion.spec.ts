import { signIn } from './support/sign-in.ts';
import { expect, test } from './support/test.ts';

test('a student sees what is left to do in a course, and says when they are done', async ({
  page,
  site,
}) => {
  await signIn(page, site, 'student');
  await page.goto('/main/courses/course/2');
  await page.getByRole('tab', { name: 'Progress' }).click();
  await expect(page.getByText('In progress')).toBeVisible();
  await site.callAs('student', 'core_completion_update_manual', { cmid: 120, completed: true });

  const complete = page.getByRole('button', { name: 'Mark the course as done' });
  await site.fail('core_completion_mark_course_self_completed', 'nopermissions', {
    message: 'Not today.',
  });
  await complete.click();
  await page.getByRole('button', { name: 'OK' }).click();
  await complete.click();
  await expect(page.getByRole('definition').first()).toHaveText('Done');
  await expect(complete).toBeHidden();
});

test('a teacher sees how far a student is, and that nobody follows the teacher', async ({
  page,
  site,
}) => {
  await signIn(page, site, 'teacher');
  await page.goto('/main/courses/course/2/participants/4');
  await page.getByRole('button', { name: 'Progress' }).click();
  await expect(page.getByText('In progress')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Mark the course as done' })).toBeHidden();

  await page.goto('/main/home/coursecompletion;courseId=2');
  await expect(page.getByText("Progress in this course isn't followed")).toBeVisible();
});
