import { ChangeDetectionStrategy, Component, inject, viewChild } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFabButton } from '@ionic/angular/ion-fab-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreCourseActivityComponent } from '@/course/module/activity';
import { CoreCourseActivityComponentBase } from '@/course/module/activity-base';
import { type CoreGroupInfo, CoreGroups } from '@/services/course/groups';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreToasts } from '@/services/dialogs/toasts';
import { CoreEvents } from '@/services/events/events';
import { CoreItemsSourcesTracker } from '@/services/lists/items-sources-tracker';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreUtils } from '@/services/util/utils';
import { CoreSearchGlobalSearch } from '@/social/search/global-search';
import { CoreCollapsibleTitleDirective } from '@/ui/collapsible/collapsible-title';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreFabComponent } from '@/ui/fab/fab';
import { CoreGroupSelectorComponent } from '@/ui/form-controls/group-selector';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreInfiniteLoadingComponent } from '@/ui/loading/infinite-loading';
import { CoreNavBarButtonsComponent } from '@/ui/navbar-buttons/navbar-buttons';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CoreSplitViewComponent } from '@/ui/split-view/split-view';
import { AddonModForumHelper } from '../../forum-helper';
import {
  ADDON_MOD_FORUM_MARK_READ_EVENT,
  ADDON_MOD_FORUM_PAGE_NAME,
  ADDON_MOD_FORUM_SEARCH_PAGE_NAME,
  AddonModForum,
  type AddonModForumSortOrderRecord,
} from '../../forum-service';
import { AddonModForumSync } from '../../forum-sync';
import type { AddonModForumRecord } from '../../forum.contract';
import { AddonModForumDiscussionRowComponent } from './discussion-row';
import {
  type AddonModForumDiscussionItem,
  type AddonModForumDiscussionsChoice,
  AddonModForumDiscussionsManager,
  AddonModForumDiscussionsSource,
} from './discussions-source';

const { CACHE_FIRST, SERVER_FIRST } = CoreSitesReadingStrategy;

