/*
 * Sends links through the delegate, as the app does, and checks the path that the navigator is
 * given. The site's answers are set up in each run, and the navigation itself is replaced by a
 * spy.
 */
import { NgModule } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { CoreContentLinksDelegate } from '@/services/delegates/links/links-delegate';
import { CORE_FEATURES } from '@/services/features/features';
import { CoreNavigator } from '@/services/navigation/navigator';
import { TestAccounts } from '@/testing/accounts';
import { makeCourse } from '@/testing/courses';
import { CoreCoursesDashboardModule } from '../dashboard/dashboard.module';
import { CoreCoursesModule } from './courses.module';

@NgModule({ imports: [CoreCoursesModule, CoreCoursesDashboardModule] })
class Features {}

const SCHOOL = 'https://school.example';

// The person takes part in course 2 alone. Links to it therefore open the course, while a link to
// course 9 leads to its summary.
it.each([
  ['/course/view.php?id=2&section=3', 'course/2'],
  ['/enrol/index.php?id=2', 'course/2'],
  ['/course/view.php?id=9', 'course/9/summary'],
  ['/course/index.php?categoryid=4', 'courses/categories/4'],
  ['/course/index.php', 'courses/categories/root'],
  ['/my/courses.php', 'courses/my'],
  ['/my/', 'home/dashboard'],
  ['/my/index.php?edit=1', 'home/dashboard'],
  // The front page has links of its own.
  ['/course/view.php?id=1', undefined],
  ['/course/view.php?id=2/../../private', undefined],
])('%s leads to %s', async (link, path) => {
  TestBed.configureTestingModule({
    providers: [{ provide: CORE_FEATURES, useValue: async () => Features }],
  });
  const accounts = new TestAccounts();
  accounts.sites.answers.core_course_get_user_courses = () => [makeCourse(2)];
  // Whatever course is asked for exists, so course 9 is found although it isn't among the person's
  // own.
  accounts.sites.answers.core_course_get_courses_by_field = ({ value }) => [
    makeCourse(Number(value)),
  ];
  await accounts.signIn(SCHOOL);
  const navigate = vi.spyOn(CoreNavigator, 'navigateToSitePath').mockResolvedValue(true);

  const [action] = await CoreContentLinksDelegate.getActionsFor(SCHOOL + link);
  // Where no handler takes the link there is no action. The navigator isn't called then, and the
  // path is undefined as expected.
  await action?.action(action.sites[0]);
  expect(navigate.mock.lastCall?.[0]).toBe(path);
});
