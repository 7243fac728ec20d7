import { inject, Injectable, InjectionToken } from '@angular/core';
import { type BehaviorSubject, filter, type Observable, pairwise } from 'rxjs';

import { makeSingleton } from '@/platform/singleton';
import { CoreFeatures } from '@/services/features/features';
import { type CoreDbConnection, startDatabases } from './connection';
import type { CoreDatabase } from './database';
import type { CoreDbState } from './messages';
import { CORE_SITE_SCHEMAS, type CoreDbSchema } from './schema';
import { SqlDatabase } from './sql-database';

/** Not beside `startDatabases`, which runs before the framework is there. */
export const CORE_DB_CONNECTION = new InjectionToken<CoreDbConnection>('CORE_DB_CONNECTION', {
  providedIn: 'root',
  factory: () => startDatabases(),
});

/** The app's databases: one for the app, and one for each site. */
@Injectable({ providedIn: 'root' })
export class CoreDbProvider {
  private readonly connection = inject(CORE_DB_CONNECTION);
  private readonly databases = new Map<string, SqlDatabase>();

  constructor() {
    this.connection.state.subscribe((state) => {
      if (isAway(state)) {
        this.databases.forEach((database) => database.forgetSchemas());
      }
    });
    // Those of sites follow when they are used: an account may have left the device meanwhile.
    this.returned.subscribe(() => void this.databases.get('app')?.findNewerSchemas());
  }

  /** Whether this tab has the databases. Calls wait until it does. */
  get state(): BehaviorSubject<CoreDbState> {
    return this.connection.state;
  }

  /** Whether another tab has the databases, or could have them. */
  get isAway(): boolean {
    return isAway(this.state.value);
  }

  /** Tells a moment before another tab gets the databases: what was typed just now can still be kept. */
  get leaving(): Observable<unknown> {
    return this.connection.leaving;
  }

  /** Tells when this tab has got the databases back. People may have gone on in another one. */
  get returned(): Observable<unknown> {
    return this.state.pipe(
      pairwise(),
      filter(([former, state]) => isAway(former) && state === 'owned'),
    );
  }

  /** Whether the databases are only being made. They know nothing then. */
  get isFirstStart(): boolean {
    return this.connection.isFirstStart;
  }

  /** The database of the app. Install your tables with `applySchemas` before using them. */
  app(): CoreDatabase {
    return this.get('app');
  }

  /** The database of a site. It has all tables of `CORE_SITE_SCHEMAS`: declare yours there. */
  site(siteId: string): CoreDatabase {
    if (!/^[\w-]+$/.test(siteId)) {
      throw new Error(`"${siteId}" is no site id`);
    }
    return this.get(`site-${siteId}`, getSiteSchemas);
  }

  /**
   * Creates or upgrades the tables of the schemas; calls that come later wait for it. Asking again costs nothing,
   * so a service can do it before each call. Answers the database.
   */
  async applySchemas(database: CoreDatabase, schemas: CoreDbSchema[]): Promise<CoreDatabase> {
    await (database as SqlDatabase).applySchemas(schemas);
    return database;
  }

  /** For an account that is being removed: from now on all calls fail, so that nothing of it comes back. */
  closeSite(siteId: string): void {
    (this.site(siteId) as SqlDatabase).isRemoved = true;
  }

  /** Deletes a site's database. */
  async deleteSite(siteId: string): Promise<void> {
    await (this.site(siteId) as SqlDatabase).remove();
  }

  /** For an account that is added, maybe once more: then it gets a new database. */
  addSite(siteId: string): void {
    if (this.isRemoved(siteId)) {
      this.databases.delete(`site-${siteId}`);
    }
  }

  /** Whether the account was removed since the app has started. What comes late isn't kept in other databases either. */
  isRemoved(siteId: string): boolean {
    return !!this.databases.get(`site-${siteId}`)?.isRemoved;
  }

  /** Takes the databases from another tab, or tries again after a failure. */
  takeOver(): void {
    this.connection.takeOver();
  }

  /**
   * Looks at the app's database when this tab gets the databases back from another one. Waiting calls go on when the
   * check has ended; one that starts the app anew never ends.
   */
  onTakenBack(check: (app: CoreDatabase) => Promise<unknown>): void {
    const app = new SqlDatabase('app', (request) => this.connection.sendAhead(request));
    this.connection.onTakenBack(() => check(app));
  }

  private get(name: string, getSchemas?: () => Promise<CoreDbSchema[]>): SqlDatabase {
    let database = this.databases.get(name);
    if (!database) {
      database = new SqlDatabase(name, (request) => this.connection.send(request), getSchemas);
      this.databases.set(name, database);
    }
    return database;
  }
}

export const CoreDb = makeSingleton(CoreDbProvider);

const isAway = (state: CoreDbState) => state === 'elsewhere' || state === 'left';

async function getSiteSchemas(): Promise<CoreDbSchema[]> {
  await CoreFeatures.load();

  return CoreFeatures.collect(CORE_SITE_SCHEMAS).flat();
}
