import { button, openCourse } from './support/course.ts';
import { expect, test } from './support/test.ts';

test('a window that is enlarged to read leaves room for questions and courses, and a keyboard for its field', async ({
  page,
  site,
}) => {
  // That of a laptop at 400 %.
  await page.setViewportSize({ width: 320, height: 256 });
  await page.goto('/gallery/dialogs');
  await button(page, 'Choices').click();
  await expect(page.getByText('This event repeats every week.')).toBeVisible();
  await page.keyboard.press('Escape');

  await openCourse(page, site, 2, 'student');
  await expect(page.locator('core-course-module h3 button').first()).toBeInViewport({ ratio: 0.9 });

  await page.setViewportSize({ width: 640, height: 360 });
  await page.goto('/main/calendar/edit/0');
  const field = page.getByRole('textbox', { name: 'Place' });
  await field.click();
  await page.setViewportSize({ width: 640, height: 160 });
  await field.scrollIntoViewIfNeeded();
  await expect(field).toBeInViewport({ ratio: 0.9 });
});
