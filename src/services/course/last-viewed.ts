import type { CoreDatabase } from '@/services/db/database';
import { CoreDb } from '@/services/db/db';
import type { CoreDbSchema } from '@/services/db/schema';

/** The activity that somebody looked at last in a course. */
export interface CoreCourseLastViewedModule {
  courseId: number;
  cmId: number;
  sectionId: number | null;
}

const TABLE = 'course_last_viewed';
const SCHEMA: CoreDbSchema = {
  name: 'CoreCourseLastViewed',
  version: 1,
  tables: [
    {
      name: TABLE,
      columns: [
        { name: 'courseId', type: 'INTEGER', primaryKey: true },
        { name: 'cmId', type: 'INTEGER', notNull: true },
        { name: 'sectionId', type: 'INTEGER' },
      ],
    },
  ],
};

export async function storeLastViewed(
  siteId: string,
  module: CoreCourseLastViewedModule,
): Promise<void> {
  await (await open(siteId)).insertRecord(TABLE, module);
}

export async function getLastViewed(
  siteId: string,
  courseId: number,
): Promise<CoreCourseLastViewedModule | undefined> {
  return (await open(siteId)).getRecord(TABLE, { courseId });
}

function open(siteId: string): Promise<CoreDatabase> {
  return CoreDb.applySchemas(CoreDb.site(siteId), [SCHEMA]);
}
