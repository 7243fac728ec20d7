import { NgModule, provideAppInitializer } from '@angular/core';

import { CoreEvents } from '@/services/events/events';
import { CoreAppRootRoutesModule } from '@/services/navigation/root-routes';
import { CoreMainMenuTabRoutesModule } from '@/services/navigation/route-registries';

const PATH = 'user';

@NgModule({
  imports: [
    CoreAppRootRoutesModule.forChild([
      {
        path: PATH,
        loadChildren: () => import('./user-app-lazy.module').then((m) => m.CoreUserAppLazyModule),
      },
    ]),
    CoreMainMenuTabRoutesModule.forChild([
      {
        path: PATH,
        loadChildren: () => import('./user-lazy.module').then((m) => m.CoreUserLazyModule),
      },
    ]),
  ],
  providers: [
    provideAppInitializer(() => {
      CoreEvents.on(CoreEvents.PROFILE_INCOMPLETE, async ({ siteId }) => {
        const { askForProfile } = await import('./complete-profile/ask-for-profile');
        await askForProfile(siteId);
      });
    }),
  ],
})
export class CoreUserModule {}
