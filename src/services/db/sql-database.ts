import { loadNewerApp } from '@/platform/newer-app';
import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import type { CoreDbConnection } from './connection';
import type {
  CoreDatabase,
  CoreDbConditions,
  CoreDbReadOptions,
  SqlStatement,
  SqlValue,
} from './database';
import type { DbRequest, DbResult, DbStatement } from './messages';
import type { CoreDbSchema } from './schema';
import { installSchemas, readVersions, type SchemaVersions, toRecords } from './schema-upgrade';
import {
  countStatement,
  deleteStatement,
  dropStatement,
  insertStatement,
  selectStatement,
  sqlValue,
  updateStatement,
} from './sql';

class DeviceFullError extends CoreError {}

/** The page's end of one database: turns calls into statements, and has them wait for the schemas. */
export class SqlDatabase implements CoreDatabase {
  isRemoved = false;

  private readonly installed = new Map<CoreDbSchema, Promise<void>>();
  private versions?: Promise<SchemaVersions>;
  private upgrades: Promise<unknown> = Promise.resolve();
  /** What was installed when the databases left this tab. */
  private readonly former = new Set<CoreDbSchema>();
  /** Whether tables of a former version serve, since there is no room to upgrade them. */
  private isOutdated = false;
  /** Resolves to those own schemas that could not be installed. */
  private ownTables?: Promise<CoreDbSchema[]>;

  constructor(
    readonly name: string,
    private readonly send: CoreDbConnection['send'],
    /** Gives the schemas that are installed before the first call. */
    private readonly getOwnSchemas: () => Promise<CoreDbSchema[]> = async () => [],
  ) {}

  async getRecord<Row>(table: string, conditions: CoreDbConditions): Promise<Row | undefined> {
    return (await this.getRecords<Row>(table, conditions, { limit: 1 }))[0];
  }

  async getRecords<Row>(
    table: string,
    conditions?: CoreDbConditions,
    options?: CoreDbReadOptions,
  ): Promise<Row[]> {
    return toRecords(await this.run(selectStatement(table, conditions, options)));
  }

  async countRecords(table: string, conditions?: CoreDbConditions): Promise<number> {
    return (await this.run(countStatement(table, conditions))).rows[0][0] as number;
  }

  async insertRecord(table: string, row: object): Promise<number> {
    const { sql, rows } = insertStatement(table, [row]);
    return (await this.run({ sql: `${sql} returning rowid`, rows })).rows[0][0] as number;
  }

  async insertRecords(table: string, rows: object[]): Promise<void> {
    if (rows.length) {
      await this.run(insertStatement(table, rows));
    }
  }

  async updateRecords(
    table: string,
    changes: object,
    conditions: CoreDbConditions,
  ): Promise<number> {
    return (await this.run(updateStatement(table, changes, conditions))).changes;
  }

  async deleteRecords(table: string, conditions?: CoreDbConditions): Promise<number> {
    return (await this.run(deleteStatement(table, conditions))).changes;
  }

  async dropTable(table: string): Promise<void> {
    await this.run(dropStatement(table));
  }

  async select<Row>(sql: string, values: SqlValue[] = []): Promise<Row[]> {
    return toRecords(await this.run({ sql, values: values.map(sqlValue) }));
  }

  async execute(sql: string, values: SqlValue[] = []): Promise<number> {
    return (await this.run({ sql, values: values.map(sqlValue) })).changes;
  }

  async transaction(statements: SqlStatement[]): Promise<void> {
    await this.runAll(
      statements.map(({ values = [], ...rest }) => ({ ...rest, values: values.map(sqlValue) })),
    );
  }

  /**
   * Installs or upgrades the schemas, once. Calls made from now on wait for it. On a full device, people go on with what a former
   * version of the app has stored there: the upgrade comes with the first call that finds room.
   */
  async applySchemas(schemas: CoreDbSchema[]): Promise<void> {
    try {
      await this.requireSchemas(schemas);
    } catch (error) {
      if (!(error instanceof DeviceFullError) || !(await this.hasFormer(schemas))) {
        throw error;
      }
      this.isOutdated = true;
    }
  }

