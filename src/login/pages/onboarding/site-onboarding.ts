import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreConfig } from '@/services/config/config';
import { CoreConstants } from '@/services/constants';
import { UiModals } from '@/services/dialogs/ui-overlays';
import { CoreUtils } from '@/services/util/utils';
import { CoreAutoFocusDirective } from '@/ui/directives/auto-focus';
import { CoreLoginWelcomeComponent } from '../../components/welcome/welcome';
import { MAKER_WEBSITE_URL, ONBOARDING_DONE } from '../../constants';

/** Welcomes people who are new, and leads teachers without a site to one. */
@Component({
  selector: 'core-login-site-onboarding',
  templateUrl: './site-onboarding.html',
  styleUrls: ['../../login-screen.scss', './site-onboarding.scss'],
  imports: [
    CoreAutoFocusDirective,
    CoreLoginWelcomeComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreLoginSiteOnboardingComponent {
  readonly appName = CoreConstants.CONFIG.appname;
  step = 0;
  readonly gains = [
    'core.login.onboardingcreatemanagecourses',
    'core.login.onboardingenrolmanagestudents',
    'core.login.onboardingprovidefeedback',
  ];

  next(): void {
    this.step++;
  }

  /** From the first step it leads out. Nothing is stored then, so the next start asks again. */
  previous(): void {
    if (this.step) {
      this.step--;
    } else {
      void UiModals.dismiss();
    }
  }

  skip(): void {
    this.saveOnboardingDone();
    void UiModals.dismiss();
  }

  async gotoWeb(): Promise<void> {
    this.saveOnboardingDone();
    await CoreUtils.openInBrowser(MAKER_WEBSITE_URL, { showBrowserWarning: false });
    void UiModals.dismiss();
  }

  private saveOnboardingDone(): void {
    void CoreConfig.set(ONBOARDING_DONE, 1);
  }
}
