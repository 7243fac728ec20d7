import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreConfig } from '@/services/config/config';
import { CoreConstants } from '@/services/constants';
import { CoreFeatures } from '@/services/features/features';
import { CoreApp } from '@/services/navigation/app';
import { CoreSites } from '@/services/sites/sites';
import { CoreLogger } from '@/services/util/logger';

/** What has changed since the app last ran. */
export interface CoreAppUpdate {
  /** The `versioncode` whose migrations were last applied; 0 on a fresh install. */
  from: number;
  to: number;
  /** The folder of the app's files is another one than before. */
  hasMoved: boolean;
}

/** What features add to the migrations. They register as the app starts. */
export interface CoreUpdateHandler {
  /** Adapts data of earlier versions. Runs when the version or the folder has changed, and again after a failure. */
  update?(update: CoreAppUpdate): Promise<void>;
  /** Whether the app may still be used with this site. */
  isSiteAllowed?(siteUrl: string): Promise<boolean>;
  /** The folder of the app's files, on devices where it may change. */
  getFilesFolder?(): Promise<string>;
}

/** Whether the update leads over this version. A fresh install has nothing to adapt. */
export function isUpdateOver({ from, to }: CoreAppUpdate, version: number): boolean {
  return from > 0 && from < version && to >= version;
}

/** Adapts what an earlier version has left on the device, once, as the app starts. */
@Injectable({ providedIn: 'root' })
export class CoreUpdateManagerProvider {
  static readonly VERSION_APPLIED = 'version_applied';
  static readonly PREVIOUS_APP_FOLDER = 'previous_app_folder';

  /** Resolves when the migrations have ended, whatever their outcome. */
  readonly donePromise: Promise<void>;

  private readonly logger = CoreLogger.getInstance('CoreUpdateManagerProvider');
  private readonly handlers: CoreUpdateHandler[] = [];
  private resolveDone!: () => void;

  constructor() {
    this.donePromise = new Promise((resolve) => (this.resolveDone = resolve));
  }

  registerHandler(handler: CoreUpdateHandler): void {
    this.handlers.push(handler);
  }

  /** Runs the migrations. Never fails: what didn't work is tried again at the next start. */
  async initialize(): Promise<void> {
    const to = CoreConstants.CONFIG.versioncode;
    let from = 0;
    try {
      const { VERSION_APPLIED, PREVIOUS_APP_FOLDER } = CoreUpdateManagerProvider;
      const [version, previousFolder, folder] = await Promise.all([
        CoreConfig.getAtStart(VERSION_APPLIED, 0),
        CoreConfig.getAtStart(PREVIOUS_APP_FOLDER, ''),
        this.getFilesFolder(),
      ]);
      from = version;

      const hasMoved = !!folder && folder !== previousFolder;
      if (from === to && !hasMoved) {
        return;
      }

      await this.update({ from, to, hasMoved });
      // Nobody needs to wait until that is noted.
      this.resolveDone();

      await CoreConfig.set(CoreUpdateManagerProvider.VERSION_APPLIED, to);
      if (folder) {
        await CoreConfig.set(CoreUpdateManagerProvider.PREVIOUS_APP_FOLDER, folder);
      }
    } catch (error) {
      this.logger.error(`Error applying update from ${from} to ${to}`, error);
    } finally {
      this.resolveDone();
    }
  }

  /** Every step runs to its end, also when another one fails. */
  private async update(update: CoreAppUpdate): Promise<void> {
    if (update.from > 0) {
      // They adapt what their earlier versions have left.
      await CoreFeatures.load();
    }
    const results = await Promise.allSettled([
      update.to > update.from && this.checkCurrentSite(),
      isUpdateOver(update, 41000) && this.renameZoomLevels(),
      isUpdateOver(update, 43000) && CoreSites.moveTokensToSecureStorage(),
      update.from > 0 && CoreSites.noteWhetherThereAreSites(),
      ...this.handlers.map((handler) => handler.update?.(update)),
    ]);
    const failure = results.find((result) => result.status === 'rejected');
    if (failure) {
      throw failure.reason;
    }
  }

  /** A site that the app's configuration no longer allows isn't opened again; people then choose another one. */
  private async checkCurrentSite(): Promise<void> {
    const siteUrl = await CoreSites.getStoredCurrentSiteId()
      .then((siteId) => CoreSites.getSite(siteId))
      .then((site) => site.getURL())
      .catch(() => undefined);
    const answers = this.handlers.map((handler) => siteUrl && handler.isSiteAllowed?.(siteUrl));
    if (!(await Promise.all(answers)).includes(false)) {
      return;
    }

    await CoreSites.removeStoredCurrentSite();
    await CoreApp.storeRedirect(CoreConstants.NO_SITE_ID, {
      redirectPath: '/login/sites',
      redirectOptions: { params: { openAddSite: true } },
    });
  }

  private async renameZoomLevels(): Promise<void> {
    const newNames: Record<string, string> = { low: 'none', normal: 'medium' };
    const level = await CoreConfig.get(CoreConstants.SETTINGS_ZOOM_LEVEL, 'none');
    if (Object.hasOwn(newNames, level)) {
      await CoreConfig.set(CoreConstants.SETTINGS_ZOOM_LEVEL, newNames[level]);
    }
  }

  private async getFilesFolder(): Promise<string> {
    const handler = this.handlers.find(({ getFilesFolder }) => getFilesFolder);

    return (await handler?.getFilesFolder?.().catch(() => '')) ?? '';
  }
}

export const CoreUpdateManager = makeSingleton(CoreUpdateManagerProvider);
