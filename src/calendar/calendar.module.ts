import { NgModule } from '@angular/core';

import { providePeriodicWork } from '@/services/delegates/cron/provide-periodic-work';
import { lazyCronHandler } from '@/services/delegates/cron/lazy-cron-handler';
import { type CoreFollowedLink, provideLink } from '@/services/delegates/link';
import { CoreMenuPageHandler, provideMenuPage } from '@/services/delegates/menu-page';
import { CoreNavigator } from '@/services/navigation/navigator';
import { provideReminderTap } from '@/services/reminders/reminder-tap';
import { CALENDAR_TABLES } from './calendar-tables';

const needs = 'core_calendar_get_calendar_monthly_view';

/** The tab of the main menu with the calendar. */
export class AddonCalendarMainMenuHandlerService extends CoreMenuPageHandler {
  static readonly PAGE_NAME = 'calendar';
}

/** A month, a day, or what comes next. */
function openCalendar({ params, id, show }: CoreFollowedLink): Promise<boolean> {
  const time = id('time');
  const date = new Date(time ? time * 1000 : Date.now());
  const month = { year: date.getFullYear(), month: date.getMonth() + 1 };
  const course = id('course') && { courseId: id('course') };
  switch (params['view']) {
    case 'day':
      return show('/calendar/day', { ...month, day: date.getDate(), ...course });
    case 'upcoming':
      // As a text it stands in the address: the calendar may be open already, showing its month.
      return show('/calendar/index', { upcoming: 'true', ...course });
    default:
      return show('/calendar/index', { ...(time && month), ...course });
  }
}

@NgModule({
  providers: [
    CALENDAR_TABLES,
    provideMenuPage({
      name: 'AddonCalendar',
      handler: AddonCalendarMainMenuHandlerService,
      page: AddonCalendarMainMenuHandlerService.PAGE_NAME,
      icon: 'fas-calendar',
      title: 'addon.calendar.calendar',
      // After the messages and notifications, whose counts should be in sight.
      priority: 500,
      class: 'addon-calendar-handler',
      needs,
      routes: () => import('./calendar-lazy.module').then((m) => m.AddonCalendarLazyModule),
    }),
    provideLink({
      name: 'AddonCalendarLinkHandler',
      pattern: /\/calendar\/view\.php/,
      feature: 'CoreMainMenuDelegate_AddonCalendar',
      needs,
      open: openCalendar,
    }),
    // Sends what was changed without a connection, and keeps the reminders up to date.
    providePeriodicWork(
      lazyCronHandler(
        'AddonCalendarSyncCronHandler',
        async () => (await import('./services/sync')).AddonCalendarSync,
      ),
    ),
    provideReminderTap({
      component: 'AddonCalendarEvents',
      open: ({ siteId, data }) =>
        CoreNavigator.navigateToSitePath(`/calendar/event/${data?.['instanceId']}`, { siteId }),
    }),
  ],
})
export class AddonCalendarModule {}
