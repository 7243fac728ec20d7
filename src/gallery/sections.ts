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
    path: 'long-list',
    title: 'A long list',
    load: () => import('./sections/long-list').then((m) => m.GalleryLongListComponent),
  },
  {
    path: 'page-content',
    title: 'A page that loads',
    load: () => import('./sections/page-content').then((m) => m.GalleryPageContentComponent),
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
    path: 'activities',
    title: 'Courses and activities',
    load: () => import('./sections/activities').then((m) => m.GalleryActivitiesComponent),
  },
  {
    path: 'conversation',
    title: 'Conversation',
    load: () => import('./sections/conversation').then((m) => m.GalleryConversationComponent),
  },
  {
    path: 'viewers',
    title: 'Viewers and charts',
    load: () => import('./sections/viewers').then((m) => m.GalleryViewersComponent),
  },
  {
    path: 'controls',
    title: 'Form controls',
    load: () => import('./sections/controls').then((m) => m.GalleryControlsComponent),
  },
  {
    path: 'editor',
    title: 'Text editor',
    load: () => import('./sections/editor').then((m) => m.GalleryEditorComponent),
  },
  {
    path: 'files',
    title: 'Files',
    load: () => import('./sections/files').then((m) => m.GalleryFilesComponent),
  },
  {
    path: 'unsent-work',
    title: 'Unsent work',
    load: () => import('./tryout/unsent-work').then((m) => m.GalleryUnsentWorkComponent),
  },
  {
    path: 'rated-items',
    title: 'Tags, ratings and comments',
    load: () => import('./tryout/rated-items').then((m) => m.GalleryRatedItemsComponent),
  },
  {
    path: 'slides',
    title: 'Slides',
    load: () => import('./sections/slides').then((m) => m.GallerySlidesComponent),
  },
];
