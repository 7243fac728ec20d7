import {
  ChangeDetectionStrategy,
  Component,
  input,
  OnChanges,
  OnInit,
  SimpleChanges,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import type {
  CoreSiteIdentityProvider,
  CoreSitePublicConfigRecord,
} from '@/services/sites/public-config.contract';
import type { CoreRedirectData } from '@/services/sites/redirect';
import { CoreSites } from '@/services/sites/sites';
import { CoreSitesFactory } from '@/services/sites/sites-factory';
import { CoreUtils } from '@/services/util/utils';
import { CoreSiteQRCodeType } from '../../constants';
import { providerIdOf } from '../../helper/browser-sign-on';
import { CoreLoginHelper, type CoreLoginMethod } from '../../login-helper';

/** The ways to sign in beside name and password. */
@Component({
  selector: 'core-login-methods',
  templateUrl: './login-methods.html',
  styleUrl: './login-methods.scss',
  imports: [IonButton, IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreLoginMethodsComponent implements OnChanges, OnInit {
  /** Whether somebody signs in again. */
  readonly reconnect = input(false);
  readonly siteUrl = input('');
  readonly siteConfig = input<CoreSitePublicConfigRecord>();
  /** The account that somebody signs in to again. */
  readonly siteId = input<string>();
  /** Where to go after a sign-in in the browser. */
  readonly redirectData = input<CoreRedirectData>();
  /** Whether the page asks for a password as well. */
  readonly showLoginForm = input(true);

  protected isBrowserSSO = false;
  protected showScanQR = false;
  protected loginMethods: CoreLoginMethod[] = [];
  protected identityProviders: CoreSiteIdentityProvider[] = [];

  async ngOnInit(): Promise<void> {
    if (this.reconnect()) {
      this.loginMethods = await CoreLoginHelper.getLoginMethods();
    }
    const config = this.siteConfig();
    if (config) {
      await this.findSiteMethods(config);
    }
    // Last, so that the others are there while it runs and when it fails.
    if (this.reconnect() && CoreSites.getCurrentSite()?.isLoggedOut()) {
      await (await CoreLoginHelper.getDefaultLoginMethod())?.action();
    }
  }

  /** A slow site may tell late that its ways in have changed. */
  ngOnChanges({ siteConfig }: SimpleChanges): void {
    const config = this.siteConfig();
    if (config && siteConfig && !siteConfig.firstChange) {
      void this.findSiteMethods(config);
    }
  }

  protected async showInstructionsAndScanQR(): Promise<void> {
    await CoreUtils.ignoreErrors(
      CoreLoginHelper.showScanQRInstructions().then(() => CoreLoginHelper.scanQR()),
    );
  }

  protected async oauthClicked(provider: CoreSiteIdentityProvider): Promise<void> {
    if (!providerIdOf(provider)) {
      await CoreDomUtils.showErrorModal('core.login.invaliddata', true);
      return;
    }
    await CoreLoginHelper.openBrowserForOAuthLogin(
      this.siteUrl(),
      provider,
      this.siteConfig()?.launchurl,
      this.redirectData(),
      this.siteId(),
    );
  }

  private async findSiteMethods(config: CoreSitePublicConfigRecord): Promise<void> {
    this.isBrowserSSO = CoreLoginHelper.isSSOLoginNeeded(config.typeoflogin);
    this.identityProviders = this.isBrowserSSO
      ? []
      : await CoreLoginHelper.getValidIdentityProvidersForSite(
          CoreSitesFactory.makeUnauthenticatedSite(this.siteUrl(), config),
        );
    const qrCodes = config.tool_mobile_qrcodetype ?? CoreSiteQRCodeType.QR_CODE_DISABLED;
    this.showScanQR =
      (await CoreLoginHelper.displayQRInCredentialsScreen(qrCodes)) ||
      (this.reconnect() && CoreLoginHelper.displayQRInSiteScreen());
  }
}
