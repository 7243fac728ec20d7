import { CoreSites } from '@/services/sites/sites';
import { TestAccounts } from '@/testing/accounts';
import { makeCourse } from '@/testing/courses';
import { readSummary } from './read-summary';

const FUNCTIONS = ['core_enrol_get_course_methods', 'core_course_get_user_administration_options'];
const forGuests = { id: 1, courseid: 5, type: 'guest', name: '', isopen: true, needskey: true };

afterEach(() => vi.unstubAllGlobals());

it.each([
  ['administrators', { userissiteadmin: true }, false, [forGuests], true, false],
  ['managers', {}, true, [forGuests], true, false],
  ['managers, also where nobody can join,', {}, true, [], true, false],
  ['others', {}, false, [forGuests], true, true],
  ['others, where nobody can join,', {}, false, [], false, false],
])('lets %s into a course', async (_, info, update, methods, canAccessCourse, needsPassword) => {
  const accounts = new TestAccounts();
  Object.assign(accounts.sites.answers, {
    core_course_get_user_courses: () => [],
    core_course_get_courses_by_field: () => [makeCourse(5)],
    core_enrol_get_course_methods: () => methods,
    core_course_get_user_administration_options: () => [{ courseid: 5, options: { update } }],
  });
  await accounts.signIn('https://school.example', { ...info, functions: FUNCTIONS });

  const summary = await readSummary(5, undefined, CoreSites.getRequiredCurrentSite(), {});
  expect(summary.canAccessCourse).toBe(canAccessCourse);
  expect(!!summary.guestMethod?.needskey).toBe(needsPassword);
});
