import { CoreConstants } from '@/services/constants';
import type { CoreDatabase, CoreDbConditions } from '@/services/db/database';
import { CoreDb } from '@/services/db/db';
import type { OwnedSize } from '@/services/files/stored-sizes';
import { CoreLogger } from '@/services/util/logger';
import { pastMoment } from '@/services/util/moments';
import { CoreTaskQueue } from '@/services/util/task-queue';
import { CoreUtils } from '@/services/util/utils';
import { CoreCacheUpdateFrequency, type CoreSiteWSPreSets } from './read-options';
import type { SiteCall } from './ws';
import { TABLE } from './site-cache-table';

// What another tab knows by now stays. Only a clock that was set back makes it seem to come from the future.
const STORE = `insert into ${TABLE} (id, answer, time, asked, known, cacheKey, component, componentId)
  values (?, ?, ?, ?, ?, ?, ?, ?)
  on conflict (id) do update set answer = excluded.answer, time = excluded.time, asked = excluded.asked,
    known = excluded.known, cacheKey = excluded.cacheKey, component = excluded.component,
    componentId = excluded.componentId
  where excluded.known >= coalesce(${TABLE}.known, ${TABLE}.asked, 0) or ${TABLE}.known > ?`;
const MINUTE = 60_000;

/** Each look into the database takes a while, but a small phone can't hold all that a site has answered. */
const READ_AT_ONCE = 50;
const TEXT = { fields: ['id', 'answer'] };

interface StoredText {
  id: string;
  answer: string;
}

/** What a site has answered. */
export interface ReadAnswer {
  /** As JSON, so that every reader gets a copy of its own. */
  answer: string;
  /** When the question left, as `nextMoment` gave it. */
  asked: number;
}

export interface StoredAnswer extends ReadAnswer {
  time: number;
}

interface StoredRow extends StoredAnswer {
  id: string;
  cacheKey: string | null;
}

/** Those with a cache key, or with ids that begin like this. */
export interface AnswerChoice {
  cacheKey?: string;
  prefix?: string;
}

/** What the site has done since it has given some answers: see `updateAnswers` of sites. */
export interface AnswerUpdate {
  /** How their ids begin: with a function and ":", or with what several functions have in common. */
  prefix: string;
  /** Only answers to questions with these parameters. */
  of: object;
  /** Only answers in which this stands. */
  mentions?: string;
  /** When that was, as `nextMoment` gave it. */
  moment: number;
  apply(answer: unknown, params: object): unknown;
}

/** What a site has answered, in that site's database. A device that can't store or read goes on without. */
export class SiteCache {
  private readonly logger = CoreLogger.getInstance('SiteCache');
  /** Held, so that an answer that comes after the site was deleted doesn't make its database anew. */
  private readonly siteDatabase: CoreDatabase;
  private readonly updates = new CoreTaskQueue();
  /** What had to expire while a full device had no room to note that: whose answers, and up to which moment. */
  private readonly unnoted = new Map<string, AnswerChoice & { known: number }>();

  constructor(siteId: string) {
    this.siteDatabase = CoreDb.site(siteId);
  }

  async get(id: string): Promise<StoredAnswer | undefined> {
    try {
      // With all columns: on a full device, the table may be that of a former version, which lacks some.
      const row = await this.siteDatabase.getRecord<StoredRow>(TABLE, { id });
      const time = row && !this.hadToExpire(row) ? row.time : 0;

      return row && { answer: row.answer, time, asked: pastMoment(row.asked ?? 0) };
    } catch (error) {
      this.logger.error('A stored answer could not be read', error);
      return undefined;
    }
  }

  /** The answers of some functions with a cache key or of a component, newest first; with `mentions`, only those in which that stands. */
  async find(
    functions: string[],
    {
      cacheKey = null,
      component = null,
      mentions = null,
    }: { cacheKey?: string | null; component?: string | null; mentions?: string | null },
  ): Promise<(ReadAnswer & { id: string })[]> {
    try {
      return await this.siteDatabase.select(
        `select id, answer, asked from ${TABLE} where (cacheKey = ? or component = ?)
          and substr(id, 1, instr(id, ':') - 1) in (select value from json_each(?))
          and (? is null or instr(answer, ?)) order by asked desc`,
        [cacheKey, component, JSON.stringify(functions), mentions, mentions],
      );
    } catch (error) {
      this.logger.error('Stored answers could not be read', error);
      return [];
    }
  }

  /**
   * Stores an answer that tells what has happened up to a moment, unless what is there knows more. One that has expired on its way
   * serves only while the site can't be reached.
   */
  async store(
    id: string,
    { answer, asked }: ReadAnswer,
    { cacheKey, component, componentId }: CoreSiteWSPreSets,
    { known, hasExpired }: { known: number; hasExpired: boolean },
  ): Promise<void> {
    const now = Date.now();
    const time = hasExpired ? 0 : now;
    const owner = [cacheKey ?? null, component ?? null, componentId?.toString() ?? null];
    try {
      const values = [id, answer, time, asked, known, ...owner, now + MINUTE];
      await this.siteDatabase.transaction([{ sql: STORE, values, leavesRoom: true }]);
    } catch (error) {
      this.logger.error('An answer could not be stored', error);
    }
  }

