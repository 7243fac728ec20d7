import { listRoutes } from '@/services/navigation/route-helpers';
import { GalleryPeoplePage } from './people-page';
import { GalleryPersonPage } from './person-page';

export const galleryListRoutes = listRoutes({ path: 'list', component: GalleryPeoplePage }, [
  { path: ':id', component: GalleryPersonPage },
]);
