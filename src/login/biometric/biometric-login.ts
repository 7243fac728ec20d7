import { Injectable } from '@angular/core';

import { Authenticator, type BiometricMethod } from '@/platform/authenticator';
import { makeSingleton } from '@/platform/singleton';
import { CoreModals } from '@/services/dialogs/modals';
import { CoreEvents } from '@/services/events/events';
import type { CoreSiteTokens } from '@/services/sites/authenticated-site';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { USER_BIOMETRIC_LOGIN_CHANGED } from './constants';
import { LockedTokens } from './locked-tokens';

const USER_ENABLED_BIOMETRIC_LOGIN = 'ZelmarUserEnableBiometricLogin';
const BIOMETRIC_LOGIN_ADVICES_DISPLAYED = 'ZelmarEnableBiometricLoginAdvicesDisplayed';
const BIOMETRIC_LOGIN_MAX_ADVICES = 3;

const current = () => CoreSites.getRequiredCurrentSite();

/** Lets people sign in again with their finger or face, to each account for which they have chosen so. */
@Injectable({ providedIn: 'root' })
export class ZelmarBiometricLoginService {
  /** Null when the device has none. */
  private biometricMethodAvailable?: BiometricMethod | null;

  async getBiometricMethodAvailable(): Promise<BiometricMethod | undefined> {
    if (this.biometricMethodAvailable === undefined) {
      this.biometricMethodAvailable = await Authenticator.findMethod().then(
        (method) => method ?? null,
        () => undefined,
      );
    }

    return this.biometricMethodAvailable ?? undefined;
  }

  async isEnabledByUser(site = CoreSites.getCurrentSite()): Promise<boolean> {
    try {
      const isChosen = await site?.getLocalSiteConfig(USER_ENABLED_BIOMETRIC_LOGIN, false);

      return !!isChosen && (await new LockedTokens(site!).exist());
    } catch {
      return false;
    }
  }

  /** To turn it on, the device asks for the finger or face; when people cancel that, it fails with a `CoreCanceledError`. */
  async setUserEnabledBiometricLogin(enabled: boolean, site = current()): Promise<void> {
    const tokens = new LockedTokens(site);
    await (enabled ? tokens.create() : tokens.delete());
    await site.setLocalSiteConfig(USER_ENABLED_BIOMETRIC_LOGIN, enabled);
    CoreEvents.trigger(USER_BIOMETRIC_LOGIN_CHANGED, { enabled });
  }

  /** Somebody has signed in, maybe with a new token: that is the one to get back later. */
  async keepLogin(siteId: string): Promise<void> {
    await new LockedTokens(await CoreSites.getSite(siteId)).renew();
  }

  /** The account was removed from this device. */
  forgetAccount(siteId: string): Promise<void> {
    return LockedTokens.forgetKey(siteId);
  }

  async canShowBiometricLogin(site = CoreSites.getCurrentSite()): Promise<boolean> {
    return !!(await this.getBiometricMethodAvailable()) && this.isEnabledByUser(site);
  }

  /** Shows the device's prompt. Answers the account's tokens when it has recognised its owner. */
  async login(site = current()): Promise<CoreSiteTokens | undefined> {
    return (await this.canShowBiometricLogin(site))
      ? CoreUtils.ignoreErrors(new LockedTokens(site).open())
      : undefined;
  }

  // The advice to turn it on.

  getAdvicesDisplayed(site = current()): Promise<number> {
    return CoreUtils.ignoreErrors(site.getLocalSiteConfig(BIOMETRIC_LOGIN_ADVICES_DISPLAYED, 0), 0);
  }

  setAdvicesDisplayed(count: number, site = current()): Promise<void> {
    return site.setLocalSiteConfig(BIOMETRIC_LOGIN_ADVICES_DISPLAYED, count);
  }

  async incrementAdvicesDisplayed(site = current()): Promise<void> {
    await this.setAdvicesDisplayed((await this.getAdvicesDisplayed(site)) + 1, site);
  }

  async canShowAdviceModal(site = current()): Promise<boolean> {
    return (
      !!(await this.getBiometricMethodAvailable()) &&
      !(await this.isEnabledByUser(site)) &&
      (await this.getAdvicesDisplayed(site)) < BIOMETRIC_LOGIN_MAX_ADVICES
    );
  }

  /** Offers it to those who haven't turned it on, a few times. */
  async advise(site = current()): Promise<void> {
    if (!(await this.canShowAdviceModal(site))) {
      return;
    }
    const { ZelmarBiometricLoginModalComponent } = await import('./biometric-login-modal');
    if (!CoreSites.isCurrentSite(site.id) || site.isLoggedOut()) {
      return;
    }
    await this.incrementAdvicesDisplayed(site);
    await CoreModals.openModal({
      component: ZelmarBiometricLoginModalComponent,
      componentProps: { biometricMethod: await this.getBiometricMethodAvailable() },
      cssClass: 'core-modal-transparent-no-filter',
      closeOnNavigate: false,
    });
  }
}

export const ZelmarBiometricLogin = makeSingleton(ZelmarBiometricLoginService);
