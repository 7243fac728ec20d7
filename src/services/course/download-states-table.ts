import type { CoreDbSchema } from '@/services/db/schema';

export const TABLE = 'course_status';
export const COURSE_STATUS_SITE_SCHEMA: CoreDbSchema = {
  name: 'CoreCourseStatus',
  version: 1,
  tables: [
    {
      name: TABLE,
      columns: [
        { name: 'courseId', type: 'INTEGER', primaryKey: true },
        { name: 'status', type: 'TEXT', notNull: true },
        // The state before a download began, for when that is cut off.
        { name: 'previous', type: 'TEXT', notNull: true },
      ],
    },
  ],
};
