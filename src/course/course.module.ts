import { NgModule, provideAppInitializer } from '@angular/core';

import {
  CORE_COURSE_CONTENTS_PAGE_NAME,
  CORE_COURSE_MODULE_REMINDERS,
  CORE_COURSE_PAGE_NAME,
  CoreCourse,
} from '@/services/course/course';
import { CORE_COURSE_SUMMARY } from '@/services/course/summary';
import { CoreCourseFormatDelegate } from '@/services/delegates/courses/course-format-delegate';
import { CoreCourseModulePrefetchDelegate } from '@/services/delegates/courses/course-module-prefetch-delegate';
import { providePeriodicWork } from '@/services/delegates/cron/provide-periodic-work';
import { CoreTagAreaDelegate } from '@/services/delegates/tag-area-delegate';
import { buildRegExpUrlMatcher } from '@/services/navigation/route-helpers';
import {
  provideCourseTabRoutes,
  provideMainMenuTabRoutes,
} from '@/services/navigation/route-registries';
import { provideReminderTap } from '@/services/reminders/reminder-tap';
import { CoreCourseFormatWeeksHandler } from './contents/weeks-handler';
import {
  courseDownloadCronHandler,
  courseLogCronHandler,
  courseSyncCronHandler,
} from './cron-handlers';
import { preloadCoursePage } from './preload';
import { CoreCourseFormatSingleActivityHandler } from './single-activity/single-activity-handler';
import { courseModulesTagArea, courseTagArea } from './tags/tag-areas';

/** A course opened from inside another one has "deep" in its path, as in "course/deep/5". */
const COURSE_PATH = new RegExp(`^${CORE_COURSE_PAGE_NAME}(/deep)*(?![^/])`);

/** The pages of a course, which open in the tab where the person is. */
@NgModule({
  providers: [
    provideMainMenuTabRoutes(() => [
      {
        matcher: buildRegExpUrlMatcher(COURSE_PATH),
        loadChildren: () => import('./course-lazy.module').then((m) => m.CoreCourseLazyModule),
      },
    ]),
    provideCourseTabRoutes(() => [
      {
        path: CORE_COURSE_CONTENTS_PAGE_NAME,
        loadChildren: () =>
          import('./contents/contents-lazy.module').then((m) => m.CoreCourseContentsLazyModule),
      },
    ]),
    {
      provide: CORE_COURSE_SUMMARY,
      useValue: () => import('./summary/summary-page').then((m) => m.CoreCourseSummaryPage),
    },
    providePeriodicWork(courseSyncCronHandler),
    providePeriodicWork(courseLogCronHandler),
    providePeriodicWork(courseDownloadCronHandler),
    provideReminderTap({
      component: CORE_COURSE_MODULE_REMINDERS,
      open: async (reminder) => {
        const { CoreCourseHelper } = await import('@/services/course/course-helper');
        await CoreCourseHelper.openReminder(reminder);
      },
    }),
    provideAppInitializer(() => {
      CoreTagAreaDelegate.registerHandler(courseTagArea);
      CoreTagAreaDelegate.registerHandler(courseModulesTagArea);
      preloadCoursePage();
      CoreCourse.initialize();
      CoreCourseModulePrefetchDelegate.initialize();
      CoreCourseFormatDelegate.registerHandler(CoreCourseFormatWeeksHandler);
      CoreCourseFormatDelegate.registerHandler(CoreCourseFormatSingleActivityHandler);
    }),
  ],
})
export class CoreCourseModule {}
