import {
  ChangeDetectionStrategy,
  Component,
  computed,
  ElementRef,
  OnInit,
  viewChild,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreNetwork } from '@/platform/network';
import { CorePlatform } from '@/platform/platform';
import { CoreConfig } from '@/services/config/config';
import { CoreConstants, type CoreSiteFinderSettings } from '@/services/constants';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreLoadings } from '@/services/dialogs/loadings';
import { CoreModals } from '@/services/dialogs/modals';
import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import type { CoreSiteListing } from '@/services/sites/app-services.contract';
import type { CoreSiteCheck } from '@/services/sites/site-check';
import { CoreSites } from '@/services/sites/sites';
import { isSiteAddress, withoutExtras } from '@/services/text/site-address';
import { CoreUrl } from '@/services/text/url';
import { CoreForms } from '@/services/util/forms';
import { CoreKeyboard } from '@/services/util/keyboard';
import { CoreUtils } from '@/services/util/utils';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreLoginBrowserSessionsComponent } from '../../components/browser-sessions/browser-sessions';
import { CoreLoginWelcomeComponent } from '../../components/welcome/welcome';
import { EXAMPLE_SITE, ONBOARDING_DONE } from '../../constants';
import { CoreLoginHelper } from '../../login-helper';
import { CoreReferrer } from '../../referrer';
import { type CoreLoginSiteInfo, extendCoreLoginSiteInfo } from '../../site-listing';
import { findSite } from './find-site';
import { showLoginIssue } from './login-issue';
import { scanSite } from './scan-site';
import { CoreLoginSiteChoicesComponent, type EnteredSite } from './site-choices';
import { CoreLoginSiteFieldComponent } from './site-field';
import { SiteSearch } from './site-search';
import { isConnectable, tidyAddress } from './typed-address';

const REFERRER_TIME_LIMIT = 1000;

type DemoSite = NonNullable<ReturnType<typeof CoreSites.getDemoSiteData>>;

