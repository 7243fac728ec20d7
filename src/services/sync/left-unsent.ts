import { CoreDb } from '@/services/db/db';
import { CoreSites } from '@/services/sites/sites';
import { findLeftBehind } from './last-moment';
import { OUTCOMES_TABLE, SENT_BEFORE, TABLE } from './offline-table';

/**
 * Whether something waits to be sent since the app was closed, in any account whose session goes on: the work of others is sent
 * once they have signed in. What a site has refused waits for its author.
 */
export async function isAnythingUnsent(): Promise<boolean> {
  const accounts = (await CoreSites.getSites()).filter(({ loggedOut }) => !loggedOut);
  const counts = await Promise.all(
    accounts.map(({ id }) => CoreDb.site(id).countRecords(TABLE, { problem: null })),
  );

  return findLeftBehind().length > 0 || counts.some((count) => count > 0);
}

/** Only what is no loss has no group. What the site has taken may still lie here, since the app was closed right then. */
const UNSENT = `select kind || ' ' || id as name from ${TABLE} entry where groupId <> ''
  and ifnull(json_extract(steps, '$[#-1].function'), '') <> ?
  and not exists (select 1 from ${OUTCOMES_TABLE} sent
    where sent.kind = entry.kind and sent.id = entry.id and sent.saved >= entry.saved)`;

/**
 * Names what an account would lose if it left this device now: all that somebody has done and its site hasn't taken. Drafts of
 * the same things have the same names.
 */
export async function findUnsent(siteId: string): Promise<string[]> {
  const unsent = await CoreDb.site(siteId).select<{ name: string }>(UNSENT, [SENT_BEFORE]);

  return [...unsent.map(({ name }) => name), ...findLeftBehind(siteId)];
}

export const countUnsent = async (siteId: string) => (await findUnsent(siteId)).length;
