import { ChangeDetectionStrategy, Component, computed } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreBesideActivityList } from '@/course/module/items/beside-items';
import { CoreDeletableItemPage } from '@/course/module/items/deletable-item-page';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { type CoreGroupInfo, CoreGroups } from '@/services/course/groups';
import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import type {
  CoreSitesCommonWSOptions,
  CoreSitesReadingStrategy,
} from '@/services/sites/read-options';
import { CoreUtils } from '@/services/util/utils';
import { type CoreItemWithReactions, CoreReactionsComponent } from '@/social/reactions/reactions';
import { CoreContextMenuComponent } from '@/ui/context-menu/context-menu';
import { CoreContextMenuItemDirective } from '@/ui/context-menu/context-menu-item';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreGroupSelectorComponent } from '@/ui/form-controls/group-selector';
import { CoreItemComponent } from '@/ui/list/item';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CoreShownChoice } from '@/ui/page-content/shown-choice';
import { CoreItemNavigationComponent } from '@/ui/swipe-navigation/item-navigation';
import { actOn } from '../act';
import { AddonModData, NEWEST_FIRST } from '../data-service';
import type { AddonModDataRecord } from '../data.contract';
import { AddonModDataEntriesSource } from '../index/entries-source';
import type { AddonModDataAction } from '../layout/action';
import { AddonModDataEntriesComponent } from '../layout/entries';
import { reactionsTo } from '../reactions';
import { titleOf } from '../search/find';
import { type AddonModDataShownEntry, AddonModDataUnsent } from '../shown-entry';

interface Content {
  activity: AddonModDataRecord;
  /** Nothing where the chosen group has none. */
  item?: AddonModDataShownEntry;
  /** The group of the entry; the one that is listed where the entry belongs to everybody, or there is none. */
  groupId?: number;
  groupInfo?: CoreGroupInfo;
}