/** The discussions of a forum, in the order that people like. */
@Component({
  selector: 'addon-mod-forum-index',
  templateUrl: './forum-index.html',
  styleUrl: './forum-index.scss',
  imports: [
    AddonModForumDiscussionRowComponent,
    CoreCollapsibleTitleDirective,
    CoreCourseActivityComponent,
    CoreEmptyBoxComponent,
    CoreFabComponent,
    CoreFormatTextComponent,
    CoreGroupSelectorComponent,
    CoreInfiniteLoadingComponent,
    CoreNavBarButtonsComponent,
    CoreNoticeComponent,
    CoreSplitViewComponent,
    IonButton,
    IonContent,
    IonFabButton,
    IonIcon,
    IonRefresher,
    IonRefresherContent,
    IonSelect,
    IonSelectOption,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModForumIndexComponent extends CoreCourseActivityComponentBase {
  readonly syncService = AddonModForumSync;

  protected readonly orders = AddonModForum.getAvailableSortOrders();
  protected readonly canSearch = CoreSearchGlobalSearch.isEnabledInSite();

  forum?: AddonModForumRecord;
  groupInfo?: CoreGroupInfo;
  /** There once the forum is known. */
  discussions?: AddonModForumDiscussionsManager;
  protected availabilityMessage = '';
  /** Whether the next page couldn't be loaded. */
  protected hasFailed = false;

  private readonly splitView = viewChild.required(CoreSplitViewComponent);
  private isFresh = false;
  private readonly page = inject(ActivatedRoute).component!;
  private readonly markRead = CoreEvents.on(
    ADDON_MOD_FORUM_MARK_READ_EVENT,
    ({ moduleId }) => {
      if (moduleId === this.componentId) {
        void this.loadAgain();
      }
    },
    this.siteId,
  );

  protected get order(): AddonModForumSortOrderRecord | undefined {
    return this.discussions?.getSource().choice?.order;
  }

  protected get groupId(): number {
    return this.discussions?.getSource().choice?.groupId ?? 0;
  }

  /** In some forums, everybody starts one discussion. The site doesn't know yet of one that waits here. */
  protected get canAdd(): boolean {
    const { forum, discussions, groupId } = this;
    const hasUnsent = discussions?.items.some((item) =>
      discussions.getSource().isOfflineDiscussion(item),
    );
    const isAllowed = groupId
      ? forum && AddonModForum.canAddDiscussion(forum, groupId).status
      : forum?.canadd.some(({ status }) => status);

    return !!isAllowed && !(forum?.type === 'eachuser' && hasUnsent);
  }

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    this.markRead.off();
    this.discussions?.destroy();
  }

  /** People come back from a discussion. Others may have written meanwhile. */
  override ionViewDidEnter(): void {
    void this.discussions?.start();
    if (this.isFresh) {
      void this.loadAgain();
    }
  }

  protected pathOf(item: AddonModForumDiscussionItem): string {
    return this.discussions!.getSource().getItemPath(item);
  }

  protected async choose(choice: Partial<AddonModForumDiscussionsChoice>): Promise<void> {
    const list = this.discussions!;
    const source = list.getSource();
    const chosen = { ...source.choice!, ...choice };
    if (chosen.groupId === this.groupId && chosen.order === this.order) {
      return;
    }
    source.choice = chosen;
    try {
      await list.reload();
    } catch (error) {
      if (source.choice !== chosen) {
        return;
      }
      source.returnToLoadedChoice();
      if (CoreUtils.isWebServiceError(error)) {
        void CoreDomUtils.showErrorModal(error);
      } else {
        void CoreToasts.show({
          message: 'addon.mod_forum.listneedsconnection',
          translateMessage: true,
        });
      }
    }
  }

  protected async chooseOrder(value: number): Promise<void> {
    const order = this.orders.find((other) => other.value === value)!;
    await this.choose({ order });
    if (this.order === order) {
      await AddonModForum.setSelectedSortOrder(order);
    }
  }

  protected async loadMore(done: () => void): Promise<void> {
    this.hasFailed = !(await CoreUtils.promiseWorks(this.discussions!.load()));
    done();
  }

  protected async startDiscussion(): Promise<void> {
    await this.discussions!.select(AddonModForumDiscussionsSource.NEW_DISCUSSION);
  }

  protected async openSearch(): Promise<void> {
    await CoreNavigator.navigateToSitePath(ADDON_MOD_FORUM_SEARCH_PAGE_NAME, {
      params: { courseId: this.courseId(), forumId: this.module().instance },
    });
  }

  /** What is stored shows at once; what the site has comes in its place. */
  protected async fetchContent(): Promise<void> {
    const { siteId, componentId } = this;
    const readingStrategy = this.loaded ? SERVER_FIRST : CACHE_FIRST;
    const [forum, groupInfo] = await Promise.all([
      AddonModForum.getForum(componentId, { siteId, readingStrategy }),
      CoreUtils.ignoreErrors(CoreGroups.getActivityGroupInfo(componentId, true, siteId)),
    ]);
    this.forum = forum;
    this.groupInfo = groupInfo;
    this.availabilityMessage = AddonModForumHelper.getAvailabilityMessage(forum);
    this.dataRetrieved.emit(forum);

    const list = (this.discussions ??= this.createList());
    const source = list.getSource();
    Object.assign(source, { forum, readingStrategy });
    source.choice ??= {
      order: await AddonModForum.getSelectedSortOrder(siteId),
      groupId: groupInfo?.defaultGroupId ?? 0,
    };
    await list.reload();
  }

  protected override async afterLoad(): Promise<void> {
    await this.discussions!.start(this.splitView());
    await super.afterLoad();
    if (!this.isFresh) {
      this.isFresh = true;
      await this.loadAgain();
    }
  }

  protected override async logActivity(): Promise<void> {
    this.analyticsLogEvent('mod_forum_view_forum');
    await AddonModForum.logView(this.module().instance, this.courseId(), this.siteId);
  }

  private createList(): AddonModForumDiscussionsManager {
    const prefix = this.courseContentsPage ? `${ADDON_MOD_FORUM_PAGE_NAME}/` : '';
    const source = CoreItemsSourcesTracker.getOrCreateSource(AddonModForumDiscussionsSource, [
      this.courseId(),
      this.componentId,
      prefix,
    ]);

    return new AddonModForumDiscussionsManager(source, this.page);
  }
}