/** Asks on which site somebody learns: they type its address, look for it by name, or choose one of a few. */
@Component({
  selector: 'page-core-login-site',
  templateUrl: './site-page.html',
  styleUrls: ['../../login-screen.scss', './site-page.scss'],
  imports: [
    CoreBackButton,
    CoreLoginBrowserSessionsComponent,
    CoreLoginSiteChoicesComponent,
    CoreLoginSiteFieldComponent,
    CoreLoginWelcomeComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonSpinner,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreLoginSitePage implements OnInit {
  readonly appName = CoreConstants.CONFIG.appname;
  /** "list" offers the fixed sites, "url" asks for an address, anything else also searches. */
  siteSelector = CoreConstants.CONFIG.multisitesdisplay ?? 'sitefinder';
  readonly siteFinderSettings: CoreSiteFinderSettings = {
    displaysitename: true,
    displayimage: true,
    displayalias: true,
    displaycity: true,
    displaycountry: true,
    displayurl: true,
    ...CoreConstants.CONFIG.sitefindersettings,
  };

  /** What somebody has typed. */
  siteUrl = '';
  readonly finder = new SiteSearch(this.siteFinderSettings);
  /** The same in the finder, when it can be an address. */
  enteredSiteUrl?: EnteredSite;

  fixedSites?: CoreLoginSiteInfo[];
  filteredSites: CoreLoginSiteInfo[] = [];

  readonly showScanQR = computed(() => CoreLoginHelper.displayQRInSiteScreen());
  /** On phones the keyboard would cover the rest, so people ask for it by a tap. */
  readonly hasFocus =
    !this.showScanQR() &&
    (!CorePlatform.isMobile() || !!CoreNavigator.getRouteBooleanParam('showKeyboard'));

  private readonly form = viewChild<ElementRef<HTMLFormElement>>('form');

  get isFinder(): boolean {
    return !['list', 'url'].includes(this.siteSelector);
  }

  get isValid(): boolean {
    return isConnectable(this.siteUrl);
  }

  /** The key of what to say when there is nothing to choose. */
  get searchNotice(): string {
    return this.finder.hasFailed ? 'core.login.searchfailed' : 'core.login.nositesfound';
  }

  async ngOnInit(): Promise<void> {
    const available = await CoreLoginHelper.getAvailableSites();
    const siteUrl = CoreNavigator.takeRouteParam<string>('siteUrl');
    if (available.length) {
      this.offerFixedSites(available);
    } else if (siteUrl) {
      await this.askAbout(siteUrl);
    } else {
      await this.greet();
    }
  }

  // Choosing a site.

  filterChanged(filter: string): void {
    const wanted = filter.trim().toLowerCase();
    this.filteredSites = this.fixedSites!.filter(({ title, noProtocolUrl, location }) =>
      [title, noProtocolUrl, location].some((text) => text.toLowerCase().includes(wanted)),
    );
  }

  searchSite(): void {
    const url = tidyAddress(this.siteUrl);
    this.enteredSiteUrl = this.isValid
      ? { url, noProtocolUrl: CoreUrl.removeUrlParts(url, 'protocol') }
      : undefined;
    this.finder.update(this.siteUrl);
  }

  /** The enter key connects to an address, and looks for a name. */
  async submit(): Promise<void> {
    if (this.isFinder && this.siteUrl.trim() && !this.isValid) {
      CoreKeyboard.close();
      this.searchSite();
    } else {
      await this.connect(this.siteUrl);
    }
  }

  // Connecting to it.

  /** Connects to a typed address, or to that of a site that was offered (`isListed`). */
  async connect(url: string, isListed = !!this.fixedSites): Promise<void> {
    CoreKeyboard.close();
    const address = tidyAddress(url);
    const demoSite = CoreSites.getDemoSiteData(address);
    if (!address) {
      await CoreDomUtils.showErrorModal('core.login.siteurlrequired', true);
    } else if (!CoreNetwork.isOnline()) {
      await CoreDomUtils.showErrorModal('core.networkerrormsg', true);
    } else if (CoreUrl.removeUrlParts(address, 'protocol').startsWith(EXAMPLE_SITE)) {
      const error = new CoreError(Translate.instant('core.login.errorexampleurl'));
      await this.showLoginIssue(address, error);
    } else if (demoSite) {
      await this.loginDemoSite(demoSite);
    } else {
      await this.checkSite(address, isListed);
    }
  }

  async login(siteCheck: CoreSiteCheck): Promise<void> {
    // When the site doesn't accept this app, people have been told so.
    if (await CoreUtils.promiseWorks(CoreSites.checkApplication(siteCheck.config))) {
      CoreForms.triggerFormSubmittedEvent(this.form()?.nativeElement, true);
      await CoreNavigator.navigateToLoginCredentials({ siteCheck });
    }
  }

  // Help.

  async showInstructionsAndScanQR(): Promise<void> {
    if (await CoreUtils.promiseWorks(CoreLoginHelper.showScanQRInstructions())) {
      const siteUrl = await scanSite();
      if (siteUrl) {
        this.siteUrl = siteUrl;
        await this.connect(siteUrl);
      }
    }
  }

  async showHelp(): Promise<void> {
    const { CoreLoginSiteHelpComponent: component } = await import('../help/site-help');
    await CoreModals.openModal({ component, cssClass: 'core-modal-fullscreen' });
  }

  async showOnboarding(): Promise<void> {
    const { CoreLoginSiteOnboardingComponent: component } =
      await import('../onboarding/site-onboarding');
    await CoreModals.openModal({ component, cssClass: 'core-modal-fullscreen' });
  }

  async openSettings(): Promise<void> {
    await CoreNavigator.navigate('/settings');
  }

  private async checkSite(address: string, isListed: boolean): Promise<void> {
    const loading = await CoreLoadings.show('core.login.checkingsite', true);
    try {
      const { check, isOther } = await loading.cancelable(() => findSite(address, isListed));
      if (isOther) {
        await loading.dismiss();
        await this.confirm('core.login.othersite', check.siteUrl, { typed: address });
      }
      await this.login(check);
    } catch (error) {
      await loading.dismiss();
      if (!CoreDomUtils.isCanceledError(error)) {
        await this.showLoginIssue(address, error);
      }
    } finally {
      await loading.dismiss();
    }
  }

  /** A link has named a site. Whoever follows it must know whose password is wanted. */
  private async askAbout(siteUrl: string): Promise<void> {
    const address = withoutExtras(siteUrl);
    try {
      if (!isSiteAddress(address) || !(await CoreLoginHelper.isSiteUrlAllowed(address))) {
        throw new CoreError(Translate.instant('core.errorurlschemeinvalidsite'));
      }
      await this.confirm('core.login.linkedsite', address);
      this.siteUrl = address;
      await this.connect(address);
    } catch (error) {
      await CoreDomUtils.showErrorModal(error);
    }
  }

  private async confirm(question: string, siteUrl: string, params = {}): Promise<void> {
    const { host, pathname } = new URL(CoreUrl.formatURL(siteUrl));
    const site = host + pathname.replace(/\/$/, '');
    await CoreDomUtils.showConfirm(
      Translate.instant(question, { site, ...params }),
      undefined,
      Translate.instant('core.continue'),
    );
  }

  private showLoginIssue(address: string, error: unknown): Promise<void> {
    return showLoginIssue(address, error, () => this.showHelp());
  }

  private async loginDemoSite(demoSite: DemoSite): Promise<void> {
    const { url, username, password } = demoSite;
    const loading = await CoreLoadings.show();
    try {
      const { siteUrl, token, privateToken } = await CoreSites.getUserToken(
        url,
        username,
        password,
      );
      await CoreSites.newSite(siteUrl, token, privateToken);
      CoreForms.triggerFormSubmittedEvent(this.form()?.nativeElement, true);
      await CoreNavigator.navigateToSiteHome();
    } catch (error) {
      await loading.dismiss();
      await CoreLoginHelper.treatUserTokenError(url, error, username, password);
    } finally {
      await loading.dismiss();
    }
  }

  private offerFixedSites(sites: CoreSiteListing[]): void {
    this.siteSelector = 'list';
    this.fixedSites = sites.map((site) => extendCoreLoginSiteInfo(site, this.siteFinderSettings));
    this.siteFinderSettings.displayimage &&= this.fixedSites.some(({ imageurl }) => imageurl);
    this.filteredSites = this.fixedSites;
  }

  /** For people without an account here: goes on to the site that led them to the app, or tells what the app is for. */
  private async greet(): Promise<void> {
    const siteUrl = await CoreUtils.ignoreErrors(
      CoreUtils.timeoutPromise(CoreReferrer.consumeInstallReferrerUrl(), REFERRER_TIME_LIMIT),
    );
    if ((await CoreUtils.ignoreErrors(CoreSites.getSitesIds(), [])).length) {
      return;
    }

    const hasOnboarding = CoreConstants.CONFIG.enableonboarding && !CorePlatform.isIOS();
    if (siteUrl) {
      this.siteUrl = siteUrl;
      void this.connect(siteUrl);
      if (hasOnboarding) {
        await CoreConfig.set(ONBOARDING_DONE, 1);
      }
    } else if (hasOnboarding && !(await CoreConfig.get(ONBOARDING_DONE, false))) {
      await this.showOnboarding();
    }
  }
}
