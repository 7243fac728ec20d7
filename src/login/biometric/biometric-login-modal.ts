import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import type { BiometricMethod } from '@/platform/authenticator';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreToasts, ToastDuration } from '@/services/dialogs/toasts';
import { UiModals } from '@/services/dialogs/ui-overlays';
import { CoreEvents, listen } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CoreSites } from '@/services/sites/sites';
import { ZelmarBiometricLogin } from './biometric-login';
import { LOGIN_METHODS } from './methods';

/** Offers to sign in by finger or face from now on. */
@Component({
  selector: 'zelmar-biometric-login-modal',
  template: `
    @let method = methods[biometricMethod];
    <section>
      <ion-icon [name]="method.icon" aria-hidden="true" />
      <h1>{{ method.enable | translate }}</h1>
      <p>{{ 'zelmar.biometricloginwithfingerorface' | translate }}</p>
      <p>{{ 'zelmar.biometricloginturnoff' | translate }}</p>
      <ion-button expand="block" (click)="enableBiometricLogin()">
        {{ method.enable | translate }}
      </ion-button>
      <ion-button expand="block" fill="clear" (click)="skip()">
        {{ 'zelmar.biometricloginskip' | translate }}
      </ion-button>
    </section>
  `,
  styleUrl: './biometric-login-modal.scss',
  imports: [IonButton, IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ZelmarBiometricLoginModalComponent {
  @Input() biometricMethod: BiometricMethod = 'finger';

  protected readonly methods = LOGIN_METHODS;

  private readonly site = CoreSites.getRequiredCurrentSite();
  private isAsking = false;

  constructor() {
    listen([CoreEvents.SESSION_EXPIRED, CoreEvents.LOGOUT], () => UiModals.dismiss(), this.site.id);
  }

  /** Whoever cancels the device's prompt can try again, or skip. */
  async enableBiometricLogin(): Promise<void> {
    if (this.isAsking) {
      return;
    }
    this.isAsking = true;
    try {
      await ZelmarBiometricLogin.setUserEnabledBiometricLogin(true, this.site);
    } catch (error) {
      this.isAsking = false;
      await CoreDomUtils.showErrorModal(error);
      return;
    }
    await UiModals.dismiss();
    const biometricMethod = Translate.instant(LOGIN_METHODS[this.biometricMethod].type);
    await CoreToasts.show({
      message: Translate.instant('zelmar.biometricloginsuccessfullyenabled', { biometricMethod }),
      duration: ToastDuration.LONG,
    });
  }

  async skip(): Promise<void> {
    await UiModals.dismiss(true);
  }
}
