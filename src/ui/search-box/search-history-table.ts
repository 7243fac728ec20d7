import type { CoreDbSchema } from '@/services/db/schema';

export const TABLE = 'core_search_history';
export const SEARCH_HISTORY_SITE_SCHEMA: CoreDbSchema = {
  name: 'CoreSearchHistoryProvider',
  version: 1,
  tables: [
    {
      name: TABLE,
      columns: [
        { name: 'searcharea', type: 'TEXT', notNull: true },
        { name: 'searchedtext', type: 'TEXT', notNull: true },
        { name: 'lastused', type: 'INTEGER', notNull: true },
      ],
      primaryKeys: ['searcharea', 'searchedtext'],
    },
  ],
};
