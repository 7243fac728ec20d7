import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { hasUnsavedInput, waitForUnsavedInput } from '@/platform/unsaved-input';
import { CoreDialogLayer } from '@/services/dialogs/dialog-layer';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreEvents } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CoreApp } from '@/services/navigation/app';
import { CoreNavigator } from '@/services/navigation/navigator';
import type { CoreRedirectData } from '@/services/sites/redirect';
import { CoreSites } from '@/services/sites/sites';

const RECONNECT_PATH = '/login/reconnect';

/** What happens when the session of the current site ends, or when the site wants something before it goes on. */
@Injectable({ providedIn: 'root' })
export class CoreLoginSessionProvider {
  /** The accounts whose ended session is being dealt with. */
  private readonly expired = new Set<string>();
  private isOpeningPage = false;
  /** Ends when the browser inside the app is closed. */
  private browser?: { closed: Promise<void>; close(): void };

  /** Opens the screen to sign in again, as soon as nothing that somebody wrote would be lost by it. */
  async expire(siteId: string | undefined, redirect: CoreRedirectData): Promise<void> {
    const site = CoreSites.getCurrentSite();
    if (!site || (siteId && siteId !== site.id) || this.expired.has(site.id)) {
      return;
    }

    this.expired.add(site.id);
    try {
      if (hasUnsavedInput()) {
        const { CoreSessionBarComponent } = await import('../components/session-bar/session-bar');
        const bar = CoreDialogLayer.add(CoreSessionBarComponent, { site });
        await Promise.race([waitForUnsavedInput(), bar.closed]);
        bar.close();
      }
      // A guard may be on its way to the same screen.
      await CoreNavigator.waitForNavigation();

      const isDone = site !== CoreSites.getCurrentSite() || !site.isLoggedOut();
      if (
        !isDone &&
        !CoreApp.isSSOAuthenticationOngoing() &&
        !CoreNavigator.isCurrent(RECONNECT_PATH)
      ) {
        const isGiven = redirect.redirectPath || redirect.urlToOpen;
        const params = { siteId: site.id, ...(isGiven ? redirect : CoreNavigator.getRedirect()) };
        await CoreNavigator.navigate(RECONNECT_PATH, { params, reset: true });
      }
    } catch (error) {
      await CoreDomUtils.showErrorModalDefault(error, 'core.networkerrormsg', true);
    } finally {
      this.expired.delete(site.id);
    }
  }

  /** Logs out somebody who leaves the screen to sign in again without having done so. */
  leaveReconnect(): void {
    const isWaiting =
      CoreNavigator.isCurrent(RECONNECT_PATH) && CoreSites.getCurrentSite()?.isLoggedOut();
    if (isWaiting && !CoreApp.isSSOAuthenticationOngoing()) {
      void CoreSites.logout();
    }
  }

  /** Opens a page of the current site on which the person completes something, after the message if there is one. */
  async editOnSite(
    siteId: string,
    path: string,
    message?: string,
    invalidateCache = false,
  ): Promise<void> {
    const site = CoreSites.getCurrentSite();
    if (!siteId || site?.id !== siteId || this.isOpeningPage || this.isWaiting()) {
      return;
    }

    this.isOpeningPage = true;
    // From now on: people may close the page before opening it has ended here.
    const closed = this.waitForBrowser();
    try {
      if (invalidateCache) {
        await site.invalidateWsCache();
      }
      const text = message && `${message}<br>${Translate.instant('core.redirectingtosite')}`;
      await site.openInAppWithAutoLogin(site.getURL() + path, undefined, text);
    } catch (error) {
      this.stopWaiting();
      throw error;
    } finally {
      this.isOpeningPage = false;
    }

    await closed;
    // If it wasn't completed, the site may say so once more.
    site.forgetConditions();
    CoreEvents.trigger(CoreEvents.COMPLETE_REQUIRED_PROFILE_DATA_FINISHED, { path }, siteId);
  }

  isWaiting(): boolean {
    return !!this.browser;
  }

  waitForBrowser(): Promise<void> {
    if (!this.browser) {
      const { promise: closed, resolve: close } = Promise.withResolvers<void>();
      this.browser = { closed, close };
    }

    return this.browser.closed;
  }

  stopWaiting(): void {
    this.browser?.close();
    this.browser = undefined;
  }
}

export const CoreLoginSession = makeSingleton(CoreLoginSessionProvider);
