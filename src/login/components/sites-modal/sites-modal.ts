import { ChangeDetectionStrategy, Component, OnInit } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { UiModals } from '@/services/dialogs/ui-overlays';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreSitesListComponent } from '@/ui/sites-list/sites-list';
import { CoreLoginAccountBadgeComponent } from '../account-badge';
import {
  type CoreLoginAccount,
  type CoreLoginAccountsList,
  CoreLoginHelper,
} from '../../login-helper';

/** The accounts on this device, to change to one of them. Closes with the account that was chosen. */
@Component({
  selector: 'core-login-sites-modal',
  templateUrl: './sites-modal.html',
  imports: [
    CoreLoginAccountBadgeComponent,
    CoreLoadingComponent,
    CoreSitesListComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonFooter,
    IonHeader,
    IonIcon,
    IonItem,
    IonLabel,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreLoginSitesModalComponent implements OnInit {
  accountsList?: CoreLoginAccountsList;
  private adding?: Promise<void>;

  async ngOnInit(): Promise<void> {
    this.accountsList = await CoreLoginHelper.getAccountsList();
  }

  async close(): Promise<void> {
    await UiModals.dismiss();
  }

  async choose(account: CoreLoginAccount): Promise<void> {
    await UiModals.dismiss(account);
    if (!CoreSites.isCurrentSite(account.id)) {
      await CoreNavigator.navigateToSiteHome({ siteId: account.id });
    }
  }

  async addAccount(): Promise<void> {
    // People may tap twice.
    this.adding ??= CoreLoginHelper.goToAddSite(true, true);
    await this.adding.finally(() => (this.adding = undefined));
  }
}
