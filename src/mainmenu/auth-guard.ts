import type { UrlTree } from '@angular/router';

import { CoreLoginHelper } from '@/login/login-helper';
import { CoreApp } from '@/services/navigation/app';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';

/** Lets those into the main menu who are signed in. Others sign in first, and then go on where they wanted to. */
export async function authGuard(): Promise<boolean | UrlTree> {
  if (!CoreSites.isLoggedIn()) {
    return CoreNavigator.redirectTo('/login');
  }
  if (!CoreLoginHelper.isSiteLoggedOut()) {
    return true;
  }

  const siteId = CoreSites.getCurrentSiteId();
  const redirect = CoreApp.consumeMemoryRedirect();

  return CoreNavigator.redirectTo('/login/reconnect', {
    ...(redirect?.siteId === siteId && redirect),
    siteId,
  });
}
