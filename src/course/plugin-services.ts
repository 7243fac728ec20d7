import { Injectable, type Type } from '@angular/core';

import { CoreCourse, CoreCourseProvider } from '@/services/course/course';
import type { CoreCourseModuleFile } from '@/services/course/course.contract';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import {
  type CoreSitesCommonWSOptions,
  CoreSitesReadingStrategy,
} from '@/services/sites/read-options';

/** The app's own, but for what scripts of site plug-ins call in another way. */
const CourseBase = CoreCourseProvider as unknown as Type<
  Omit<
    CoreCourseProvider,
    'getModule' | 'getModuleContents' | 'getModuleIconSrc' | 'loadModuleContents'
  >
>;

/** Scripts name the course, its section, whether what is stored will do, whether only the site's answer will, and the site. */
type Place = [
  courseId?: number | null,
  sectionId?: number | null,
  preferCache?: boolean,
  ignoreCache?: boolean,
  siteId?: string,
];

/** What is in courses, as scripts of site plug-ins know it. */
@Injectable({ providedIn: 'root' })
export class CourseForPlugins extends CourseBase {
  getModule(cmId: number, ...place: Place): Promise<CoreCourseModuleData> {
    return CoreCourse.getModule(cmId, ...readingOf(place));
  }

  getModuleContents(
    module: CoreCourseModuleData,
    ...place: Place
  ): Promise<CoreCourseModuleFile[]> {
    return CoreCourse.getModuleContents(module, ...readingOf(place));
  }

  loadModuleContents(module: CoreCourseModuleData, ...place: Place): Promise<void> {
    return CoreCourse.loadModuleContents(module, ...readingOf(place));
  }

  /** Brandings may have icons of their own. */
  getModuleIconSrc(...names: Parameters<CoreCourseProvider['getModuleIconSrc']>): string {
    return CoreCourse.getModuleIconSrc(...names);
  }
}

function readingOf([courseId, , preferCache, ignoreCache, siteId]: Place): [
  courseId: number | undefined,
  options: CoreSitesCommonWSOptions,
] {
  const { CACHE_FIRST, SERVER_ONLY } = CoreSitesReadingStrategy;
  const readingStrategy = ignoreCache ? SERVER_ONLY : preferCache ? CACHE_FIRST : undefined;

  return [courseId ?? undefined, { readingStrategy, siteId }];
}
