import { CoreActivityItemsSource } from '@/services/course/activity-items-source';
import { type CoreGroupInfo, CoreGroups } from '@/services/course/groups';
import type { CoreItemsPage } from '@/services/lists/paged-items-source';
import type { CoreRouteParams } from '@/services/navigation/page-params';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import { CoreUtils } from '@/services/util/utils';
import type { AddonModForumSortOrderRecord } from '../../discussion-order';
import {
  AddonModForumOffline,
  type AddonModForumOfflineDiscussionRecord,
} from '../../forum-offline';
import { AddonModForum } from '../../forum-service';
import type { AddonModForumDiscussionRecord, AddonModForumRecord } from '../../forum.contract';

export type AddonModForumDiscussionItem =
  AddonModForumDiscussionRecord | AddonModForumOfflineDiscussionRecord;

/** What a list of discussions shows. */
export interface AddonModForumDiscussionsChoice {
  order: AddonModForumSortOrderRecord;
  /** 0 for all participants. */
  groupId: number;
}

/** The discussions of a forum. */
export class AddonModForumDiscussionsSource extends CoreActivityItemsSource<
  AddonModForumDiscussionItem,
  AddonModForumRecord,
  AddonModForumDiscussionsChoice
> {
  groupInfo?: CoreGroupInfo;
  override readonly needsConnectionText = 'addon.mod_forum.listneedsconnection';

  protected readonly provider = AddonModForum;

  getItemPath(item: AddonModForumDiscussionItem): string {
    return 'discussion' in item ? String(item.discussion) : `new/${item.timecreated}`;
  }

  override getItemQueryParams(item: AddonModForumDiscussionItem): CoreRouteParams {
    const own = 'discussion' in item ? { discussion: item } : { groupId: this.choice?.groupId };

    return { ...super.getItemQueryParams(item), ...own };
  }

  protected async readActivity(options: CoreSitesCommonWSOptions): Promise<AddonModForumRecord> {
    const { CM_ID, siteId } = this;
    const [forum, groupInfo] = await Promise.all([
      AddonModForum.getForum(CM_ID, options),
      CoreUtils.ignoreErrors(CoreGroups.getActivityGroupInfo(CM_ID, true, siteId)),
    ]);
    this.groupInfo = groupInfo;
    this.choice ??= {
      order: await AddonModForum.getSelectedSortOrder(siteId),
      groupId: groupInfo?.defaultGroupId ?? 0,
    };

    return forum;
  }

  protected override readUnsent(): Promise<AddonModForumOfflineDiscussionRecord[]> {
    return AddonModForumOffline.getNewDiscussions(this.activity!.id, this.siteId);
  }

  protected async readPage(
    page: number,
    options: CoreSitesCommonWSOptions,
  ): Promise<CoreItemsPage<AddonModForumDiscussionItem>> {
    const { order, groupId } = this.choice!;
    const list = await AddonModForum.getDiscussions(this.activity!, {
      ...options,
      groupId,
      sortOrder: order.value,
      page,
    });
    const { id } = this.activity!;

    return {
      items: await AddonModForumOffline.withoutWaiting(list.discussions, id, this.siteId),
      hasMoreItems: list.canLoadMore,
    };
  }
}
