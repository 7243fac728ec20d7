import { Injectable } from '@angular/core';

import { CoreApp } from '@/services/navigation/app';
import { CoreNavigator } from '@/services/navigation/navigator';
import type { CoreRedirectData } from '@/services/sites/redirect';
import { CoreSitesProvider } from '@/services/sites/sites';

/** Accounts without a site behind them. */
@Injectable({ providedIn: 'root' })
export class SampleSites extends CoreSitesProvider {
  private current = sessionStorage.getItem('site') ?? 'one';

  override getCurrentSiteId(): string {
    return this.current;
  }

  override isLoggedIn(): boolean {
    return !!this.current;
  }

  override async loadSite(siteId: string): Promise<boolean> {
    this.setCurrent(siteId);

    return true;
  }

  override async logout(): Promise<void> {
    this.setCurrent('');
    await CoreNavigator.leaveAccount();
  }

  override async logoutForRedirect(siteId: string, redirect: CoreRedirectData): Promise<boolean> {
    CoreApp.storeMemoryRedirect(siteId, redirect);
    await this.logout();

    return true;
  }

  override async visitLink(url: string): Promise<void> {
    document.title = `Opened ${url}`;
  }

  private setCurrent(siteId: string): void {
    this.current = siteId;
    sessionStorage.setItem('site', siteId);
  }
}
