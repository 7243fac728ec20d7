import { ChangeDetectionStrategy, Component, OnInit } from '@angular/core';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { TranslatePipe } from '@ngx-translate/core';

import type { CoreLoginAccountsList } from '@/login/helper/accounts-list';
import { CoreLoginHelper } from '@/login/login-helper';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreNavigator } from '@/services/navigation/navigator';
import type { CoreStoredSiteEntry } from '@/services/sites/stored-sites';
import { CoreUtils } from '@/services/util/utils';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import { CoreBytesToSizePipe } from '@/ui/pipes/bytes-to-size';
import { CoreSitesListComponent } from '@/ui/sites-list/sites-list';
import { CoreSettingsHelper, type CoreSiteSpaceUsage } from '../settings-helper';

/** What each account takes of this device, and a way to get the space back. */
@Component({
  selector: 'page-core-app-settings-space-usage',
  templateUrl: './space-usage-page.html',
  styleUrl: './space-usage-page.scss',
  imports: [
    CoreBytesToSizePipe,
    CoreLoadingComponent,
    CorePageHeaderComponent,
    CoreSitesListComponent,
    IonBadge,
    IonButton,
    IonContent,
    IonIcon,
    IonItem,
    IonLabel,
    IonRefresher,
    IonRefresherContent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreSettingsSpaceUsagePage implements OnInit {
  accountsList: CoreLoginAccountsList = { sameSite: [], otherSites: [], count: 0 };
  /** By account; those that can't be measured have none. */
  readonly usages = new Map<string, CoreSiteSpaceUsage>();
  loaded = false;

  get totalSpaceUsage(): number {
    return [...this.usages.values()].reduce((total, { spaceUsage }) => total + spaceUsage, 0);
  }

  async ngOnInit(): Promise<void> {
    await this.readUsages();
  }

  async refreshData(refresher: HTMLIonRefresherElement): Promise<void> {
    await this.readUsages();
    await refresher.complete();
  }

  /** Asks first, and tells by itself when it fails. */
  async deleteSiteStorage({ id, siteName }: CoreStoredSiteEntry): Promise<void> {
    const usage = await CoreUtils.ignoreErrors(CoreSettingsHelper.deleteSiteStorage(siteName, id));
    if (usage) {
      this.usages.set(id, usage);
    }
  }

  /** Course by course, on the site that is open. */
  protected async manageDownloads(): Promise<void> {
    await CoreNavigator.navigateToSitePath('storage');
  }

  private async readUsages(): Promise<void> {
    try {
      const list = await CoreLoginHelper.getAccountsList();
      const accounts = [list.currentSite ?? [], list.sameSite, list.otherSites.flat()].flat();
      const usages = await Promise.all(
        accounts.map(({ id }) => CoreUtils.ignoreErrors(CoreSettingsHelper.getSiteSpaceUsage(id))),
      );

      this.usages.clear();
      usages.forEach((usage, index) => usage && this.usages.set(accounts[index].id, usage));
      this.accountsList = list;
    } catch (error) {
      await CoreDomUtils.showErrorModal(error);
    } finally {
      this.loaded = true;
    }
  }
}
