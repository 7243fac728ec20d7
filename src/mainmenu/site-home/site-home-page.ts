import { ChangeDetectionStrategy, Component, inject, OnInit } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { TranslatePipe } from '@ngx-translate/core';
import { auditTime, merge, throttleTime } from 'rxjs';

import { CoreCourseModuleComponent } from '@/course/module/module-item';
import { CorePlatform } from '@/platform/platform';
import { CoreCoursePageLoad } from '@/ui/page-content/page-load';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreCourse } from '@/services/course/course';
import type { CoreCourseModuleData, CoreCourseSectionData } from '@/services/course/course-data';
import { CoreCourseHelper } from '@/services/course/course-helper';
import { CoreCourses } from '@/services/course/courses';
import { type CoreFrontPageItem, CoreSiteHome } from '@/services/course/site-home';
import {
  CoreCourseModuleDelegate,
  type CoreCourseModuleNavigationOptions,
} from '@/services/delegates/courses/course-module-delegate';
import { CoreCourseModulePrefetchDelegate } from '@/services/delegates/courses/course-module-prefetch-delegate';
import { CoreEvents, listen } from '@/services/events/events';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreLoadsManager } from '@/services/sites/loads-manager';
import { CoreSites } from '@/services/sites/sites';
import { CorePresent } from '@/services/time/present';
import { CoreUtils } from '@/services/util/utils';
import { CoreBlockHelper } from '@/ui/blocks/block-helper';
import { openSideBlocks } from '@/ui/blocks/open-side-blocks';
import { CoreBlockSideBlocksButtonComponent } from '@/ui/blocks/side-blocks-button';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreNavBarButtonsComponent } from '@/ui/navbar-buttons/navbar-buttons';
import { CoreSiteHomeSectionComponent } from './site-home-section';

/** For so long nobody minds news that are as old, in milliseconds. */
const NEWS_AFTER = 300_000;

/** A way to a list of courses, as the site offers it on its home page. */
interface CoursesEntry {
  icon: string;
  /** The key of its name. */
  label: string;
  path: string;
  params?: { mode: 'all' | 'my' | 'search' };
}

const COURSES_ENTRIES: Partial<Record<CoreFrontPageItem, CoursesEntry>> = {
  LIST_OF_COURSE: {
    icon: 'fas-graduation-cap',
    label: 'core.courses.availablecourses',
    path: 'courses/list',
    params: { mode: 'all' },
  },
  LIST_OF_CATEGORIES: {
    icon: 'far-folder',
    label: 'core.courses.categories',
    path: 'courses/categories',
  },
  COURSE_SEARCH_BOX: {
    icon: 'fas-magnifying-glass',
    label: 'core.courses.searchcourses',
    path: 'courses/list',
    params: { mode: 'search' },
  },
  ENROLLED_COURSES: {
    icon: 'fas-graduation-cap',
    label: 'core.courses.mycourses',
    path: 'courses/list',
    params: { mode: 'my' },
  },
};

