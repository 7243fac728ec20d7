/*
 * Registers the competency pages with the app: routes in the main menu, a course tab, two entries
 * for users, and handlers for links into the site. Pages, service and link parsing come in through
 * dynamic imports, so registering loads none of them. The constants at the top are shared between
 * registrations, so that tabs, entries and links agree on names and on the site function they
 * need.
 */
import { NgModule } from '@angular/core';

import { backToCourse } from '@/services/course/back-to-course';
import { provideCourseTab } from '@/services/delegates/course-tab';
import { type CoreLink, provideLink } from '@/services/delegates/link';
import { CoreUserDelegateContext } from '@/services/delegates/user-delegate';
import { provideUserEntry } from '@/services/delegates/user-entry';
import { CoreNavigator } from '@/services/navigation/navigator';
import { provideMainMenuTabRoutes } from '@/services/navigation/route-registries';
import { courseCompetenciesPath, learningPlansPath } from './pages';

/**
 * Ties registrations together: the course tab is registered under this name, and the link to a
 * course passes the same string as `selectedTab`.
 */
const NAME = 'AddonCompetency';
/**
 * Spread into both the course tab and the user entry, so a change here reaches both. The links
 * about courses take only `needs` from it.
 */
const inCourses = {
  name: NAME,
  title: 'addon.competency.competencies',
  priority: 300,
  needs: 'core_competency_get_all_in_course',
  courseOption: 'competencies',
};

/**
 * The name comes out as `AddonCompetencyLearningPlan`. The link handler for plans builds its
 * `feature` from it, so renaming it changes that too.
 */
const plans = { name: `${NAME}LearningPlan`, needs: 'tool_lp_data_for_plans_page' };

const loadService = async () => (await import('./competency')).AddonCompetency;

/** Opens what the site shows on a page of its own. */
const provideCompetencyLink = (link: Omit<CoreLink, 'open'>) =>
  provideLink({
    ...link,
    // The pattern only preselects by address. A link that matches is still turned down when
    // `pathOfLink` finds no page for it.
    isEnabled: async (followed) => !!(await import('./links')).pathOfLink(followed),
    // The `!` relies on `isEnabled` having found a path for the same link.
    open: async (followed) => followed.show((await import('./links')).pathOfLink(followed)!),
  });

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
        data: { backTo: backToCourse },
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
      // An answer is an object, so `!!` gives true even for a course without competencies. A
      // refusal rejects the promise instead of giving false.
      isEnabledFor: async ({ user, courseId }) =>
        !!(await (await loadService()).getCourseCompetencies(courseId!, user.id)),
      open: ({ user, courseId }) =>
        CoreNavigator.navigateToSitePath(courseCompetenciesPath(courseId!, user.id)),
    }),
    provideUserEntry({
      ...plans,
      icon: 'fas-route',
      title: 'addon.competency.userplans',
      priority: 300,
      contexts: [CoreUserDelegateContext.USER_MENU, CoreUserDelegateContext.SITE],
      // One's own entry needs no request. For others an empty list of plans is truthy as well, so
      // only a failing read keeps this from being true.
      isEnabledFor: async ({ user, isOwn }) =>
        isOwn || !!(await (await loadService()).getLearningPlans(user.id)),
      // One's own plans are opened without an id, which the service takes to mean the person who
      // is signed in.
      open: ({ user, isOwn }) =>
        CoreNavigator.navigateToSitePath(learningPlansPath(isOwn ? undefined : user.id)),
    }),
    provideCompetencyLink({
      name: `${NAME}PlanLinkHandler`,
      pattern: /\/admin\/tool\/lp\/(plans|plan|user_competency_in_plan)\.php/,
      feature: `CoreUserDelegate_${plans.name}`,
      needs: plans.needs,
    }),
    provideCompetencyLink({
      name: `${NAME}LinkHandler`,
      pattern: /\/admin\/tool\/lp\/user_competency(_in_course)?\.php/,
      feature: `CoreCourseOptionsDelegate_${NAME}`,
      needs: inCourses.needs,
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
