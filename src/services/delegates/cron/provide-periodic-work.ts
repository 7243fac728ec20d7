import { type EnvironmentProviders, provideAppInitializer } from '@angular/core';

import { CoreCronDelegate, type CoreCronHandler } from './cron-delegate';

/**
 * Does something for each account every now and then, such as sending what waits for a connection.
 *
 *     providePeriodicWork({
 *       name: 'AddonNotesSyncCronHandler',
 *       execute: async (siteId, force) =>
 *         (await import('./notes-sync')).AddonNotesSync.syncAllNotes(siteId, force),
 *     })
 */
export const providePeriodicWork = (work: CoreCronHandler): EnvironmentProviders =>
  provideAppInitializer(() => CoreCronDelegate.register(work));
