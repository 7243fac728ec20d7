import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';

@NgModule({
  imports: [
    RouterModule.forChild([
      {
        path: ':contextLevel/:instanceId/:componentName/:itemId',
        loadComponent: () => import('./viewer/viewer-page').then((m) => m.CoreCommentsViewerPage),
      },
    ]),
  ],
})
export class CoreCommentsLazyModule {}
