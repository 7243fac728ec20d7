import { CoreError } from '@/services/errors/errors';
import { type CoreItemsPage, CorePagedItemsSource } from '@/services/lists/paged-items-source';
import { CorePagedListManager } from '@/services/lists/paged-list-manager';
import type { CoreRouteParams } from '@/services/navigation/page-params';
import type { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import {
  AddonModForumOffline,
  type AddonModForumOfflineDiscussionRecord,
} from '../../forum-offline';
import {
  ADDON_MOD_FORUM_DISCUSSIONS_PER_PAGE,
  AddonModForum,
  type AddonModForumSortOrderRecord,
} from '../../forum-service';
import type { AddonModForumDiscussionRecord, AddonModForumRecord } from '../../forum.contract';

/** The form for a new discussion. It has a screen beside the list, but no place in it. */
export interface AddonModForumNewDiscussionForm {
  newDiscussion: true;
}

export type AddonModForumDiscussionItem =
  | AddonModForumDiscussionRecord
  | AddonModForumOfflineDiscussionRecord
  | AddonModForumNewDiscussionForm;

/** What a list of discussions shows. */
export interface AddonModForumDiscussionsChoice {
  order: AddonModForumSortOrderRecord;
  /** 0 for all participants. */
  groupId: number;
}

/** The discussions of a forum: those that aren't sent yet first, then those of the site. */
export class AddonModForumDiscussionsSource extends CorePagedItemsSource<AddonModForumDiscussionItem> {
  static readonly NEW_DISCUSSION: AddonModForumNewDiscussionForm = { newDiscussion: true };

  forum?: AddonModForumRecord;
  choice?: AddonModForumDiscussionsChoice;
  readingStrategy?: CoreSitesReadingStrategy;
  /** Whether only those are there that aren't sent yet, since the site can't be reached. */
  errorLoadingDiscussions = false;

  private readonly siteId = CoreSites.getCurrentSiteId();
  /** What the items are that are loaded. */
  private loadedChoice?: AddonModForumDiscussionsChoice;

  constructor(
    readonly COURSE_ID: number,
    readonly CM_ID: number,
    /** The way from the page of the list to the items. */
    readonly DISCUSSIONS_PATH_PREFIX = '',
  ) {
    super();
  }

  isOnlineDiscussion(item: AddonModForumDiscussionItem): item is AddonModForumDiscussionRecord {
    return 'discussion' in item;
  }

  isOfflineDiscussion(
    item: AddonModForumDiscussionItem,
  ): item is AddonModForumOfflineDiscussionRecord {
    return 'syncId' in item;
  }

  getItemPath(item: AddonModForumDiscussionItem): string {
    const path = this.isOnlineDiscussion(item)
      ? item.discussion
      : `new/${this.isOfflineDiscussion(item) ? item.timecreated : 0}`;

    return `${this.DISCUSSIONS_PATH_PREFIX}${path}`;
  }

  override getItemQueryParams(item: AddonModForumDiscussionItem): CoreRouteParams {
    const { COURSE_ID: courseId, CM_ID: cmId } = this;
    if (this.isOnlineDiscussion(item)) {
      return { courseId, cmId, discussion: item };
    }

    return { courseId, cmId, groupId: this.choice?.groupId };
  }

  /** Items that are loaded again come back as many as they were, so that nobody loses their place. */
  async loadPageItems(page: number): Promise<CoreItemsPage<AddonModForumDiscussionItem>> {
    const { forum, choice, siteId } = this;
    if (!forum || !choice) {
      throw new CoreError("Can't load discussions without a forum or selected sort order");
    }

    const pages = page || choice !== this.loadedChoice ? 1 : Math.max(1, this.getPagesLoaded());
    const items: AddonModForumDiscussionItem[] = page
      ? []
      : await AddonModForumOffline.getNewDiscussions(forum.id, siteId);
    let hasMoreItems = true;
    try {
      for (let number = page; hasMoreItems && number < page + pages; number++) {
        const { discussions, canLoadMore } = await AddonModForum.getDiscussions(forum, {
          siteId,
          groupId: choice.groupId,
          sortOrder: choice.order.value,
          page: number,
          readingStrategy: this.readingStrategy,
        });
        items.push(...discussions);
        hasMoreItems = canLoadMore;
      }
      this.errorLoadingDiscussions = false;
    } catch (error) {
      const hasDiscussions = this.getItems()?.some((item) => this.isOnlineDiscussion(item));
      if (page || hasDiscussions || CoreUtils.isWebServiceError(error)) {
        throw error;
      }
      this.errorLoadingDiscussions = true;
      hasMoreItems = false;
    }
    this.loadedChoice = choice;

    return { items, hasMoreItems };
  }

  /** What the items are that people see now, when another choice couldn't be loaded. */
  returnToLoadedChoice(): void {
    this.choice = this.loadedChoice ?? this.choice;
  }

  protected override getPagesLoaded(): number {
    const discussions = (this.getItems() ?? []).filter((item) => this.isOnlineDiscussion(item));

    return Math.ceil(discussions.length / ADDON_MOD_FORUM_DISCUSSIONS_PER_PAGE);
  }

  override async invalidateCache(): Promise<void> {
    await AddonModForum.invalidateContent(this.CM_ID, this.COURSE_ID, this.siteId);
  }
}

/** The list on the screen. Beside it, a discussion opens by itself, but never a form. */
export class AddonModForumDiscussionsManager extends CorePagedListManager<
  AddonModForumDiscussionItem,
  AddonModForumDiscussionsSource
> {
  protected override getDefaultItem(): AddonModForumDiscussionItem | undefined {
    return this.items.find((item) => this.getSource().isOnlineDiscussion(item));
  }
}