/** The site's own home page: its main section, its news, and the ways to courses that it offers. */
@Component({
  selector: 'page-core-sitehome-index',
  templateUrl: './site-home-page.html',
  styleUrl: './site-home-page.scss',
  imports: [
    CoreBlockSideBlocksButtonComponent,
    CoreCourseModuleComponent,
    CoreEmptyBoxComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CoreNavBarButtonsComponent,
    CoreSiteHomeSectionComponent,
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
export class CoreSiteHomeIndexPage extends CoreCoursePageLoad implements OnInit {
  readonly currentSite = CoreSites.getRequiredCurrentSite();
  readonly siteHomeId = this.currentSite.getSiteHomeId();
  section?: CoreCourseSectionData;
  items: CoreFrontPageItem[] = [];
  newsForumModule?: CoreCourseModuleData;
  hasBlocks = false;
  searchEnabled = !CoreCourses.isSearchCoursesDisabledInSite();

  protected readonly coursesEntries = COURSES_ENTRIES;

  private readonly loads = inject(CoreLoadsManager);

  constructor() {
    super();
    listen(
      CoreEvents.SITE_UPDATED,
      () => (this.searchEnabled = !CoreCourses.isSearchCoursesDisabledInSite()),
      this.currentSite.id,
    );
    const returns = CorePlatform.resume.pipe(throttleTime(NEWS_AFTER));
    merge(this.loads.onRefreshPage, returns, CorePresent.newDay)
      // In the morning, people come back and a day begins at once.
      .pipe(auditTime(0), takeUntilDestroyed())
      .subscribe(() => this.loadAgain());
    listen(CoreEvents.SITE_PLUGINS_LOADED, () => void this.loadAgain());
  }

  override async ngOnInit(): Promise<void> {
    const module = CoreNavigator.getRouteParam<CoreCourseModuleData>('module');
    if (module) {
      const modNavOptions =
        CoreNavigator.getRouteParam<CoreCourseModuleNavigationOptions>('modNavOptions');
      void CoreCourseHelper.openModule(module, this.siteHomeId, { modNavOptions });
    }
    const initialBlockInstanceId = CoreNavigator.getRouteNumberParam('blockInstanceId');
    if (initialBlockInstanceId) {
      void openSideBlocks({
        contextLevel: 'course',
        instanceId: this.siteHomeId,
        initialBlockInstanceId,
      });
    }

    await super.ngOnInit();
    if (this.errorMessage === undefined) {
      void this.logView();
    }
  }

  protected get isEmpty(): boolean {
    const isShown = (item: CoreFrontPageItem) => item !== 'NEWS_ITEMS' || !!this.newsForumModule;

    return !this.section?.hasContent && !this.items.some(isShown);
  }

  protected async openCourses({ path, params }: CoursesEntry): Promise<void> {
    await CoreNavigator.navigateToSitePath(path, { params });
  }

  protected async fetchContent(): Promise<void> {
    this.items = CoreSiteHome.getFrontPageItems(
      this.currentSite.getStoredConfig('frontpageloggedin'),
    );
    await Promise.all([this.loadSection(), this.loadNewsForum(), this.loadBlocks()]);
  }

  protected async invalidateContent(): Promise<void> {
    const { siteHomeId, section } = this;
    await Promise.allSettled([
      this.refreshConfig(),
      CoreCourse.invalidateSections(siteHomeId),
      CoreCourse.invalidateCourseBlocks(siteHomeId),
      CoreSiteHome.invalidateNewsForum(siteHomeId),
      section &&
        CoreCourseModulePrefetchDelegate.invalidateModules(
          CoreCourse.getSectionsModules([section]),
          siteHomeId,
        ),
    ]);
  }

  private async loadSection(): Promise<void> {
    const { siteHomeId } = this;
    const load = this.loads.startPageLoad(this, !this.loaded);
    const readingStrategy = load.getReadingStrategy();
    const sections = await load.watchRequest(
      CoreCourse.getSectionsObservable(siteHomeId, { readingStrategy }),
    );
    const section = CoreSiteHome.findMainSection(this.currentSite, sections);
    await CoreCourseHelper.addHandlerDataForModules(section ? [section] : [], siteHomeId, {
      forCoursePage: true,
    });
    this.section = section;
  }

  /** The news are left out when they can't be read. */
  private async loadNewsForum(): Promise<void> {
    this.newsForumModule = this.items.includes('NEWS_ITEMS')
      ? await CoreUtils.ignoreErrors(this.readNewsForum())
      : undefined;
  }

  private async readNewsForum(): Promise<CoreCourseModuleData> {
    const { cmid, course } = await CoreSiteHome.getNewsForum(this.siteHomeId);
    const module: CoreCourseModuleData = await CoreCourse.getModule(cmid, course);
    module.handlerData = await CoreCourseModuleDelegate.getModuleDataFor(
      module.modname,
      module,
      this.siteHomeId,
      undefined,
      true,
    );

    return module;
  }

  private async loadBlocks(): Promise<void> {
    this.hasBlocks = await CoreBlockHelper.hasCourseBlocks(this.siteHomeId);
  }

  /** What the page shows depends on the site's settings. */
  private async refreshConfig(): Promise<void> {
    await this.currentSite.invalidateConfig();
    this.currentSite.setConfig(await this.currentSite.getConfig());
  }

  private async logView(): Promise<void> {
    await CoreUtils.ignoreErrors(CoreCourse.logView(this.siteHomeId));
    await CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: 'core_course_view_course',
      name: this.currentSite.getInfo()?.sitename ?? '',
      data: { id: this.siteHomeId, category: 'course' },
      url: '/?redirect=0',
    });
  }
}
