import type { CoreDbSchema } from '@/services/db/schema';

export const TABLE = 'sync_times';
export const SYNC_TIMES_SITE_SCHEMA: CoreDbSchema = {
  name: 'CoreSyncProvider',
  version: 1,
  tables: [
    {
      name: TABLE,
      columns: [
        { name: 'component', type: 'TEXT', notNull: true },
        { name: 'id', type: 'TEXT', notNull: true },
        { name: 'time', type: 'INTEGER', notNull: true },
      ],
      primaryKeys: ['component', 'id'],
    },
  ],
};
