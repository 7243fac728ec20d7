import { NgModule } from '@angular/core';

import { CoreAppRootRoutesModule } from '@/services/navigation/root-routes';

@NgModule({
  imports: [
    CoreAppRootRoutesModule.forChild([
      {
        path: 'settings',
        loadComponent: () => import('./settings-page').then((m) => m.CoreSettingsPage),
      },
    ]),
  ],
})
export class CoreSettingsModule {}
