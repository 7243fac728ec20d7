import { NgModule } from '@angular/core';

import { provideCourseTab } from '@/services/delegates/course-tab';
import { provideLink } from '@/services/delegates/link';
import { CoreUserDelegateContext } from '@/services/delegates/user-delegate';
import { provideUserEntry } from '@/services/delegates/user-entry';
import { CoreNavigator } from '@/services/navigation/navigator';
import { provideMainMenuTabRoutes } from '@/services/navigation/route-registries';
import { courseCompetenciesPath, learningPlansPath } from './pages';

const NAME = 'AddonCompetency';
const inCourses = {
  name: NAME,
  title: 'addon.competency.competencies',
  priority: 300,
  needs: 'core_competency_get_all_in_course',
  courseOption: 'competencies',
};

const loadService = async () => (await import('./competency')).AddonCompetency;
const loadLinks = () => import('./links');

/** What people are to learn, in their plans and in courses. */
@NgModule({
  providers: [
    provideMainMenuTabRoutes(() => [
      {
        path: 'learningplans',
        loadChildren: () =>
          import('./learning-plans-lazy.module').then(
            (m) => m.AddonCompetencyLearningPlansLazyModule,
          ),
      },
      {
        path: 'coursecompetencies/:courseId',
        loadChildren: () =>
          import('./course-details-lazy.module').then(
            (m) => m.AddonCompetencyCourseDetailsLazyModule,
          ),
      },
      {
        path: 'competency/:competencyId/summary',
        loadComponent: () =>
          import('./competency/summary-page').then((m) => m.AddonCompetencyCompetencySummaryPage),
      },
    ]),
    provideCourseTab({
      ...inCourses,
      page: 'competencies',
      component: () =>
        import('./course/course-competencies-page').then(
          (m) => m.AddonCompetencyCourseCompetenciesPage,
        ),
    }),
    // Those who teach see their learners' own. The site refuses others.
    provideUserEntry({
      ...inCourses,
      icon: 'fas-list-check',
      contexts: [CoreUserDelegateContext.COURSE],
      isEnabledFor: async ({ user, courseId }) =>
        !!(await (await loadService()).getCourseCompetencies(courseId!, user.id)),
      open: ({ user, courseId }) =>
        CoreNavigator.navigateToSitePath(courseCompetenciesPath(courseId!, user.id)),
    }),
    provideUserEntry({
      name: `${NAME}LearningPlan`,
      icon: 'fas-route',
      title: 'addon.competency.userplans',
      priority: 300,
      contexts: [CoreUserDelegateContext.USER_MENU, CoreUserDelegateContext.SITE],
      needs: 'tool_lp_data_for_plans_page',
      isEnabledFor: async ({ user, isOwn }) =>
        isOwn || !!(await (await loadService()).getLearningPlans(user.id)),
      open: ({ user, isOwn }) =>
        CoreNavigator.navigateToSitePath(learningPlansPath(isOwn ? undefined : user.id)),
    }),
    provideLink({
      name: `${NAME}LinkHandler`,
      pattern: /\/admin\/tool\/lp\/(plans|plan|user_competency(_in_(plan|course))?)\.php/,
      feature: `CoreUserDelegate_${NAME}LearningPlan`,
      needs: 'tool_lp_data_for_plans_page',
      isEnabled: async (link) => !!(await loadLinks()).pathOfLink(link),
      open: async (link) => link.show((await loadLinks()).pathOfLink(link)!),
    }),
    provideLink({
      name: `${NAME}CourseLinkHandler`,
      pattern: /\/admin\/tool\/lp\/coursecompetencies\.php.*[?&]courseid=\d+/,
      feature: `CoreCourseOptionsDelegate_${NAME}`,
      needs: inCourses.needs,
      open: ({ id, show }) => show(`course/${id('courseid')}`, { selectedTab: NAME }),
    }),
  ],
})
export class AddonCompetencyModule {}
