import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';

import { canLeaveGuard } from '@/services/navigation/leave-questions';

@NgModule({
  imports: [
    RouterModule.forChild([
      {
        path: ':contextLevel/:instanceId/:componentName/:itemId',
        canDeactivate: [canLeaveGuard],
        loadComponent: () => import('./viewer/viewer-page').then((m) => m.CoreCommentsViewerPage),
      },
    ]),
  ],
})
export class CoreCommentsLazyModule {}
