import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { CoreCourseRecord } from '@/services/course/course.contract';
import { byPriority, CoreDelegate, type CoreDelegateHandler } from '../delegate';

/** A tab of a course's page, or an entry in its menu. */
export interface CoreCourseOptionsDisplayData {
  /** The key of a text. */
  title: string;
  /** Its path below the course's page. */
  page: string;
  pageParams?: Record<string, unknown>;
  icon?: string;
  class?: string;
  /** Makes it an entry of the menu, which does this, in place of a tab. */
  open?(): Promise<unknown>;
}

export interface CoreCourseOptionsHandler extends CoreDelegateHandler {
  priority?: number;
  /** Whether the course has the tab. Guests see a course that they don't take part in. */
  isEnabledForCourse(course: CoreCourseRecord, isGuest: boolean): Promise<boolean>;
  getDisplayData(
    course: CoreCourseRecord,
  ): CoreCourseOptionsDisplayData | Promise<CoreCourseOptionsDisplayData>;
  /** Has the stored answers expire from which it tells whether courses have the tab. */
  invalidateEnabledForCourse?(): Promise<void>;
}

export interface CoreCourseOptionsHandlerToDisplay {
  name: string;
  data: CoreCourseOptionsDisplayData;
}

/** What features add to the page of a course, such as its grades. */
@Injectable({ providedIn: 'root' })
export class CoreCourseOptionsDelegateService extends CoreDelegate<CoreCourseOptionsHandler> {
  constructor() {
    super('CoreCourseOptionsDelegate');
  }

  /** The tabs that a course has, highest priority first; with `refresh`, after asking the site anew. */
  async getHandlersToDisplay(
    course: CoreCourseRecord,
    refresh = false,
    isGuest = false,
  ): Promise<CoreCourseOptionsHandlerToDisplay[]> {
    if (refresh) {
      await this.clearAndInvalidateCoursesOptions();
    }
    await this.ready();
    const handlers = this.getEnabledHandlers().sort(byPriority);

    const tabs = await Promise.all(
      handlers.map(async (handler) => {
        try {
          return (await handler.isEnabledForCourse(course, isGuest))
            ? [{ name: handler.name, data: await handler.getDisplayData(course) }]
            : [];
        } catch (error) {
          this.logger.warn(`${handler.name} could not tell whether the course has it`, error);
          return [];
        }
      }),
    );

    return tabs.flat();
  }

  /** Has the site be asked anew which tabs courses have. */
  async clearAndInvalidateCoursesOptions(): Promise<void> {
    await Promise.all(
      this.getEnabledHandlers().map((handler) => handler.invalidateEnabledForCourse?.()),
    );
  }
}

export const CoreCourseOptionsDelegate = makeSingleton(CoreCourseOptionsDelegateService);
