import { NgModule } from '@angular/core';

import { provideCourseTab } from '@/services/delegates/course-tab';
import { provideLink } from '@/services/delegates/link';
import { hasCourseOption } from '@/services/delegates/site-needs';
import { CoreUserDelegateContext } from '@/services/delegates/user-delegate';
import { provideUserEntry } from '@/services/delegates/user-entry';
import { CoreNavigator } from '@/services/navigation/navigator';
import { provideMainMenuTabRoutes } from '@/services/navigation/route-registries';
import { participantsTabRoutes } from '@/users/participants/participants-routes';

const PAGE = 'grades';
const OWN_GRADES = 'grades';
const ALL_GRADES = 'allgrades';

const entry = {
  name: 'CoreGrades',
  title: 'core.grades.grades',
  priority: 400,
  needs: 'gradereport_user_get_grades_table',
  courseOption: 'grades',
};

const loadCoursePage = () => import('./course/course-page').then((m) => m.CoreGradesCoursePage);
const everybodys = participantsTabRoutes(ALL_GRADES, { loadComponent: loadCoursePage });

const canSeeAllGrades = async (courseId = 0) =>
  (await import('@/services/grades/grades')).CoreGrades.canSeeAllGrades(courseId);
const loadHelper = async () => (await import('@/services/grades/grades-helper')).CoreGradesHelper;

/** What people have got for their work: their own, and for those who teach, everybody's. */
@NgModule({
  providers: [
    provideMainMenuTabRoutes(() => [
      {
        path: PAGE,
        loadChildren: () =>
          import('./grades-lazy.module').then((m) => m.CoreGradesCoursesLazyModule),
      },
    ]),
    provideCourseTab({
      ...entry,
      page: OWN_GRADES,
      class: 'core-grades-course-handler',
      getData: async ({ id }) => ({ page: (await canSeeAllGrades(id)) ? ALL_GRADES : OWN_GRADES }),
      routes: {
        children: [
          { path: OWN_GRADES, loadComponent: loadCoursePage, data: { isCourseTab: true } },
          ...everybodys.children,
        ],
        siblings: everybodys.siblings,
      },
    }),
    // On profiles in a course those of the person, elsewhere one's own.
    provideUserEntry({
      ...entry,
      icon: 'fas-chart-bar',
      class: 'core-grades-user-handler',
      isEnabledFor: async ({ isOwn, context, courseId }) =>
        isOwn || (context === CoreUserDelegateContext.COURSE && canSeeAllGrades(courseId)),
      open: async ({ user, context, courseId }) =>
        context === CoreUserDelegateContext.COURSE && courseId
          ? (await loadHelper()).goToGrades(courseId, user.id)
          : CoreNavigator.navigateToSitePath(PAGE),
    }),
    provideLink({
      name: 'CoreGradesLinkHandler',
      pattern: /\/grade\/report\/(user|grader|overview)(\/index\.php|\/?$|\/?\?)/,
      isEnabled: async ({ url, id, siteId }) =>
        url.includes('/overview') || hasCourseOption(id('id'), entry.courseOption, siteId),
      open: async ({ url, id, show, siteId }) =>
        url.includes('/overview')
          ? show(PAGE)
          : (await loadHelper()).goToGrades(id('id')!, id('userid'), undefined, siteId),
    }),
  ],
})
export class CoreGradesModule {}
