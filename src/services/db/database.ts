export type SqlValue = string | number | null | Uint8Array;

export interface SqlStatement {
  /** One statement: what follows a semicolon isn't run. */
  sql: string;
  /** Bound to the `?` of the statement. Values are never joined into the text. */
  values?: SqlValue[];
  /** On a full device, it leaves the last room to others, and fails. */
  leavesRoom?: boolean;
}

/** Column names with the values that rows must have. A list means "one of these". */
export type CoreDbConditions = Record<string, SqlValue | (string | number)[]>;

export interface CoreDbReadOptions {
  /** Column names; a leading "-" sorts downwards. */
  orderBy?: string[];
  limit?: number;
  offset?: number;
  /** Only these columns. */
  fields?: string[];
}

/**
 * One SQLite database. It opens at its first use; calls wait for that, for its schemas, and while another tab has
 * the databases. A list of records or statements travels as one message and takes effect wholly or not at all.
 */
export interface CoreDatabase {
  readonly name: string;

  /** The row, or nothing. */
  getRecord<Row>(table: string, conditions: CoreDbConditions): Promise<Row | undefined>;
  getRecords<Row>(
    table: string,
    conditions?: CoreDbConditions,
    options?: CoreDbReadOptions,
  ): Promise<Row[]>;
  countRecords(table: string, conditions?: CoreDbConditions): Promise<number>;
  /** Adds the row, or replaces all of the one with the same key. Flags are stored as 1 and 0. Answers its id. */
  insertRecord(table: string, row: object): Promise<number>;
  insertRecords(table: string, rows: object[]): Promise<void>;
  /** Answers how many rows were changed. */
  updateRecords(table: string, changes: object, conditions: CoreDbConditions): Promise<number>;
  /** Answers how many rows were deleted. Without conditions, all. */
  deleteRecords(table: string, conditions?: CoreDbConditions): Promise<number>;
  dropTable(table: string): Promise<void>;

  select<Row>(sql: string, values?: SqlValue[]): Promise<Row[]>;
  /** Answers how many rows were changed. */
  execute(sql: string, values?: SqlValue[]): Promise<number>;
  transaction(statements: SqlStatement[]): Promise<void>;
}
