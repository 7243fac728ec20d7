import type { Type } from '@angular/core';

import {
  CalendarForPlugins,
  CalendarHelperForPlugins,
  CalendarOfflineForPlugins,
} from './plugin-services';
import { AddonCalendarSyncProvider } from './services/sync';

/** The services of the calendar that scripts of site plug-ins may use, by their names. */
export async function getCalendarServices(): Promise<Record<string, Type<unknown>>> {
  return {
    AddonCalendarProvider: CalendarForPlugins,
    AddonCalendarOfflineProvider: CalendarOfflineForPlugins,
    AddonCalendarHelperProvider: CalendarHelperForPlugins,
    AddonCalendarSyncProvider,
  };
}
