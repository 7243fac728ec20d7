import type { CoreStoredSiteEntry } from '@/services/sites/stored-sites';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';

/** A stored account as lists show it. */
export interface CoreLoginAccount extends CoreStoredSiteEntry {
  /** The number of its unread notifications. */
  badge: number;
  /** Whether something waits to be sent until its person signs in again. */
  hasUnsent: boolean;
}

/** The accounts on this device, as lists of them show it. */
export interface CoreLoginAccountsList {
  currentSite?: CoreLoginAccount;
  /** Other accounts at the address of the current one. */
  sameSite: CoreLoginAccount[];
  /** All others, in one list for each address. */
  otherSites: CoreLoginAccount[][];
  count: number;
}

export async function readAccounts(): Promise<CoreLoginAccountsList> {
  const sites = await CoreUtils.ignoreErrors(CoreSites.getSortedSites(), []);
  const [{ CorePushNotifications }, { countUnsent }] = await Promise.all([
    import('@/services/device/push-notifications'),
    import('@/services/sync/left-unsent'),
  ]);
  const accounts = await Promise.all(
    sites.map(async (site) => ({
      ...site,
      badge: await CoreUtils.ignoreErrors(CorePushNotifications.getSiteCounter(site.id), 0),
      hasUnsent: site.loggedOut && !!(await CoreUtils.ignoreErrors(countUnsent(site.id))),
    })),
  );
  const currentSite = accounts.find(({ id }) => CoreSites.isCurrentSite(id));
  const others = accounts.filter((account) => account !== currentSite);
  const groups = Map.groupBy(others, ({ siteUrlWithoutProtocol }) => siteUrlWithoutProtocol);
  const sameSite = groups.get(currentSite?.siteUrlWithoutProtocol ?? '') ?? [];

  return {
    currentSite,
    sameSite,
    otherSites: [...groups.values()].filter((group) => group !== sameSite),
    count: accounts.length,
  };
}

/** Deletes a stored account, and then takes it out of the list. */
export async function deleteAccount(
  list: CoreLoginAccountsList,
  account: Pick<CoreLoginAccount, 'id'>,
): Promise<void> {
  await CoreSites.deleteSite(account.id);

  const isOther = ({ id }: CoreLoginAccount) => id !== account.id;
  list.sameSite = list.sameSite.filter(isOther);
  list.otherSites = list.otherSites
    .map((group) => group.filter(isOther))
    .filter((group) => group.length);
  list.count = Number(!!list.currentSite) + list.sameSite.length + list.otherSites.flat().length;
}
