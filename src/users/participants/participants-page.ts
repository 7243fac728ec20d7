import {
  AfterViewInit,
  ChangeDetectionStrategy,
  Component,
  OnDestroy,
  viewChild,
} from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { Translate } from '@/services/lang/translate';
import { CoreItemsSourcesTracker } from '@/services/lists/items-sources-tracker';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreUser } from '@/services/user/user';
import { CoreKeyboard } from '@/services/util/keyboard';
import { CoreUtils } from '@/services/util/utils';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreInfiniteLoadingComponent } from '@/ui/loading/infinite-loading';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreTimeAgoPipe } from '@/ui/pipes/time-ago';
import { CoreSearchBoxComponent } from '@/ui/search-box/search-box';
import { CoreSplitViewComponent } from '@/ui/split-view/split-view';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import { CoreUserParticipantsManager } from './participants-manager';
import { CoreUserParticipantsSource } from './participants-source';

/** The people of a course. What opens for each of them is up to the routes below this page. */
@Component({
  selector: 'page-core-user-participants',
  templateUrl: './participants-page.html',
  styleUrl: './participants-page.scss',
  imports: [
    CoreEmptyBoxComponent,
    CoreFormatTextComponent,
    CoreInfiniteLoadingComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CoreSearchBoxComponent,
    CoreSplitViewComponent,
    CoreTimeAgoPipe,
    CoreUserAvatarComponent,
    IonContent,
    IonItem,
    IonLabel,
    IonList,
    IonRefresher,
    IonRefresherContent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreUserParticipantsPage implements AfterViewInit, OnDestroy {
  participants?: CoreUserParticipantsManager;
  searchQuery: string | null = null;
  searchInProgress = false;
  fetchMoreParticipantsFailed = false;
  /** Why there is nobody to see. */
  errorMessage?: string;

  protected readonly canSearch = CoreUser.canSearchParticipantsInSite();

  private courseId = 0;
  private readonly moduleId = CoreNavigator.getRouteNumberParam('cmId');
  private readonly splitView = viewChild.required(CoreSplitViewComponent);

  constructor() {
    try {
      this.courseId = CoreNavigator.getRequiredRouteNumberParam('courseId');
      this.participants = new CoreUserParticipantsManager(
        this.getSource(),
        CoreUserParticipantsPage,
      );
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.back();
    }
  }

  async ngAfterViewInit(): Promise<void> {
    await this.fetchInitialParticipants();
    await this.participants?.start(this.splitView());
  }

  async ionViewDidEnter(): Promise<void> {
    if (this.participants?.loaded) {
      await this.participants.start();
    }
  }

  ngOnDestroy(): void {
    this.participants?.destroy();
  }

  async search(query: string): Promise<void> {
    CoreKeyboard.close();
    this.searchInProgress = true;
    this.searchQuery = query;
    await this.show(this.getSource(query));
  }

  async clearSearch(): Promise<void> {
    if (this.searchQuery !== null) {
      this.searchQuery = null;
      await this.show(this.getSource());
    }
  }

  async refreshParticipants(refresher?: HTMLIonRefresherElement): Promise<void> {
    await CoreUtils.ignoreErrors(CoreUser.invalidateParticipantsList(this.courseId));
    await CoreUtils.ignoreErrors(this.reload());
    await refresher?.complete();
  }

  async fetchMoreParticipants(done: () => void): Promise<void> {
    try {
      await this.participants?.load();
      this.fetchMoreParticipantsFailed = false;
    } catch (error) {
      this.fetchMoreParticipantsFailed = true;
      void CoreDomUtils.showErrorModalDefault(error, 'core.user.errorloadmoreparticipants', true);
    }
    done();
  }

  protected async fetchInitialParticipants(): Promise<void> {
    const source = this.participants?.getSource();
    try {
      await this.reload();
    } catch (error) {
      // Somebody may have searched for something else meanwhile.
      if (source === this.participants?.getSource()) {
        this.participants?.reset();
        this.errorMessage =
          CoreDomUtils.getErrorMessage(error) ||
          Translate.instant('core.user.errorloadparticipants');
      }
    }
  }

  private async reload(): Promise<void> {
    await this.participants?.reload();
    this.fetchMoreParticipantsFailed = false;
    this.errorMessage = undefined;
  }

  private async show(source: CoreUserParticipantsSource): Promise<void> {
    this.participants?.setSource(source);
    this.errorMessage = undefined;
    await this.fetchInitialParticipants();
    if (source === this.participants?.getSource()) {
      this.searchInProgress = false;
    }
  }

  private getSource(query?: string): CoreUserParticipantsSource {
    return CoreItemsSourcesTracker.getOrCreateSource(CoreUserParticipantsSource, [
      this.courseId,
      query,
      this.moduleId,
    ]);
  }
}
