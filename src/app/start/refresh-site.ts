import { CoreCronDelegate } from '@/services/delegates/cron/cron-delegate';
import { CoreSites } from '@/services/sites/sites';

/** What the current site tells about itself is read anew every hour, and when people synchronise. */
export function refreshSite(): void {
  CoreCronDelegate.register({
    name: 'CoreSiteCronHandler',
    isSync: () => false,
    canManualSync: () => true,
    execute: (siteId) => CoreSites.updateSiteInfo(siteId),
  });
}