  /** Brings stored answers up to date. How old they are doesn't change; one with which that fails expires. */
  update(update: AnswerUpdate): Promise<void> {
    return this.updates.run(async () => {
      const { prefix, mentions = null } = update;
      const rows = await this.siteDatabase.select<{ id: string }>(
        `select id from ${TABLE} where id >= ? and id < ? and (? is null or instr(answer, ?))`,
        [prefix, `${prefix}\uffff`, mentions, mentions],
      );
      const ids = rows.map(({ id }) => id).filter((id) => isAbout(id, update));
      while (ids.length) {
        const some = { id: ids.splice(0, READ_AT_ONCE) };
        for (const row of await this.siteDatabase.getRecords<StoredText>(TABLE, some, TEXT)) {
          if (!(await this.updateOne(row, update))) {
            // Another answer has come in meanwhile.
            ids.push(row.id);
          }
        }
      }
    });
  }

  /** Deletes the answers to some questions, such as those that nobody asks any more. Another time, if that fails. */
  async forget(prefix: string, isOver: (params: object) => boolean): Promise<void> {
    try {
      const rows = await this.siteDatabase.select<{ id: string }>(
        `select id from ${TABLE} where id >= ? and id < ?`,
        [prefix, `${prefix}\uffff`],
      );
      const id = rows.map((row) => row.id).filter((one) => isOver(paramsOf(one)));
      if (id.length) {
        await this.siteDatabase.deleteRecords(TABLE, { id });
      }
    } catch (error) {
      this.logger.error('Old answers still take space', error);
    }
  }

  /** Notes that the site has refused a question: what it answered before serves only while it can't be reached. */
  async noteRefusal(id: string): Promise<void> {
    await CoreUtils.ignoreErrors(this.siteDatabase.updateRecords(TABLE, { time: 0 }, { id }));
  }

  /** Has answers expire that were given up to a moment; without a choice, all of them. On a full device, until the app ends. */
  async expire(known: number, { cacheKey, prefix }: AnswerChoice = {}): Promise<void> {
    try {
      if (prefix) {
        await this.siteDatabase.execute(
          `update ${TABLE} set time = 0, known = ? where id >= ? and id < ?`,
          [known, prefix, `${prefix}\uffff`],
        );
      } else {
        const chosen: CoreDbConditions = cacheKey === undefined ? {} : { cacheKey };
        await this.siteDatabase.updateRecords(TABLE, { time: 0, known }, chosen);
      }
    } catch (error) {
      this.logger.error('Nobody could note that answers have expired', error);
      this.unnoted.set(JSON.stringify([cacheKey, prefix]), { cacheKey, prefix, known });
    }
  }

  async count(component?: string, componentId?: string | number): Promise<number> {
    return this.siteDatabase.countRecords(TABLE, ownedBy(component, componentId));
  }

  /** How many bytes the answers take that belong to these ids, for each component. */
  async measure(componentIds: number[]): Promise<OwnedSize[]> {
    return this.siteDatabase.select(
      `select component || ' ' || componentId as owners, sum(octet_length(answer)) as size from ${TABLE}
        where component is not null and componentId in (select value from json_each(?)) group by 1`,
      [JSON.stringify(componentIds.map(String))],
    );
  }

  /** How many bytes all answers take. */
  async measureAll(): Promise<number> {
    const sql = `select total(octet_length(answer)) as size from ${TABLE}`;
    const [{ size }] = await this.siteDatabase.select<{ size: number }>(sql);

    return size;
  }

  async delete(component?: string, componentId?: string | number): Promise<void> {
    await this.siteDatabase.deleteRecords(TABLE, ownedBy(component, componentId));
  }

  private hadToExpire({ id, cacheKey, asked }: StoredRow): boolean {
    return [...this.unnoted.values()].some(
      (choice) =>
        choice.known > (asked ?? 0) &&
        (choice.cacheKey === undefined || choice.cacheKey === cacheKey) &&
        id.startsWith(choice.prefix ?? ''),
    );
  }

  /** Answers false when the answer was another one by the time that it was changed. */
  private async updateOne(
    { id, answer }: StoredText,
    { apply, moment: known }: AnswerUpdate,
  ): Promise<boolean> {
    const place = { id, answer };
    try {
      const updated = apply(JSON.parse(answer), paramsOf(id));
      if (updated === undefined) {
        return !!(await this.siteDatabase.deleteRecords(TABLE, place));
      }
      const text = JSON.stringify(updated);

      return (
        text === answer ||
        !!(await this.siteDatabase.updateRecords(TABLE, { answer: text, known }, place))
      );
    } catch (error) {
      this.logger.error('A stored answer could not be brought up to date', error);
      await this.siteDatabase.updateRecords(TABLE, { time: 0, known }, { id });
      return true;
    }
  }
}

/** Equal calls have equal ids, whatever the order of their parameters. */
export function answerId({ function: name, params }: SiteCall): string {
  return `${name}:${JSON.stringify(params, sortFields)}`;
}

/** Whether an update concerns the answer with this id. */
export function isAbout(id: string, { prefix, of }: AnswerUpdate): boolean {
  const params = id.startsWith(prefix) && paramsOf(id);

  return (
    !!params &&
    Object.entries(of).every(([key, value]) => isSame(params[key as keyof typeof params], value))
  );
}

/** Scripts of site plug-ins may ask for "3" in place of 3. */
const isSame = (a: unknown, b: unknown) =>
  typeof b === 'object' ? JSON.stringify(a) === JSON.stringify(b) : String(a) === String(b);

/** What somebody has asked whose answer has this id. */
export const paramsOf = (id: string): object => JSON.parse(id.slice(id.indexOf(':') + 1));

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
