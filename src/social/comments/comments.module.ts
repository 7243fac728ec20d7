import { NgModule } from '@angular/core';

import { providePeriodicWork } from '@/services/delegates/cron/provide-periodic-work';
import { provideMainMenuTabRoutes } from '@/services/navigation/route-registries';

@NgModule({
  providers: [
    provideMainMenuTabRoutes(() => [
      {
        path: 'comments',
        loadChildren: () => import('./comments-lazy.module').then((m) => m.CoreCommentsLazyModule),
      },
    ]),
    providePeriodicWork({
      name: 'CoreCommentsSyncCronHandler',
      getInterval: () => 300_000,
      execute: async (siteId, force) => {
        const { CoreCommentsSync } = await import('./comments-sync');
        await CoreCommentsSync.syncAllComments(siteId, force);
      },
    }),
  ],
})
export class CoreCommentsModule {}
