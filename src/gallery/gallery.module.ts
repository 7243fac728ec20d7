import { NgModule } from '@angular/core';

import { CoreConstants } from '@/services/constants';
import { CoreAppRootRoutesModule } from '@/services/navigation/root-routes';

const isOffered = () => !CoreConstants.BUILD.isProduction || CoreConstants.BUILD.isTesting;

/** "/gallery" shows the shared pieces in all their states, to developers and browser tests only. */
@NgModule({
  imports: [
    CoreAppRootRoutesModule.forChild([
      {
        path: 'gallery',
        canMatch: [isOffered],
        loadChildren: () => import('./gallery-routes').then((m) => m.galleryRoutes),
      },
    ]),
  ],
})
export class GalleryModule {}
