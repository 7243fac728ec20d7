import { NgModule } from '@angular/core';

import { CoreAppRootRoutesModule } from '@/services/navigation/root-routes';

@NgModule({
  imports: [
    CoreAppRootRoutesModule.forChild([
      { path: '', pathMatch: 'full', redirectTo: 'login' },
      {
        path: 'login',
        loadChildren: () => import('./login-lazy.module').then((m) => m.CoreLoginLazyModule),
      },
    ]),
  ],
})
export class CoreLoginModule {}
