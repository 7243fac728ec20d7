import { NgModule } from '@angular/core';

import { CORE_COURSE_PAGE_NAME } from '@/services/course/course';
import { buildRegExpUrlMatcher } from '@/services/navigation/route-helpers';
import { CoreMainMenuTabRoutesModule } from '@/services/navigation/route-registries';

/** A course opened from inside another one has "deep" in its path, as in "course/deep/5". */
const COURSE_PATH = new RegExp(`^${CORE_COURSE_PAGE_NAME}(/deep)*(?![^/])`);

/** The pages of a course, which open in the tab where the person is. */
@NgModule({
  imports: [
    CoreMainMenuTabRoutesModule.forChild([
      {
        matcher: buildRegExpUrlMatcher(COURSE_PATH),
        loadChildren: () => import('./course-lazy.module').then((m) => m.CoreCourseLazyModule),
      },
    ]),
  ],
})
export class CoreCourseModule {}
