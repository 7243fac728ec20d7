import { NgModule, provideAppInitializer } from '@angular/core';
import type { Routes } from '@angular/router';

import { CoreContentLinksDelegate } from '@/services/delegates/links/links-delegate';
import { CoreMainMenuDelegate } from '@/services/delegates/main-menu-delegate';
import {
  CoreMainMenuChildRoutesModule,
  CoreMainMenuTabRoutesModule,
} from '@/services/navigation/route-registries';
import {
  CoreTagIndexLinkHandler,
  CoreTagMainMenuHandler,
  CoreTagMainMenuHandlerService,
  CoreTagSearchLinkHandler,
} from './tag-handlers';

const routes: Routes = [
  {
    path: CoreTagMainMenuHandlerService.PAGE_NAME,
    loadChildren: () => import('./tag-lazy.module').then((m) => m.CoreTagLazyModule),
  },
];

@NgModule({
  imports: [
    CoreMainMenuChildRoutesModule.forChild({ children: routes }),
    CoreMainMenuTabRoutesModule.forChild(routes),
  ],
  providers: [
    provideAppInitializer(() => {
      CoreMainMenuDelegate.registerHandler(CoreTagMainMenuHandler);
      CoreContentLinksDelegate.registerHandler(CoreTagIndexLinkHandler);
      CoreContentLinksDelegate.registerHandler(CoreTagSearchLinkHandler);
    }),
  ],
})
export class CoreTagModule {}
