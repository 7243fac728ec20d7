import { Injector, NgModule } from '@angular/core';
import { ROUTES, type Routes } from '@angular/router';

import { collectMainMenuRoutes } from '@/services/navigation/route-registries';
import { CoreMainMenuProvider } from './main-menu';
import { CoreMainMenuPage } from './mainmenu-page';

function buildRoutes(injector: Injector): Routes {
  const { children, siblings } = collectMainMenuRoutes(injector);

  return [
    {
      path: '',
      component: CoreMainMenuPage,
      children: [
        {
          path: CoreMainMenuProvider.MORE_PAGE_NAME,
          loadChildren: () =>
            import('./more/more-lazy.module').then((m) => m.CoreMainMenuMoreLazyModule),
        },
        ...children,
      ],
    },
    ...siblings,
  ];
}

@NgModule({
  providers: [{ provide: ROUTES, multi: true, useFactory: buildRoutes, deps: [Injector] }],
})
export class CoreMainMenuLazyModule {}
