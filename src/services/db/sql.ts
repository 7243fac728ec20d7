import type { CoreDbConditions, CoreDbReadOptions, SqlValue } from './database';
import type { DbStatement } from './messages';
import type { CoreDbSchema, CoreDbTable } from './schema';

/** Names can't be bound like values, so they are checked instead. */
export function identifier(name: string): string {
  if (!/^[a-z_]\w*$/i.test(name)) {
    throw new Error(`"${name}" can't be the name of a table or column`);
  }
  return `"${name}"`;
}

/** The form in which SQLite keeps a value: flags as 1 and 0, what is missing as null. */
export function sqlValue(value: unknown): SqlValue {
  switch (typeof value) {
    case 'string':
    case 'number':
      return value;
    case 'boolean':
      return value ? 1 : 0;
    case 'undefined':
      return null;
  }
  if (value === null || value instanceof Uint8Array) {
    return value;
  }
  throw new Error('Records and lists must be turned into text before they are stored');
}

const list = (names: string[]) => names.map(identifier).join(', ');

export function selectStatement(
  table: string,
  conditions: CoreDbConditions = {},
  { fields, orderBy, limit, offset }: CoreDbReadOptions = {},
): DbStatement {
  const where = whereClause(conditions);
  const order = orderBy?.map((name) =>
    name.startsWith('-') ? `${identifier(name.slice(1))} desc` : identifier(name),
  );

  return {
    sql:
      `select ${fields ? list(fields) : '*'} from ${identifier(table)}${where.sql}` +
      (order?.length ? ` order by ${order.join(', ')}` : '') +
      ' limit ? offset ?',
    values: [...where.values, limit ?? -1, offset ?? 0],
  };
}

export function countStatement(table: string, conditions: CoreDbConditions = {}): DbStatement {
  const where = whereClause(conditions);
  return { sql: `select count(*) from ${identifier(table)}${where.sql}`, values: where.values };
}

export function insertStatement(table: string, rows: object[]): DbStatement {
  const columns = [...new Set(rows.flatMap((row) => Object.keys(row)))];
  const marks = columns.map(() => '?').join(', ');

  return {
    sql: `insert or replace into ${identifier(table)} (${list(columns)}) values (${marks})`,
    rows: rows.map((row) => columns.map((name) => sqlValue((row as never)[name]))),
  };
}

export function updateStatement(
  table: string,
  changes: object,
  conditions: CoreDbConditions,
): DbStatement {
  const where = whereClause(conditions);
  const assignments = Object.keys(changes).map((name) => `${identifier(name)} = ?`);

  return {
    sql: `update ${identifier(table)} set ${assignments.join(', ')}${where.sql}`,
    values: [...Object.values(changes).map(sqlValue), ...where.values],
  };
}

export function deleteStatement(table: string, conditions: CoreDbConditions = {}): DbStatement {
  const where = whereClause(conditions);
  return { sql: `delete from ${identifier(table)}${where.sql}`, values: where.values };
}

export function dropStatement(table: string): DbStatement {
  return { sql: `drop table if exists ${identifier(table)}` };
}

function whereClause(conditions: CoreDbConditions): { sql: string; values: SqlValue[] } {
  const tests: string[] = [];
  const values: SqlValue[] = [];

  for (const [name, value] of Object.entries(conditions)) {
    if (value === undefined) {
      // Leaving the condition out would reach rows that nobody meant.
      throw new Error(`The condition "${name}" has no value`);
    }
    const column = identifier(name);
    if (value === null) {
      tests.push(`${column} is null`);
    } else if (Array.isArray(value)) {
      // One bound text for the whole list: SQLite limits how many values a statement takes. The plus has them
      // compared like single values, whatever the type of the column.
      tests.push(`${column} in (select +value from json_each(?))`);
      values.push(JSON.stringify(value));
    } else {
      tests.push(`${column} = ?`);
      values.push(sqlValue(value));
    }
  }

  return { sql: tests.length ? ` where ${tests.join(' and ')}` : '', values };
}

export function createTableStatement({ name, columns, primaryKeys }: CoreDbTable): DbStatement {
  const parts = columns.map((column) =>
    [
      identifier(column.name),
      column.type,
      column.primaryKey && 'primary key',
      column.autoIncrement && 'autoincrement',
      column.notNull && 'not null',
    ]
      .filter(Boolean)
      .join(' '),
  );
  if (primaryKeys) {
    parts.push(`primary key (${list(primaryKeys)})`);
  }

  return { sql: `create table if not exists ${identifier(name)} (${parts.join(', ')})` };
}

/** Adds the columns that a table of an older version lacks. Its rows get an empty value where one is required. */
export function addColumnStatements(table: CoreDbTable, existing: string[]): DbStatement[] {
  return table.columns
    .filter((column) => !existing.includes(column.name))
    .map(({ name, type, notNull }) => {
      const empty = type === 'INTEGER' || type === 'REAL' ? '0' : "''";
      const rule = notNull ? ` not null default ${empty}` : '';
      return {
        sql: `alter table ${identifier(table.name)} add ${identifier(name)} ${type}${rule}`,
      };
    });
}

export function createIndexStatements(table: CoreDbTable): DbStatement[] {
  const uniqueColumns = table.columns.filter((column) => column.unique).map(({ name }) => [name]);
  const index = (kind: string) => (columns: string[]) => ({
    sql:
      `create ${kind} if not exists ${identifier([table.name, ...columns].join('__'))} ` +
      `on ${identifier(table.name)} (${list(columns)})`,
  });

  return [
    ...[...uniqueColumns, ...(table.uniqueKeys ?? [])].map(index('unique index')),
    ...(table.indexes ?? []).map(index('index')),
  ];
}

/** What a former version of the app notes in its own tables has the newer one migrate once more. */
export function createTriggerStatements({ name, former }: CoreDbSchema): DbStatement[] {
  return (former?.tables ?? []).map((table) => ({
    sql:
      `create trigger if not exists ${identifier(`${table.name}__insert`)} after insert on ${identifier(table.name)} ` +
      `begin update schema_versions set version = ${former!.version} where name = '${name}'; end`,
  }));
}
