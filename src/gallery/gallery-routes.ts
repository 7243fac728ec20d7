import type { Injector } from '@angular/core';
import type { Routes } from '@angular/router';

import { composeTabRoutes } from '@/services/navigation/route-registries';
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

export function galleryTabRoutes(injector: Injector): Routes {
  return composeTabRoutes(injector, {
    component: GalleryPage,
    data: { mainMenuTabRoot: 'gallery', sections: gallerySections },
  });
}
