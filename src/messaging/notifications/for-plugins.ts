import type { Type } from '@angular/core';

import { AddonNotificationsProvider } from './services/notifications';
import { AddonNotificationsHelperProvider } from './services/notifications-helper';

/** The services of notifications that scripts of site plug-ins may use, by their names. */
export async function getNotificationsServices(): Promise<Record<string, Type<unknown>>> {
  return { AddonNotificationsProvider, AddonNotificationsHelperProvider };
}
