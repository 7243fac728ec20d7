import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { type CoreAppConfig, CoreConstants } from '@/services/constants';
import type { CoreDatabase } from '@/services/db/database';
import { CoreDb } from '@/services/db/db';
import type { CoreDbSchema } from '@/services/db/schema';
import { CoreError } from '@/services/errors/errors';

const TABLE = 'core_config';
const SCHEMA: CoreDbSchema = {
  name: 'CoreConfigProvider',
  version: 1,
  tables: [
    {
      name: TABLE,
      columns: [
        { name: 'name', type: 'TEXT', primaryKey: true, notNull: true },
        // The one type that leaves numbers numbers and texts texts.
        { name: 'value', type: 'BLOB', notNull: true },
      ],
    },
  ],
};

/** The app's settings, kept on the device, and its configuration, which a site may change while it is in use. */
@Injectable({ providedIn: 'root' })
export class CoreConfigProvider {
  private readonly changed = new Set<string>();
  private pristine?: CoreAppConfig;

  async initializeDatabase(): Promise<void> {
    await this.database();
  }

  async initialize(): Promise<void> {
    this.pristine ??= { ...CoreConstants.CONFIG };
  }

  /** The stored value, else the default. Fails when there is neither. */
  get(key: string, defaultValue?: string): Promise<string>;
  get(key: string, defaultValue: number): Promise<number>;
  get(key: string, defaultValue: boolean): Promise<number | boolean>;
  async get(
    key: string,
    defaultValue?: string | number | boolean,
  ): Promise<string | number | boolean> {
    return this.getFrom(await this.database(), key, defaultValue);
  }

  /** The same for what the first screen depends on: at the first start of all, it doesn't wait for the databases. */
  async getAtStart<Value extends string | number>(
    key: string,
    defaultValue: Value,
  ): Promise<Value> {
    // Asked in any case: the next start gets the answers to what this one has asked.
    const stored = this.get(key, defaultValue as string) as Promise<Value>;
    if (!CoreDb.isFirstStart || this.changed.has(key)) {
      return stored;
    }
    // Whoever can't do without the databases tells that they don't open.
    stored.catch(() => undefined);

    return defaultValue;
  }

  /** The same for the checks of `CoreDb.onTakenBack`, which are given a database of their own. */
  async getFrom(
    db: CoreDatabase,
    key: string,
    defaultValue?: string | number | boolean,
  ): Promise<string | number | boolean> {
    const value = (await this.read(db, key)) ?? defaultValue;
    if (value === undefined) {
      throw new CoreError(`The setting "${key}" has no value`);
    }
    return value;
  }

  /** Stores a text or a number; flags are 1 and 0. */
  async set(key: string, value: string | number): Promise<void> {
    this.changed.add(key);
    await (await this.database()).insertRecord(TABLE, { name: key, value });
  }

  async delete(key: string): Promise<void> {
    this.changed.add(key);
    await (await this.database()).deleteRecords(TABLE, { name: key });
  }

  /** Lays a site's configuration over the app's, key by key; with `reset`, over the app's own one. */
  patchEnvironment(patch: Partial<CoreAppConfig>, options: { reset?: boolean } = {}): void {
    this.pristine ??= { ...CoreConstants.CONFIG };
    if (options.reset) {
      this.resetEnvironment();
    }
    Object.assign(CoreConstants.CONFIG, patch);
  }

  /** Returns to the configuration that the app started with. */
  resetEnvironment(): void {
    if (!this.pristine) {
      return;
    }
    // The record itself stays: others hold it.
    for (const key of Object.keys(CoreConstants.CONFIG)) {
      delete CoreConstants.CONFIG[key as keyof CoreAppConfig];
    }
    Object.assign(CoreConstants.CONFIG, this.pristine);
  }

  private async read(db: CoreDatabase, key: string): Promise<string | number | null> {
    const row = await db.getRecord<{ value: string | number }>(TABLE, { name: key });

    return row?.value ?? null;
  }

  private database(): Promise<CoreDatabase> {
    return CoreDb.applySchemas(CoreDb.app(), [SCHEMA]);
  }
}

export const CoreConfig = makeSingleton(CoreConfigProvider);
