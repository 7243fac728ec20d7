/*
 * Puts the settings' routes into the app and has the look applied while it starts. Angular waits
 * for the promise of the initializer, so text size and colours are set before the first page
 * shows. The preferences are registered in the main menu's tabs alone.
 */
import { NgModule, provideAppInitializer } from '@angular/core';

import { CoreAppRootRoutesModule } from '@/services/navigation/root-routes';
import { CoreMainMenuTabRoutesModule } from '@/services/navigation/route-registries';
import { CoreSettingsHelper } from './settings-helper';

/** The app's settings need no account, so they are also there without the main menu. */
const appSettings = {
  path: 'settings',
  loadChildren: () => import('./settings-lazy.module').then((m) => m.CoreSettingsLazyModule),
};

@NgModule({
  imports: [
    CoreAppRootRoutesModule.forChild([appSettings]),
    CoreMainMenuTabRoutesModule.forChild([
      appSettings,
      {
        path: 'preferences',
        loadChildren: () =>
          import('./preferences/preferences-lazy.module').then((m) => m.CoreettingsSiteLazyModule),
      },
    ]),
  ],
  providers: [provideAppInitializer(() => CoreSettingsHelper.initialize())],
})
export class CoreSettingsModule {}
