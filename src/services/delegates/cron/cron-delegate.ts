import { Injectable } from '@angular/core';
import { merge, timer } from 'rxjs';

import { CoreNetwork } from '@/platform/network';
import { mayLoadParts } from '@/platform/newer-app';
import { CorePlatform } from '@/platform/platform';
import { makeSingleton } from '@/platform/singleton';
import { CoreConfig } from '@/services/config/config';
import { CoreConstants } from '@/services/constants';
import { CoreEvents } from '@/services/events/events';
import { CoreSites } from '@/services/sites/sites';
import { CoreStartup } from '@/services/startup';
import { CoreLogger } from '@/services/util/logger';
import { CoreUtils } from '@/services/util/utils';
import { CronTimes } from './cron-times';

/** Work that is done again and again while the app runs. */
export interface CoreCronHandler {
  name: string;
  /**
   * Does the work for one account. Synchronisation runs for each signed-in account on this device, other work for the
   * current one. With `force` the user asked for it: nothing is put off.
   */
  execute(siteId: string, force?: boolean): Promise<unknown>;
  /** Milliseconds between two runs; an hour when absent. */
  getInterval?(): number | Promise<number>;
  /** Whether it synchronises with the site, and so waits for a connection that is good for it. Yes when absent. */
  isSync?(): boolean;
  /** Whether it also runs when the user asks to synchronise. When absent, synchronisation does. */
  canManualSync?(): boolean;
}

const { MILLISECONDS_SECOND, MILLISECONDS_MINUTE, MILLISECONDS_HOUR } = CoreConstants;
/** Lets the first screen load before any work begins. */
const FIRST_LOOK = 5 * MILLISECONDS_SECOND;
const LOOK_EVERY = MILLISECONDS_MINUTE;
const DEFAULT_INTERVAL = MILLISECONDS_HOUR;
const RETRY_AFTER = 5 * MILLISECONDS_MINUTE;
/** After this time, the other handlers wait no longer for a slow one. */
const PATIENCE = MILLISECONDS_MINUTE;

/**
 * Does the periodic work of the features while the app runs. It makes up for what became due while the app was closed
 * or in the background, and synchronises as soon as the connection allows it again.
 */
@Injectable({ providedIn: 'root' })
export class CoreCronDelegateService {
  private readonly logger = CoreLogger.getInstance('CoreCronDelegate');
  private readonly handlers = new Map<string, CoreCronHandler>();
  /** The runs under way, by handler and site. */
  private readonly running = new Map<string, Promise<void>>();
  /** How often in a row one has failed, by handler and site. */
  private readonly failures = new Map<string, number>();
  private isLooking = false;
  private hasToLookAgain = false;
  private hasMissedSync = false;

  async initializeDatabase(): Promise<void> {
    await CronTimes.open();
  }

  /** Part of the start: looks from now on what is due. */
  initialize(): void {
    CoreEvents.on(CoreEvents.SITE_DELETED, ({ siteId }) => CronTimes.deleteSite(siteId));
    // Nothing could be sent while somebody was signed out.
    CoreEvents.on(CoreEvents.SESSION_RENEWED, () => this.catchUp());
    this.noteConnection();
    merge(timer(FIRST_LOOK, LOOK_EVERY), CorePlatform.resume, CoreNetwork.onChange()).subscribe(
      () => this.runDue(),
    );
  }

  /** Adds a handler, in place of an earlier one with the same name. */
  register(handler: CoreCronHandler): void {
    this.handlers.set(handler.name, handler);
  }

  /**
   * Runs the handlers for one account now; with `manualOnly`, those for when the user asks to synchronise. With `force`
   * they run on any connection. Resolves when all have ended, and fails when one has failed.
   */
  async runForSite(
    siteId: string,
    { force = false, manualOnly = false }: { force?: boolean; manualOnly?: boolean } = {},
  ): Promise<void> {
    const canSync = force || (await this.canSync());
    const handlers = [...this.handlers.values()].filter(
      (handler) => (canSync || !isSync(handler)) && (!manualOnly || canManualSync(handler)),
    );
    const runs = handlers.map((handler) => this.run(handler, siteId, force));

    await Promise.allSettled(runs);
    await Promise.all(runs);
  }

  /** Something didn't get through to a site: the next look synchronises, whatever is due. */
  syncSoon(): void {
    this.hasMissedSync = true;
  }

  /** Synchronises now, whatever is due: something may wait since the app was closed, or somebody signed out. */
  catchUp(): void {
    this.syncSoon();
    void this.runDue();
  }

