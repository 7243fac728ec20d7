import { NgModule, provideAppInitializer } from '@angular/core';

import { CorePlatform } from '@/platform/platform';
import { CoreSettingsDelegate } from '@/services/delegates/settings-delegate';
import { CoreEvents } from '@/services/events/events';
import { CoreUtils } from '@/services/util/utils';
import type { ZelmarBiometricLoginService } from './biometric-login';
import { USER_BIOMETRIC_LOGIN_CHANGED } from './constants';
import { ZelmarBiometricLoginSettingsHandlerService } from './settings-handler';

function start(): void {
  if (!CorePlatform.isMobile()) {
    return;
  }
  CoreSettingsDelegate.registerHandler(new ZelmarBiometricLoginSettingsHandlerService());
  CoreEvents.on(USER_BIOMETRIC_LOGIN_CHANGED, () => CoreSettingsDelegate.updateHandlers());
  CoreEvents.on(CoreEvents.LOGIN, ({ siteId }) => use((service) => service.keepLogin(siteId)));
  CoreEvents.on(CoreEvents.SITE_DELETED, ({ siteId }) =>
    use((service) => service.forgetAccount(siteId)),
  );
  CoreEvents.on(CoreEvents.MAIN_HOME_LOADED, () => use((service) => service.advise()));
}

/** Where this fails, the password still works. */
function use(task: (service: ZelmarBiometricLoginService) => Promise<void>): void {
  void CoreUtils.ignoreErrors(
    import('./biometric-login').then((m) => task(m.ZelmarBiometricLogin)),
  );
}

/** Signing in again by finger or face, on phones. */
@NgModule({ providers: [provideAppInitializer(start)] })
export class ZelmarBiometricLoginModule {}
