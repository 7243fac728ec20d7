import type { CoreCronHandler } from '@/services/delegates/cron/cron-delegate';

const EVERY = 60_000;

/** Sends the messages that were written without a connection. */
export const messagesSyncCronHandler: CoreCronHandler = {
  name: 'AddonMessagesSyncCronHandler',
  getInterval: () => EVERY,
  async execute(siteId, force) {
    const { AddonMessagesSync } = await import('./services/sync');
    await AddonMessagesSync.syncAllDiscussions(siteId, force);
  },
};
