import { NgModule } from '@angular/core';

import { CoreAppRootRoutesModule } from '@/services/navigation/root-routes';
import { authGuard, signedInGuard } from './auth-guard';

@NgModule({
  imports: [
    CoreAppRootRoutesModule.forChild([
      { path: '', pathMatch: 'full', redirectTo: 'main' },
      {
        path: 'main',
        canMatch: [signedInGuard],
        canActivate: [authGuard],
        loadChildren: () => import('./mainmenu-lazy.module').then((m) => m.CoreMainMenuLazyModule),
      },
      {
        path: 'reload',
        loadComponent: () => import('./reload-page').then((m) => m.CoreMainMenuReloadPage),
      },
    ]),
  ],
})
export class CoreMainMenuModule {}
