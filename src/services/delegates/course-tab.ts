import {
  type EnvironmentProviders,
  makeEnvironmentProviders,
  provideAppInitializer,
} from '@angular/core';
import type { Route } from '@angular/router';

import type { CoreCourseRecord } from '@/services/course/course.contract';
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
import { type CoreSiteNeeds, meetsNeeds } from './site-needs';

/** A tab of courses. `page` is its path below the course, and `title` the key of a text. */
export interface CoreCourseTab extends CoreCourseOptionsDisplayData, CoreSiteNeeds {
  /** As in "AddonNotes". Sites switch it off as "CoreCourseOptionsDelegate_AddonNotes". */
  name: string;
  /** Higher ones come first. */
  priority: number;
  /** Whether this course has it. When absent, all have it, but not for guests, who don't take part. */
  isEnabledForCourse?(course: CoreCourseRecord, isGuest: boolean): boolean | Promise<boolean>;
  /** Has the stored answers expire from which `isEnabledForCourse` tells. */
  invalidate?(): Promise<unknown>;
  /** What the tab shows. */
  component?: Route['loadComponent'];
  /** In place of it: its routes, for tabs with more than one page. */
  routes?: Partial<CoreScreenRoutes>;
}

/**
 * Adds a tab to courses; with `open` and an empty `page`, an entry of their menu.
 *
 *     provideCourseTab({
 *       name: 'AddonNotes',
 *       page: 'notes',
 *       title: 'addon.notes.notes',
 *       priority: 200,
 *       needs: 'core_notes_get_course_notes',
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
    return this.tab.isEnabledForCourse?.(course, isGuest) ?? !isGuest;
  }

  getDisplayData(): CoreCourseOptionsDisplayData {
    return this.tab;
  }

  async invalidateEnabledForCourse(): Promise<void> {
    await this.tab.invalidate?.();
  }
}
