import {
  ChangeDetectionStrategy,
  Component,
  inject,
  input,
  OnChanges,
  OnDestroy,
  OnInit,
  SimpleChanges,
  viewChild,
} from '@angular/core';
import { FormBuilder, Validators } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreNetwork } from '@/platform/network';
import { WaysIn } from '@/platform/ways-in';
import { CoreConstants } from '@/services/constants';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { type CoreLoadingHandle, CoreLoadings } from '@/services/dialogs/loadings';
import { CoreSiteError, type CoreSupportConfig } from '@/services/errors/errors';
import { CoreEvents, listen } from '@/services/events/events';
import { CoreApp } from '@/services/navigation/app';
import { CoreNavigator } from '@/services/navigation/navigator';
import { findBrowserSession } from '@/services/sites/browser-sessions';
import type { CoreSitePublicConfigRecord } from '@/services/sites/public-config.contract';
import type { CoreRedirectData } from '@/services/sites/redirect';
import { CoreSites, type CoreUserTokenResult } from '@/services/sites/sites';
import type { CoreUnauthenticatedSite } from '@/services/sites/unauthenticated-site';
import { CoreForms } from '@/services/util/forms';
import { CoreKeyboard } from '@/services/util/keyboard';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import {
  ALWAYS_SHOW_LOGIN_FORM_CHANGED,
  FORGOTTEN_PASSWORD_FEATURE_NAME,
  USERNAME_SUGGESTED,
} from '../../constants';
import { isCustomUrl } from '../../custom-urls/custom-url';
import { getEnteredName, keepEnteredName } from '../../helper/entered-names';
import { CoreLoginHelper } from '../../login-helper';
import { CoreLoginBrowserSessionsComponent } from '../browser-sessions/browser-sessions';
import { CoreLoginExceededAttemptsComponent } from '../exceeded-attempts/exceeded-attempts';
import { CoreLoginMethodsComponent } from '../login-methods/login-methods';
import { CoreSignInFormComponent } from '../sign-in-form/sign-in-form';

/** After so many wrong passwords, people are told what else they can do. */
const MANY_ATTEMPTS = 3;

/** Opens the account that a user name and password have opened on the site. */
export type SignIn = (
  login: CoreUserTokenResult,
  username: string,
  loading: CoreLoadingHandle,
) => Promise<void>;

/**
 * Lets people sign in to a site in whatever way it wants: with a form, on its own page, or with accounts from elsewhere.
 * While it is shown, the site's changes to the app's configuration apply.
 */