  /** However short, a time without a connection may have left something unsent. */
  private noteConnection(): void {
    this.hasMissedSync ||= !CoreNetwork.isOnline();
  }

  private async runDue(): Promise<void> {
    this.noteConnection();
    if (this.isLooking) {
      // The connection may have come back after the handlers under way needed it.
      this.hasToLookAgain = true;
      return;
    }
    this.isLooking = true;
    try {
      await CoreStartup.donePromise;
      const due = await this.findDue();
      const canLoad = !due.length || (await mayLoadParts());
      for (const [handler, siteId] of due) {
        if (isSync(handler) && !(canLoad && CoreNetwork.isOnline())) {
          // All of them run when the connection is back.
          this.syncSoon();
          continue;
        }
        await CoreUtils.timeoutPromise(this.run(handler, siteId), PATIENCE).catch((error) =>
          this.logger.warn(`${handler.name} didn't end well`, error),
        );
      }
    } catch (error) {
      this.logger.warn('Could not find out what is due', error);
    } finally {
      this.isLooking = false;
    }
    if (this.hasToLookAgain) {
      this.hasToLookAgain = false;
      await this.runDue();
    }
  }

  private async findDue(): Promise<[CoreCronHandler, string][]> {
    const canSync = await this.canSync();
    const isSyncLate = canSync && this.hasMissedSync;
    this.hasMissedSync = !canSync;

    const currentId = CoreSites.getCurrentSiteId();
    const accounts = await CoreSites.getSites();
    const siteIds = accounts
      .filter(({ loggedOut }) => !loggedOut)
      .map(({ id }) => id)
      .sort((a, b) => Number(b === currentId) - Number(a === currentId));
    const isDue = await CronTimes.read(
      LOOK_EVERY / 2,
      accounts.map(({ id }) => id),
    );

    return [...this.handlers.values()].flatMap((handler) =>
      siteIds
        .filter((id) => (isSync(handler) ? canSync : id === currentId))
        .filter((id) => (isSync(handler) && isSyncLate) || isDue(handler.name, id))
        .filter((id) => !this.running.has(keyOf(handler, id)))
        .map((id): [CoreCronHandler, string] => [handler, id]),
    );
  }

  /** Never runs a handler twice at once for the same account. */
  private async run(handler: CoreCronHandler, siteId: string, force = false): Promise<void> {
    const key = keyOf(handler, siteId);
    const run = Promise.allSettled([this.running.get(key)]).then(() =>
      this.execute(handler, siteId, force),
    );
    this.running.set(key, run);
    try {
      await run;
    } finally {
      if (this.running.get(key) === run) {
        this.running.delete(key);
      }
    }
  }

  private async execute(handler: CoreCronHandler, siteId: string, force: boolean): Promise<void> {
    const key = keyOf(handler, siteId);
    const failures = this.failures.get(key) ?? 0;
    this.failures.set(key, failures + 1);
    try {
      await handler.execute(siteId, force);
      this.failures.delete(key);
    } finally {
      const interval = await this.getInterval(handler);
      // Twice as long each time: the site may have too much to do.
      const retry = Math.min(interval, RETRY_AFTER) * 2 ** failures;
      const wait = this.failures.has(key)
        ? Math.min(retry, Math.max(interval, RETRY_AFTER))
        : interval;
      await CronTimes.setNext(handler.name, siteId, wait);
    }
  }

  private async getInterval(handler: CoreCronHandler): Promise<number> {
    const interval = await CoreUtils.ignoreErrors((async () => handler.getInterval?.())());

    return interval || DEFAULT_INTERVAL;
  }

  /** Whether there is a connection, and one on which the user wants to synchronise. */
  private async canSync(): Promise<boolean> {
    if (!CoreNetwork.isOnline()) {
      return false;
    }
    const onlyOnWifi = await CoreConfig.get(CoreConstants.SETTINGS_SYNC_ONLY_ON_WIFI, true);

    return !onlyOnWifi || !CoreNetwork.isNetworkAccessLimited();
  }
}

export const CoreCronDelegate = makeSingleton(CoreCronDelegateService);

const isSync = (handler: CoreCronHandler) => handler.isSync?.() ?? true;
const canManualSync = (handler: CoreCronHandler) => handler.canManualSync?.() ?? isSync(handler);
const keyOf = (handler: CoreCronHandler, siteId: string) => `${handler.name} ${siteId}`;
