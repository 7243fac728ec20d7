import type { Locator, Page } from '@playwright/test';

import type { DemoSiteControl } from '../../demo-site/control.ts';
import { SPECIAL_CASES, specialStudent } from '../../demo-site/courses/special-cases.ts';
import { signIn } from './sign-in.ts';

export const button = (page: Page | Locator, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).filter({ visible: true });

/** Whom the tests sign in when they don't say: the odd cases have a student of their own. */
const studentOf = (courseId: number) =>
  courseId === SPECIAL_CASES ? specialStudent.username : 'student';
const signedIn = new WeakMap<Page, string>();

/** Signs somebody in, unless somebody is, and opens a course. */
export async function openCourse(
  page: Page,
  site: DemoSiteControl,
  courseId: number,
  name?: string,
): Promise<void> {
  await signInOnce(page, site, courseId, name);
  await page.goto(`/main/courses/course/${courseId}`);
}

/** Signs somebody in, unless somebody is, and opens an activity by the id of its module. */
export async function openActivity(
  page: Page,
  site: DemoSiteControl,
  cmid: number,
  name?: string,
): Promise<void> {
  const { modname, course } = await site.callAs('admin', 'core_course_get_module', { cmid });
  await signInOnce(page, site, course, name);
  await page.goto(`/main/courses/mod_${modname}/${course}/${cmid}`);
}

async function signInOnce(
  page: Page,
  site: DemoSiteControl,
  courseId: number,
  name?: string,
): Promise<void> {
  const student = studentOf(courseId);
  const isOther = signedIn.has(page) && signedIn.get(page) !== student;
  if (name || isOther || page.url() === 'about:blank') {
    await signIn(page, site, name ?? student);
    signedIn.delete(page);
    if (!name) {
      signedIn.set(page, student);
    }
  }
}
