import { Injectable } from '@angular/core';

import { STAGING_SITES } from '@/login/constants';
import { makeSingleton } from '@/platform/singleton';
import { CoreConfig } from '@/services/config/config';
import { CoreConstants } from '@/services/constants';
import { CoreCronDelegate } from '@/services/delegates/cron/cron-delegate';
import { CoreEvents } from '@/services/events/events';
import { CoreSites } from '@/services/sites/sites';

const SCHEMES = ['light', 'dark', 'system'] as const;

export type CoreColorScheme = (typeof SCHEMES)[number];

/** What the device keeps of a site for one account. Unsent work isn't counted: it can't be given up here. */
export interface CoreSiteSpaceUsage {
  /** The bytes of its files and texts. */
  spaceUsage: number;
  /** How many of its answers are stored. */
  cacheEntries: number;
}

/** What outlives the settings' pages: the look of the app, running synchronisations, and what sites store. */
@Injectable({ providedIn: 'root' })
export class CoreSettingsHelperProvider {
  private readonly synchronizations = new Map<string, Promise<void>>();

  /** Part of the start: the app looks as people want it from the first screen on. */
  async initialize(): Promise<void> {
    const { LOGIN, LOGOUT, SITE_UPDATED } = CoreEvents;
    CoreEvents.onMultiple([LOGIN, LOGOUT, SITE_UPDATED], () => this.applyStoredColorScheme());
    await Promise.all([
      this.getZoomLevel().then((level) => this.applyZoomLevel(level)),
      this.applyStoredColorScheme(),
    ]);
  }

  // Text size.

  /** The chosen level, else the configured one. */
  async getZoomLevel(): Promise<string> {
    const { zoomlevels, defaultZoomLevel } = CoreConstants.CONFIG;
    const level = await CoreConfig.getAtStart(CoreConstants.SETTINGS_ZOOM_LEVEL, defaultZoomLevel);

    return level in zoomlevels ? level : defaultZoomLevel;
  }

  /** Shows all texts in this size. Whoever calls it stores the choice. */
  applyZoomLevel(level: string): void {
    const percent = CoreConstants.CONFIG.zoomlevels[level] ?? 100;
    document.documentElement.style.setProperty('--zoom-level', `${percent}%`);
  }

  // Colours.

  getAllowedColorSchemes(): CoreColorScheme[] {
    return [...SCHEMES];
  }

  /** Whether the current site has light colours only. */
  isColorSchemeDisabledInSite(): boolean {
    return !!CoreSites.getCurrentSite()?.isFeatureDisabled('NoDelegate_DarkMode');
  }

  /** Shows the app in these colours. Whoever calls it stores the choice. */
  setColorScheme(scheme: string): void {
    const { classList } = document.documentElement;
    SCHEMES.forEach((name) => classList.toggle(`scheme-${name}`, name === scheme));
  }

  // Synchronisation.

  /**
   * Sends and fetches all that waits for an account, now. With `obeysDataSaver`, only what the present connection is good
   * for. Who asks while it runs gets the run under way.
   */
  synchronizeSite(obeysDataSaver: boolean, siteId: string): Promise<void> {
    const running =
      this.synchronizations.get(siteId) ??
      CoreCronDelegate.runForSite(siteId, { force: !obeysDataSaver, manualOnly: true }).finally(
        () => this.synchronizations.delete(siteId),
      );
    this.synchronizations.set(siteId, running);

    return running;
  }

  /** The synchronisation under way, if there is one. */
  getSiteSyncPromise(siteId: string): Promise<void> | undefined {
    return this.synchronizations.get(siteId);
  }

  // Sites that are being prepared.

  /** Whether the configured sites that are being prepared are offered too. */
  async hasEnabledStagingSites(): Promise<boolean> {
    return !!(await CoreConfig.get(STAGING_SITES, 0));
  }

  async setEnabledStagingSites(enabled: boolean): Promise<void> {
    await CoreConfig.set(STAGING_SITES, enabled ? 1 : 0);
  }

  // Storage.

  async getSiteSpaceUsage(siteId: string): Promise<CoreSiteSpaceUsage> {
    return (await import('./site-storage')).measureStorage(siteId);
  }

  /**
   * Deletes what can be fetched again, after asking, and answers what is left. Work that waits to be sent stays, with its
   * files. Fails when the user declines, and after telling why when it can't be done.
   */
  async deleteSiteStorage(siteName: string, siteId: string): Promise<CoreSiteSpaceUsage> {
    return (await import('./site-storage')).deleteStorage(siteName, siteId);
  }

  /** The configuration has the first word, then the site, then the user. */
  private async applyStoredColorScheme(): Promise<void> {
    const chosen = await CoreConfig.getAtStart(CoreConstants.SETTINGS_COLOR_SCHEME, 'light');
    // Read last: with an account, its site's own configuration comes and goes.
    const { forceColorScheme } = CoreConstants.CONFIG;
    this.setColorScheme(
      forceColorScheme || (this.isColorSchemeDisabledInSite() ? 'light' : chosen),
    );
  }
}

export const CoreSettingsHelper = makeSingleton(CoreSettingsHelperProvider);
