import type { Injector } from '@angular/core';
import type { Routes } from '@angular/router';

import { composeTabRoutes } from '@/services/navigation/route-registries';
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

/** As a tab of the main menu, it is a page as long as most: the first section alone. */
export function galleryTabRoutes(injector: Injector): Routes {
  return composeTabRoutes(injector, {
    component: GalleryPage,
    data: { mainMenuTabRoot: 'gallery', sections: [gallerySections[0]] },
  });
}
