import type { SqlStatement, SqlValue } from './database';

/** Whoever holds this Web Lock has the databases. */
export const DATABASES_LOCK = 'databases';

/** Where the databases are: with this tab, with another one, or out of reach. A page that was left has let go of them. */
export type CoreDbState = 'starting' | 'owned' | 'left' | 'elsewhere' | 'unsupported' | 'failed';

/**
 * "Take over" has another tab hand over the databases, "take back" leaves them there. "Fall asleep" is for browsers that soon
 * stop all scripts of a tab that nobody sees, as those of iPhones do: such a tab couldn't hand over anything.
 */
export type DbOrder = 'take over' | 'take back' | 'let go' | 'fall asleep';

/** A statement that may run for many rows of values. */
export interface DbStatement extends SqlStatement {
  rows?: SqlValue[][];
}

export interface DbResult {
  columns: string[];
  rows: SqlValue[][];
  /** How many rows the statement changed. */
  changes: number;
}

/** Statements for one database. Several of them take effect wholly or not at all. */
export interface DbRequest {
  database: string;
  statements: DbStatement[];
  /** Schema upgrades are the only transactions that last longer than one message. */
  upgrade?: 'begin' | 'continue' | 'commit' | 'rollback';
  /** Deletes the database. */
  remove?: boolean;
}

export interface DbFailure {
  name: string;
  message: string;
}

export type ToWorker = DbOrder | (DbRequest & { id: number });
/** "Leaving" comes a moment before another tab gets the databases. */
export type FromWorker =
  | 'leaving'
  | { state: CoreDbState; reason?: string }
  | { id: number; results: DbResult[] }
  | { id: number; error: DbFailure };
