import type { Type } from '@angular/core';

import { AddonCalendarProvider } from './services/calendar';
import { AddonCalendarHelperProvider } from './services/helper';
import { AddonCalendarOfflineProvider } from './services/offline';
import { AddonCalendarSyncProvider } from './services/sync';

/** The services of the calendar that scripts of site plug-ins may use, by their names. */
export async function getCalendarServices(): Promise<Record<string, Type<unknown>>> {
  return {
    AddonCalendarProvider,
    AddonCalendarOfflineProvider,
    AddonCalendarHelperProvider,
    AddonCalendarSyncProvider,
  };
}
