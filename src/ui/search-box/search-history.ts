import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { CoreDatabase } from '@/services/db/database';
import { CoreDb } from '@/services/db/db';
import type { CoreDbSchema } from '@/services/db/schema';
import { CoreSites } from '@/services/sites/sites';

const TABLE = 'core_search_history';
const MOST_ENTRIES = 10;

const SCHEMA: CoreDbSchema = {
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

export interface CoreSearchHistoryEntry {
  searchedtext: string;
}

/** What people have searched for, by area of a site. */
@Injectable({ providedIn: 'root' })
export class CoreSearchHistoryProvider {
  /** Notes that a text was searched for. Only the newest ones are kept. */
  async insertOrUpdateSearchText(searchArea: string, text: string): Promise<void> {
    const db = await this.database();
    await db.transaction([
      {
        sql: `REPLACE INTO ${TABLE} (searcharea, searchedtext, lastused) VALUES (?, ?, ?)`,
        values: [searchArea, text, Date.now()],
      },
      {
        sql: `DELETE FROM ${TABLE} WHERE searcharea = ? AND searchedtext NOT IN
          (SELECT searchedtext FROM ${TABLE} WHERE searcharea = ? ORDER BY lastused DESC LIMIT ?)`,
        values: [searchArea, searchArea, MOST_ENTRIES],
      },
    ]);
  }

  /** The newest first. */
  async getSearchHistory(searchArea: string): Promise<CoreSearchHistoryEntry[]> {
    const db = await this.database();

    return db.getRecords<CoreSearchHistoryEntry>(
      TABLE,
      { searcharea: searchArea },
      { fields: ['searchedtext'], orderBy: ['-lastused'] },
    );
  }

  private database(): Promise<CoreDatabase> {
    return CoreDb.applySchemas(CoreDb.site(CoreSites.getCurrentSiteId()), [SCHEMA]);
  }
}

export const CoreSearchHistory = makeSingleton(CoreSearchHistoryProvider);
