import { NgModule, provideAppInitializer } from '@angular/core';

import { type CoreCronHandler, CoreCronDelegate } from '@/services/delegates/cron/cron-delegate';

const cronHandler: CoreCronHandler = {
  name: 'CoreRatingSyncCronHandler',
  getInterval: () => 300_000,
  async execute(siteId, force) {
    const { CoreRatingSync } = await import('./rating-sync');
    await CoreRatingSync.syncAllRatings(siteId, force);
  },
};

@NgModule({
  providers: [provideAppInitializer(() => CoreCronDelegate.register(cronHandler))],
})
export class CoreRatingModule {}
