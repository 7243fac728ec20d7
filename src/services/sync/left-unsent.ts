import { CoreDb } from '@/services/db/db';
import { CoreSites } from '@/services/sites/sites';
import { hasLeftBehind } from './last-moment';
import { TABLE } from './offline-table';

/** Whether something waits to be sent since the app was closed, in any account. What a site has refused waits for its author. */
export async function isAnythingUnsent(): Promise<boolean> {
  const siteIds = await CoreSites.getSitesIds();
  const counts = await Promise.all(
    siteIds.map((siteId) => CoreDb.site(siteId).countRecords(TABLE, { problem: null })),
  );

  return hasLeftBehind() || counts.some((count) => count > 0);
}