  private async requireSchemas(schemas: CoreDbSchema[]): Promise<void> {
    const missing = schemas.filter((schema) => !this.installed.has(schema));
    if (missing.length) {
      const installing = this.upgrades.then(() => this.install(missing));
      missing.forEach((schema) => this.installed.set(schema, installing));
      this.upgrades = installing.catch(() =>
        missing.forEach((schema) => this.installed.delete(schema)),
      );
    }

    await Promise.all(schemas.map((schema) => this.installed.get(schema)));
  }

  /** Another tab may have changed the database meanwhile, so its schemas are looked at again. */
  forgetSchemas(): void {
    this.installed.forEach((_, schema) => this.former.add(schema));
    this.installed.clear();
    this.versions = undefined;
    this.ownTables = undefined;
  }

  private async hasFormer(schemas: CoreDbSchema[]): Promise<boolean> {
    const versions = await readVersions((request) => this.request(request));

    return schemas.every(({ name }) => versions.has(name));
  }

  /** Looks at them at once, in case that the other tab runs a newer version of the app. Never fails. */
  async findNewerSchemas(): Promise<void> {
    await this.applySchemas([...this.former]).catch(() => {
      // Whoever needs the tables hears of it.
    });
  }

  /** Deletes the database. What still holds this object can't bring it back by a late write. */
  async remove(): Promise<void> {
    this.isRemoved = true;
    await this.send({ database: this.name, statements: [], remove: true });
  }

  private async run(statement: DbStatement): Promise<DbResult> {
    return (await this.runAll([statement]))[0];
  }

  private async runAll(statements: DbStatement[]): Promise<DbResult[]> {
    const missing = await (this.ownTables ??= this.installOwnSchemas());
    // Tries again. Only who needs these tables hears of it when that fails, too.
    await this.applySchemas(missing.filter((schema) => isUsedBy(schema, statements)));
    await this.upgrades;
    return this.request({ statements });
  }

  private async install(schemas: CoreDbSchema[]): Promise<void> {
    const send = (request: Omit<DbRequest, 'database'>) => this.request(request);
    const versions = (this.versions ??= readVersions(send));
    try {
      const found = await versions;
      if ([...this.former].some(({ name, version }) => (found.get(name) ?? 0) > version)) {
        await loadNewerApp();
      }
      await installSchemas(send, schemas, found);
    } catch (error) {
      this.versions = undefined;
      throw error;
    }
  }

  /** All at once, which is quick; or one by one, so that the fault of a feature or a full device leaves the others alone. */
  private async installOwnSchemas(): Promise<CoreDbSchema[]> {
    try {
      const schemas = await this.getOwnSchemas();
      const isInstalled = (list: CoreDbSchema[]) =>
        this.requireSchemas(list).then(
          () => true,
          () => false,
        );
      if (await isInstalled(schemas)) {
        return [];
      }
      const results = await Promise.all(schemas.map((schema) => isInstalled([schema])));

      return schemas.filter((_, index) => !results[index]);
    } catch (error) {
      this.ownTables = undefined;
      throw error;
    }
  }

  private async request(request: Omit<DbRequest, 'database'>): Promise<DbResult[]> {
    if (this.isRemoved) {
      throw new Error('This account was removed from the device');
    }
    try {
      return await this.send({ ...request, database: this.name });
    } catch (error) {
      // All of them mean in practice that the device is full. Other failures are faults of the app.
      const isFull = /SQLITE_(FULL|IOERR)|QuotaExceeded/.test(String(error));
      const lacksUpgrade = this.isOutdated && /no such|has no column/.test(String(error));
      if (isFull || lacksUpgrade) {
        throw new DeviceFullError(Translate.instant('core.notstored'));
      }
      throw error;
    }
  }
}

function isUsedBy({ tables }: CoreDbSchema, statements: DbStatement[]): boolean {
  return tables.some(({ name }) => statements.some(({ sql }) => sql.includes(name)));
}
