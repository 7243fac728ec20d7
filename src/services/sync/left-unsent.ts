import { CoreDb } from '@/services/db/db';
import { CoreSites } from '@/services/sites/sites';
import { hasLeftBehind } from './last-moment';
import { TABLE } from './offline-table';

/**
 * Whether something waits to be sent since the app was closed, in any account whose session goes on: the work of others is sent
 * once they have signed in. What a site has refused waits for its author.
 */
export async function isAnythingUnsent(): Promise<boolean> {
  const accounts = (await CoreSites.getSites()).filter(({ loggedOut }) => !loggedOut);
  const counts = await Promise.all(
    accounts.map(({ id }) => CoreDb.site(id).countRecords(TABLE, { problem: null })),
  );

  return hasLeftBehind() || counts.some((count) => count > 0);
}

/** How much an account would lose if it left this device now: all that somebody has done and its site hasn't taken. */
export async function countUnsent(siteId: string): Promise<number> {
  // What belongs to no group is no work, such as that they have looked at something.
  const sql = `select count(*) as count from ${TABLE} where groupId <> ''`;
  const [{ count }] = await CoreDb.site(siteId).select<{ count: number }>(sql);

  return count;
}
