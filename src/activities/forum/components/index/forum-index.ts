import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreActivityListComponent } from '@/course/module/items/activity-list';
import { CoreActivityListBase } from '@/course/module/items/activity-list-base';
import { listen } from '@/services/events/events';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSearchGlobalSearch } from '@/social/search/global-search';
import { CoreComboboxComponent } from '@/ui/form-controls/combobox';
import { CoreGroupSelectorComponent } from '@/ui/form-controls/group-selector';
import { CoreNavBarButtonsComponent } from '@/ui/navbar-buttons/navbar-buttons';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { AddonModForumHelper } from '../../forum-helper';
import {
  ADDON_MOD_FORUM_MARK_READ_EVENT,
  ADDON_MOD_FORUM_SEARCH_PAGE_NAME,
  AddonModForum,
} from '../../forum-service';
import { AddonModForumSync } from '../../forum-sync';
import type { AddonModForumRecord } from '../../forum.contract';
import { AddonModForumDiscussionRowComponent } from './discussion-row';
import {
  type AddonModForumDiscussionItem,
  AddonModForumDiscussionsSource,
} from './discussions-source';

/** The discussions of a forum, in the order that people like. */
@Component({
  selector: 'addon-mod-forum-index',
  templateUrl: './forum-index.html',
  styleUrl: './forum-index.scss',
  imports: [
    AddonModForumDiscussionRowComponent,
    CoreActivityListComponent,
    CoreComboboxComponent,
    CoreGroupSelectorComponent,
    CoreNavBarButtonsComponent,
    CoreNoticeComponent,
    IonButton,
    IonIcon,
    IonSelectOption,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModForumIndexComponent extends CoreActivityListBase<
  AddonModForumDiscussionItem,
  AddonModForumDiscussionsSource
> {
  readonly syncService = AddonModForumSync;

  protected readonly sourceClass = AddonModForumDiscussionsSource;
  protected readonly orders = AddonModForum.getAvailableSortOrders();
  protected readonly canSearch = CoreSearchGlobalSearch.isEnabledInSite();

  constructor() {
    super();
    listen(
      ADDON_MOD_FORUM_MARK_READ_EVENT,
      ({ moduleId }) => {
        if (moduleId === this.componentId) {
          void this.loadAgain();
        }
      },
      this.siteId,
    );
  }

  protected get forum(): AddonModForumRecord | undefined {
    return this.source.activity;
  }

  protected get groupId(): number {
    return this.source.choice?.groupId ?? 0;
  }

  protected get availabilityMessage(): string {
    return this.forum ? AddonModForumHelper.getAvailabilityMessage(this.forum) : '';
  }

  /** In some forums, everybody starts one discussion. The site doesn't know yet of one that waits here. */
  protected get canAdd(): boolean {
    const { forum, list, source, groupId } = this;
    const isAllowed = groupId
      ? forum && AddonModForum.canAddDiscussion(forum, groupId).status
      : forum?.canadd.some(({ status }) => status);

    return (
      !!isAllowed &&
      !(forum?.type === 'eachuser' && list.items.some((item) => source.isUnsent(item)))
    );
  }

  protected async chooseOrder(value: number): Promise<void> {
    const order = this.orders.find((other) => other.value === value)!;
    await this.list.choose({ order });
    if (this.source.choice?.order === order) {
      await AddonModForum.setSelectedSortOrder(order);
    }
  }

  protected async startDiscussion(): Promise<void> {
    await this.openItem('new/0', { groupId: this.groupId });
  }

  protected async openSearch(): Promise<void> {
    await CoreNavigator.navigateToSitePath(ADDON_MOD_FORUM_SEARCH_PAGE_NAME, {
      params: { courseId: this.courseId(), forumId: this.module().instance },
    });
  }

  protected override async logActivity(): Promise<void> {
    this.analyticsLogEvent('mod_forum_view_forum');
    await AddonModForum.logView(this.module().instance, this.courseId(), this.siteId);
  }
}
