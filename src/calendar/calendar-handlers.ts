import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { lazyCronHandler } from '@/services/delegates/cron/lazy-cron-handler';
import {
  type CoreContentLinksActionData,
  CoreContentLinksHandlerBase,
  idFrom,
} from '@/services/delegates/links/link-handler';
import type {
  CoreMainMenuDisplayData,
  CoreMainMenuHandler,
} from '@/services/delegates/main-menu-delegate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';

const MONTHLY_VIEW = 'core_calendar_get_calendar_monthly_view';

@Injectable({ providedIn: 'root' })
export class AddonCalendarMainMenuHandlerService implements CoreMainMenuHandler {
  static readonly PAGE_NAME = 'calendar';

  readonly name = 'AddonCalendar';
  // After the messages and notifications, whose counts should be in sight.
  readonly priority = 500;
  private readonly data: CoreMainMenuDisplayData = {
    icon: 'fas-calendar',
    title: 'addon.calendar.calendar',
    page: AddonCalendarMainMenuHandlerService.PAGE_NAME,
    class: 'addon-calendar-handler',
  };

  async isEnabled(): Promise<boolean> {
    return CoreSites.getRequiredCurrentSite().wsAvailable(MONTHLY_VIEW);
  }

  getDisplayData(): CoreMainMenuDisplayData {
    return this.data;
  }
}

export const AddonCalendarMainMenuHandler = makeSingleton(AddonCalendarMainMenuHandlerService);

/** Links to the calendar: to a month, to a day, and to what comes next. */
@Injectable({ providedIn: 'root' })
export class AddonCalendarLinkHandlerService extends CoreContentLinksHandlerBase {
  name = 'AddonCalendarLinkHandler';
  pattern = /\/calendar\/view\.php/;
  override featureName = 'CoreMainMenuDelegate_AddonCalendar';

  override async isEnabled(siteId: string): Promise<boolean> {
    return (await CoreSites.getSite(siteId)).wsAvailable(MONTHLY_VIEW);
  }

  getActions(
    _siteIds: string[],
    _url: string,
    params: Record<string, string>,
  ): CoreContentLinksActionData[] {
    const { view = 'month' } = params;
    const time = idFrom(params, 'time');
    const date = new Date(time ? time * 1000 : Date.now());
    const courseId = idFrom(params, 'course');
    const month = { year: date.getFullYear(), month: date.getMonth() + 1 };
    const target: Record<string, [path: string, params: object]> = {
      month: ['/calendar/index', time ? month : {}],
      day: ['/calendar/day', { ...month, day: date.getDate() }],
      upcoming: ['/calendar/index', { upcoming: true }],
    };
    const [path, own] = Object.hasOwn(target, view) ? target[view] : target['month'];

    return [
      {
        action: (siteId) =>
          CoreNavigator.navigateToSitePath(path, {
            siteId,
            params: { ...own, ...(courseId && { courseId }) },
          }),
      },
    ];
  }
}

export const AddonCalendarLinkHandler = makeSingleton(AddonCalendarLinkHandlerService);

/** Sends what was changed without a connection, and keeps the reminders up to date. */
export const AddonCalendarSyncCronHandler = lazyCronHandler(
  'AddonCalendarSyncCronHandler',
  async () => (await import('./services/sync')).AddonCalendarSync,
);
