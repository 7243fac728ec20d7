import { ChangeDetectionStrategy, Component, OnInit } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreLoginHelper } from '@/login/login-helper';
import { CoreConstants } from '@/services/constants';
import { CoreEvents } from '@/services/events/events';
import { CoreSites } from '@/services/sites/sites';

/** Tells who is signed in where, and lets them change that. */
@Component({
  selector: 'page-core-mainmenu',
  templateUrl: './mainmenu-page.html',
  styleUrl: './mainmenu-page.scss',
  imports: [IonButton, IonContent, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreMainMenuPage implements OnInit {
  readonly site = CoreSites.getRequiredCurrentSite();
  readonly fullName = this.site.getInfo()?.fullname;
  readonly switchLabel = CoreLoginHelper.getLogoutLabel();
  siteName = '';

  async ngOnInit(): Promise<void> {
    CoreSites.loginNavigationFinished();
    this.siteName = await this.site.getSiteName();
    CoreEvents.trigger(CoreEvents.MAIN_HOME_LOADED);
  }

  async switchAccount(): Promise<void> {
    await CoreSites.logout();
  }

  async logOut(): Promise<void> {
    const removeAccount = !!CoreConstants.CONFIG.removeaccountonlogout;
    await CoreSites.logout({ forceLogout: true, removeAccount });
  }
}
