import { NgModule, type Type } from '@angular/core';

import { CoreAppRootRoutesModule } from '@/services/navigation/root-routes';
import { authGuard, signedInGuard } from './auth-guard';

/** The services that scripts of site plug-ins may use, by their names. */
export async function getMainMenuServices(): Promise<Record<string, Type<unknown>>> {
  const { CoreMainMenuDelegateService, CoreMainMenuHomeDelegateService } =
    await import('@/services/delegates/main-menu-delegate');
  const { CoreMainMenuProvider } = await import('./main-menu');

  return { CoreMainMenuHomeDelegateService, CoreMainMenuDelegateService, CoreMainMenuProvider };
}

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
