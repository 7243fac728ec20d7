import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';

import { backToCourse } from '@/services/course/back-to-course';

@NgModule({
  imports: [
    RouterModule.forChild([
      {
        path: ':contextLevel/:instanceId/:componentName/:itemId',
        data: { backTo: backToCourse },
        loadComponent: () => import('./viewer/viewer-page').then((m) => m.CoreCommentsViewerPage),
      },
    ]),
  ],
})
export class CoreCommentsLazyModule {}
