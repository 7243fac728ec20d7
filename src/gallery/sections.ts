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
];
