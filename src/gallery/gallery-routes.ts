import { Routes } from '@angular/router';

import { GalleryPage } from './gallery-page';
import { gallerySections } from './sections';

export const galleryRoutes: Routes = [
  { path: '', component: GalleryPage, data: { sections: gallerySections } },
  ...gallerySections.map((section) => ({
    path: section.path,
    component: GalleryPage,
    data: { sections: [section] },
  })),
];
