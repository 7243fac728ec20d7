import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { CoreCourseRecord } from '@/services/course/course.contract';
import type { CoreCourseSectionData } from '@/services/course/course-data';
import type { CoreCourseFormatHandler } from '@/services/delegates/courses/course-format-delegate';

/** Courses with a section for each week. */
@Injectable({ providedIn: 'root' })
export class CoreCourseFormatWeeksHandlerService implements CoreCourseFormatHandler {
  readonly name = 'CoreCourseFormatWeeks';
  readonly format = 'weeks';

  async isEnabled(): Promise<boolean> {
    return true;
  }

  /** The section of this week. Those without a number of their own week don't count. */
  getCurrentSection(
    { startdate }: CoreCourseRecord,
    sections: CoreCourseSectionData[],
  ): CoreCourseSectionData | undefined {
    return startdate
      ? sections.find(({ section }) => section > 0 && isThisWeek(startdate, section))
      : undefined;
  }
}

export const CoreCourseFormatWeeksHandler = makeSingleton(CoreCourseFormatWeeksHandlerService);

/** Weeks are counted in days of the calendar: some of those have 23 or 25 hours. */
function isThisWeek(start: number, week: number): boolean {
  const begin = new Date(start * 1000);
  begin.setDate(begin.getDate() + 7 * (week - 1));
  const end = new Date(begin);
  end.setDate(end.getDate() + 7);

  return begin.getTime() <= Date.now() && Date.now() < end.getTime();
}
