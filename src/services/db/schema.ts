import { InjectionToken } from '@angular/core';

import { SqlStatement } from './database';

export interface CoreDbColumn {
  name: string;
  type: 'TEXT' | 'INTEGER' | 'REAL' | 'BLOB';
  primaryKey?: boolean;
  autoIncrement?: boolean;
  notNull?: boolean;
  unique?: boolean;
}

export interface CoreDbTable {
  name: string;
  columns: CoreDbColumn[];
  /** For keys of several columns. */
  primaryKeys?: string[];
  uniqueKeys?: string[][];
  indexes?: string[][];
}

/** What `migrate` works with: it belongs to the transaction of the upgrade. */
export interface CoreDbMigration {
  select<Row>(sql: string, values?: SqlStatement['values']): Promise<Row[]>;
  execute(sql: string, values?: SqlStatement['values']): Promise<number>;
  dropTable(table: string): Promise<void>;
}

/** The tables of one owner. Raise `version` whenever they change. */
export interface CoreDbSchema {
  /** The owner, such as "AddonModBookProvider". */
  name: string;
  version: number;
  tables: CoreDbTable[];
  /**
   * Tables that only a former version of the app needs, which a school may put back. What it notes there has `migrate` run once
   * more when the newer one returns, as if the database came from that version.
   */
  former?: { version: number; tables: CoreDbTable[] };
  /** Runs after the new tables exist, when the database held an older version. */
  migrate?(db: CoreDbMigration, oldVersion: number): Promise<void>;
}

/** The tables of sites' databases. Each feature adds its own, see the README beside. */
export const CORE_SITE_SCHEMAS = new InjectionToken<CoreDbSchema[][]>('CORE_SITE_SCHEMAS');
