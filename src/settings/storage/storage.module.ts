import { NgModule } from '@angular/core';

import { providePages } from '@/services/navigation/feature-pages';

/** What the courses of a site take on this device. */
@NgModule({
  providers: [
    providePages({
      storage: () =>
        import('./courses-storage-page').then((m) => m.AddonStorageManagerCoursesStoragePage),
      'storage/:courseId': () =>
        import('./course-storage-page').then((m) => m.AddonStorageManagerCourseStoragePage),
    }),
  ],
})
export class AddonStorageManagerModule {}
