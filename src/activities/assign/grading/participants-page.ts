import {
  AfterViewInit,
  ChangeDetectionStrategy,
  Component,
  computed,
  OnDestroy,
  viewChild,
} from '@angular/core';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { TranslatePipe } from '@ngx-translate/core';

import { ACTIVITY_WORK_CHANGED } from '@/services/course/activity-sync';
import { type CoreGroupInfo, CoreGroups } from '@/services/course/groups';
import { CoreErrorHelper } from '@/services/errors/error-helper';
import { listen } from '@/services/events/events';
import { CoreItemsSourcesTracker } from '@/services/lists/items-sources-tracker';
import { CorePagedListManager } from '@/services/lists/paged-list-manager';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreGroupSelectorComponent } from '@/ui/form-controls/group-selector';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreLongListComponent } from '@/ui/list/long-list';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import { CoreSplitViewComponent } from '@/ui/split-view/split-view';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import { badgeOfStatus, getGradingBadge, getUnsentGradeBadge } from '../submission/state';
import {
  AddonModAssignParticipantsSource,
  type AssignFilter,
  type AssignListEntry,
} from './participants-source';

/** The work of all who take part in an assignment, for those who grade it. */
@Component({
  selector: 'page-addon-mod-assign-participants',
  templateUrl: './participants-page.html',
  styleUrl: './participants-page.scss',
  imports: [
    CoreEmptyBoxComponent,
    CoreGroupSelectorComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CoreLongListComponent,
    CorePageHeaderComponent,
    CoreSplitViewComponent,
    CoreUserAvatarComponent,
    IonBadge,
    IonContent,
    IonItem,
    IonLabel,
    IonList,
    IonRefresher,
    IonRefresherContent,
    IonSelect,
    IonSelectOption,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModAssignParticipantsPage implements AfterViewInit, OnDestroy {
  protected readonly filters: { value: AssignFilter; text: string }[] = [
    { value: '', text: 'core.allparticipants' },
    { value: 'submitted', text: 'addon.mod_assign.submissionstatus_submitted' },
    { value: 'draft', text: 'addon.mod_assign.submissionstatus_draft' },
    { value: 'needgrading', text: 'addon.mod_assign.needsgrading' },
  ];
  protected filter = (CoreNavigator.getRouteParam('filter') ?? '') as AssignFilter;
  protected groupId = CoreNavigator.getRouteNumberParam('groupId') ?? 0;
  protected groupInfo?: CoreGroupInfo;
  protected errorMessage?: string;

  protected readonly statusBadge = badgeOfStatus;
  protected readonly gradingBadge = getGradingBadge;
  protected readonly unsentGradeBadge = getUnsentGradeBadge;

  private readonly cmId = CoreNavigator.getRouteNumberParam('cmId') ?? 0;
  private readonly splitView = viewChild.required(CoreSplitViewComponent);
  protected readonly people = new CorePagedListManager<
    AssignListEntry,
    AddonModAssignParticipantsSource
  >(this.getSource(), AddonModAssignParticipantsPage);
  protected readonly shownId = computed(
    () => this.people.items.find((person) => this.people.getItemAriaCurrent(person))?.id,
  );

  constructor() {
    listen(
      ACTIVITY_WORK_CHANGED,
      ({ modName }) => {
        if (modName === 'assign') {
          void CoreUtils.ignoreErrors(this.people.reload());
        }
      },
      CoreSites.getCurrentSiteId(),
    );
  }

  async ngAfterViewInit(): Promise<void> {
    this.groupInfo = await CoreUtils.ignoreErrors(
      CoreGroups.getActivityGroupInfo(this.cmId, false),
    );
    if (this.groupInfo) {
      this.groupId = CoreGroups.validateGroupId(this.groupId, this.groupInfo);
      this.people.setSource(this.getSource());
    }
    await this.load();
    await this.people.start(this.splitView());
  }

  ngOnDestroy(): void {
    this.people.destroy();
  }

  protected async load(): Promise<void> {
    const source = this.people.getSource();
    let failure: string | undefined;
    try {
      await this.people.reload();
    } catch (error) {
      failure = CoreErrorHelper.getErrorMessageFromError(error) ?? '';
    }
    // Of a former choice, nobody wants to hear any more.
    if (source === this.people.getSource()) {
      this.errorMessage = failure;
      if (failure !== undefined) {
        this.people.reset();
      }
    }
  }

  protected async refresh(refresher: HTMLIonRefresherElement): Promise<void> {
    await CoreUtils.ignoreErrors(this.people.getSource().invalidateCache());
    await this.load();
    await refresher.complete();
  }

  protected async choose(choice: { filter?: AssignFilter; groupId?: number }): Promise<void> {
    Object.assign(this, choice);
    this.errorMessage = undefined;
    this.people.setSource(this.getSource());
    await this.load();
  }

  private getSource(): AddonModAssignParticipantsSource {
    return CoreItemsSourcesTracker.getOrCreateSource(AddonModAssignParticipantsSource, [
      this.cmId,
      this.groupId,
      this.filter,
    ]);
  }
}
