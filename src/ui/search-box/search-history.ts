import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { CoreDatabase } from '@/services/db/database';
import { CoreDb } from '@/services/db/db';
import { CoreSites } from '@/services/sites/sites';
import { TABLE } from './search-history-table';

const MOST_ENTRIES = 10;

export interface CoreSearchHistoryEntry {
  searchedtext: string;
}

/** What people have searched for, by area of a site. */
@Injectable({ providedIn: 'root' })
export class CoreSearchHistoryProvider {
  /** Notes that a text was searched for. Only the newest ones are kept. */
  async insertOrUpdateSearchText(searchArea: string, text: string): Promise<void> {
    await this.database.transaction([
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
    return this.database.getRecords<CoreSearchHistoryEntry>(
      TABLE,
      { searcharea: searchArea },
      { fields: ['searchedtext'], orderBy: ['-lastused'] },
    );
  }

  private get database(): CoreDatabase {
    return CoreDb.site(CoreSites.getCurrentSiteId());
  }
}

export const CoreSearchHistory = makeSingleton(CoreSearchHistoryProvider);
