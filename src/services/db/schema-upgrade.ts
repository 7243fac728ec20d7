import type { SqlStatement } from './database';
import type { DbRequest, DbResult } from './messages';
import { UPGRADE_INTERRUPTED } from './open-database';
import type { CoreDbMigration, CoreDbSchema } from './schema';
import {
  addColumnStatements,
  createIndexStatements,
  createTableStatement,
  createTriggerStatements,
  dropStatement,
  sqlValue,
} from './sql';

type Send = (request: Omit<DbRequest, 'database'>) => Promise<DbResult[]>;

const CREATE_VERSIONS =
  'create table if not exists schema_versions (name text primary key, version integer not null)';
const RECORD_VERSION = 'insert or replace into schema_versions values (?, ?)';

/** The schemas that a database holds, by their names. */
export type SchemaVersions = Map<string, number>;

export async function readVersions(send: Send): Promise<SchemaVersions> {
  const [, { rows }] = await send({
    statements: [{ sql: CREATE_VERSIONS }, { sql: 'select name, version from schema_versions' }],
  });

  return new Map(rows as [string, number][]);
}

/**
 * Creates the tables of new schemas together, and upgrades each older one in a transaction of its own. Notes it in
 * `versions`, so that they are read only once.
 */
export async function installSchemas(
  send: Send,
  schemas: CoreDbSchema[],
  versions: SchemaVersions,
): Promise<void> {
  const dropped = await findDropped(
    send,
    schemas.filter(({ name, version }) => version < (versions.get(name) ?? 0)),
  );
  await create(send, [...schemas.filter(({ name }) => !versions.has(name)), ...dropped]);
  dropped.forEach(({ name, version }) => versions.set(name, version));
  try {
    for (const schema of schemas) {
      const oldVersion = versions.get(schema.name);
      if (oldVersion !== undefined && oldVersion < schema.version) {
        await upgrade(send, schema, oldVersion);
      }
      versions.set(schema.name, Math.max(oldVersion ?? 0, schema.version));
    }
  } catch (error) {
    if ((error as Error).name !== UPGRADE_INTERRUPTED) {
      throw error;
    }
    // Another tab took the databases in the middle, and may have done the upgrade itself.
    versions.clear();
    (await readVersions(send)).forEach((version, name) => versions.set(name, version));
    await installSchemas(send, schemas, versions);
  }
}

/**
 * After a newer version of the app: the tables that this one needs and lacks. They come back empty, and with the version of this
 * one: so the newer app migrates once more when it returns, and takes over what they hold by then.
 */
async function findDropped(send: Send, schemas: CoreDbSchema[]): Promise<CoreDbSchema[]> {
  if (!schemas.length) {
    return [];
  }
  const [{ rows }] = await send({ statements: [{ sql: 'select name from sqlite_master' }] });
  const existing = rows.flat();

  return schemas
    .map((schema) => ({
      ...schema,
      tables: schema.tables.filter(({ name }) => !existing.includes(name)),
    }))
    .filter(({ tables }) => tables.length);
}

const allTablesOf = ({ tables, former }: CoreDbSchema) => [...tables, ...(former?.tables ?? [])];

async function create(send: Send, schemas: CoreDbSchema[]): Promise<void> {
  const tables = schemas.flatMap(allTablesOf);
  if (schemas.length) {
    await send({
      statements: [
        ...tables.map(createTableStatement),
        ...tables.flatMap(createIndexStatements),
        ...schemas.flatMap(createTriggerStatements),
        ...schemas.map(({ name, version }) => ({ sql: RECORD_VERSION, values: [name, version] })),
      ],
    });
  }
}

async function upgrade(send: Send, schema: CoreDbSchema, oldVersion: number): Promise<void> {
  const { name, version, migrate } = schema;
  const tables = allTablesOf(schema);
  const run = async ({ sql, values = [] }: SqlStatement) => {
    const statements = [{ sql, values: values.map(sqlValue) }];
    return (await send({ upgrade: 'continue', statements }))[0];
  };
  const migration: CoreDbMigration = {
    select: async <Row>(sql: string, values?: SqlStatement['values']) =>
      toRecords<Row>(await run({ sql, values })),
    execute: async (sql, values) => (await run({ sql, values })).changes,
    dropTable: async (table) => void (await run(dropStatement(table))),
  };

  try {
    await send({ upgrade: 'begin', statements: tables.map(createTableStatement) });
    const columns = await send({
      upgrade: 'continue',
      statements: tables.map((table) => ({
        sql: 'select name from pragma_table_info(?)',
        values: [table.name],
      })),
    });
    await send({
      upgrade: 'continue',
      statements: [
        ...tables.flatMap((table, index) => [
          ...addColumnStatements(table, columns[index].rows.flat() as string[]),
          ...createIndexStatements(table),
        ]),
        ...createTriggerStatements(schema),
      ],
    });
    await migrate?.call(schema, migration, oldVersion);
    await send({
      upgrade: 'commit',
      statements: [{ sql: RECORD_VERSION, values: [name, version] }],
    });
  } catch (error) {
    if ((error as Error).name !== UPGRADE_INTERRUPTED) {
      // On a full device, that has happened already.
      await send({ upgrade: 'rollback', statements: [] }).catch(() => undefined);
    }
    throw error;
  }
}

export function toRecords<Row>({ columns, rows }: DbResult): Row[] {
  return rows.map(
    (row) => Object.fromEntries(columns.map((column, index) => [column, row[index]])) as Row,
  );
}
