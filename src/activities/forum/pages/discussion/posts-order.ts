import { CoreSites } from '@/services/sites/sites';
import { CoreUser } from '@/services/user/user';
import { CoreUtils } from '@/services/util/utils';
import type { AddonModForumPostsOrder } from './thread';

const SETTING = 'AddonModForumDiscussionSort';

/** What sites call the orders, in the person's preferences. */
const PREFERENCES: Record<string, AddonModForumPostsOrder> = {
  '1': 'flat-oldest',
  '-1': 'flat-newest',
  '3': 'nested',
};

/** The order that the person has chosen on this device, else the one of their preferences. */
export async function readPostsOrder(siteId: string): Promise<AddonModForumPostsOrder> {
  const site = await CoreSites.getSite(siteId);
  const chosen = await site.getLocalSiteConfig<AddonModForumPostsOrder | ''>(SETTING, '');
  if (chosen) {
    return chosen;
  }
  const preference = await CoreUtils.ignoreErrors(
    CoreUser.getUserPreference('forum_displaymode', siteId),
  );

  return PREFERENCES[Number(preference)] ?? 'flat-oldest';
}

export async function storePostsOrder(
  order: AddonModForumPostsOrder,
  siteId: string,
): Promise<void> {
  await (await CoreSites.getSite(siteId)).setLocalSiteConfig(SETTING, order);
}
