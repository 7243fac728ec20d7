import { NgModule, provideAppInitializer } from '@angular/core';

import { CoreMainMenuDelegate } from '@/services/delegates/main-menu-delegate';
import { CoreMainMenuChildRoutesModule } from '@/services/navigation/route-registries';
import { CoreMainMenuHomeHandler, CoreMainMenuHomeHandlerService } from './home-handler';

@NgModule({
  imports: [
    CoreMainMenuChildRoutesModule.forChild({
      children: [
        {
          path: CoreMainMenuHomeHandlerService.PAGE_NAME,
          loadChildren: () =>
            import('./home-lazy.module').then((m) => m.CoreMainMenuHomeLazyModule),
        },
      ],
    }),
  ],
  providers: [
    provideAppInitializer(() => CoreMainMenuDelegate.registerHandler(CoreMainMenuHomeHandler)),
  ],
})
export class CoreMainMenuHomeModule {}
