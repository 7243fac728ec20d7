import { NgModule, provideAppInitializer } from '@angular/core';

import { CORE_MY_COURSES_ROUTES } from '@/services/course/my-courses';
import { provideLink } from '@/services/delegates/link';
import { CoreMainMenuDelegate } from '@/services/delegates/main-menu-delegate';
import { provideMenuPageRoutes } from '@/services/delegates/menu-page';
import { provideReminderTap } from '@/services/reminders/reminder-tap';
import { CoreSites } from '@/services/sites/sites';
import {
  CoreCoursesMyCoursesMainMenuHandler,
  CoreCoursesMyCoursesMainMenuHandlerService,
} from '../my-courses/my-courses-handler';

const loadOpenCourse = async () => (await import('./open-course')).openCourse;

/** The person's courses, and all others of the site. */
@NgModule({
  providers: [
    provideMenuPageRoutes({
      page: CoreCoursesMyCoursesMainMenuHandlerService.PAGE_NAME,
      routes: () => import('./courses-lazy.module').then((m) => m.CoreCoursesLazyModule),
    }),
    {
      provide: CORE_MY_COURSES_ROUTES,
      useValue: () =>
        import('../my-courses/my-courses-lazy.module').then((m) => m.CoreCoursesMyLazyModule),
    },
    provideAppInitializer(() =>
      CoreMainMenuDelegate.registerHandler(CoreCoursesMyCoursesMainMenuHandler),
    ),
    // To a course, and to the page on which people join it. Both open the course for those who take part.
    provideLink({
      name: 'CoreCoursesCourseLinkHandler',
      pattern: /\/(course\/view|enrol\/index)\.php.*[?&]id=\d+/,
      // The front page is a course too, with links of its own.
      isEnabled: async ({ id, siteId }) =>
        !!id('id') && id('id') !== (await CoreSites.getSite(siteId)).getSiteHomeId(),
      open: async ({ id, siteId }) => (await loadOpenCourse())(id('id')!, siteId, id('section')),
    }),
    // To a category, to all courses, or to those of the person.
    provideLink({
      name: 'CoreCoursesIndexLinkHandler',
      pattern: /\/(course\/index|my\/courses)\.php/,
      open: ({ url, id, show }) =>
        show(
          url.includes('/my/courses.php')
            ? 'courses/my'
            : `courses/categories/${id('categoryid') ?? 'root'}`,
        ),
    }),
    // Of when a course begins or ends.
    provideReminderTap({
      component: 'course',
      open: async ({ siteId, data }) =>
        (await loadOpenCourse())(Number(data?.['instanceId']), siteId),
    }),
  ],
})
export class CoreCoursesModule {}
