import type { CoreDbSchema } from '@/services/db/schema';

export const TABLE = 'site_answers';
export const SITE_CACHE_SITE_SCHEMA: CoreDbSchema = {
  name: 'CoreSiteCache',
  version: 3,
  tables: [
    {
      name: TABLE,
      columns: [
        { name: 'id', type: 'TEXT', primaryKey: true },
        { name: 'answer', type: 'TEXT', notNull: true },
        // When the site gave it, in milliseconds; 0 when it has expired since.
        { name: 'time', type: 'INTEGER', notNull: true },
        // When the question left, as `nextMoment` gave it.
        { name: 'asked', type: 'INTEGER' },
        // Up to which moment it tells what has happened: it was asked then, brought up to date or had to expire.
        { name: 'known', type: 'INTEGER' },
        { name: 'cacheKey', type: 'TEXT' },
        { name: 'component', type: 'TEXT' },
        { name: 'componentId', type: 'TEXT' },
      ],
      indexes: [['cacheKey'], ['component', 'componentId']],
    },
  ],
};
