import {
  ChangeDetectionStrategy,
  Component,
  computed,
  type ElementRef,
  signal,
  viewChild,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreActivityListComponent } from '@/course/module/items/activity-list';
import { CoreActivityListBase } from '@/course/module/items/activity-list-base';
import { CoreModals } from '@/services/dialogs/modals';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreTimeUtils } from '@/services/time/time-utils';
import { CoreContextMenuComponent } from '@/ui/context-menu/context-menu';
import { CoreContextMenuItemDirective } from '@/ui/context-menu/context-menu-item';
import { CoreGroupSelectorComponent } from '@/ui/form-controls/group-selector';
import { CoreNavBarButtonsComponent } from '@/ui/navbar-buttons/navbar-buttons';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { actOn } from '../act';
import { AddonModData, type AddonModDataChoice, NEWEST_FIRST } from '../data-service';
import { AddonModDataSync } from '../data-sync';
import type { AddonModDataRecord } from '../data.contract';
import { type AddonModDataActionEvent, AddonModDataEntriesComponent } from '../layout/entries';
import { AddonModDataEntriesSource, type AddonModDataListedEntry } from './entries-source';

/** The entries of a database in their teacher's layout, page by page. */
@Component({
  selector: 'addon-mod-data-index',
  templateUrl: './data-index.html',
  styleUrl: './data-index.scss',
  imports: [
    AddonModDataEntriesComponent,
    CoreActivityListComponent,
    CoreContextMenuComponent,
    CoreContextMenuItemDirective,
    CoreGroupSelectorComponent,
    CoreNavBarButtonsComponent,
    CoreNoticeComponent,
    IonButton,
    IonIcon,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModDataIndexComponent extends CoreActivityListBase<
  AddonModDataListedEntry,
  AddonModDataEntriesSource
> {
  readonly syncService = AddonModDataSync;

  protected readonly sourceClass = AddonModDataEntriesSource;
  /** The last one when there are fewer now. */
  protected readonly shownPage = computed(() => {
    const chosen = this.chosenPage();
    const { items } = this.list;

    return items.some(({ page }) => page === chosen) ? chosen : (items.at(-1)?.page ?? 0);
  });
  /** Those of that page. */
  protected readonly entries = computed(() =>
    this.list.items.filter(({ page }) => page === this.shownPage()),
  );

  private readonly chosenPage = signal(0);
  private readonly top = viewChild<ElementRef<HTMLElement>>('top');

  override async ngOnInit(): Promise<void> {
    const groupId = CoreNavigator.getRouteNumberParam('group');
    if (groupId) {
      this.source.choice = { ...NEWEST_FIRST, ...this.source.choice, groupId };
    }
    await super.ngOnInit();
  }

  protected get database(): AddonModDataRecord | undefined {
    return this.source.activity;
  }

  protected get choice(): AddonModDataChoice | undefined {
    return this.source.choice;
  }

  protected get canAdd(): boolean {
    const { database, choice } = this;
    const isShown = (groupId: number) => !choice?.groupId || choice.groupId === groupId;

    return !!database?.timeavailable && database.addgroups.some(isShown);
  }

  /** How many of so many entries people still have to add. Those that wait for a connection count. */
  protected missing(wanted = 0): number {
    return Math.max(0, wanted - this.source.uncounted);
  }

  /** Why people can't add anything now. */
  protected get closedText(): { key: string; date: string } | undefined {
    const {
      timeavailable = true,
      timeavailablefrom = 0,
      timeavailableto = 0,
    } = this.database ?? {};
    const isEarly = timeavailablefrom > CoreTimeUtils.timestamp();
    const time = isEarly ? timeavailablefrom : timeavailableto;

    return timeavailable || !time
      ? undefined
      : {
          key: isEarly ? 'addon.mod_data.notopenyet' : 'addon.mod_data.expired',
          date: CoreTimeUtils.userDate(time * 1000),
        };
  }

  /** Whoever has to write before reading hears that instead. */
  protected get emptyText(): string {
    return this.missing(this.database?.entrieslefttoview)
      ? ''
      : this.choice?.search
        ? 'addon.mod_data.nomatch'
        : this.source.emptyText;
  }

  protected get hasNextPage(): boolean {
    const { list } = this;

    return !list.completed || list.items.some(({ page }) => page > this.shownPage());
  }

  /** Turns to another page. It stays where it is when that can't be had. */
  protected async showPage(page: number): Promise<void> {
    try {
      const { list } = this;
      const isThere = () => list.items.some((entry) => entry.page === page);
      // Somebody may turn the page while the first one is read again.
      while (!isThere() && !list.completed) {
        await list.load();
      }
      if (isThere()) {
        this.chosenPage.set(page);
        this.top()?.nativeElement.scrollIntoView();
      }
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'core.networkerrormsg', true);
    }
  }

  protected async choose(choice: Partial<AddonModDataChoice>): Promise<void> {
    const former = this.choice;
    await this.list.choose(choice);
    if (this.choice !== former) {
      this.chosenPage.set(0);
      // Whoever has searched from far down sees what was found.
      this.top()?.nativeElement.scrollIntoView({ block: 'nearest' });
    }
  }

  protected async add(): Promise<void> {
    await this.openItem('edit', { group: this.choice?.groupId });
  }

  protected async showSearch(): Promise<void> {
    const { AddonModDataSearchFormComponent: component } = await import('../search/search-form');
    const { database, choice } = this;
    const chosen = await CoreModals.openModal<Partial<AddonModDataChoice>>({
      component,
      componentProps: { database, choice },
    });
    if (chosen) {
      await this.choose(chosen);
    }
  }

  protected async act({ action, entry }: AddonModDataActionEvent): Promise<void> {
    if (action === 'more') {
      await this.list.select(entry as AddonModDataListedEntry);
    } else if (action === 'edit') {
      await this.openItem(`edit/${entry.id}`);
    } else {
      await actOn(entry, action, this.database!);
    }
  }

  protected override async logActivity(): Promise<void> {
    this.analyticsLogEvent('mod_data_view_database');
    await AddonModData.logView(this.module().instance, this.courseId(), this.siteId);
  }
}
