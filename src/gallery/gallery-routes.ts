import type { Routes } from '@angular/router';

import { GalleryPage } from './gallery-page';
import { galleryListRoutes } from './lists/list-routes';
import { gallerySections } from './sections';

export const galleryRoutes: Routes = [
  { path: '', component: GalleryPage, data: { sections: gallerySections } },
  ...gallerySections.map((section) => ({
    path: section.path,
    component: GalleryPage,
    data: { sections: [section] },
  })),
  ...galleryListRoutes,
];
