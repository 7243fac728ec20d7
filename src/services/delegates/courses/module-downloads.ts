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

/** The modules that an account has on this device, whole. */
export const ModuleDownloads = {
  async get(siteId: string, cmId: number): Promise<Row | undefined> {
    return (await open(siteId)).getRecord<Row>(TABLE, { cmId });
  },

  async store(siteId: string, row: Row): Promise<void> {
    await (await open(siteId)).insertRecord(TABLE, row);
  },

  /** Without a module: of all. */
  async delete(siteId: string, cmId?: number): Promise<void> {
    await (await open(siteId)).deleteRecords(TABLE, cmId === undefined ? {} : { cmId });
  },
};

function open(siteId: string): Promise<CoreDatabase> {
  return CoreDb.applySchemas(CoreDb.site(siteId), [SCHEMA]);
}
