import { Injector, NgModule } from '@angular/core';
import { ROUTES, type Routes } from '@angular/router';

import { canLeaveGuard } from '@/services/navigation/leave-questions';
import { composeTabRoutes } from '@/services/navigation/route-registries';
import { AddonCalendarMainMenuHandlerService } from './calendar.module';
import { AddonCalendarDayPage } from './day/day-page';
import { AddonCalendarEventPage } from './event-page/event-page';
import { AddonCalendarIndexPage } from './index/index-page';

const buildRoutes = (injector: Injector): Routes => [
  {
    path: 'index',
    component: AddonCalendarIndexPage,
    data: { mainMenuTabRoot: AddonCalendarMainMenuHandlerService.PAGE_NAME },
  },
  {
    path: 'calendar-settings',
    loadComponent: () =>
      import('./settings/settings-page').then((m) => m.AddonCalendarSettingsPage),
  },
  { path: 'day', component: AddonCalendarDayPage },
  { path: 'event/:id', component: AddonCalendarEventPage },
  {
    path: 'edit/:eventId',
    loadComponent: () => import('./edit/edit-page').then((m) => m.AddonCalendarEditEventPage),
    canDeactivate: [canLeaveGuard],
  },
  ...composeTabRoutes(injector, { pathMatch: 'full', redirectTo: 'index' }),
];

@NgModule({
  providers: [{ provide: ROUTES, multi: true, useFactory: buildRoutes, deps: [Injector] }],
})
export class AddonCalendarLazyModule {}
