import {
  type EnvironmentProviders,
  makeEnvironmentProviders,
  provideAppInitializer,
} from '@angular/core';
import type { Route } from '@angular/router';

import type { CoreCourseRecord } from '@/services/course/course.contract';
import { CoreCourses } from '@/services/course/courses';
import {
  type CoreScreenRoutes,
  provideCourseTabRoutes,
  providePagesOnCourses,
} from '@/services/navigation/route-registries';
import {
  CoreCourseOptionsDelegate,
  type CoreCourseOptionsDisplayData,
  type CoreCourseOptionsHandler,
} from './courses/course-options-delegate';
import { type CoreSiteNeeds, hasCourseOption, meetsNeeds } from './site-needs';

/** A tab of courses. `page` is its path below the course, and `title` the key of a text. */
export interface CoreCourseTab extends CoreCourseOptionsDisplayData, CoreSiteNeeds {
  /** As in "AddonNotes". Sites switch it off as "CoreCourseOptionsDelegate_AddonNotes". */
  name: string;
  /** Higher ones come first. */
  priority: number;
  /** What the site calls it among what people can see in a course, as in "notes". Courses without that lack the tab. */
  courseOption?: string;
  /** Whether guests have it too, who see a course without taking part. */
  isForGuests?: boolean;
  /** What else decides whether a course has it. */
  isEnabledForCourse?(course: CoreCourseRecord): boolean | Promise<boolean>;
  /** What is different in this course. */
  getData?(
    course: CoreCourseRecord,
  ): Partial<CoreCourseOptionsDisplayData> | Promise<Partial<CoreCourseOptionsDisplayData>>;
  /** What the tab shows. */
  component?: Route['loadComponent'];
  /** In place of it: its routes, for tabs with more than one page. */
  routes?: Partial<CoreScreenRoutes>;
}

/**
 * Adds a tab to courses; where `getData` gives `open`, an entry of their menu.
 *
 *     provideCourseTab({
 *       name: 'AddonNotes',
 *       page: 'notes',
 *       title: 'addon.notes.notes',
 *       priority: 200,
 *       needs: 'core_notes_get_course_notes',
 *       courseOption: 'notes',
 *       component: () => import('./notes-page').then((m) => m.AddonNotesPage),
 *     })
 */
export function provideCourseTab(tab: CoreCourseTab): EnvironmentProviders {
  const { page, component, routes } = tab;
  const own = component
    ? [{ path: page, loadComponent: component, data: { isCourseTab: true } }]
    : [];

  return makeEnvironmentProviders([
    provideCourseTabRoutes(() => routes?.children ?? own),
    providePagesOnCourses(() => routes?.siblings ?? []),
    provideAppInitializer(() =>
      CoreCourseOptionsDelegate.registerHandler(new CoreCourseTabHandler(tab)),
    ),
  ]);
}

class CoreCourseTabHandler implements CoreCourseOptionsHandler {
  readonly name: string;
  readonly priority: number;

  constructor(private readonly tab: CoreCourseTab) {
    ({ name: this.name, priority: this.priority } = tab);
  }

  isEnabled(): Promise<boolean> {
    return meetsNeeds(this.tab);
  }

  async isEnabledForCourse(course: CoreCourseRecord, isGuest: boolean): Promise<boolean> {
    const { isForGuests, courseOption, isEnabledForCourse } = this.tab;

    return (
      (isForGuests || !isGuest) &&
      (!courseOption || (await hasCourseOption(course.id, courseOption))) &&
      (isEnabledForCourse?.(course) ?? true)
    );
  }

  async getDisplayData(course: CoreCourseRecord): Promise<CoreCourseOptionsDisplayData> {
    return { ...this.tab, ...(await this.tab.getData?.(course)) };
  }

  async invalidateEnabledForCourse(): Promise<void> {
    await Promise.all([
      CoreCourses.invalidateUserNavigationOptions(),
      CoreCourses.invalidateUserAdministrationOptions(),
    ]);
  }
}
