import type { CoreDbSchema } from '@/services/db/schema';

export const TABLE = 'offline_entries';
/** What the site has made of what was sent. */
export const OUTCOMES_TABLE = 'offline_outcomes';
export const OFFLINE_SEND_SITE_SCHEMA: CoreDbSchema = {
  name: 'CoreOfflineSend',
  version: 5,
  tables: [
    {
      name: TABLE,
      columns: [
        { name: 'kind', type: 'TEXT', notNull: true },
        { name: 'id', type: 'TEXT', notNull: true },
        { name: 'groupId', type: 'TEXT', notNull: true },
        { name: 'data', type: 'TEXT', notNull: true },
        { name: 'files', type: 'TEXT', notNull: true },
        { name: 'created', type: 'INTEGER', notNull: true },
        { name: 'saved', type: 'INTEGER' },
        { name: 'version', type: 'TEXT', notNull: true },
        { name: 'problem', type: 'TEXT' },
        // What is known of earlier tries to send it.
        { name: 'steps', type: 'TEXT', notNull: true },
      ],
      primaryKeys: ['kind', 'id'],
    },
    {
      name: OUTCOMES_TABLE,
      columns: [
        { name: 'kind', type: 'TEXT', notNull: true },
        { name: 'id', type: 'TEXT', notNull: true },
        // How the site calls it.
        { name: 'itemId', type: 'TEXT' },
        { name: 'answer', type: 'TEXT', notNull: true },
        { name: 'steps', type: 'TEXT', notNull: true },
        { name: 'saved', type: 'INTEGER' },
        // With which a change goes on with it.
        { name: 'editid', type: 'TEXT' },
        { name: 'sent', type: 'INTEGER', notNull: true },
      ],
      primaryKeys: ['kind', 'id'],
    },
  ],
  migrate: (db) => db.dropTable('offline_sent'),
};