@Component({
  selector: 'core-sign-in',
  templateUrl: './sign-in.html',
  styleUrl: './sign-in.scss',
  imports: [
    CoreFormatTextComponent,
    CoreLoginBrowserSessionsComponent,
    CoreLoginExceededAttemptsComponent,
    CoreLoginMethodsComponent,
    CoreNoticeComponent,
    CoreSignInFormComponent,
    IonButton,
    IonIcon,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreSignInComponent implements OnChanges, OnInit, OnDestroy {
  readonly site = input.required<CoreUnauthenticatedSite>();
  /** Absent when the site can't be reached. Then people can try with their password. */
  readonly siteConfig = input<CoreSitePublicConfigRecord>();
  readonly supportConfig = input<CoreSupportConfig>();
  readonly username = input<string>();
  /** The account that somebody signs in to again. */
  readonly siteId = input<string>();
  /** Where to go then. */
  readonly redirectData = input<CoreRedirectData>();
  readonly enter = input.required<SignIn>();

  protected isBrowserSSO = false;
  /** Whether people can sign in on a page of the site. */
  protected usesBrowser = false;
  protected showLoginForm = true;
  protected showForgottenPassword = true;
  protected exceededAttemptsHTML?: string;
  protected loginAttempts = 0;

  protected readonly credForm = inject(FormBuilder).nonNullable.group({
    username: ['', Validators.required],
    password: ['', Validators.required],
  });

  private readonly form = viewChild(CoreSignInFormComponent);
  private isSigningIn = false;
  /** Whether the site's changes to the configuration apply. */
  private isChecked = false;
  private newSiteId?: string;

  constructor() {
    listen(CoreEvents.LOGIN, ({ siteId }) => (this.newSiteId = siteId));
    listen(ALWAYS_SHOW_LOGIN_FORM_CHANGED, () => this.decideOnForm());
    listen(USERNAME_SUGGESTED, ({ siteUrl, username }) => {
      if (siteUrl === this.site().getURL()) {
        this.credForm.setValue({ username, password: '' });
      }
    });
  }

  protected get hasManyAttempts(): boolean {
    return this.loginAttempts >= MANY_ATTEMPTS;
  }

  async ngOnInit(): Promise<void> {
    const username = this.username() ?? getEnteredName(this.site().getURL());
    this.credForm.setValue({ username, password: '' });
    // Whether people want the form all the same is a setting, and those may take a while at the start.
    this.showLoginForm = this.siteConfig()?.showloginform !== 0;
    await this.offerWays();
    const opensBrowser = this.isBrowserSSO && CoreLoginHelper.shouldSkipCredentialsScreenOnSSO();
    const isComingBack = !!this.siteId() || isCustomUrl(WaysIn.last ?? '', 'token=');
    // A browser that knows somebody would bring people to that account, unasked.
    if (opensBrowser && !isComingBack && !(await findBrowserSession(this.site().getURL()))) {
      await this.openBrowserSSO();
    }
  }

  /** A slow site may tell late that its ways in have changed. What somebody is entering stays in its place until it was tried. */
  ngOnChanges({ siteConfig }: SimpleChanges): void {
    if (siteConfig && !siteConfig.firstChange && !this.credForm.value.password) {
      void this.offerWays();
    }
  }

  ngOnDestroy(): void {
    const loginSuccessful = !!this.newSiteId;
    if (!this.siteId()) {
      const username = loginSuccessful ? '' : this.credForm.getRawValue().username;
      keepEnteredName(this.site().getURL(), username);
    }
    CoreEvents.trigger(
      CoreEvents.LOGIN_SITE_UNCHECKED,
      { config: this.siteConfig(), loginSuccessful },
      this.siteId() ?? this.newSiteId,
    );
  }

  /** Opens the site's own login page. */
  async openBrowserSSO(): Promise<void> {
    const config = this.siteConfig();
    if (config && !CoreApp.isSSOAuthenticationOngoing()) {
      await CoreLoginHelper.openBrowserForSSOLogin(
        this.site().getURL(),
        config.typeoflogin,
        undefined,
        config.launchurl,
        this.redirectData(),
        this.siteId(),
      );
    }
  }

  protected async login(): Promise<void> {
    if (this.isSigningIn) {
      return;
    }
    CoreKeyboard.close();
    const siteUrl = this.site().getURL();
    const { username, password } = this.credForm.getRawValue();
    if (!username || !password) {
      return this.askFor(username ? 'password' : 'username');
    }
    if (!CoreNetwork.isOnline()) {
      await CoreDomUtils.showErrorModal('core.networkerrormsg', true);
      return;
    }

    this.isSigningIn = true;
    const loading = await CoreLoadings.show();
    const failure = await this.signIn(siteUrl, username, password, loading).then(
      () => undefined,
      (error: unknown) => error,
    );
    await loading.dismiss();
    this.isSigningIn = false;
    CoreForms.triggerFormSubmittedEvent(this.form()?.element, true);
    if (failure) {
      await this.treatFailure(failure, siteUrl, username, password);
    }
  }

  private async signIn(
    siteUrl: string,
    username: string,
    password: string,
    loading: CoreLoadingHandle,
  ): Promise<void> {
    const login = await loading.cancelable(() =>
      CoreSites.getUserToken(siteUrl, username, password),
    );
    await this.enter()(login, username, loading);
    await CoreNavigator.navigateToSiteHome({ params: this.redirectData() });
  }

  /** Whoever has a new user name gets into the same account with it: the site knows them by their number. */
  protected async enterNewName(): Promise<void> {
    const params = { siteUrl: this.site().getURL(), ...this.redirectData() };
    const isLeaving = await CoreSites.logoutForRedirect(CoreConstants.NO_SITE_ID, {
      redirectPath: '/login/credentials',
      redirectOptions: { params },
    });
    if (!isLeaving) {
      await CoreNavigator.navigateToLoginCredentials(params);
    }
  }

  protected async forgottenPassword(): Promise<void> {
    try {
      await CoreLoginHelper.forgottenPasswordClicked(
        this.site().getURL(),
        this.credForm.getRawValue().username,
        this.siteConfig(),
      );
    } catch (error) {
      await CoreDomUtils.showErrorModal(error);
    }
  }

  /** The text about many attempts may hold a link to a new password. */
  protected async exceededAttemptsClicked(event: Event): Promise<void> {
    event.preventDefault();
    if ((event.target as Element).closest('a')) {
      await this.forgottenPassword();
    }
  }

  /** Shows the ways to sign in that the site offers. */
  private async offerWays(): Promise<void> {
    const config = this.siteConfig();
    this.isBrowserSSO = !!config && CoreLoginHelper.isSSOLoginNeeded(config.typeoflogin);
    this.usesBrowser =
      this.isBrowserSSO || CoreLoginHelper.getValidIdentityProviders(config).length > 0;
    this.showForgottenPassword = !this.site().isFeatureDisabled(FORGOTTEN_PASSWORD_FEATURE_NAME);
    this.exceededAttemptsHTML = CoreLoginHelper.buildExceededAttemptsHTML(
      !!this.supportConfig()?.canContactSupport(),
      this.showForgottenPassword,
    );
    if (config && !this.isChecked) {
      this.isChecked = true;
      CoreEvents.trigger(CoreEvents.LOGIN_SITE_CHECKED, { config, siteId: this.siteId() });
    }
    await this.decideOnForm();
  }

  private async decideOnForm(): Promise<void> {
    this.showLoginForm = await CoreLoginHelper.shouldShowLoginForm(this.siteConfig());
  }

  private async askFor(field: 'username' | 'password'): Promise<void> {
    // The field goes on saying it, and the focus returns there when the message closes.
    this.credForm.controls[field].markAsDirty();
    await this.form()?.focus(field);
    await CoreDomUtils.showErrorModal(`core.login.${field}required`, true);
  }

  private async treatFailure(
    error: unknown,
    siteUrl: string,
    username: string,
    password: string,
  ): Promise<void> {
    const { errorcode } = error as { errorcode?: string };
    if (errorcode === 'invalidlogin') {
      this.loginAttempts++;
      await this.form()?.focus('password');
    } else if (errorcode === 'forcepasswordchangenotice') {
      this.credForm.controls.password.reset();
    }

    await this.offerWays();

    if (error instanceof CoreSiteError && CoreLoginHelper.isAppUnsupportedError(error)) {
      await CoreLoginHelper.showAppUnsupportedModal(siteUrl, this.site(), error.debug);
    } else {
      await CoreLoginHelper.treatUserTokenError(siteUrl, error, username, password);
    }
  }
}
