import { Injectable, type Type } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { CoreCourseRecord } from '@/services/course/course.contract';
import type { CoreCourseModuleData, CoreCourseSectionData } from '@/services/course/course-data';
import { modulesOf } from '@/services/course/sections';
import type {
  CoreCourseFormatHandler,
  CoreCourseFormatView,
} from '@/services/delegates/courses/course-format-delegate';
import { CoreCourseModuleDelegate } from '@/services/delegates/courses/course-module-delegate';

/** Courses that are one activity and nothing else. */
@Injectable({ providedIn: 'root' })
export class CoreCourseFormatSingleActivityHandlerService implements CoreCourseFormatHandler {
  readonly name = 'CoreCourseFormatSingleActivity';
  readonly format = 'singleactivity';

  async isEnabled(): Promise<boolean> {
    return true;
  }

  /** The activity's name, once it is known. */
  getCourseTitle(course: CoreCourseRecord, sections: CoreCourseSectionData[] = []): string {
    return findActivity(sections)?.name ?? (course.displayname || course.fullname);
  }

  async getComponent(): Promise<Type<CoreCourseFormatView>> {
    return (await import('./single-activity')).CoreCourseFormatSingleActivityComponent;
  }

  displayRefresher(_course: CoreCourseRecord, sections: CoreCourseSectionData[]): boolean {
    const activity = findActivity(sections);

    return !activity || CoreCourseModuleDelegate.displayRefresherInSingleActivity(activity.modname);
  }
}

export const CoreCourseFormatSingleActivityHandler = makeSingleton(
  CoreCourseFormatSingleActivityHandlerService,
);

/** The activity that is the course. */
export function findActivity(sections: CoreCourseSectionData[]): CoreCourseModuleData | undefined {
  return modulesOf(sections)[0];
}
