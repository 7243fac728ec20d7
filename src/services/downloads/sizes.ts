import type { CoreCourseModuleData } from '@/services/course/course-data';
import { hasStoredSections, modulesOf, readSections } from '@/services/course/sections';
import { CoreCourseModulePrefetchDelegate } from '@/services/delegates/courses/course-module-prefetch-delegate';
import type { FileOwner, OwnedSize, StoredSize } from '@/services/files/stored-sizes';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreModuleDownloadRecords } from './module-records';
import { ownerOfPictures } from './section-pictures';

/** What a course keeps on this device. */
export interface CourseSizes {
  total: StoredSize;
  /** Of some of its activities. */
  of(modules: CoreCourseModuleData[]): StoredSize;
  /** Those that its files belong to. */
  owners: FileOwner[];
  texts: OwnedSize[];
}

/** Measures what the current account has of a course, also of activities that were only looked at. */
export async function measureCourse(courseId: number): Promise<CourseSizes> {
  const site = CoreSites.getRequiredCurrentSite();
  // A course whose contents were never read has no files either.
  const isKnown = await hasStoredSections(site, courseId);
  const sections = isKnown
    ? await readSections(site, courseId, CoreSitesReadingStrategy.CACHE_FIRST)
    : [];
  await CoreCourseModulePrefetchDelegate.ready();
  const modules = modulesOf(sections);
  const owners = [...ownersOf(modules), ownerOfPictures(courseId)];
  // Texts are kept for a while when somebody has read them. Only those that were downloaded stay.
  const downloaded = await CoreModuleDownloadRecords.getIds(site.id);
  const ids = modules.map(({ id }) => id).filter((id) => downloaded.has(id));
  const texts = ids.length ? await site.measureCachedAnswers(ids) : [];
  const { CoreFilepool } = await import('@/services/files/filepool');
  const stored = (await CoreFilepool.getStoredSizes(site.id)).with(texts);

  return {
    total: stored.of(owners),
    of: (some) => stored.of(ownersOf(some)),
    owners,
    texts,
  };
}

/** What several courses keep together: their activities may have files in common. */
export async function measureTogether(siteId: string, courses: CourseSizes[]): Promise<StoredSize> {
  const { CoreFilepool } = await import('@/services/files/filepool');
  const stored = await CoreFilepool.getStoredSizes(siteId);

  return stored
    .with(courses.flatMap(({ texts }) => texts))
    .of(courses.flatMap(({ owners }) => owners));
}

function ownersOf(modules: CoreCourseModuleData[]): FileOwner[] {
  return modules.flatMap(({ id: componentId, modname }) => {
    const handler = CoreCourseModulePrefetchDelegate.getPrefetchHandlerFor(modname);

    return handler ? [{ component: handler.component, componentId }] : [];
  });
}
