import type { CoreDbSchema } from '@/services/db/schema';

export const FILES = 'pool_files';
export const OWNERS = 'pool_owners';
export const FILEPOOL_SITE_SCHEMA: CoreDbSchema = {
  name: 'CoreFilepoolProvider',
  version: 2,
  tables: [
    {
      name: FILES,
      columns: [
        { name: 'id', type: 'TEXT', primaryKey: true },
        { name: 'url', type: 'TEXT', notNull: true },
        { name: 'path', type: 'TEXT', notNull: true },
        { name: 'size', type: 'INTEGER', notNull: true },
        { name: 'timemodified', type: 'INTEGER', notNull: true },
        { name: 'stale', type: 'INTEGER', notNull: true },
      ],
    },
    {
      name: OWNERS,
      columns: [
        { name: 'fileId', type: 'TEXT', notNull: true },
        { name: 'component', type: 'TEXT', notNull: true },
        { name: 'componentId', type: 'TEXT', notNull: true },
        { name: 'shown', type: 'INTEGER' },
      ],
      primaryKeys: ['component', 'componentId', 'fileId'],
      indexes: [['fileId']],
    },
  ],
};
