import { Injectable, type Type } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { CoreCourseRecord } from '@/services/course/course.contract';
import type { CoreCourseSectionData } from '@/services/course/course-data';
import { CoreDelegate, type CoreDelegateHandler } from '../delegate';
import { CoreSitePluginsState } from '../site-plugins';

/** The list of sections, which needs no handler. */
const PLAIN_FORMAT = 'topics';

/** What a component gets as its inputs that lays out the contents of a course in a way of its own. */
export interface CoreCourseFormatData {
  course: CoreCourseRecord;
  /** With `handlerData` in their modules. New records after each load. */
  sections: CoreCourseSectionData[];
  /** What the course was opened for, if anything. */
  initialSectionId?: number;
  initialSectionNumber?: number;
  moduleId?: number;
  /** The `core-course-format` that shows it. */
  coreCourseFormatComponent: unknown;
}

/** Such a component may also take part when people refresh the page. */
export interface CoreCourseFormatView {
  doRefresh?(
    refresher?: HTMLIonRefresherElement,
    done?: () => void,
    showErrors?: boolean,
  ): Promise<void>;
  /** Where people write something: whether it may be left, after asking them. */
  canLeave?(): boolean | Promise<boolean>;
  /** Whether `canLeave` may have something to ask. Yes when absent. */
  takesInput?(): boolean;
}

export interface CoreCourseFormatHandler extends CoreDelegateHandler {
  /** As in "topics". */
  format: string;
  /** The title of the course's page, once its sections are known too; the course's name when absent. */
  getCourseTitle?(course: CoreCourseRecord, sections?: CoreCourseSectionData[]): string;
  /** The section that matters now, such as this week's. It is marked, and shown first. */
  getCurrentSection?(
    course: CoreCourseRecord,
    sections: CoreCourseSectionData[],
  ): CoreCourseSectionData | undefined;
  /** What shows the contents, with `CoreCourseFormatData` as its inputs; the list of sections when absent. */
  getComponent?(course: CoreCourseRecord): Promise<Type<CoreCourseFormatView> | undefined>;
  /** Whether people can pull the page to refresh it. Yes when absent. */
  displayRefresher?(course: CoreCourseRecord, sections: CoreCourseSectionData[]): boolean;
}

/** The ways in which the contents of a course are laid out. */
@Injectable({ providedIn: 'root' })
export class CoreCourseFormatDelegateService extends CoreDelegate<CoreCourseFormatHandler> {
  constructor() {
    super('CoreCourseFormatDelegate', 'format');
  }

  /** The title under which a course is shown. */
  getCourseTitle(course: CoreCourseRecord, sections?: CoreCourseSectionData[]): string {
    return (
      this.handlerOf(course)?.getCourseTitle?.(course, sections) ??
      (course.displayname || course.fullname)
    );
  }

  /** Whether the title can change once the sections are known. */
  hasOwnTitle(course: CoreCourseRecord): boolean {
    return !!this.handlerOf(course)?.getCourseTitle;
  }

  /** The section that matters now, if the format knows one. */
  getCurrentSection(
    course: CoreCourseRecord,
    sections: CoreCourseSectionData[],
  ): CoreCourseSectionData | undefined {
    return this.handlerOf(course)?.getCurrentSection?.(course, sections);
  }

  /** What shows the contents of the course, when the format doesn't leave it to the list of sections. */
  async getComponent(course: CoreCourseRecord): Promise<Type<CoreCourseFormatView> | undefined> {
    await this.ready();
    if (course.format && course.format !== PLAIN_FORMAT && !this.handlerOf(course)) {
      await CoreSitePluginsState.whenStarted();
    }

    return this.handlerOf(course)?.getComponent?.(course);
  }

  /** Whether people can pull the page of the course to refresh it. */
  displayRefresher(course: CoreCourseRecord, sections: CoreCourseSectionData[]): boolean {
    return this.handlerOf(course)?.displayRefresher?.(course, sections) ?? true;
  }

  private handlerOf({ format }: CoreCourseRecord): CoreCourseFormatHandler | undefined {
    return format ? this.getHandler(format) : undefined;
  }
}

export const CoreCourseFormatDelegate = makeSingleton(CoreCourseFormatDelegateService);
