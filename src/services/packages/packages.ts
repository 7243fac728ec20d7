import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreStorage } from '@/services/config/storage';
import { CoreConstants } from '@/services/constants';
import type { CoreDatabase } from '@/services/db/database';
import { CoreDb } from '@/services/db/db';
import { CoreEvents } from '@/services/events/events';
import { CoreFile } from '@/services/files/file';
import { CoreFilepool } from '@/services/files/filepool';
import { CoreSites } from '@/services/sites/sites';
import { CoreLogger } from '@/services/util/logger';
import { CoreTaskQueue } from '@/services/util/task-queue';
import { visitHost } from './package-host';
import { ORIGINS, ORIGINS_SCHEMA } from './package-tables';

/** In the account's own database: an account that comes back gets another origin. */
const ORIGIN = 'package_origin';

/**
 * Where packages run: on an origin of its own for each account, so that nothing of the app and of other accounts is in
 * their reach.
 */
@Injectable({ providedIn: 'root' })
export class CorePackagesProvider {
  private readonly logger = CoreLogger.getInstance('CorePackagesProvider');
  private readonly origins = new CoreTaskQueue();
  private readonly prepared = new Map<string, Promise<void>>();
  /** One hidden frame at a time. */
  private readonly visits = new CoreTaskQueue();

  /** Whether packages can run here. Without a host, their pages show in a sandbox. */
  isAvailable(): boolean {
    return !!CoreConstants.CONFIG.packageHost;
  }

  /** Part of the start: takes over what packages have saved before the app ended, and empties the origins of accounts that left. */
  async initialize(): Promise<void> {
    if (!this.isAvailable()) {
      return;
    }
    CoreEvents.on(CoreEvents.LOGIN, ({ siteId }) => this.visit(siteId));
    CoreEvents.on(CoreEvents.SITE_DELETED, () => this.clearLeft());
    await navigator.serviceWorker?.ready;
    await this.visit(CoreSites.getCurrentSiteId());
    await this.clearLeft();
  }

  /** The address at which an account's packages run. */
  getAddress(siteId: string): Promise<string> {
    return this.origins.run(async () => {
      const storage = CoreStorage.forSite({ id: siteId });
      let id = await storage.get<string>(ORIGIN);
      if (!id) {
        id = crypto.randomUUID();
        // In this order: an origin that nobody knows could never be emptied.
        await (await openOrigins()).insertRecord(ORIGINS, { id, siteId });
        await storage.set(ORIGIN, id);
      }

      return addressOf(id);
    });
  }

  /**
   * For whoever downloads packages: has the browser keep the host's page, so that they also open without a connection.
   * Never fails.
   */
  prepare(siteId: string): Promise<void> {
    let done = this.prepared.get(siteId);
    if (!done) {
      done = this.isAvailable()
        ? this.getAddress(siteId).then((address) => this.open(siteId, address))
        : Promise.resolve();
      this.prepared.set(siteId, done);
    }

    return done;
  }

  /** The downloaded files of a package, by their paths in it. Nothing is read before it is used. */
  async readFiles(siteId: string, packageUrl: string): Promise<Map<string, File>> {
    const url = await CoreFilepool.getPackageDirUrlByUrl(siteId, packageUrl);
    const folder = CoreFile.removeBasePath(url);
    const paths = await CoreFile.findFiles(folder);
    const files = await Promise.all(
      paths.map((fullPath) => CoreFile.readFile({ name: '', fullPath })),
    );

    return new Map(paths.map((path, index) => [path.slice(folder.length + 1), files[index]]));
  }

  /** Takes over what an account's packages have saved and nobody could store. */
  async visit(siteId: string): Promise<void> {
    const id = siteId && (await CoreStorage.forSite({ id: siteId }).get<string>(ORIGIN));
    if (id) {
      await this.open(siteId, addressOf(id));
    }
  }

  /** Never fails: what can't be done now is done at the next start. */
  private async open(siteId: string, address: string): Promise<void> {
    await this.visits
      .run(() => visitHost(siteId, address))
      .catch((error) => this.logger.warn('The host of packages can not be opened', error));
  }

  /** Empties the origins of accounts that aren't on this device any more. */
  private async clearLeft(): Promise<void> {
    const database = await openOrigins();
    const siteIds = await CoreSites.getSitesIds();
    for (const { id, siteId } of await database.getRecords<{ id: string; siteId: string }>(
      ORIGINS,
    )) {
      const isUsed =
        siteIds.includes(siteId) &&
        (await CoreStorage.forSite({ id: siteId }).get<string>(ORIGIN)) === id;
      if (!isUsed) {
        await this.visits
          .run(() => visitHost('', addressOf(id), (host) => host.clear()))
          .then(() => database.deleteRecords(ORIGINS, { id }))
          .catch((error) => this.logger.warn('The packages of an account left something', error));
      }
    }
  }
}

export const CorePackages = makeSingleton(CorePackagesProvider);

const addressOf = (id: string) => CoreConstants.CONFIG.packageHost!.url.replace('*', id);

const openOrigins = (): Promise<CoreDatabase> =>
  CoreDb.applySchemas(CoreDb.app(), [ORIGINS_SCHEMA]);
