import { NgModule, provideAppInitializer } from '@angular/core';

import { type CoreCronHandler, CoreCronDelegate } from '@/services/delegates/cron/cron-delegate';
import { CoreMainMenuTabRoutesModule } from '@/services/navigation/route-registries';

const cronHandler: CoreCronHandler = {
  name: 'CoreCommentsSyncCronHandler',
  getInterval: () => 300_000,
  async execute(siteId, force) {
    const { CoreCommentsSync } = await import('./comments-sync');
    await CoreCommentsSync.syncAllComments(siteId, force);
  },
};

@NgModule({
  imports: [
    CoreMainMenuTabRoutesModule.forChild([
      {
        path: 'comments',
        loadChildren: () => import('./comments-lazy.module').then((m) => m.CoreCommentsLazyModule),
      },
    ]),
  ],
  providers: [provideAppInitializer(() => CoreCronDelegate.register(cronHandler))],
})
export class CoreCommentsModule {}
