import type { CoreDatabase } from '@/services/db/database';
import { CoreDb } from '@/services/db/db';
import type { CoreDbSchema } from '@/services/db/schema';

interface Row {
  handler: string;
  siteId: string;
  /** In milliseconds. */
  lastRun: number;
  nextRun: number;
}

const TABLE = 'cron_times';
const SCHEMA: CoreDbSchema = {
  name: 'CoreCronDelegate',
  version: 1,
  tables: [
    {
      name: TABLE,
      columns: [
        { name: 'handler', type: 'TEXT', notNull: true },
        { name: 'siteId', type: 'TEXT', notNull: true },
        { name: 'lastRun', type: 'INTEGER', notNull: true },
        { name: 'nextRun', type: 'INTEGER', notNull: true },
      ],
      primaryKeys: ['handler', 'siteId'],
    },
  ],
};

/** When handlers ran for an account, and when they should run again. Kept while the app is closed. */
export const CronTimes = {
  open(): Promise<CoreDatabase> {
    return CoreDb.applySchemas(CoreDb.app(), [SCHEMA]);
  },

  /** Answers a function that tells whether a run would be due within the tolerance. Forgets all but these accounts. */
  async read(
    tolerance: number,
    accounts: string[],
  ): Promise<(handler: string, siteId: string) => boolean> {
    const rows = await (await this.open()).getRecords<Row>(TABLE);
    // The app may have been closed while one was removed.
    const gone = new Set(rows.map(({ siteId }) => siteId).filter((id) => !accounts.includes(id)));
    await Promise.all([...gone].map((siteId) => this.deleteSite(siteId)));
    const now = Date.now();

    return (handler, siteId) => {
      const row = rows.find((other) => other.handler === handler && other.siteId === siteId);
      // The device's clock may have been set back.
      return !row || now + tolerance >= row.nextRun || now < row.lastRun;
    };
  },

  async setNext(handler: string, siteId: string, interval: number): Promise<void> {
    const lastRun = Date.now();
    const row: Row = { handler, siteId, lastRun, nextRun: lastRun + interval };
    const database = await this.open();
    if (!CoreDb.isRemoved(siteId)) {
      await database.insertRecord(TABLE, row);
    }
  },

  async deleteSite(siteId: string): Promise<void> {
    await (await this.open()).deleteRecords(TABLE, { siteId });
  },
};
