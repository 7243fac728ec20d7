import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';

import { hasSitesGuard } from './login-guards';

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
        loadComponent: () =>
          import('./pages/credentials/credentials-page').then((m) => m.CoreLoginCredentialsPage),
      },
      {
        path: 'reconnect',
        loadComponent: () =>
          import('./pages/reconnect/reconnect-page').then((m) => m.CoreLoginReconnectPage),
      },
    ]),
  ],
})
export class CoreLoginLazyModule {}