/** An entry in its teacher's layout, and what others think of it. */
@Component({
  selector: 'page-addon-mod-data-entry',
  templateUrl: './entry-page.html',
  styleUrl: './entry-page.scss',
  imports: [
    AddonModDataEntriesComponent,
    CoreContextMenuComponent,
    CoreContextMenuItemDirective,
    CoreEmptyBoxComponent,
    CoreGroupSelectorComponent,
    CoreItemComponent,
    CoreItemNavigationComponent,
    CoreNoticeComponent,
    CoreReactionsComponent,
    IonButton,
    IonIcon,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModDataEntryPage extends CoreDeletableItemPage<Content> {
  readonly beside = new CoreBesideActivityList(AddonModDataEntriesSource);

  protected readonly database = computed(() => this.content()?.activity);
  protected readonly entry = computed(() => this.content()?.item);
  /** What the teacher's layout hasn't placed itself. */
  protected readonly reactions = computed(() => this.findReactions());

  /** The group in whose list the entry has its place: that of the link, else that of the list from which people come. */
  private listedGroup =
    CoreNavigator.getRouteNumberParam('group') ??
    this.beside.navigator?.getSource().choice?.groupId;
  /** 0 for the entry at a place in the list. */
  private entryId = CoreNavigator.getRouteNumberParam('entryId') ?? 0;
  private isViewLogged = false;

  protected override readonly nameOf = ({ contents }: AddonModDataShownEntry): string =>
    titleOf(contents, this.database()!.fields);

  protected readonly group: CoreShownChoice<number | undefined> = new CoreShownChoice(
    () => this.content()?.groupId,
  );

  protected readonly canDisapprove = computed(() => {
    const { activity: database, item: entry } = this.content() ?? {};

    return !!database?.canapprove && database.approval && !!entry?.approved && entry.id > 0;
  });

  /** Whether people need our own button for something, since the layout has none. */
  protected lacks(mark: string): boolean {
    return !this.database()!.singletemplate.includes(`##${mark}##`);
  }

  protected async act(action: AddonModDataAction): Promise<void> {
    const { activity: database, item: entry } = this.content()!;
    if (action === 'edit') {
      await this.openItem(`edit/${entry!.id}`);
    } else if (action === 'delete') {
      await this.delete();
    } else if (action !== 'more') {
      await actOn(entry!, action, database);
    }
  }

  protected async chooseGroup(groupId = 0): Promise<void> {
    await this.group.choose(groupId, () => this.showFirstOf(groupId));
  }

  private async showFirstOf(groupId: number): Promise<void> {
    const source = this.beside.navigator!.getSource();
    try {
      await source.show({ ...NEWEST_FIRST, ...source.choice, groupId });
    } catch (error) {
      if (await this.beside.isShown()) {
        source.tellFailure(error);
      }
      return;
    }
    const [first] = source.getItems() ?? [];
    if (first) {
      // Whoever has gone elsewhere sees it when they come back.
      await this.moveTo(String(first.id));
    } else {
      // Its first entry shows once there is one.
      this.listedGroup = groupId;
      this.entryId = 0;
      await this.loadAgain();
    }
  }

  protected async fetchContent(
    _refresh: boolean,
    readingStrategy?: CoreSitesReadingStrategy,
  ): Promise<Content> {
    const { siteId, cmId } = this;
    const options = { siteId, readingStrategy };
    const source = this.beside.navigator?.getSource();
    const [activity, groupInfo] = await Promise.all([
      AddonModData.getDatabase(cmId, options),
      CoreUtils.ignoreErrors(AddonModData.getGroupInfo(cmId, siteId)),
    ]);
    if (!this.entryId && source) {
      await this.findByOffset(source, groupInfo);
    }
    // It may have been sent since the page was opened.
    const { work } = this.beside.source;
    this.entryId = Number(await this.findSent(work, String(this.entryId), String));
    const item = await this.readEntry(activity, options);
    const isGroupEmpty = !this.entryId && !!source?.isEmpty();
    if (!item && !isGroupEmpty) {
      throw new CoreError(Translate.instant('addon.mod_data.entrygone'));
    }

    const groupId = item?.groupid || source?.choice?.groupId;

    return { activity, item, groupId, groupInfo };
  }

  /** Links may name an entry by its place in the list of a group: from 0 on those of the site, before them unsent ones. */
  private async findByOffset(
    source: AddonModDataEntriesSource,
    groupInfo?: CoreGroupInfo,
  ): Promise<void> {
    const { listedGroup = 0 } = this;
    const groupId = groupInfo ? CoreGroups.validateGroupId(listedGroup, groupInfo) : listedGroup;
    const offset = CoreNavigator.getRouteNumberParam('offset') ?? 0;
    await source.show({ ...NEWEST_FIRST, groupId });
    const isFound = () => {
      const items = source.getItems() ?? [];
      const first = items.findIndex((item) => !source.isUnsent(item));
      return items[Math.max(0, (first < 0 ? items.length : first) + offset)];
    };
    while (!isFound() && !source.isCompleted()) {
      await source.load();
    }
    const found = isFound();
    if (found) {
      this.entryId = found.id;
      void this.moveTo(String(found.id));
    }
  }

  private async readEntry(
    database: AddonModDataRecord,
    options: CoreSitesCommonWSOptions,
  ): Promise<AddonModDataShownEntry | undefined> {
    const { siteId, cmId, entryId } = this;
    if (entryId <= 0) {
      const { added } = await AddonModDataUnsent.read(database, siteId);

      return added.find(({ id }) => id === entryId);
    }
    const { entry, ratinginfo } = await AddonModData.getEntry(cmId, entryId, options);
    const [shown] = (await AddonModDataUnsent.read(database, siteId)).applyTo([entry]);

    return shown && { ...shown, ratinginfo };
  }

  private findReactions(): CoreItemWithReactions | undefined {
    const { activity: database, item: entry } = this.content() ?? {};
    if (!database || !entry || entry.id <= 0) {
      return undefined;
    }
    const { tags, rating, commentArea, ...item } = reactionsTo(database, entry);

    return {
      ...item,
      tags: this.lacks('tags') ? tags : [],
      rating: this.lacks('rating') ? rating : undefined,
      commentArea: this.lacks('comments') ? commentArea : undefined,
    };
  }

  protected override async afterLoad(): Promise<void> {
    const { activity: database, item: entry } = this.content()!;
    if (!entry || entry.id <= 0 || this.isViewLogged) {
      return;
    }
    this.isViewLogged = true;
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: 'mod_data_view_database',
      name: database.name,
      data: { id: entry.id, databaseid: database.id, category: 'data' },
      url: `/mod/data/view.php?d=${database.id}&rid=${entry.id}`,
    });
    await AddonModData.logView(database.id, this.courseId, this.siteId);
  }
}
