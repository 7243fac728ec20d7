import { Injector, NgModule } from '@angular/core';
import { ROUTES, type Routes } from '@angular/router';

import { canLeaveGuard } from '@/services/navigation/leave-questions';
import { composeTabRoutes } from '@/services/navigation/route-registries';
import type { CoreWayBack } from '@/services/navigation/way-back';
import { AddonCalendarMainMenuHandlerService } from './calendar.module';
import { AddonCalendarDayPage } from './day/day-page';
import { AddonCalendarEventPage } from './event-page/event-page';
import { AddonCalendarIndexPage } from './index/index-page';

const backFromEditor: CoreWayBack = ({ eventId }) =>
  Number(eventId) > 0 ? `../../event/${eventId}` : '../../index';

const buildRoutes = (injector: Injector): Routes => [
  {
    path: 'index',
    component: AddonCalendarIndexPage,
    data: { mainMenuTabRoot: AddonCalendarMainMenuHandlerService.PAGE_NAME },
  },
  {
    path: 'calendar-settings',
    data: { backTo: '../index' },
    loadComponent: () =>
      import('./settings/settings-page').then((m) => m.AddonCalendarSettingsPage),
  },
  { path: 'day', data: { backTo: '../index' }, component: AddonCalendarDayPage },
  { path: 'event/:id', data: { backTo: '../../index' }, component: AddonCalendarEventPage },
  {
    path: 'edit/:eventId',
    data: { backTo: backFromEditor },
    loadComponent: () => import('./edit/edit-page').then((m) => m.AddonCalendarEditEventPage),
    canDeactivate: [canLeaveGuard],
  },
  ...composeTabRoutes(injector, { pathMatch: 'full', redirectTo: 'index' }),
];

@NgModule({
  providers: [{ provide: ROUTES, multi: true, useFactory: buildRoutes, deps: [Injector] }],
})
export class AddonCalendarLazyModule {}
