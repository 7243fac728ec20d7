import { CoreErrorHelper } from '@/services/errors/error-helper';
import { CoreSilentError } from '@/services/errors/errors';
import { isNotReached } from '@/services/sites/failures';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { whileSending } from './being-sent';
import { CoreOfflineSend } from './offline-send';
import type { CoreOfflineEntry } from './offline-store';
import type { CoreAnyOfflineWork } from './offline-work';
import { endsSoon } from './patience';
import { CoreSync, unsentMark } from './sync';
import { SyncTimes } from './sync-times';

/** What a synchronisation has done. */
export interface CoreSyncResult {
  /** Whether the site has something now that it didn't have before. */
  updated: boolean;
  /** What people should know, such as why the site refused something. */
  warnings: string[];
}

/** Something that waits on this device, and how it is sent. */
export interface CoreUnsentWork {
  work: CoreAnyOfflineWork;
  entry: CoreOfflineEntry;
}

/**
 * The base of the services that send what waits on this device, such as `AddonModForumSync`.
 *
 * An item, such as a forum, is synchronised once at a time, and not while a screen blocks it with `CoreSync`. This is all
 * that a feature needs whose unsent things lie with `CoreOfflineSend`:
 *
 *     syncForum(forumId: number, siteId: string): Promise<CoreSyncResult> {
 *       return this.syncItem(String(forumId), siteId, [NEW_DISCUSSION, REPLY]);
 *     }
 *     protected override async invalidate(forumId: string, siteId: string): Promise<void> { ... }
 */
export abstract class CoreSyncBaseProvider<Result extends CoreSyncResult = CoreSyncResult> {
  /** Milliseconds between automatic runs. */
  readonly syncInterval: number = 300_000;

  private readonly running = new Map<
    string,
    { result: Promise<Result>; patience: Promise<unknown> }
  >();

  /** Who owns the unsent things: a name, or the service that has it. */
  constructor(private readonly owner: string | { readonly component: string }) {}

  get component(): string {
    return typeof this.owner === 'string' ? this.owner : this.owner.component;
  }

  isSyncing(id: string | number, siteId = CoreSites.getCurrentSiteId()): boolean {
    return this.running.has(keyOf(siteId, id));
  }

  /** Resolves when no synchronisation of the item runs. One that a silent site holds up goes on: nobody waits long for it. */
  async waitForSync(id: string | number, siteId = CoreSites.getCurrentSiteId()): Promise<void> {
    await this.running.get(keyOf(siteId, id))?.patience;
  }

  /** When the item was last synchronised, in milliseconds; 0 for never. */
  getSyncTime(id: string | number, siteId = CoreSites.getCurrentSiteId()): Promise<number> {
    return SyncTimes.get(siteId, this.component, String(id));
  }

  /** Whether it is time to synchronise the item again. */
  async isSyncNeeded(id: string | number, siteId = CoreSites.getCurrentSiteId()): Promise<boolean> {
    return Date.now() - (await this.getSyncTime(id, siteId)) >= this.syncInterval;
  }

  /** Runs the synchronisation of an item, or joins the one that runs. Answers nothing done when the item is in use. */
  protected runSync(
    id: string | number,
    siteId: string,
    sync: () => Promise<Result>,
  ): Promise<Result> {
    const key = keyOf(siteId, id);
    const running = this.running.get(key);
    if (running) {
      return running.result;
    }
    const result = CoreSync.runUnlessBlocked(this.component, id, siteId, async () => {
      const done = await sync();
      await SyncTimes.set(siteId, this.component, String(id), Date.now());
      return done;
    })
      .then((done = NOTHING_DONE as Result) => done)
      .finally(() => this.running.delete(key));
    this.running.set(key, { result, patience: endsSoon(result) });

    return result;
  }

  /**
   * Sends what waits of these kinds for an item. One that fails keeps back only those that have to follow it. What the site
   * refused before is only tried again with `force`. Fails when the site couldn't be reached at all.
   */
  protected async syncItem(
    id: string | number,
    siteId: string,
    works: CoreAnyOfflineWork[],
    force = false,
  ): Promise<CoreSyncResult> {
    if (force) {
      // One that runs by itself leaves out what was refused.
      await Promise.allSettled([this.running.get(keyOf(siteId, id))?.result]);
    }

    return this.runSync(id, siteId, async () => {
      const waiting = await Promise.all([
        CoreOfflineSend.getWithdrawals(works, siteId, String(id)),
        this.getUnsentWork(id, siteId, works),
      ]);
      const toSend = waiting.flat().filter(({ entry }) => entry.problem === null || force);
      const send = () => this.sendAll(id, siteId, waiting.flat(), force);

      return (toSend.length ? whileSending(siteId, send) : send()) as Promise<Result>;
    });
  }

