import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';

import { canLeaveGuard } from '@/services/navigation/leave-questions';
import { hasSitesGuard, siteScreenGuard } from './login-guards';
import { CoreLoginHelper } from './login-helper';

@NgModule({
  imports: [
    RouterModule.forChild([
      { path: '', pathMatch: 'full', redirectTo: 'sites' },
      {
        path: 'site',
        loadComponent: () => import('./pages/site/site-page').then((m) => m.CoreLoginSitePage),
      },
      {
        path: 'sites',
        canActivate: [hasSitesGuard],
        loadComponent: () => import('./pages/sites/sites-page').then((m) => m.CoreLoginSitesPage),
      },
      {
        path: 'credentials',
        canActivate: [siteScreenGuard],
        loadChildren: () => CoreLoginHelper.getCredentialsRouteModule(),
      },
      {
        path: 'emailsignup',
        canActivate: [siteScreenGuard],
        canDeactivate: [canLeaveGuard],
        loadComponent: () =>
          import('./pages/email-signup/email-signup-page').then((m) => m.CoreLoginEmailSignupPage),
      },
      {
        path: 'forgottenpassword',
        canActivate: [siteScreenGuard],
        loadComponent: () =>
          import('./pages/forgotten-password/forgotten-password-page').then(
            (m) => m.CoreLoginForgottenPasswordPage,
          ),
      },
      {
        path: 'changepassword',
        loadComponent: () =>
          import('./pages/change-password/change-password-page').then(
            (m) => m.CoreLoginChangePasswordPage,
          ),
      },
      {
        path: 'reconnect',
        loadChildren: () => CoreLoginHelper.getReconnectRouteModule(),
      },
    ]),
  ],
})
export class CoreLoginLazyModule {}
