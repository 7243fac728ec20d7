import { TestBed } from '@angular/core/testing';

import type { CoreCourseProvider } from '@/services/course/course';
import { TestAccounts } from '@/testing/accounts';
import { makeModule } from '@/testing/courses';
import { getCourseServices } from './for-plugins';

it('has scripts of plug-ins read a module anew, or as it is stored', async () => {
  const accounts = new TestAccounts();
  await accounts.signIn('https://school.example');
  const module = makeModule(7);
  accounts.sites.answers.core_course_get_module = () => ({ ...module });
  const { CoreCourseProvider } = await getCourseServices();
  const course = TestBed.inject(CoreCourseProvider) as {
    getModule(cmId: number, ...place: unknown[]): ReturnType<CoreCourseProvider['getModule']>;
  };
  const nameOf = async (...place: unknown[]) => (await course.getModule(7, 2, ...place)).name;
  expect(await nameOf()).toBe('Module 7');

  module.name = 'Another name';
  expect(await nameOf(null, true)).toBe('Module 7');
  expect(await nameOf(null, false, true)).toBe('Another name');
});
