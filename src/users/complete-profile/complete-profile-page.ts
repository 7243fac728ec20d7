import { ChangeDetectionStrategy, Component, OnDestroy } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreLoginHelper } from '@/login/login-helper';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreSupport } from '@/services/dialogs/support';
import { CoreEvents } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreBackButton } from '@/ui/back-button/back-button';

/** Leads people to the page of their site on which they add what it wants to know of them. */
@Component({
  selector: 'page-core-user-complete-profile',
  templateUrl: './complete-profile-page.html',
  styles: `
    .reading-width {
      padding: var(--space-6) var(--space-4);
    }
    p {
      margin-block-end: var(--space-4);
    }
    .other {
      margin-block-start: var(--space-12);
    }
  `,
  imports: [
    CoreBackButton,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreUserCompleteProfilePage implements OnDestroy {
  editingProfile = false;
  readonly logoutLabel = CoreLoginHelper.getLogoutLabel();

  private readonly siteId = CoreSites.getCurrentSiteId();
  /** Whoever closes the site's page wants to go on. */
  private readonly observer = CoreEvents.on(
    CoreEvents.COMPLETE_REQUIRED_PROFILE_DATA_FINISHED,
    () => this.login(),
    this.siteId,
  );

  ngOnDestroy(): void {
    this.observer.off();
  }

  openCompleteProfilePage(): void {
    this.editingProfile = true;
    CoreLoginHelper.openInAppForEdit(this.siteId, '/user/edit.php', undefined, true).catch(
      (error) => {
        this.editingProfile = false;
        void CoreDomUtils.showErrorModal(error);
      },
    );
  }

  /** Goes on with the app. The site says so once more if something is still missing. */
  async login(): Promise<void> {
    this.editingProfile = false;
    await CoreNavigator.navigateToSiteHome();
  }

  async logout(): Promise<void> {
    await CoreSites.logout();
  }

  async showHelp(): Promise<void> {
    await CoreSupport.showHelp(
      Translate.instant('core.user.completeprofilehelp'),
      Translate.instant('core.user.completeprofilesupportsubject'),
    );
  }
}
