import { Injectable, type OnDestroy, type Provider } from '@angular/core';
import type { Database } from '@sqlite.org/sqlite-wasm';
import { BehaviorSubject, Subject } from 'rxjs';

import { CORE_SERVICES_SITE_SCHEMAS } from '@/app/core-site-schemas';
import type { CoreDbConnection } from '@/services/db/connection';
import { CORE_DB_CONNECTION } from '@/services/db/db';
import type { CoreDbState, DbRequest, DbResult } from '@/services/db/messages';
import { OpenDatabase } from '@/services/db/open-database';
import { CORE_SITE_SCHEMAS } from '@/services/db/schema';
import { CORE_SECURE_KEY, createKey } from '@/services/secure/key';

/** Real SQL in unit tests: every test has databases of its own, kept in memory. */
@Injectable()
export class MemoryDatabases implements CoreDbConnection, OnDestroy {
  readonly state = new BehaviorSubject<CoreDbState>('owned');
  readonly leaving = new Subject<void>();
  isFirstStart = false;

  private readonly databases = new Map<string, OpenDatabase>();
  private readonly checks: (() => Promise<unknown>)[] = [];
  private work: Promise<unknown> = Promise.resolve();

  send(request: DbRequest): Promise<DbResult[]> {
    const results = this.work.then(async () => {
      const { default: loadSqlite } = await import('@sqlite.org/sqlite-wasm');
      const { oo1 } = await (sqlite ??= loadSqlite());
      return this.run(request, () => new oo1.DB(':memory:'));
    });
    this.work = results.catch(() => undefined);

    return results;
  }

  sendAhead(request: DbRequest): Promise<DbResult[]> {
    return this.send(request);
  }

  /** As if another tab had had the databases. */
  async takeOver(): Promise<void> {
    await Promise.all(this.checks.map((check) => check()));
    this.state.next('owned');
  }

  onTakenBack(check: () => Promise<unknown>): void {
    this.checks.push(check);
  }

  ngOnDestroy(): void {
    this.databases.forEach((database) => database.close());
    this.databases.clear();
  }

  private run(request: DbRequest, open: () => Database): DbResult[] {
    const name = request.database;
    if (request.remove) {
      this.databases.get(name)?.close();
      this.databases.delete(name);
      return [];
    }
    const database = this.databases.get(name) ?? new OpenDatabase(open());
    this.databases.set(name, database);
    return database.run(request);
  }
}

let sqlite: ReturnType<(typeof import('@sqlite.org/sqlite-wasm'))['default']> | undefined;

/** Databases in memory with the tables of the core, and a key for `CoreSecureStorage`; every unit test has them. */
export const databaseTestProviders: Provider[] = [
  { provide: CORE_DB_CONNECTION, useClass: MemoryDatabases },
  { provide: CORE_SITE_SCHEMAS, useValue: CORE_SERVICES_SITE_SCHEMAS, multi: true },
  { provide: CORE_SECURE_KEY, useFactory: () => createKey() },
];