  private async sendAll(
    id: string | number,
    siteId: string,
    waiting: CoreUnsentWork[],
    force: boolean,
  ): Promise<CoreSyncResult> {
    const warnings: string[] = [];
    const interrupted = new Set<unknown>();
    let isUpdated = false;
    let isRefused = false;
    let failure: unknown;
    for (const { work, entry } of waiting) {
      const sequence = work.getSequence?.(entry.data);
      if (interrupted.has(work) || interrupted.has(sequence)) {
        continue;
      }
      let isSent = false;
      try {
        isSent =
          (entry.problem === null || force) &&
          (await this.sendEntry(siteId, work, entry, warnings));
      } catch (error) {
        if (CoreUtils.isWebServiceError(error)) {
          const problem = CoreErrorHelper.getErrorMessageFromError(error) ?? '';
          warnings.push(problem);
          // An old refusal is no news: pages that read anew would go round in circles.
          isRefused ||= problem !== entry.problem;
        } else if (!(error instanceof CoreSilentError)) {
          failure = error;
          if (work.inOrder) {
            interrupted.add(work);
          }
        }
      }
      isUpdated ||= isSent;
      if (!isSent && sequence !== undefined) {
        interrupted.add(sequence);
      }
    }
    if (isUpdated || isRefused) {
      // Whoever hears of it reads anew.
      await CoreUtils.ignoreErrors(this.invalidate(String(id), siteId));
    } else if (failure) {
      throw failure;
    }

    return { updated: isUpdated, warnings };
  }

  /** What waits of these kinds for an item; across all kinds in the order in which it was done, where that counts. */
  protected async getUnsentWork(
    id: string | number,
    siteId: string,
    works: CoreAnyOfflineWork[],
  ): Promise<CoreUnsentWork[]> {
    const lists = await Promise.all(
      works.map(async (work) => {
        const entries = await CoreOfflineSend.getEntries(work, siteId, String(id));
        return entries.map((entry) => ({ work, entry }));
      }),
    );

    return works.some(({ getSequence }) => getSequence)
      ? lists.flat().sort((one, other) => one.entry.created - other.entry.created)
      : lists.flat();
  }

  /** Synchronises all items of an account that have something waiting. Answers those of which there is news. */
  protected async syncAll(
    siteId: string,
    works: CoreAnyOfflineWork[],
    sync: (id: string) => Promise<CoreSyncResult>,
  ): Promise<{ id: string; result: CoreSyncResult }[]> {
    const entries = await Promise.all(
      works.map((work) => CoreOfflineSend.getEntries(work, siteId)),
    );
    const withdrawals = await CoreOfflineSend.getWithdrawals(works, siteId);
    const waiting = [...entries.flat(), ...withdrawals.map(({ entry }) => entry)];
    const news: { id: string; result: CoreSyncResult }[] = [];
    let failure: unknown;
    for (const id of new Set(waiting.map(({ group }) => group))) {
      try {
        const result = await sync(id);
        if (result.updated || result.warnings.length) {
          const reasons = (await this.getUnsentWork(id, siteId, works)).map(
            ({ entry }) => entry.problem,
          );
          // What still waits tells itself why.
          const warnings = result.warnings.filter((warning) => !reasons.includes(warning));
          news.push({ id, result: { ...result, warnings } });
        }
      } catch (error) {
        failure = error;
        if (!isNotReached(error)) {
          // The person has to do something first, such as signing in.
          break;
        }
      }
    }
    if (failure && !news.some(({ result }) => result.updated)) {
      throw failure;
    }

    return news;
  }

  /** Answers whether it was sent: not while somebody works on it. */
  private async sendEntry(
    siteId: string,
    work: CoreAnyOfflineWork,
    entry: CoreOfflineEntry,
    warnings: string[],
  ): Promise<boolean> {
    const mark = unsentMark(work, entry.id);
    const isSent = await CoreSync.runUnlessBlocked(this.component, mark, siteId, async () => {
      const answer = await CoreOfflineSend.sendStored(work, siteId, entry);
      const remark = work.getRemark?.(answer);
      if (remark) {
        warnings.push(remark);
      }
      return true;
    });

    return isSent ?? false;
  }

  /** Has the stored answers about an item expire after something was sent, or refused. */
  protected async invalidate(_id: string, _siteId: string): Promise<void> {}
}

const NOTHING_DONE: CoreSyncResult = { updated: false, warnings: [] };
const keyOf = (siteId: string, id: string | number) => `${siteId} ${id}`;
