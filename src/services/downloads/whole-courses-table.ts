import type { CoreDbSchema } from '@/services/db/schema';

export const TABLE = 'whole_courses';
/** Those whose download has begun and not ended yet. */
export const BEGUN = 'begun_courses';
export const WHOLE_COURSES_SITE_SCHEMA: CoreDbSchema = {
  name: 'CoreCourseStatus',
  version: 3,
  tables: [TABLE, BEGUN].map((name) => ({
    name,
    columns: [{ name: 'courseId', type: 'INTEGER', primaryKey: true }],
  })),
  async migrate(db, oldVersion) {
    if (oldVersion > 1) {
      return;
    }
    // Earlier versions kept a state beside that of the modules.
    await db.execute(
      `insert or ignore into ${TABLE} select courseId from course_status
        where case status when 'downloading' then previous else status end <> 'notdownloaded'`,
    );
    await db.dropTable('course_status');
  },
};
