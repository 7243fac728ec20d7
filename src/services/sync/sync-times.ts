import { CoreDb } from '@/services/db/db';
import { TABLE } from './sync-times-table';

/** When the items of an account were last synchronised, in milliseconds. */
export const SyncTimes = {
  async get(siteId: string, component: string, id: string): Promise<number> {
    const db = CoreDb.site(siteId);

    return (await db.getRecord<{ time: number }>(TABLE, { component, id }))?.time ?? 0;
  },

  async set(siteId: string, component: string, id: string, time: number): Promise<void> {
    await CoreDb.site(siteId).insertRecord(TABLE, { component, id, time });
  },
};
