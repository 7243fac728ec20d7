import { NgModule, provideAppInitializer } from '@angular/core';
import type { Routes } from '@angular/router';

import { CoreCronDelegate } from '@/services/delegates/cron/cron-delegate';
import { CoreContentLinksDelegate } from '@/services/delegates/links/links-delegate';
import { CoreMainMenuDelegate } from '@/services/delegates/main-menu-delegate';
import { CoreLocalNotifications } from '@/services/device/local-notifications';
import { CoreNavigator } from '@/services/navigation/navigator';
import {
  CoreMainMenuChildRoutesModule,
  CoreMainMenuTabRoutesModule,
} from '@/services/navigation/route-registries';
import {
  AddonCalendarLinkHandler,
  AddonCalendarMainMenuHandler,
  AddonCalendarMainMenuHandlerService,
  AddonCalendarSyncCronHandler,
} from './calendar-handlers';
import { CALENDAR_TABLES } from './calendar-tables';
import { ADDON_CALENDAR_COMPONENT } from './event';

const routes: Routes = [
  {
    path: AddonCalendarMainMenuHandlerService.PAGE_NAME,
    loadChildren: () => import('./calendar-lazy.module').then((m) => m.AddonCalendarLazyModule),
  },
];

@NgModule({
  imports: [
    CoreMainMenuChildRoutesModule.forChild({ children: routes }),
    CoreMainMenuTabRoutesModule.forChild(routes),
  ],
  providers: [
    CALENDAR_TABLES,
    provideAppInitializer(() => {
      CoreContentLinksDelegate.registerHandler(AddonCalendarLinkHandler);
      CoreMainMenuDelegate.registerHandler(AddonCalendarMainMenuHandler);
      CoreCronDelegate.register(AddonCalendarSyncCronHandler);
      CoreLocalNotifications.registerClick(ADDON_CALENDAR_COMPONENT, ({ siteId, data }) => {
        void CoreNavigator.navigateToSitePath(`/calendar/event/${data?.['instanceId']}`, {
          siteId,
        });
      });
    }),
  ],
})
export class AddonCalendarModule {}
