import type { CoreDatabase } from '@/services/db/database';
import { CoreDb } from '@/services/db/db';
import type { CoreDbSchema } from '@/services/db/schema';

interface Row {
  cmId: number;
  /** When the module had last changed on the site, in the site's time. */
  changed: number;
  /** When it was downloaded, in seconds; null for downloads of earlier versions. */
  downloaded: number | null;
}

const TABLE = 'module_downloads';
const SCHEMA: CoreDbSchema = {
  name: 'CoreCourseModulePrefetchDelegate',
  version: 2,
  tables: [
    {
      name: TABLE,
      columns: [
        { name: 'cmId', type: 'INTEGER', primaryKey: true },
        { name: 'changed', type: 'INTEGER', notNull: true },
        { name: 'downloaded', type: 'INTEGER' },
      ],
    },
  ],
};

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
    await (await open(siteId)).insertRecord(TABLE, row);
    reads.delete(siteId);
  },

  /** Without a module: of all. */
  async delete(siteId: string, cmId?: number): Promise<void> {
    await (await open(siteId)).deleteRecords(TABLE, cmId === undefined ? {} : { cmId });
    reads.delete(siteId);
  },
};

async function readAll(siteId: string): Promise<Map<number, Row>> {
  const rows = await (await open(siteId)).getRecords<Row>(TABLE);

  return new Map(rows.map((row) => [row.cmId, row]));
}

function open(siteId: string): Promise<CoreDatabase> {
  return CoreDb.applySchemas(CoreDb.site(siteId), [SCHEMA]);
}
