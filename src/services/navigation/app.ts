import { Injectable } from '@angular/core';
import { firstValueFrom, race, timer } from 'rxjs';

import { CorePlatform } from '@/platform/platform';
import { makeSingleton } from '@/platform/singleton';
import { CoreConfig } from '@/services/config/config';
import type { CoreRedirectData } from '@/services/sites/redirect';

const STORED_REDIRECT = 'stored_redirect';
/** A sign-in that failed half-way must not refuse the next one for long. */
const MAX_SSO_TIME = 30_000;

/** Where the app goes on, and for which site; `CoreConstants.NO_SITE_ID` when for none. */
export interface CoreRedirectPayload extends CoreRedirectData {
  siteId?: string;
}

/** What concerns the app as a whole: where it goes on after a login or a restart, its place in front, its end. */
@Injectable({ providedIn: 'root' })
export class CoreAppProvider {
  private memoryRedirect?: CoreRedirectPayload;
  private ssoStart = -Infinity;

  /** Redirects wait for the next start among the app's settings. */
  async initializeDatabase(): Promise<void> {
    await CoreConfig.initializeDatabase();
  }

  /** Keeps a redirect for the app's next start. */
  async storeRedirect(siteId: string, redirectData: CoreRedirectData): Promise<void> {
    await CoreConfig.set(STORED_REDIRECT, JSON.stringify({ siteId, ...redirectData }));
  }

  /** Takes up the redirect that was kept for this start, if any. */
  async consumeStorageRedirect(): Promise<void> {
    const redirect = await CoreConfig.getAtStart(STORED_REDIRECT, '');
    if (redirect) {
      await CoreConfig.delete(STORED_REDIRECT);
      this.memoryRedirect = JSON.parse(redirect) as CoreRedirectPayload;
    }
  }

  /** Keeps a redirect until the login screens or the main menu open. */
  storeMemoryRedirect(siteId: string, redirectData: CoreRedirectData): void {
    this.memoryRedirect = { siteId, ...redirectData };
  }

  /** The waiting redirect, which then waits no longer. */
  consumeMemoryRedirect(): CoreRedirectPayload | undefined {
    const redirect = this.memoryRedirect;
    this.memoryRedirect = undefined;

    return redirect;
  }

  /** Resolves when the app comes back to the foreground, or after this time. */
  async waitForResume(milliseconds: number): Promise<void> {
    await firstValueFrom(race(CorePlatform.resume, timer(milliseconds)));
  }

  startSSOAuthentication(): void {
    this.ssoStart = Date.now();
  }

  finishSSOAuthentication(): void {
    this.ssoStart = -Infinity;
  }

  /** Whether an answer of a sign-in in the browser is being handled. */
  isSSOAuthenticationOngoing(): boolean {
    return Date.now() - this.ssoStart < MAX_SSO_TIME;
  }

  /** The address of the app's page in the store of this platform. */
  getAppStoreUrl(stores: Partial<Record<string, string>>): string | undefined {
    if (CorePlatform.isAndroid() && stores['android']) {
      return `https://play.google.com/store/apps/details?id=${stores['android']}`;
    }
    if (CorePlatform.isIOS() && stores['ios']) {
      return `https://apps.apple.com/app/${stores['ios']}`;
    }

    return (CorePlatform.isMobile() && stores['mobile']) || stores['default'] || undefined;
  }

  /** Closes the app, where the system lets it do so by itself. */
  closeApp(): void {
    window.close();
  }
}

export const CoreApp = makeSingleton(CoreAppProvider);
