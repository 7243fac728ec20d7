import { NgModule } from '@angular/core';

import { CoreAppRootRoutesModule } from '@/services/navigation/root-routes';
import { authGuard } from './auth-guard';

@NgModule({
  imports: [
    CoreAppRootRoutesModule.forChild([
      { path: '', pathMatch: 'full', redirectTo: 'main' },
      {
        path: 'main',
        canActivate: [authGuard],
        loadChildren: () => import('./mainmenu-lazy.module').then((m) => m.CoreMainMenuLazyModule),
      },
    ]),
  ],
})
export class CoreMainMenuModule {}
