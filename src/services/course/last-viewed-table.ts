import type { CoreDbSchema } from '@/services/db/schema';

export const TABLE = 'course_last_viewed';
export const LAST_VIEWED_SITE_SCHEMA: CoreDbSchema = {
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
