import { CoreDb } from '@/services/db/db';
import { CoreCronDelegate } from '@/services/delegates/cron/cron-delegate';
import { findMovedTo, isAlike } from '@/services/sites/moved-sites';
import { getStoredSites } from '@/services/sites/stored-sites';
import { OfflineStore } from './offline-store';
import { TABLE } from './offline-table';

/**
 * Somebody may have signed out, and then in at the new address of their site as if for the first time, since the old one kept
 * silent. As soon as that tells where the site is, what they had left unsent goes on in the account that they use now.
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
  const counts = await Promise.all(left.map(({ id }) => CoreDb.site(id).countRecords(TABLE)));
  const withWork = left.filter((_, index) => counts[index]);

  for (const former of await findMovedTo(account.siteUrl, withWork)) {
    await moveWork(former.id, siteId);
    CoreCronDelegate.syncSoon();
  }
}

/** Each thing is stored anew before the former account loses it, with what is known of earlier tries to send it. */
async function moveWork(from: string, to: string): Promise<void> {
  const rows = await CoreDb.site(from).getRecords<{ kind: string; id: string }>(TABLE, undefined, {
    orderBy: ['rowid'],
  });
  for (const { kind, id } of rows) {
    const source = new OfflineStore(from, kind);
    const target = new OfflineStore(to, kind);
    const entry = await source.get(id);
    // The app may have been closed in between, and may have sent it since.
    const isThere = (await target.get(id)) ?? (await target.getOutcome(id));
    if (entry && !isThere) {
      await target.put(entry, (await source.getSteps(entry)) ?? []);
      if (entry.problem) {
        await target.setProblem(entry, entry.problem);
      }
    }
    await source.delete(id);
  }
}
