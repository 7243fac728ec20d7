import { ChangeDetectionStrategy, Component, inject, OnInit, viewChild } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';
import { auditTime, merge } from 'rxjs';

import { CorePlatform } from '@/platform/platform';
import { CoreCourses } from '@/services/course/courses';
import { CoreCoursesDashboard, CoreCoursesDashboardProvider } from '@/services/course/dashboard';
import {
  CoreBlockDelegate,
  type CoreServerBlock,
} from '@/services/delegates/blocks/block-delegate';
import { CoreEvents, listen } from '@/services/events/events';
import { CoreLoadsManager, type CoreLoadWatcher } from '@/services/sites/loads-manager';
import { CoreSites } from '@/services/sites/sites';
import { CorePresent } from '@/services/time/present';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreBlockComponent } from '@/ui/blocks/block';
import { CoreBlockSideBlocksButtonComponent } from '@/ui/blocks/side-blocks-button';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import type { CourseOverview } from '../courses/course-overview';
import { AddonBlockMyOverviewDownloadComponent } from '../courses/download-button';
import { logMyPageView } from '../dashboard/log-view';
import { CoreMainMenuUserButtonComponent } from '../user-menu/user-button';

const { MY_PAGE_COURSES, MY_PAGE_DEFAULT } = CoreCoursesDashboardProvider;

/** The person's courses: the overview block, on a page of its own. */
@Component({
  selector: 'page-core-courses-my',
  templateUrl: './my-courses-page.html',
  imports: [
    AddonBlockMyOverviewDownloadComponent,
    CoreBackButton,
    CoreBlockComponent,
    CoreBlockSideBlocksButtonComponent,
    CoreEmptyBoxComponent,
    CoreFormatTextComponent,
    CoreLoadingComponent,
    CoreMainMenuUserButtonComponent,
    IonButtons,
    IonContent,
    IonHeader,
    IonRefresher,
    IonRefresherContent,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  providers: [CoreLoadsManager],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreCoursesMyPage implements OnInit {
  siteName = '';
  downloadCoursesEnabled = false;
  loaded = false;
  readonly myPageCourses = MY_PAGE_COURSES;
  sideBlocks: CoreServerBlock[] = [];
  loadedBlock?: CoreServerBlock;
  readonly userId = CoreSites.getCurrentSiteUserId();

  private readonly block = viewChild(CoreBlockComponent);
  private readonly loadsManager = inject(CoreLoadsManager);
  private readonly firstLoad = Promise.withResolvers<void>();

  constructor() {
    listen(CoreEvents.SITE_UPDATED, () => void this.readSite(), CoreSites.getCurrentSiteId());
    this.loadsManager.onRefreshPage.pipe(takeUntilDestroyed()).subscribe(() => this.loadContent());
    // In the morning, both come at once. The site is only asked for what has expired meanwhile.
    merge(CorePlatform.resume, CorePresent.newDay)
      .pipe(auditTime(0), takeUntilDestroyed())
      .subscribe(() => this.loadContent(true));
  }

  /** The component of the overview, once it is shown. */
  get myOverviewBlock(): CourseOverview | undefined {
    return this.block()?.dynamicComponent()?.instance as CourseOverview | undefined;
  }

  async ngOnInit(): Promise<void> {
    void this.readSite();
    CoreSites.loginNavigationFinished();
    await this.loadContent(true);
    void logMyPageView('my');
  }

  /** Resolves once the first load has ended. */
  ready(): Promise<void> {
    return this.firstLoad.promise;
  }

  async loadContent(isFirstLoad = false): Promise<void> {
    const load = this.loadsManager.startPageLoad(this, isFirstLoad);
    await CoreBlockDelegate.ready();

    if (!(await CoreCoursesDashboard.isAvailable())) {
      this.showFallbackBlock();
    } else if (await CoreCourses.isMyCoursesDisabled()) {
      this.loadedBlock = undefined;
    } else {
      try {
        await this.loadBlocks(load);
      } catch {
        // The courses themselves may be stored. If they aren't, the block says what is wrong.
        this.showFallbackBlock();
      }
    }
    this.loaded = true;
    this.firstLoad.resolve();
  }

  protected async refresh(refresher: HTMLIonRefresherElement): Promise<void> {
    await Promise.allSettled([
      CoreCoursesDashboard.invalidateDashboardBlocks(this.myPage),
      this.block()?.invalidate(),
    ]);
    await this.loadContent();
    await refresher.complete();
  }

  /** Older sites have no page of courses: their dashboard holds the overview. */
  private get myPage(): string {
    return this.hasCoursesPage ? MY_PAGE_COURSES : MY_PAGE_DEFAULT;
  }

  get hasSideBlocks(): boolean {
    return this.hasCoursesPage && CoreBlockDelegate.hasSupportedBlock(this.sideBlocks);
  }

  private get hasCoursesPage(): boolean {
    return !!CoreSites.getCurrentSite()?.isVersionGreaterEqualThan('4.0');
  }

  private async loadBlocks(load: CoreLoadWatcher): Promise<void> {
    const { mainBlocks, sideBlocks } = await load.watchRequest(
      CoreCoursesDashboard.getDashboardBlocksObservable({
        myPage: this.myPage,
        readingStrategy: load.getReadingStrategy(),
      }),
    );
    this.loadedBlock = [...mainBlocks, ...sideBlocks].find(({ name }) => name === 'myoverview');
    this.sideBlocks = sideBlocks;
    if (!this.loadedBlock && !this.hasCoursesPage) {
      this.showFallbackBlock();
    }
  }

  private showFallbackBlock(): void {
    this.loadedBlock = { name: 'myoverview', visible: true };
  }

  private async readSite(): Promise<void> {
    this.downloadCoursesEnabled = !CoreCourses.isDownloadCoursesDisabledInSite();
    this.siteName = await CoreSites.getRequiredCurrentSite().getSiteName();
  }
}
