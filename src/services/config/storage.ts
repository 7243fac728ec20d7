import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { CoreDatabase } from '@/services/db/database';
import { CoreDb } from '@/services/db/db';
import type { CoreDbSchema } from '@/services/db/schema';

const TABLE = 'zelmar_storage_2';

/** In the app's database and in every site's: add it to `CORE_SITE_SCHEMAS`. */
export const CORE_STORAGE_SCHEMA: CoreDbSchema = {
  name: 'ZelmarStorageService',
  version: 2,
  tables: [
    {
      name: TABLE,
      columns: [
        { name: 'key', type: 'TEXT', primaryKey: true },
        { name: 'value', type: 'TEXT', notNull: true },
      ],
    },
  ],
  migrate: (db) => db.dropTable('zelmar_storage'),
};

/** Keys with values of any JSON form. */
export class CoreKeyValueStore {
  constructor(private readonly getDatabase: () => CoreDatabase) {}

  /** The stored value, else the default, else null. */
  async get<Value>(key: string, defaultValue: Value): Promise<Value>;
  async get<Value>(key: string): Promise<Value | null>;
  async get<Value>(key: string, defaultValue: Value | null = null): Promise<Value | null> {
    const row = await (await this.database()).getRecord<{ value: string }>(TABLE, { key });
    return row ? (JSON.parse(row.value) as Value) : defaultValue;
  }

  async set(key: string, value: unknown): Promise<void> {
    // Taken now: the caller may go on changing the record.
    const row = { key, value: JSON.stringify(value) };
    await (await this.database()).insertRecord(TABLE, row);
  }

  async remove(key: string): Promise<void> {
    await (await this.database()).deleteRecords(TABLE, { key });
  }

  protected database(): Promise<CoreDatabase> {
    return CoreDb.applySchemas(this.getDatabase(), [CORE_STORAGE_SCHEMA]);
  }
}

/** The app's store of keys and values, with one more for each site. */
@Injectable({ providedIn: 'root' })
export class CoreStorageService extends CoreKeyValueStore {
  constructor() {
    super(() => CoreDb.app());
  }

  async initializeDatabase(): Promise<void> {
    await this.database();
  }

  /** The store in the site's own database. */
  forSite(site: { id: string }): CoreKeyValueStore {
    return new CoreKeyValueStore(() => CoreDb.site(site.id));
  }
}

export const CoreStorage = makeSingleton(CoreStorageService);
