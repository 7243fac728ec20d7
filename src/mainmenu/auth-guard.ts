import type { UrlTree } from '@angular/router';

import { CoreLoginHelper } from '@/login/login-helper';
import { CoreApp } from '@/services/navigation/app';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';

/**
 * Sends those who aren't signed in to the login screens, before any code of the main menu is loaded. They then go on where
 * they wanted to.
 */
export function signedInGuard(): boolean | UrlTree {
  return (
    CoreSites.isLoggedIn() || CoreNavigator.redirectTo('/login', { ...CoreNavigator.getRedirect() })
  );
}

/** Has those sign in again whose session has ended. They then go on where they wanted to. */
export async function authGuard(): Promise<boolean | UrlTree> {
  if (!CoreLoginHelper.isSiteLoggedOut()) {
    return true;
  }

  const siteId = CoreSites.getCurrentSiteId();
  const redirect = CoreApp.consumeMemoryRedirect();

  return CoreNavigator.redirectTo('/login/reconnect', {
    ...(redirect?.siteId === siteId ? redirect : CoreNavigator.getRedirect()),
    siteId,
  });
}
