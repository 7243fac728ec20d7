import { CoreDb } from '@/services/db/db';
import { TABLE } from './module-downloads-table';

interface Row {
  cmId: number;
  /** When the module had last changed on the site, in the site's time. */
  changed: number;
  /** When it was downloaded, in seconds; null for downloads of earlier versions. */
  downloaded: number | null;
}

/** Reads under way, by site: courses ask for hundreds of modules at once. */
const reads = new Map<string, Promise<Map<number, Row>>>();

/** The modules that an account has on this device, whole. */
export const ModuleDownloads = {
  async get(siteId: string, cmId: number): Promise<Row | undefined> {
    const read = reads.get(siteId) ?? readAll(siteId).finally(() => reads.delete(siteId));
    reads.set(siteId, read);

    return (await read).get(cmId);
  },

  async store(siteId: string, row: Row): Promise<void> {
    await CoreDb.site(siteId).insertRecord(TABLE, row);
    reads.delete(siteId);
  },

  /** Without a module: of all. */
  async delete(siteId: string, cmId?: number): Promise<void> {
    await CoreDb.site(siteId).deleteRecords(TABLE, cmId === undefined ? {} : { cmId });
    reads.delete(siteId);
  },
};

async function readAll(siteId: string): Promise<Map<number, Row>> {
  const rows = await CoreDb.site(siteId).getRecords<Row>(TABLE);

  return new Map(rows.map((row) => [row.cmId, row]));
}
