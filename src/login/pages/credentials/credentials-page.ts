import { ChangeDetectionStrategy, Component, OnInit } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreSupport } from '@/services/dialogs/support';
import { CorePublicSupportConfig } from '@/services/dialogs/support-config';
import { CoreSiteError } from '@/services/errors/errors';
import { CoreEvents, listen } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import type { CoreSitePublicConfigRecord } from '@/services/sites/public-config.contract';
import type { CoreRedirectData } from '@/services/sites/redirect';
import type { CoreSiteCheck } from '@/services/sites/site-check';
import { CoreSites } from '@/services/sites/sites';
import { CoreSitesFactory } from '@/services/sites/sites-factory';
import type { CoreUnauthenticatedSite } from '@/services/sites/unauthenticated-site';
import { currentLocale } from '@/services/util/numbers';
import { CoreUtils } from '@/services/util/utils';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreSignInComponent, type SignIn } from '../../components/sign-in/sign-in';
import { CoreLoginSiteBoxComponent } from '../../components/site-box/site-box';
import { EMAIL_SIGNUP_FEATURE_NAME, TypeOfLogin } from '../../constants';
import { checkKnownSite } from '../../helper/first-site-check';
import { readRedirect } from '../../helper/redirect';
import { CoreLoginHelper } from '../../login-helper';

/** Signs people in to a site that isn't on this device yet. */
@Component({
  selector: 'page-core-login-credentials',
  templateUrl: './credentials-page.html',
  styleUrls: ['../../login-screen.scss', './credentials-page.scss'],
  imports: [
    CoreBackButton,
    CoreEmptyBoxComponent,
    CoreFormatTextComponent,
    CoreLoadingComponent,
    CoreLoginSiteBoxComponent,
    CoreSignInComponent,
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
export class CoreLoginCredentialsPage implements OnInit {
  readonly appLogin = TypeOfLogin.APP;

  site!: CoreUnauthenticatedSite;
  /** What the site tells about itself, once it has answered. */
  siteConfig?: CoreSitePublicConfigRecord;
  supportConfig?: CorePublicSupportConfig;
  siteName = '';
  username?: string;
  redirectData?: CoreRedirectData;

  pageLoaded = false;
  siteCheckError = '';
  /** What the site says when it refuses the app. */
  refusal?: CoreSiteError;
  canSignup = false;

  private siteCheck?: CoreSiteCheck;

  constructor() {
    // The settings lie one tap away, and the page may hold a half-typed name.
    listen(
      CoreEvents.LANGUAGE_CHANGED,
      () => this.siteConfig && CoreUtils.ignoreErrors(this.readSite()),
    );
  }

  async ngOnInit(): Promise<void> {
    try {
      this.siteCheck = CoreNavigator.getRouteParam<CoreSiteCheck>('siteCheck');
      const siteUrl =
        this.siteCheck?.siteUrl ?? CoreNavigator.getRequiredRouteParam<string>('siteUrl');
      this.site = CoreSitesFactory.makeUnauthenticatedSite(siteUrl);
      this.username = CoreNavigator.getRouteParam('username');
      this.redirectData = readRedirect();
    } catch (error) {
      await CoreDomUtils.showErrorModal(error);
      await CoreNavigator.back();
      return;
    }
    await this.checkSite();
  }

  /** Asks the site how people sign in, unless that is known. */
  async checkSite(): Promise<void> {
    this.pageLoaded = false;
    this.refusal = undefined;
    try {
      await this.readSite();
      this.siteCheckError = '';
    } catch (error) {
      this.siteCheckError =
        CoreDomUtils.getErrorMessage(error) || Translate.instant('core.networkerrormsg');
      if (error instanceof CoreSiteError && CoreLoginHelper.isAppUnsupportedError(error)) {
        this.refusal = error;
      }
    }
    this.pageLoaded = true;
  }

  readonly enter: SignIn = async (login, _username, loading) => {
    await CoreSites.addSite(await loading.cancelable(() => CoreSites.identify(login)));
  };

  async openEmailSignup(): Promise<void> {
    const params = { siteUrl: this.site.getURL() };
    await CoreNavigator.navigate('/login/emailsignup', { params });
  }

  async openSiteInBrowser(): Promise<void> {
    await CoreLoginHelper.openInBrowserFallback(this.site.getURL(), this.refusal?.debug);
  }

  async openSettings(): Promise<void> {
    await CoreNavigator.navigate('/settings');
  }

  async showHelp(): Promise<void> {
    await CoreSupport.showHelp(
      Translate.instant('core.login.credentialshelp'),
      Translate.instant('core.login.credentialssupportsubject'),
      this.supportConfig,
    );
  }

  /** What the site tells about itself is in one language. */
  private async readSite(): Promise<void> {
    const known = this.siteCheck;
    if (known?.language !== currentLocale()) {
      this.siteCheck = await checkKnownSite(this.site.getURL()).catch((error) => {
        if (!known) {
          throw error;
        }
        return known;
      });
    }
    await this.treatSiteCheck(this.siteCheck!);
  }

  private async treatSiteCheck({ siteUrl, config }: CoreSiteCheck): Promise<void> {
    this.site.setURL(siteUrl);
    this.site.setPublicConfig(config);
    this.siteConfig = config;
    this.supportConfig = new CorePublicSupportConfig(this.site, config);
    this.siteName = await this.site.getSiteName();
    this.canSignup =
      config.registerauth === 'email' && !this.site.isFeatureDisabled(EMAIL_SIGNUP_FEATURE_NAME);
  }
}
