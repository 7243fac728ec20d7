import { CoreUrl } from '@/services/text/url';
import { CoreUtils } from '@/services/util/utils';
import { isNotReached } from './failures';
import type { CoreSiteInfoRecord } from './site.contract';
import { findMovedSite, isAsSafe } from './site-check';
import type { StoredSite } from './stored-sites';

/** How long a former address may take to tell where its site is, in milliseconds. */
const SHORT = 1500;
const MEDIUM = 5000;
const LONG = 60_000;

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
 * Whether the site that was at one address is at the other by now. Only the old address can tell, and an unprotected one isn't
 * taken for a protected one.
 */
export async function hasMoved(from: string, to: string): Promise<boolean> {
  const move = await findMovedSite(from);
  const present = CoreUrl.formatURL(to);

  return (
    !!move && CoreUrl.sameDomainAndPath(move.siteUrl, present) && isAsSafe(present, move.siteUrl)
  );
}

/** The same for several old addresses, of which one is enough: nobody waits for those that keep silent. */
export async function hasAnyMoved(from: string[], to: string): Promise<boolean> {
  const moves = from.map(async (address) => (await hasMoved(address, to)) || Promise.reject());

  return CoreUtils.promiseWorks(CoreUtils.timeoutPromise(Promise.any(moves), MEDIUM));
}

/** Those of the accounts whose site is at this address by now. */
export async function findMovedTo(
  siteUrl: string,
  accounts: StoredSite[],
  patience = LONG,
): Promise<StoredSite[]> {
  const answers = await Promise.all(
    accounts.map((account) =>
      CoreUtils.timeoutPromise(hasMoved(account.siteUrl, siteUrl), patience).catch(() => false),
    ),
  );

  return accounts.filter((_, index) => answers[index]);
}

/**
 * The account of somebody who has signed out of a site that is at this address by now, if they have none here yet. Accounts
 * in use move along by themselves. Nobody waits for a former address that keeps silent: what waits to be sent comes later, see
 * `takeOverFormerWork`.
 */
export async function findMovedAccount(
  accounts: StoredSite[],
  siteUrl: string,
  info: CoreSiteInfoRecord,
): Promise<StoredSite | undefined> {
  const alike = accounts.filter((account) => isAlike(account, info));
  if (alike.some((account) => CoreUrl.sameDomainAndPath(account.siteUrl, siteUrl))) {
    return undefined;
  }
  const left = alike.filter(({ loggedOut }) => loggedOut);

  return (await findMovedTo(siteUrl, left, SHORT))[0];
}

/** Whether it may be the same person: the first administrators of two sites are alike, too. */
export const isAlike = ({ info }: StoredSite, { userid, username }: CoreSiteInfoRecord) =>
  info.userid === userid && info.username === username;
