import { ChangeDetectionStrategy, Component, OnDestroy, OnInit } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import type { CoreLoginAccountsList } from '@/login/helper/accounts-list';
import { CoreLoginHelper } from '@/login/login-helper';
import { CoreNetwork } from '@/platform/network';
import { CoreConfig } from '@/services/config/config';
import { CoreConstants } from '@/services/constants';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreEvents, listen } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreButtonWithSpinnerComponent } from '@/ui/form-controls/button-with-spinner';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CoreSitesListComponent } from '@/ui/sites-list/sites-list';
import { CoreSettingsHelper } from '../settings-helper';
import { findSyncObstacle, synchronizeAndTell } from '../synchronize';

/** When the app synchronises, and a way to do it now for each account on this device. */
@Component({
  selector: 'page-core-app-settings-synchronization',
  templateUrl: './sync-page.html',
  styleUrl: './sync-page.scss',
  imports: [
    CoreBackButton,
    CoreButtonWithSpinnerComponent,
    CoreLoadingComponent,
    CoreNoticeComponent,
    CoreSitesListComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonItem,
    IonTitle,
    IonToggle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreSettingsSynchronizationPage implements OnInit, OnDestroy {
  accountsList: CoreLoginAccountsList = { sameSite: [], otherSites: [], count: 0 };
  sitesLoaded = false;
  dataSaver = true;
  readonly canSaveData = CoreNetwork.knowsLimits();
  readonly syncIcon = CoreConstants.ICON_SYNC;

  private isDestroyed = false;

  constructor() {
    listen(CoreEvents.SITE_UPDATED, ({ siteId }) => this.updateSite(siteId));
  }

  get obstacle(): string | undefined {
    return findSyncObstacle(this.dataSaver);
  }

  async ngOnInit(): Promise<void> {
    this.accountsList = await CoreUtils.ignoreErrors(
      CoreLoginHelper.getAccountsList(),
      this.accountsList,
    );
    this.dataSaver = !!(await CoreConfig.get(CoreConstants.SETTINGS_SYNC_ONLY_ON_WIFI, true));
    this.sitesLoaded = true;
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
  }

  syncOnlyOnWifiChanged(event: CustomEvent<{ checked: boolean }>): void {
    event.stopPropagation();
    this.dataSaver = event.detail.checked;
    void CoreConfig.set(CoreConstants.SETTINGS_SYNC_ONLY_ON_WIFI, this.dataSaver ? 1 : 0);
  }

  async synchronize(siteId: string): Promise<void> {
    await synchronizeAndTell(siteId, () => this.isDestroyed);
  }

  isSynchronizing(siteId: string): boolean {
    return !!CoreSettingsHelper.getSiteSyncPromise(siteId);
  }

  /** For an account whose session has ended, this leads to its password. */
  async login(siteId: string): Promise<void> {
    await CoreNavigator.navigateToSiteHome({ siteId, preferCurrentTab: false });
  }

  async showInfo(): Promise<void> {
    await CoreDomUtils.showAlert(
      Translate.instant('core.help'),
      Translate.instant('core.settings.synchronizenowhelp'),
    );
  }

  private async updateSite(siteId?: string): Promise<void> {
    const { currentSite, sameSite, otherSites } = this.accountsList;
    const entry = [currentSite, ...sameSite, ...otherSites.flat()].find(
      (account) => account?.id === siteId,
    );
    if (entry) {
      const site = await CoreSites.getSite(entry.id);
      const info = site.getInfo();
      entry.siteName = await site.getSiteName();
      entry.siteUrl = site.getURL();
      entry.fullname = info?.fullname ?? entry.fullname;
    }
  }
}
