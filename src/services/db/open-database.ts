import type { Database } from '@sqlite.org/sqlite-wasm';

import type { SqlValue } from './database';
import type { DbRequest, DbResult, DbStatement } from './messages';

export const UPGRADE_INTERRUPTED = 'UpgradeInterrupted';

/** One open SQLite database, on the side where SQLite runs. */
export class OpenDatabase {
  private isUpgrading = false;

  constructor(private readonly db: Database) {}

  run({ statements, upgrade }: DbRequest): DbResult[] {
    if (upgrade === 'begin') {
      this.db.exec('begin');
      this.isUpgrading = true;
    } else if (upgrade && !this.isUpgrading) {
      // The database was closed meanwhile, which undid what the upgrade had done so far.
      throw Object.assign(new Error('The upgrade was interrupted'), { name: UPGRADE_INTERRUPTED });
    }

    const runAll = () => statements.map((statement) => this.runOne(statement));
    const isList = statements.length > 1 || (statements[0]?.rows?.length ?? 1) > 1;
    const results = isList && !upgrade ? this.db.transaction(runAll) : runAll();

    if (upgrade === 'commit' || upgrade === 'rollback') {
      // On a full device, a rollback fails: SQLite has done it already.
      this.isUpgrading = upgrade === 'commit';
      this.db.exec(upgrade);
      this.isUpgrading = false;
    }

    return results;
  }

  /** Writes the journal back into the database, which also flushes both to the disk. If wanted, the journal is empty then. */
  settle(emptiesJournal = false): void {
    if (!this.isUpgrading) {
      try {
        this.db.exec(emptiesJournal ? 'pragma wal_checkpoint(truncate)' : 'pragma wal_checkpoint');
      } catch {
        // The journal keeps all of it until a later time.
      }
    }
  }

  close(): void {
    this.db.close();
  }

  private runOne({ sql, values = [], rows = [values] }: DbStatement): DbResult {
    const changesBefore = this.db.changes(true);
    const statement = this.db.prepare(sql);
    try {
      const found: SqlValue[][] = [];
      for (const row of rows) {
        if (row.length) {
          statement.bind(row);
        }
        while (statement.step()) {
          found.push(statement.get([]) as SqlValue[]);
        }
        statement.reset(true);
      }

      return {
        columns: statement.columnCount ? statement.getColumnNames() : [],
        rows: found,
        changes: this.db.changes(true) - changesBefore,
      };
    } finally {
      statement.finalize();
    }
  }
}
