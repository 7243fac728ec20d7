import type { Database } from '@sqlite.org/sqlite-wasm';

import type { SqlValue } from './database';
import type { DbRequest, DbResult, DbStatement } from './messages';
import type { SpareRoom } from './spare-room';

export const UPGRADE_INTERRUPTED = 'UpgradeInterrupted';
/** More than any upgrade needs, in bytes. */
const ROOM_FOR_UPGRADE = 2 ** 22;

/** One open SQLite database, on the side where SQLite runs. */
export class OpenDatabase {
  private isUpgrading = false;

  constructor(
    private readonly db: Database,
    /** Those in memory need none. */
    private readonly room?: SpareRoom,
  ) {}

  run(request: DbRequest, isSettled = false): DbResult[] {
    try {
      return this.runOnce(request);
    } catch (error) {
      const isFull = String(error).includes('SQLITE_FULL');
      // A journal that is full begins anew once it was written back.
      const isJournalFull = String(error).includes('SQLITE_IOERR') && !isSettled;
      const hasRoom = isFull ? this.room?.grow() : isJournalFull && this.settle();
      if (!hasRoom || this.isUpgrading) {
        throw error;
      }
      return this.run(request, isJournalFull || isSettled);
    }
  }

  private runOnce({ statements, upgrade }: DbRequest): DbResult[] {
    if (statements.some(({ leavesRoom }) => leavesRoom) && this.room?.isTight) {
      throw new Error('SQLITE_FULL');
    }
    if (upgrade === 'begin') {
      // What follows can't be done again with more room.
      this.room?.keep(ROOM_FOR_UPGRADE);
      this.db.exec('begin');
      this.isUpgrading = true;
    } else if (upgrade && !this.isUpgrading) {
      // The database was closed meanwhile, which undid what the upgrade had done so far.
      throw Object.assign(new Error('The upgrade was interrupted'), { name: UPGRADE_INTERRUPTED });
    }

    const runAll = () => statements.map((statement) => this.runOne(statement));
    const isList = statements.length > 1 || (statements[0]?.rows?.length ?? 1) > 1;
    const results = isList && !upgrade ? this.db.transaction(runAll) : runAll();
    if (statements.some(({ sql }) => sql.includes('wal_checkpoint'))) {
      // The journal may be empty now, and the page may end at any moment.
      this.room?.keep();
    }

    if (upgrade === 'commit' || upgrade === 'rollback') {
      // On a full device, a rollback fails: SQLite has done it already.
      this.isUpgrading = upgrade === 'commit';
      this.db.exec(upgrade);
      this.isUpgrading = false;
    }

    return results;
  }

  /**
   * Writes the journal back into the database, which also flushes both to the disk. If wanted, the journal is empty then. Answers
   * whether that worked: else the journal keeps all of it until a later time.
   */
  settle(emptiesJournal = false): boolean {
    if (this.isUpgrading) {
      return false;
    }
    try {
      this.db.exec(emptiesJournal ? 'pragma wal_checkpoint(truncate)' : 'pragma wal_checkpoint');
      this.room?.keep();
      return true;
    } catch {
      return false;
    }
  }

  close(): void {
    // SQLite would do so itself, but then it would delete the journal, and with it the room that this has.
    this.settle();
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
