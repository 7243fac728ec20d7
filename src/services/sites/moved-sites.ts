import { CoreUrl } from '@/services/text/url';
import { isNotReached } from './failures';
import type { CoreSiteInfoRecord } from './site.contract';
import { findMovedSite } from './site-check';
import type { StoredSite } from './stored-sites';

/** Asks a site something, at its new address if it has moved. */
export async function askWhereItIs<Answer>(
  siteUrl: string,
  ask: (siteUrl: string) => Promise<Answer>,
): Promise<Answer> {
  try {
    return await ask(siteUrl);
  } catch (error) {
    const moved = isNotReached(error) && (await findMovedSite(siteUrl));
    if (!moved) {
      throw error;
    }

    return ask(moved.siteUrl);
  }
}

/**
 * The account of somebody who has signed out of a site that is at this address by now, if they have none here yet. Accounts
 * in use move along by themselves.
 */
export async function findMovedAccount(
  accounts: StoredSite[],
  siteUrl: string,
  { userid, username }: CoreSiteInfoRecord,
): Promise<StoredSite | undefined> {
  const isHere = (url?: string) => !!url && CoreUrl.sameDomainAndPath(url, siteUrl);
  const alike = accounts.filter(({ info }) => info.userid === userid && info.username === username);
  if (alike.some((account) => isHere(account.siteUrl))) {
    return undefined;
  }
  // The first administrators of two sites are alike, too: only the old address tells.
  const left = alike.filter(({ loggedOut }) => loggedOut);
  const moves = await Promise.all(left.map((account) => findMovedSite(account.siteUrl)));

  return left.find((_, index) => isHere(moves[index]?.siteUrl));
}
