import { signal } from '@angular/core';

import { CoreSites } from '@/services/sites/sites';

/** The accounts whose waiting work is being sent, once for each synchronisation. */
const sending = signal<string[]>([]);

/** Whether what waits in the account in use is on its way to the site, also where the site takes its time. */
export const isWaitingWorkBeingSent = (): boolean => {
  const siteIds = sending();

  return siteIds.length > 0 && siteIds.includes(CoreSites.getCurrentSiteId());
};

/** Has all screens that show what waits say that it is being sent, until the task has ended. */
export async function whileSending<Result>(
  siteId: string,
  task: () => Promise<Result>,
): Promise<Result> {
  sending.update((siteIds) => [...siteIds, siteId]);
  try {
    return await task();
  } finally {
    sending.update((siteIds) => siteIds.toSpliced(siteIds.indexOf(siteId), 1));
  }
}
