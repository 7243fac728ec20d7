import { CoreConstants } from '@/services/constants';
import type { CoreDatabase, CoreDbConditions } from '@/services/db/database';
import { CoreDb } from '@/services/db/db';
import { CoreLogger } from '@/services/util/logger';
import { CoreCacheUpdateFrequency, type CoreSiteWSPreSets } from './read-options';
import type { SiteCall } from './ws';
import { TABLE } from './site-cache-table';

// A newer answer may have come in before one that was overtaken, and stays then.
const STORE = `insert into site_answers (id, answer, time, cacheKey, component, componentId) values (?, ?, ?, ?, ?, ?)
  on conflict (id) do update set answer = excluded.answer, time = excluded.time, cacheKey = excluded.cacheKey,
    component = excluded.component, componentId = excluded.componentId
  where excluded.time > 0 or site_answers.time = 0`;

export interface StoredAnswer {
  /** As JSON, so that every reader gets a copy of its own. */
  answer: string;
  time: number;
}

/** What a site has answered, in that site's database. A device that can't store or read goes on without. */
export class SiteCache {
  private readonly logger = CoreLogger.getInstance('SiteCache');
  /** Held, so that an answer that comes after the site was deleted doesn't make its database anew. */
  private readonly siteDatabase: CoreDatabase;

  constructor(siteId: string) {
    this.siteDatabase = CoreDb.site(siteId);
  }

  async get(id: string): Promise<StoredAnswer | undefined> {
    const options = { fields: ['answer', 'time'], limit: 1 };
    try {
      return (await this.siteDatabase.getRecords<StoredAnswer>(TABLE, { id }, options))[0];
    } catch (error) {
      this.logger.error('A stored answer could not be read', error);
      return undefined;
    }
  }

  /** The answers of one function with a cache key or of a component, newest first. */
  async find(
    functionName: string,
    owner: { cacheKey: string } | { component: string },
  ): Promise<string[]> {
    const options = { fields: ['id', 'answer'], orderBy: ['-time'] };
    try {
      const rows = await this.siteDatabase.getRecords<{ id: string; answer: string }>(
        TABLE,
        owner,
        options,
      );
      return rows.filter(({ id }) => id.startsWith(`${functionName}:`)).map(({ answer }) => answer);
    } catch (error) {
      this.logger.error('Stored answers could not be read', error);
      return [];
    }
  }

  /** Stores an answer. One that has expired on its way serves only while the site can't be reached. */
  async store(
    id: string,
    answer: string,
    { cacheKey, component, componentId }: CoreSiteWSPreSets,
    hasExpired: boolean,
  ): Promise<void> {
    const time = hasExpired ? 0 : Date.now();
    const owner = [cacheKey ?? null, component ?? null, componentId?.toString() ?? null];
    try {
      await this.siteDatabase.execute(STORE, [id, answer, time, ...owner]);
    } catch (error) {
      this.logger.error('An answer could not be stored', error);
    }
  }

  /** Has answers expire; without a key, all of them. */
  async expire(cacheKey?: string): Promise<void> {
    await this.siteDatabase.updateRecords(
      TABLE,
      { time: 0 },
      cacheKey === undefined ? {} : { cacheKey },
    );
  }

  async count(component?: string, componentId?: string | number): Promise<number> {
    return this.siteDatabase.countRecords(TABLE, ownedBy(component, componentId));
  }

  async delete(component?: string, componentId?: string | number): Promise<void> {
    await this.siteDatabase.deleteRecords(TABLE, ownedBy(component, componentId));
  }
}

/** Equal calls have equal ids, whatever the order of their parameters. */
export function answerId({ function: name, params }: SiteCall): string {
  return `${name}:${JSON.stringify(params, sortFields)}`;
}

export function isFresh(
  { time }: StoredAnswer,
  frequency = CoreCacheUpdateFrequency.FREQUENCY_USUALLY,
): boolean {
  const age = Date.now() - time;

  // An answer from the future was stored while the device had the wrong time.
  return age >= 0 && age < CoreConstants.CONFIG[frequency];
}

function sortFields(_: string, value: unknown): unknown {
  const isRecord = typeof value === 'object' && value !== null && !Array.isArray(value);

  return isRecord
    ? Object.fromEntries(Object.entries(value).sort(([a], [b]) => (a < b ? -1 : 1)))
    : value;
}

function ownedBy(component?: string, componentId?: string | number): CoreDbConditions {
  return {
    ...(component !== undefined && { component }),
    ...(componentId !== undefined && { componentId: componentId.toString() }),
  };
}
