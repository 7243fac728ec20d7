import type { CoreDatabase } from '@/services/db/database';
import { CoreDb } from '@/services/db/db';
import type { CoreDbSchema } from '@/services/db/schema';

const TABLE = 'sync_times';
const SCHEMA: CoreDbSchema = {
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

/** When the items of an account were last synchronised, in milliseconds. */
export const SyncTimes = {
  async get(siteId: string, component: string, id: string): Promise<number> {
    const db = await open(siteId);

    return (await db.getRecord<{ time: number }>(TABLE, { component, id }))?.time ?? 0;
  },

  async set(siteId: string, component: string, id: string, time: number): Promise<void> {
    await (await open(siteId)).insertRecord(TABLE, { component, id, time });
  },
};

function open(siteId: string): Promise<CoreDatabase> {
  return CoreDb.applySchemas(CoreDb.site(siteId), [SCHEMA]);
}
