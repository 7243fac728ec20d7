import { CoreDb } from '@/services/db/db';
import { TABLE } from './last-viewed-table';

/** The activity that somebody looked at last in a course. */
export interface CoreCourseLastViewedModule {
  courseId: number;
  cmId: number;
  sectionId: number | null;
}

export async function storeLastViewed(
  siteId: string,
  module: CoreCourseLastViewedModule,
): Promise<void> {
  await CoreDb.site(siteId).insertRecord(TABLE, module);
}

export async function getLastViewed(
  siteId: string,
  courseId: number,
): Promise<CoreCourseLastViewedModule | undefined> {
  return CoreDb.site(siteId).getRecord(TABLE, { courseId });
}
