import { ChangeDetectionStrategy, Component, ElementRef, OnInit, viewChild } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonInput } from '@ionic/angular/ion-input';
import { TranslatePipe } from '@ngx-translate/core';

import { CorePlatform } from '@/platform/platform';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreLoadings } from '@/services/dialogs/loadings';
import { CorePublicSupportConfig } from '@/services/dialogs/support-config';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import type { CorePasswordResetAnswer } from '@/services/sites/accounts.contract';
import type { CoreSitePublicConfigRecord } from '@/services/sites/public-config.contract';
import { CoreSitesFactory } from '@/services/sites/sites-factory';
import { CoreForms } from '@/services/util/forms';
import { CoreKeyboard } from '@/services/util/keyboard';
import { CoreAutoFocusDirective } from '@/ui/directives/auto-focus';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import { CoreLoginExceededAttemptsComponent } from '../../components/exceeded-attempts/exceeded-attempts';
import { CoreLoginHelper } from '../../login-helper';

/** By what the site finds the account. */
type Field = 'username' | 'email';

/** Has a site send the link with which somebody chooses a new password. */
@Component({
  selector: 'page-core-login-forgotten-password',
  templateUrl: './forgotten-password-page.html',
  styleUrls: ['../../login-screen.scss', './forgotten-password-page.scss'],
  imports: [
    CoreAutoFocusDirective,
    CoreLoginExceededAttemptsComponent,
    CorePageHeaderComponent,
    FormsModule,
    IonButton,
    IonContent,
    IonInput,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreLoginForgottenPasswordPage implements OnInit {
  readonly fields: { name: Field; label: string }[] = [
    { name: 'username', label: 'core.login.username' },
    { name: 'email', label: 'core.user.email' },
  ];
  field: Field = 'username';
  value = '';

  /** On phones the keyboard would cover the explanation. */
  readonly autoFocus = !CorePlatform.isMobile();
  /** For people who wait for an e-mail that doesn't come. */
  supportConfig?: CorePublicSupportConfig;

  private siteUrl = '';
  private readonly form = viewChild.required<ElementRef<HTMLFormElement>>('form');

  async ngOnInit(): Promise<void> {
    try {
      this.siteUrl = CoreNavigator.getRequiredRouteParam('siteUrl');
    } catch (error) {
      await CoreDomUtils.showErrorModal(error);
      await CoreNavigator.back();
      return;
    }
    this.value = CoreNavigator.getRouteParam<string>('username') ?? '';
    this.field = this.value.includes('@') ? 'email' : 'username';

    const config = CoreNavigator.getRouteParam<CoreSitePublicConfigRecord>('siteConfig');
    if (config && (await CoreLoginHelper.wasPasswordResetRequestedRecently(this.siteUrl))) {
      const site = CoreSitesFactory.makeUnauthenticatedSite(this.siteUrl, config);
      const supportConfig = new CorePublicSupportConfig(site, config);
      this.supportConfig = supportConfig.canContactSupport() ? supportConfig : undefined;
    }
  }

  async resetPassword(): Promise<void> {
    CoreKeyboard.close();
    if (!this.value.trim()) {
      await CoreDomUtils.showErrorModal('core.login.usernameoremail', true);
      return;
    }

    const loading = await CoreLoadings.show('core.sending', true);
    try {
      const isEmail = this.field === 'email';
      const answer = await CoreLoginHelper.requestPasswordReset(
        this.siteUrl,
        isEmail ? '' : this.value,
        isEmail ? this.value : '',
      );
      await loading.dismiss();
      await this.treatAnswer(answer);
    } catch (error) {
      await CoreDomUtils.showErrorModal(error);
    } finally {
      await loading.dismiss();
    }
  }

  private async treatAnswer(answer: CorePasswordResetAnswer): Promise<void> {
    const problem = problemOf(answer, this.field);
    if (problem) {
      await CoreDomUtils.showErrorModal(problem);
      return;
    }

    CoreForms.triggerFormSubmittedEvent(this.form().nativeElement, true);
    await CoreLoginHelper.passwordResetRequested(this.siteUrl);
    await CoreDomUtils.showAlert(Translate.instant('core.success'), answer.notice);
    await CoreNavigator.back();
  }
}

/** Why the site has sent nothing, if so. */
function problemOf(
  { status, notice, warnings = [] }: CorePasswordResetAnswer,
  field: Field,
): string | undefined {
  switch (status) {
    case 'dataerror':
      return (
        (warnings.find(({ item }) => item === field) ?? warnings[0])?.message ||
        notice ||
        Translate.instant('core.errorinvalidform')
      );
    case 'emailpasswordconfirmnotsent':
    case 'emailpasswordconfirmnoemail':
      return notice;
    default:
      return undefined;
  }
}
