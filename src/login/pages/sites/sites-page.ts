import { ChangeDetectionStrategy, Component, OnInit } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFab } from '@ionic/angular/ion-fab';
import { IonFabButton } from '@ionic/angular/ion-fab-button';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreLoadings } from '@/services/dialogs/loadings';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreSitesListComponent } from '@/ui/sites-list/sites-list';
import { CoreLoginAccountBadgeComponent } from '../../components/account-badge';
import { CoreLoginBrowserSessionsComponent } from '../../components/browser-sessions/browser-sessions';
import { confirmRemoval } from '../../helper/confirm-removal';
import { readRedirect } from '../../helper/redirect';
import {
  type CoreLoginAccount,
  type CoreLoginAccountsList,
  CoreLoginHelper,
} from '../../login-helper';

/** The accounts on this device: people choose one, delete some, or add another. */
@Component({
  selector: 'page-core-login-sites',
  templateUrl: './sites-page.html',
  styleUrls: ['../../login-screen.scss', './sites-page.scss'],
  imports: [
    CoreBackButton,
    CoreLoadingComponent,
    CoreLoginAccountBadgeComponent,
    CoreLoginBrowserSessionsComponent,
    CoreSitesListComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonFab,
    IonFabButton,
    IonHeader,
    IonIcon,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreLoginSitesPage implements OnInit {
  accountsList: CoreLoginAccountsList = { sameSite: [], otherSites: [], count: 0 };
  showDelete = false;
  loaded = false;
  private adding?: Promise<void>;

  async ngOnInit(): Promise<void> {
    const openAddSite = CoreNavigator.takeRouteParam<boolean>('openAddSite');
    if (openAddSite) {
      void this.add();
    }
    this.accountsList = await CoreLoginHelper.getAccountsList();
    this.loaded = true;
    if (!this.accountsList.count && !openAddSite) {
      await this.add();
    }
  }

  async add(): Promise<void> {
    // People may tap twice.
    this.adding ??= CoreLoginHelper.goToAddSite(false, true);
    await this.adding.finally(() => (this.adding = undefined));
  }

  async login(site: CoreLoginAccount): Promise<void> {
    const loading = await CoreLoadings.show();
    try {
      // When the person has to sign in again, the screen for that opens by itself.
      const redirect = readRedirect();
      if (await CoreSites.loadSite(site.id, redirect)) {
        await CoreNavigator.navigateToSiteHome({ params: redirect });
      }
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'core.login.errorloadsite', true);
    } finally {
      await loading.dismiss();
    }
  }

  async deleteSite(site: CoreLoginAccount): Promise<void> {
    try {
      await confirmRemoval(site.id);
      await CoreLoginHelper.deleteAccountFromList(this.accountsList, site);
      this.showDelete = false;
      if (!this.accountsList.count) {
        await CoreLoginHelper.goToAddSite(true, true);
      }
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'core.login.errordeletesite', true);
    }
  }

  toggleDelete(): void {
    this.showDelete = !this.showDelete;
  }

  async openSettings(): Promise<void> {
    await CoreNavigator.navigate('/settings');
  }
}
