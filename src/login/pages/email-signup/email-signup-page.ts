import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  OnInit,
  viewChild,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreContentViewer } from '@/services/dialogs/content-viewer';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { Translate } from '@/services/lang/translate';
import type { CorePageWithInput } from '@/services/navigation/leave-questions';
import { CoreNavigator } from '@/services/navigation/navigator';
import type { CoreSignupSettings } from '@/services/sites/accounts.contract';
import { noteBrowserSession } from '@/services/sites/browser-sessions';
import type { CoreSitePublicConfigRecord } from '@/services/sites/public-config.contract';
import { CoreSitesFactory } from '@/services/sites/sites-factory';
import type { CoreUnauthenticatedSite } from '@/services/sites/unauthenticated-site';
import { CoreWS } from '@/services/sites/ws';
import { CoreUserProfileFieldDelegate } from '@/services/user/profile-field-delegate';
import { CoreUtils } from '@/services/util/utils';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreLoginSiteBoxComponent } from '../../components/site-box/site-box';
import { EMAIL_SIGNUP_FEATURE_NAME } from '../../constants';
import { suggestName } from '../../helper/entered-names';
import { CoreLoginHelper } from '../../login-helper';
import { CoreLoginAgeFormComponent } from './age-form';
import { CoreLoginSignupFormComponent } from './signup-form';

/** Makes an account on a site that lets people do so by e-mail. */
@Component({
  selector: 'page-core-login-email-signup',
  templateUrl: './email-signup-page.html',
  styleUrl: '../../login-screen.scss',
  imports: [
    CoreBackButton,
    CoreEmptyBoxComponent,
    CoreLoadingComponent,
    CoreLoginAgeFormComponent,
    CoreLoginSignupFormComponent,
    CoreLoginSiteBoxComponent,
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
export class CoreLoginEmailSignupPage implements OnInit, CorePageWithInput {
  site!: CoreUnauthenticatedSite;
  siteConfig?: CoreSitePublicConfigRecord;
  siteName = '';
  /** Absent until the site has told them. */
  settings?: CoreSignupSettings;
  settingsLoaded = false;
  /** Why there is no form. */
  problem = '';
  /** Whether the site may answer another time. */
  canTryAgain = false;

  ageDigitalConsentVerification = false;
  isMinor = false;
  country = '';
  readonly countries = CoreUtils.getCountryListSorted().map(({ code, name }) => ({
    value: code,
    label: name,
  }));

  private readonly form = viewChild(CoreLoginSignupFormComponent);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  async ngOnInit(): Promise<void> {
    try {
      const siteUrl = CoreNavigator.getRequiredRouteParam<string>('siteUrl');
      this.site = CoreSitesFactory.makeUnauthenticatedSite(siteUrl);
    } catch (error) {
      await CoreDomUtils.showErrorModal(error);
      await CoreNavigator.back();
      return;
    }
    await this.fetchData();
  }

  async canLeave(): Promise<boolean> {
    return !this.form()?.hasInput || CoreUtils.promiseWorks(CoreDomUtils.showLeaveConfirm());
  }

  /** Asks the site what it wants to know of new people. */
  async fetchData(): Promise<void> {
    this.settingsLoaded = false;
    this.problem = '';
    this.canTryAgain = true;
    try {
      const config = await this.site.getPublicConfig();
      this.siteConfig = config;
      this.siteName = await this.site.getSiteName();
      if (
        config.registerauth !== 'email' ||
        this.site.isFeatureDisabled(EMAIL_SIGNUP_FEATURE_NAME)
      ) {
        await CoreNavigator.untilInSight(this.element);
        await CoreDomUtils.showErrorModal('core.login.signupplugindisabled', true);
        await CoreNavigator.back();
        return;
      }

      this.ageDigitalConsentVerification =
        config.agedigitalconsentverification ?? (await this.isAgeVerified());
      const settings = await CoreLoginHelper.getEmailSignupSettings(this.site.getURL());
      this.country = config.country || settings.country || '';
      if (CoreUserProfileFieldDelegate.hasRequiredUnsupportedField(settings.profilefields)) {
        this.canTryAgain = false;
        this.problem = Translate.instant('core.login.signuprequiredfieldnotsupported');
      } else {
        this.settings = settings;
      }
    } catch (error) {
      this.problem =
        CoreDomUtils.getErrorMessage(error) || Translate.instant('core.networkerrormsg');
    } finally {
      this.settingsLoaded = true;
    }
  }

  treatAge({ isMinor, country }: { isMinor: boolean; country: string }): void {
    this.isMinor = isMinor;
    this.country = country;
    this.ageDigitalConsentVerification = false;
  }

  /** The page below asks for the new name when people have read their e-mail. */
  async tellCreated({ username, email }: { username: string; email: string }): Promise<void> {
    suggestName(this.site.getURL(), username);
    await CoreDomUtils.showAlert(
      Translate.instant('core.success'),
      Translate.instant('core.login.emailconfirmsent', { $a: email }),
    );
    await CoreNavigator.back();
  }

  showAuthInstructions(): void {
    const { authinstructions = '' } = this.siteConfig!;
    void CoreContentViewer.viewText(Translate.instant('core.login.instructions'), authinstructions);
  }

  /** Opens a page of the site in the browser, where people can do the same. */
  async openOnSite(path: string): Promise<void> {
    try {
      await CoreUtils.ignoreErrors(noteBrowserSession(this.site.getURL()));
      await CoreUtils.openInBrowser(this.site.createSiteUrl(path), { showBrowserWarning: false });
    } catch (error) {
      await CoreDomUtils.showErrorModal(error);
    }
  }

  private async isAgeVerified(): Promise<boolean> {
    const answer = CoreWS.callAjax(
      'core_auth_is_age_digital_consent_verification_enabled',
      {},
      { siteUrl: this.site.getURL() },
    );

    return !!(await CoreUtils.ignoreErrors(answer))?.status;
  }
}
