import type { Locator, Page } from '@playwright/test';

import type { DemoSiteControl } from '../../demo-site/control.ts';
import { signIn } from './sign-in.ts';

export const button = (page: Page | Locator, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).filter({ visible: true });

/** Signs somebody in, unless somebody is, and opens a course. */
export async function openCourse(
  page: Page,
  site: DemoSiteControl,
  courseId: number,
  name?: string,
): Promise<void> {
  await signInOnce(page, site, name);
  await page.goto(`/main/courses/course/${courseId}`);
}

/** Signs somebody in, unless somebody is, and opens an activity by the id of its module. */
export async function openActivity(
  page: Page,
  site: DemoSiteControl,
  cmid: number,
  name?: string,
): Promise<void> {
  await signInOnce(page, site, name);
  const { modname, course } = await site.callAs('teacher', 'core_course_get_module', { cmid });
  await page.goto(`/main/courses/mod_${modname}/${course}/${cmid}`);
}

async function signInOnce(page: Page, site: DemoSiteControl, name?: string): Promise<void> {
  if (page.url() === 'about:blank' || name) {
    await signIn(page, site, name);
  }
}
