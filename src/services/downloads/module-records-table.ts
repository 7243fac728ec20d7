import type { CoreDbSchema } from '@/services/db/schema';

export const TABLE = 'module_downloads';
export const MODULE_DOWNLOADS_SITE_SCHEMA: CoreDbSchema = {
  name: 'CoreCourseModulePrefetchDelegate',
  version: 3,
  tables: [
    {
      name: TABLE,
      columns: [
        { name: 'cmId', type: 'INTEGER', primaryKey: true },
        { name: 'courseId', type: 'INTEGER' },
        { name: 'changed', type: 'INTEGER', notNull: true },
        { name: 'downloaded', type: 'INTEGER' },
      ],
    },
  ],
};
