import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  OnInit,
  viewChildren,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { TranslatePipe } from '@ngx-translate/core';
import { auditTime, merge } from 'rxjs';

import { CoreCourses } from '@/services/course/courses';
import { CoreCoursesDashboard } from '@/services/course/dashboard';
import {
  CoreBlockDelegate,
  type CoreServerBlock,
} from '@/services/delegates/blocks/block-delegate';
import { tellReaders } from '@/services/dialogs/read-failure';
import { CoreEvents, listen } from '@/services/events/events';
import { CoreNavigator } from '@/services/navigation/navigator';
import { isNotReached } from '@/services/sites/failures';
import { CoreLoadsManager } from '@/services/sites/loads-manager';
import { CoreSites } from '@/services/sites/sites';
import { CorePresent } from '@/services/time/present';
import { CoreUtils } from '@/services/util/utils';
import { CoreBlockComponent } from '@/ui/blocks/block';
import { CoreBlockSideBlocksButtonComponent } from '@/ui/blocks/side-blocks-button';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreNavBarButtonsComponent } from '@/ui/navbar-buttons/navbar-buttons';
import { lateAnswersFor, returnsTo } from '@/ui/page-content/page-content';
import { logMyPageView } from './log-view';

/** Shown where a site can't say which blocks it has. */
const FALLBACK_BLOCKS: CoreServerBlock[] = [
  { name: 'myoverview', visible: true },
  { name: 'timeline', visible: true },
];

/** The blocks that the site has put on the person's dashboard. */
@Component({
  selector: 'page-core-courses-dashboard',
  templateUrl: './dashboard-page.html',
  imports: [
    CoreBlockComponent,
    CoreBlockSideBlocksButtonComponent,
    CoreEmptyBoxComponent,
    CoreLoadingComponent,
    CoreNavBarButtonsComponent,
    IonButton,
    IonContent,
    IonIcon,
    IonRefresher,
    IonRefresherContent,
    TranslatePipe,
  ],
  providers: [CoreLoadsManager],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreCoursesDashboardPage implements OnInit {
  blocks: CoreServerBlock[] = [];
  searchEnabled = !CoreCourses.isSearchCoursesDisabledInSite();
  loaded = false;
  readonly userId = CoreSites.getCurrentSiteUserId();

  private sideBlocks: CoreServerBlock[] = [];
  /** On which it has read them. */
  private day = CorePresent.today();
  private readonly shownBlocks = viewChildren(CoreBlockComponent);
  private readonly loadsManager = inject(CoreLoadsManager);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  constructor() {
    listen(
      CoreEvents.SITE_UPDATED,
      () => (this.searchEnabled = !CoreCourses.isSearchCoursesDisabledInSite()),
      CoreSites.getCurrentSiteId(),
    );
    this.loadsManager.onRefreshPage.pipe(takeUntilDestroyed()).subscribe(() => this.loadContent());
    merge(returnsTo(this.element), lateAnswersFor(this.element))
      // In the morning, people come back and a day begins at once.
      .pipe(auditTime(0), takeUntilDestroyed())
      .subscribe(() => void this.comeBack());
  }

  // Handlers of site plug-ins come and go while the page is open.
  get hasMainBlocks(): boolean {
    return CoreBlockDelegate.hasSupportedBlock(this.blocks);
  }

  get hasSideBlocks(): boolean {
    return CoreBlockDelegate.hasSupportedBlock(this.sideBlocks);
  }

  async ngOnInit(): Promise<void> {
    await this.loadContent(true);
    void logMyPageView('dashboard');
  }

  async loadContent(isFirstLoad = false): Promise<void> {
    const load = this.loadsManager.startPageLoad(this, isFirstLoad);
    await CoreBlockDelegate.ready();

    if (!(await CoreCoursesDashboard.isAvailable())) {
      this.showFallbackBlocks();
    } else if (await CoreCoursesDashboard.isDisabled()) {
      this.showBlocks([], []);
    } else {
      try {
        const readingStrategy = load.getReadingStrategy();
        const { mainBlocks, sideBlocks } = await load.watchRequest(
          CoreCoursesDashboard.getDashboardBlocksObservable({ readingStrategy }),
        );
        this.showBlocks(mainBlocks, sideBlocks);
      } catch (error) {
        // That the site can't be reached, the blocks say themselves.
        if (!isNotReached(error)) {
          void tellReaders(this.element, error);
        }
        this.showFallbackBlocks();
      }
    }
    this.loaded = true;
  }

  protected async refreshDashboard(refresher: HTMLIonRefresherElement): Promise<void> {
    await this.loadAnew();
    await refresher.complete();
  }

  protected async openSearch(): Promise<void> {
    await CoreNavigator.navigateToSitePath('courses/list', { params: { mode: 'search' } });
  }

  /** What the site has written into its blocks may be about the day. Else they read by themselves what is new. */
  private async comeBack(): Promise<void> {
    const today = CorePresent.today();
    if (today === this.day) {
      this.shownBlocks().forEach((block) => void block.pageDidReturn());
    } else {
      this.day = today;
      await this.loadAnew();
    }
  }

  /** The blocks read their data again once they get their new records. */
  private async loadAnew(): Promise<void> {
    await Promise.allSettled([
      CoreCoursesDashboard.invalidateDashboardBlocks(),
      ...this.shownBlocks().map((block) => block.invalidate()),
    ]);
    await CoreUtils.ignoreErrors(this.loadContent());
  }

  private showBlocks(mainBlocks: CoreServerBlock[], sideBlocks: CoreServerBlock[]): void {
    this.blocks = mainBlocks;
    this.sideBlocks = sideBlocks;
  }

  private showFallbackBlocks(): void {
    this.blocks = FALLBACK_BLOCKS.map((block) => ({ ...block }));
  }
}
