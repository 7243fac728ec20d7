import { NgModule, provideAppInitializer } from '@angular/core';

import { CoreContentLinksDelegate } from '@/services/delegates/links/links-delegate';
import { CoreMainMenuHomeDelegate } from '@/services/delegates/main-menu-delegate';
import { CoreMainMenuHomeRoutesModule } from '@/services/navigation/route-registries';
import {
  CoreSiteHomeIndexLinkHandler,
  CoreSiteHomeTabHandler,
  CoreSiteHomeTabHandlerService,
} from './site-home-handlers';

@NgModule({
  imports: [
    CoreMainMenuHomeRoutesModule.forChild({
      children: [
        {
          path: CoreSiteHomeTabHandlerService.PAGE_NAME,
          loadComponent: () => import('./site-home-page').then((m) => m.CoreSiteHomeIndexPage),
        },
      ],
    }),
  ],
  providers: [
    provideAppInitializer(() => {
      CoreContentLinksDelegate.registerHandler(CoreSiteHomeIndexLinkHandler);
      CoreMainMenuHomeDelegate.registerHandler(CoreSiteHomeTabHandler);
    }),
  ],
})
export class CoreSiteHomeModule {}
