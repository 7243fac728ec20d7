import { Type } from '@angular/core';

export interface GallerySection {
  /** In the address: "/gallery/dialogs". */
  path: string;
  title: string;
  load: () => Promise<Type<unknown>>;
}

/** Each section is one component, in a file of its own. */
export const gallerySections: GallerySection[] = [
  {
    path: 'dialogs',
    title: 'Dialogs',
    load: () => import('./sections/dialogs').then((m) => m.GalleryDialogsComponent),
  },
  {
    path: 'texts',
    title: 'Texts',
    load: () => import('./sections/texts').then((m) => m.GalleryTextsComponent),
  },
  {
    path: 'unsafe-texts',
    title: 'Unsafe texts',
    load: () => import('./sections/unsafe-texts').then((m) => m.GalleryUnsafeTextsComponent),
  },
  {
    path: 'loading',
    title: 'Loading, and nothing to show',
    load: () => import('./sections/loading').then((m) => m.GalleryLoadingComponent),
  },
  {
    path: 'pages',
    title: 'Headers, tabs and footers',
    load: () => import('./sections/pages').then((m) => m.GalleryPagesComponent),
  },
  {
    path: 'people',
    title: 'People',
    load: () => import('./sections/people').then((m) => m.GalleryPeopleComponent),
  },
  {
    path: 'unsent-work',
    title: 'Unsent work',
    load: () => import('./tryout/unsent-work').then((m) => m.GalleryUnsentWorkComponent),
  },
];
