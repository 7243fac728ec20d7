import { NgModule, provideAppInitializer } from '@angular/core';

import { CoreConstants } from '@/services/constants';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreCronDelegate } from '@/services/delegates/cron/cron-delegate';
import { CoreEvents } from '@/services/events/events';
import { CoreAppRootRoutesModule } from '@/services/navigation/root-routes';
import { hasAnyMoved } from '@/services/sites/moved-sites';
import { CoreUpdateManager } from '@/services/updates/update-manager';
import { CoreLoginCronHandler } from './login-cron-handler';
import { watchWaysIn } from './custom-urls/watch-ways-in';
import { redirectGuard } from './login-guards';
import { CoreLoginHelper } from './login-helper';

async function startLogin(): Promise<void> {
  CoreCronDelegate.register(CoreLoginCronHandler);
  CoreCronDelegate.register({
    name: 'CoreLoginFormerWork',
    getInterval: () => 10 * CoreConstants.MILLISECONDS_MINUTE,
    execute: async (siteId) =>
      (await import('@/services/sync/former-work')).takeOverFormerWork(siteId),
  });
  CoreUpdateManager.registerHandler({
    isSiteAllowed,
  });

  CoreEvents.on(CoreEvents.SESSION_EXPIRED, (data) => CoreLoginHelper.sessionExpired(data));
  CoreEvents.on(CoreEvents.PASSWORD_CHANGE_FORCED, ({ siteId }) =>
    showFailure(CoreLoginHelper.passwordChangeForced(siteId)),
  );
  CoreEvents.on(CoreEvents.IAB_EXIT, () => CoreLoginHelper.stopWaitingForBrowser());

  watchWaysIn();

  await CoreLoginHelper.initialize();
}

/** The configuration may be older than the site's move. */
async function isSiteAllowed(siteUrl: string): Promise<boolean> {
  const available = await CoreLoginHelper.getAvailableSites();

  return (
    (await CoreLoginHelper.isSiteUrlAllowed(siteUrl, false)) ||
    hasAnyMoved(
      available.map(({ url }) => url),
      siteUrl,
    )
  );
}

function showFailure(operation: Promise<void>): void {
  operation.catch((error) => CoreDomUtils.showErrorModal(error));
}

@NgModule({
  imports: [
    CoreAppRootRoutesModule.forChild([
      {
        path: 'login',
        canActivate: [redirectGuard],
        loadChildren: () => import('./login-lazy.module').then((m) => m.CoreLoginLazyModule),
      },
    ]),
  ],
  providers: [provideAppInitializer(startLogin)],
})
export class CoreLoginModule {}
