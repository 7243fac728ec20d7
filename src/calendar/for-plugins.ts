import type { Type } from '@angular/core';

/** The services of the calendar that scripts of site plug-ins may use, by their names. */
export async function getCalendarServices(): Promise<Record<string, Type<unknown>>> {
  const [
    { AddonCalendarProvider },
    { AddonCalendarOfflineProvider },
    { AddonCalendarHelperProvider },
    { AddonCalendarSyncProvider },
  ] = await Promise.all([
    import('./services/calendar'),
    import('./services/offline'),
    import('./services/helper'),
    import('./services/sync'),
  ]);

  return {
    AddonCalendarProvider,
    AddonCalendarOfflineProvider,
    AddonCalendarHelperProvider,
    AddonCalendarSyncProvider,
  };
}
