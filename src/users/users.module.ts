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
        const { openSiteTask } = await import('@/login/site-task/open-site-task');
        await openSiteTask(siteId, '/user/completeprofile');
      });
    }),
  ],
})
export class CoreUserModule {}
