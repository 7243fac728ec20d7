import { NgModule } from '@angular/core';

import { backToCourse } from '@/services/course/back-to-course';
import { provideCourseTab } from '@/services/delegates/course-tab';
import { provideLink } from '@/services/delegates/link';
import { hasCourseOption } from '@/services/delegates/site-needs';
import { CoreUserDelegateContext } from '@/services/delegates/user-delegate';
import { provideUserEntry } from '@/services/delegates/user-entry';
import { providePages } from '@/services/navigation/feature-pages';
import { CoreNavigator } from '@/services/navigation/navigator';

const PAGE = 'coursecompletion';

const entry = {
  name: 'AddonCourseCompletion',
  title: 'addon.coursecompletion.coursecompletion',
  class: 'addon-coursecompletion-handler',
  needs: 'core_completion_get_course_completion_status',
  courseOption: 'completion',
};

const component = () => import('./report-page').then((m) => m.AddonCourseCompletionReportPage);
const canSeeAllGrades = async (courseId = 0) =>
  (await import('@/services/grades/grades')).CoreGrades.canSeeAllGrades(courseId);

/** How far people are in a course. */
@NgModule({
  providers: [
    providePages({ [PAGE]: component }, backToCourse),
    // Those who teach find it on the profiles of their students.
    provideCourseTab({
      ...entry,
      page: PAGE,
      priority: 200,
      component,
      isEnabledForCourse: async ({ id }) => !(await canSeeAllGrades(id)),
    }),
    provideUserEntry({
      ...entry,
      icon: 'fas-list-check',
      priority: 350,
      contexts: [CoreUserDelegateContext.COURSE],
      isEnabledFor: ({ isOwn, courseId }) => isOwn || canSeeAllGrades(courseId),
      open: ({ user, courseId }) =>
        CoreNavigator.navigateToSitePath(PAGE, { params: { courseId, userId: user.id } }),
    }),
    provideLink({
      name: 'AddonCourseCompletionStatusLinkHandler',
      pattern: /\/blocks\/completionstatus\/details\.php.*[?&]course=\d+/,
      needs: entry.needs,
      isEnabled: ({ id, siteId }) => hasCourseOption(id('course'), entry.courseOption, siteId),
      open: ({ id, show }) => show(PAGE, { courseId: id('course'), userId: id('user') }),
    }),
  ],
})
export class AddonCourseCompletionModule {}
