import type { Routes } from '@angular/router';

import { CoreScreen } from '@/platform/screen';
import { screenConditionalRoutes } from '@/services/navigation/route-helpers';
import { GalleryPeoplePage } from './people-page';
import { GalleryPersonPage } from './person-page';

const item = { path: ':id', component: GalleryPersonPage };

export const galleryListRoutes: Routes = [
  ...screenConditionalRoutes(
    [
      { path: 'list', component: GalleryPeoplePage },
      { ...item, path: 'list/:id' },
    ],
    () => CoreScreen.isMobile,
  ),
  ...screenConditionalRoutes(
    [{ path: 'list', component: GalleryPeoplePage, children: [item] }],
    () => CoreScreen.isTablet,
  ),
];
