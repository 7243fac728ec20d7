import { CoreCronDelegate } from '@/services/delegates/cron/cron-delegate';
import { findMovedTo, isAlike } from '@/services/sites/moved-sites';
import { mayMoveWork } from '@/services/sites/moved-work';
import { getStoredSites } from '@/services/sites/stored-sites';
import { giveWork, markOf, takeWork } from './change-owner';
import { findUnsent } from './left-unsent';

/**
 * Somebody may have signed out, and then in at the new address of their site as if for the first time, since the old one kept
 * silent. As soon as that tells where the site is, what they had left unsent goes on in the account that they use now, if they
 * want it so.
 */
export async function takeOverFormerWork(siteId: string): Promise<void> {
  const accounts = await getStoredSites();
  const account = accounts.find(({ id }) => id === siteId);
  if (!account) {
    return;
  }
  const left = accounts.filter(
    (other) => other !== account && other.loggedOut && isAlike(other, account.info),
  );
  const unsent = await Promise.all(left.map(({ id }) => findUnsent(id)));
  // Nobody is asked once more about what has been on its way since the app was closed.
  const isGiven = (name: string) => name.includes(`${markOf(siteId)} `);
  const withWork = left.filter((_, index) => !unsent[index].every(isGiven));

  for (const former of await findMovedTo(account.siteUrl, withWork)) {
    if (await mayMoveWork(former, account.siteUrl, siteId)) {
      await giveWork(former.id, siteId);
    }
  }
  if (await takeWork(siteId)) {
    CoreCronDelegate.catchUp();
  }
}
