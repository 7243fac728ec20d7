import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { CoreCourseRecord, CoreCourseSectionRecord } from '@/services/course/course.contract';
import { CoreDelegate, type CoreDelegateHandler } from '../delegate';

export interface CoreCourseFormatHandler extends CoreDelegateHandler {
  /** As in "topics". */
  format: string;
  /** The title of the course's page, once its sections are known too; the course's name when absent. */
  getCourseTitle?(course: CoreCourseRecord, sections?: CoreCourseSectionRecord[]): string;
}

/** The ways in which the contents of a course are laid out. */
@Injectable({ providedIn: 'root' })
export class CoreCourseFormatDelegateService extends CoreDelegate<CoreCourseFormatHandler> {
  constructor() {
    super('CoreCourseFormatDelegate', 'format');
  }

  /** The title under which a course is shown. */
  getCourseTitle(course: CoreCourseRecord, sections?: CoreCourseSectionRecord[]): string {
    const handler = course.format ? this.getHandler(course.format) : undefined;

    return handler?.getCourseTitle?.(course, sections) ?? (course.displayname || course.fullname);
  }
}

export const CoreCourseFormatDelegate = makeSingleton(CoreCourseFormatDelegateService);
