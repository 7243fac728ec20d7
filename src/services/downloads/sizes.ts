import type { CoreCourseModuleData } from '@/services/course/course-data';
import { hasStoredSections, modulesOf, readSections } from '@/services/course/sections';
import { CoreCourseModulePrefetchDelegate } from '@/services/delegates/courses/course-module-prefetch-delegate';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { measurePictures } from './section-pictures';

/** What a course keeps on this device, in bytes. */
export interface CourseSizes {
  /** By the id of the module. */
  modules: ReadonlyMap<number, number>;
  /** Of the pictures between the activities. */
  pictures: number;
  total: number;
}

/** Measures what the current account has of a course, also of activities that were only looked at. */
export async function measureCourse(courseId: number): Promise<CourseSizes> {
  const site = CoreSites.getRequiredCurrentSite();
  // A course whose contents were never read has no files either.
  const isKnown = await hasStoredSections(site, courseId);
  const sections = isKnown
    ? await readSections(site, courseId, CoreSitesReadingStrategy.CACHE_FIRST)
    : [];
  const [modules, pictures] = await Promise.all([
    measureModules(modulesOf(sections), courseId),
    measurePictures(site.id, courseId),
  ]);
  const total = [...modules.values()].reduce((sum, size) => sum + size, pictures);

  return { modules, pictures, total };
}

async function measureModules(
  modules: CoreCourseModuleData[],
  courseId: number,
): Promise<Map<number, number>> {
  const sizes = await Promise.all(
    modules.map((module) => CoreCourseModulePrefetchDelegate.getModuleStoredSize(module, courseId)),
  );

  return new Map(modules.map(({ id }, index) => [id, sizes[index]]));
}
