import { Injectable, type Type } from '@angular/core';

import { getSingletonsInjector, makeSingleton } from '@/platform/singleton';
import { CoreConstants } from '@/services/constants';
import { Translate } from '@/services/lang/translate';
import { CoreSites } from '@/services/sites/sites';
import { CoreTimeUtils } from '@/services/time/time-utils';
import { CoreUtils } from '@/services/util/utils';
import type { CoreCourseRecord, CoreEnrolledCourseRecord } from './course.contract';
import { CoreCourses } from './courses';
import { CORE_MY_COURSES_ROUTES } from './my-courses';

/** Stands for all courses in a course picker. */
export const ALL_COURSES_ID = -1;

/** How many colours the app's styles have for courses, from "--core-course-color-0" on. */
const COURSE_COLORS = 10;

/** A course with the colour that stands for it where it has no picture. */
export interface CoreColoredCourse {
  id: number;
  courseimage?: string;
  /** A colour of the site's. */
  color?: string;
  /** Else one of the app's, from 0 to 9. */
  colorNumber?: number;
}

export type CoreCourseChoice = Pick<CoreCourseRecord, 'id' | 'fullname' | 'shortname'> & {
  categoryid?: number;
};

/** What lists of courses need beside the records of `CoreCourses`. */
@Injectable({ providedIn: 'root' })
export class CoreCoursesHelperProvider {
  /** Gives the course its colour, the same at every time. Its picture comes with the site's record. */
  async loadCourseColorAndImage(course: CoreColoredCourse): Promise<void> {
    const colors = (CoreSites.getCurrentSite()?.getStoredConfig('coursecolors') ?? '')
      .split(',')
      .map((color) => color.trim())
      .filter((color) => /^#([\da-f]{3}|[\da-f]{6})$/i.test(color));

    if (colors.length) {
      course.color = colors[course.id % colors.length];
    } else {
      course.colorNumber = course.id % COURSE_COLORS;
    }
  }

  /** The choices of a course picker: all courses at once, then the person's, then `courseId` if it is another one. */
  async getCoursesForPopover(
    courseId?: number,
    siteId?: string,
  ): Promise<{ courses: CoreCourseChoice[] }> {
    const site = await CoreSites.getSite(siteId);
    const courses: CoreCourseChoice[] = await CoreCourses.getUserCourses({ siteId: site.id });
    const isOther = !!courseId && courseId > 0 && !courses.some(({ id }) => id === courseId);
    const other =
      isOther &&
      (await CoreUtils.ignoreErrors(CoreCourses.getCourseByField('id', courseId, site.id)));
    const all = Translate.instant('core.allcourses');

    return {
      courses: [
        { id: ALL_COURSES_ID, fullname: all, shortname: all },
        ...courses,
        ...(other ? [other] : []),
      ],
    };
  }

  /** The person's courses with all that lists filter and sort them by. */
  getUserCoursesWithOptions(siteId?: string): Promise<CoreEnrolledCourseRecord[]> {
    return CoreCourses.getUserCourses({ siteId });
  }

  /** Whether the course has yet to start. The site may count it as running some days earlier. */
  isFutureCourse(
    course: Pick<CoreCourseRecord, 'startdate' | 'enddate'>,
    _gracePeriodAfter = 0,
    gracePeriodBefore = 0,
  ): boolean {
    const start = course.startdate ?? 0;

    return start - gracePeriodBefore * CoreConstants.SECONDS_DAY > CoreTimeUtils.timestamp();
  }

  /** The routes of the page with the person's courses. */
  getMyRouteModule(): Promise<Type<unknown>> {
    return getSingletonsInjector().get(CORE_MY_COURSES_ROUTES)();
  }
}

export const CoreCoursesHelper = makeSingleton(CoreCoursesHelperProvider);
