import type { Database, Sqlite3Static } from '@sqlite.org/sqlite-wasm';

import { openFile, type SqliteFile } from './sqlite-file';

/** In bytes. */
const LEAST_ROOM = 2 ** 20;
const LONGEST_JOURNAL = 2 ** 22;
const USED_BYTES = 'select page_count * page_size from pragma_page_count, pragma_page_size';
const FREE_BYTES = `select (max_page_count - page_count + freelist_count) * page_size
  from pragma_max_page_count, pragma_page_count, pragma_freelist_count, pragma_page_size`;

/**
 * The room that a database has for what comes. A full device takes only what fits into the files that are there: so these are longer
 * than what they hold, that of the database and that of its journal. The database never outgrows its file, or else it could never
 * leave its journal, which would soon be full, too.
 */
export class SpareRoom {
  private readonly pageSize: number;
  private readonly file: SqliteFile;
  private readonly journal: SqliteFile;

  constructor(
    sqlite: Sqlite3Static,
    private readonly database: Database,
  ) {
    // Closing would delete the journal.
    const { sqlite3_db_config: configure, SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE: KEEP } = sqlite.capi;
    configure(database, KEEP, 1);
    // A single large write would leave it as long as all that is stored. SQLite cuts it off once that was written back.
    database.exec(`pragma journal_size_limit=${LONGEST_JOURNAL}`);
    this.pageSize = this.read('pragma page_size');
    // SQLite opens the journal only now.
    this.read('pragma page_count');
    this.file = openFile(sqlite, database, 'FILE');
    this.journal = openFile(sqlite, database, 'JOURNAL');
    this.keep();
  }

  /** Whether a full device has only room for what matters most. */
  get isTight(): boolean {
    return this.read(FREE_BYTES) < LEAST_ROOM / 2;
  }

  /** Makes sure that there is some. What comes uses it up, so this is called again and again. */
  keep(least = LEAST_ROOM): void {
    // First of all, the journal: it may have been emptied just now, and the page may end at any moment.
    if (this.journal.getSize() < LEAST_ROOM) {
      this.journal.setSize(LEAST_ROOM);
    }
    this.setLength(this.read(USED_BYTES) + least);
  }

  /** Makes twice the room. Answers false on a full device. */
  grow(): boolean {
    const size = this.file.getSize();
    const room = size - this.read(USED_BYTES);

    return this.setLength(size + Math.max(room, LEAST_ROOM)) > size;
  }

  /**
   * Answers how long the file is then. A full device leaves it as it is. It never gets shorter: beside an empty journal, SQLite takes
   * its length for that of the database, and would miss the end.
   */
  private setLength(wanted: number): number {
    if (wanted > this.file.getSize()) {
      this.file.setSize(wanted);
    }
    const size = this.file.getSize();
    const pages = Math.floor(size / this.pageSize);
    // eslint-disable-next-line tavrek/bound-sql -- Pragmas take no bound values, and this is a number.
    this.database.exec(`pragma max_page_count=${pages}`);

    return size;
  }

  private read(sql: string): number {
    return this.database.selectValue(sql) as number;
  }
}
