import { inject, Injector, NgModule } from '@angular/core';
import type { Route } from '@angular/router';

import { CoreConstants } from '@/services/constants';
import { CoreAppRootRoutesModule } from '@/services/navigation/root-routes';
import {
  CoreMainMenuChildRoutesModule,
  CoreMainMenuTabRoutesModule,
} from '@/services/navigation/route-registries';

const isOffered = () => !CoreConstants.BUILD.isProduction || CoreConstants.BUILD.isTesting;

const route: Route = {
  path: 'gallery',
  canMatch: [isOffered],
  loadChildren: () => import('./gallery-routes').then((m) => m.galleryRoutes),
};

/**
 * "/gallery" shows the shared pieces in all their states, to developers and browser tests only. It can also be a page of the
 * main menu, "/main/gallery", and of each of its tabs.
 */
@NgModule({
  imports: [
    CoreAppRootRoutesModule.forChild([route]),
    CoreMainMenuChildRoutesModule.forChild({
      children: [
        {
          ...route,
          loadChildren: () => {
            const injector = inject(Injector);
            return import('./gallery-routes').then((m) => m.galleryTabRoutes(injector));
          },
        },
      ],
    }),
    CoreMainMenuTabRoutesModule.forChild([route]),
  ],
})
export class GalleryModule {}
