import { CorePlatform } from '@/platform/platform';
import type { CoreCronHandler } from '@/services/delegates/cron/cron-delegate';
import { CoreEvents } from '@/services/events/events';
import { CoreSites } from '@/services/sites/sites';
import { READ_CRON_EVENT } from './services/events';

const MINUTE = 60_000;

/** Has the tab and the list look for new notifications: not every device gets pushes. */
export const notificationsCronHandler: CoreCronHandler = {
  name: 'AddonNotificationsCronHandler',
  getInterval: () => (CorePlatform.isMobile() ? 10 * MINUTE : MINUTE),
  isSync: () => false,
  canManualSync: () => true,
  async execute(siteId) {
    const site = CoreSites.getCurrentSite();
    if (site?.id === siteId && !site.isFeatureDisabled('CoreMainMenuDelegate_AddonNotifications')) {
      CoreEvents.trigger(READ_CRON_EVENT, {}, siteId);
    }
  },
};

/** Tells the site what was read without a connection. */
export const notificationsSyncCronHandler: CoreCronHandler = {
  name: 'AddonNotificationsSyncCronHandler',
  getInterval: () => MINUTE,
  async execute(siteId) {
    const { sendReadMarks } = await import('./services/read-marks');
    await sendReadMarks(siteId);
  },
};
