import { NgModule } from '@angular/core';

import { providePeriodicWork } from '@/services/delegates/cron/provide-periodic-work';

@NgModule({
  providers: [
    providePeriodicWork({
      name: 'CoreRatingSyncCronHandler',
      getInterval: () => 300_000,
      execute: async (siteId, force) => {
        const { CoreRatingSync } = await import('./rating-sync');
        await CoreRatingSync.syncAllRatings(siteId, force);
      },
    }),
  ],
})
export class CoreRatingModule {}
