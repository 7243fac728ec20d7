import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  ElementRef,
  forwardRef,
  inject,
  OnDestroy,
  OnInit,
  signal,
  viewChild,
} from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import {
  CORE_COURSE_CONTENTS_PAGE_NAME,
  CoreCourse,
  CoreCourseProvider,
} from '@/services/course/course';
import type { CoreCourseRecord, CoreEnrolledCourseRecord } from '@/services/course/course.contract';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import { CoreCourseHelper } from '@/services/course/course-helper';
import { CoreCourses } from '@/services/course/courses';
import { CoreCourseFormatDelegate } from '@/services/delegates/courses/course-format-delegate';
import type { CoreCourseModuleNavigationOptions } from '@/services/delegates/courses/course-module-delegate';
import {
  CoreCourseOptionsDelegate,
  type CoreCourseOptionsDisplayData,
} from '@/services/delegates/courses/course-options-delegate';
import { courseDownload } from '@/services/downloads/buttons';
import { CoreEvents, listen } from '@/services/events/events';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { CoreWait } from '@/services/util/wait';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreCollapsibleTitleDirective } from '@/ui/collapsible/collapsible-title';
import { CoreContextMenuComponent } from '@/ui/context-menu/context-menu';
import { CoreContextMenuItemDirective } from '@/ui/context-menu/context-menu-item';
import { CoreCourseImageComponent } from '@/ui/course-image/course-image';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreProgressBarComponent } from '@/ui/progress-bar/progress-bar';
import { CoreTabsOutletComponent, type CoreTabsOutletTab } from '@/ui/tabs-outlet/tabs-outlet';
import { COURSE_PAGE } from './course-page';

type CourseTab = CoreTabsOutletTab & { name?: string };
type ContentsTab = CourseTab & { pageParams: Record<string, unknown> };

/** A course: its name, how far the person has got, and its tabs. The first of them holds the contents. */
@Component({
  selector: 'page-core-course-index',
  templateUrl: './index-page.html',
  styleUrl: './index-page.scss',
  imports: [
    CoreBackButton,
    CoreCollapsibleTitleDirective,
    CoreContextMenuComponent,
    CoreContextMenuItemDirective,
    CoreCourseImageComponent,
    CoreFormatTextComponent,
    CoreProgressBarComponent,
    CoreTabsOutletComponent,
    IonButton,
    IonButtons,
    IonHeader,
    IonIcon,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  providers: [{ provide: COURSE_PAGE, useExisting: forwardRef(() => CoreCourseIndexPage) }],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreCourseIndexPage implements OnInit, OnDestroy {
  private readonly route = inject(ActivatedRoute);
  readonly courseId = CoreNavigator.getRouteNumberParam('courseId') ?? 0;
  course = CoreNavigator.getRouteParam<CoreCourseRecord & Partial<CoreEnrolledCourseRecord>>(
    'course',
  );
  title = this.course ? CoreCourseFormatDelegate.getCourseTitle(this.course) : '';
  tabs: CourseTab[] = [];
  menuEntries: CoreCourseOptionsDisplayData[] = [];
  loaded = false;
  areTabsKnown = false;
  fullScreenEnabled = false;
  isGuest = false;
  protected readonly download = courseDownload(() => this.courseId);
  protected readonly canDownload = !CoreCourses.isDownloadCourseDisabledInSite();
  private readonly isContentsShown = signal(this.beginsWithContents);
  private isCourseShown = false;
  private tabLoads = 0;

  private readonly tabsOutlet = viewChild.required(CoreTabsOutletComponent);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly destroyRef = inject(DestroyRef);
  private readonly path = CoreNavigator.getCurrentPath();
  /** Under which the navigator counts courses that are open on top of themselves. */
  private readonly countedPath = this.path.replace(/(\/deep)+/, '');
  /** Opened once, as soon as it is there. */
  private selectedTab = CoreNavigator.getRouteParam('selectedTab');
  /** For the page of that tab only. */
  private readonly selectedTabParams = CoreNavigator.getRouteParam<object>('selectedTabParams');
  private readonly openModule = CoreNavigator.getRouteBooleanParam('openModule') ?? true;
  private readonly modNavOptions =
    CoreNavigator.getRouteParam<CoreCourseModuleNavigationOptions>('modNavOptions');
  /** Opened once, as soon as the contents are there. */
  private module = CoreNavigator.getRouteParam<CoreCourseModuleData>('module');
  private readonly contentsTab: ContentsTab = {
    page: `${this.path}/${CORE_COURSE_CONTENTS_PAGE_NAME}`,
    title: 'core.course',
    pageParams: {},
  };

  constructor() {
    listen(CoreEvents.SELECT_COURSE_TAB, (data) => this.selectTab(data));
    listen(
      CoreEvents.SITE_PLUGINS_LOADED,
      () => this.isCourseShown && this.loadOptionTabs(this.course!),
      CoreSites.getCurrentSiteId(),
    );
    listen(CoreEvents.FULL_SCREEN_CHANGED, ({ enabled }) => {
      this.fullScreenEnabled = enabled;
    });
    listen(
      CoreCourseProvider.PROGRESS_UPDATED,
      ({ courseId, progress }) => {
        if (this.course && courseId === this.courseId) {
          this.course.progress = progress;
        }
      },
      CoreSites.getCurrentSiteId(),
    );
    CoreNavigator.increaseRouteDepth(this.countedPath);
  }

  async ngOnInit(): Promise<void> {
    const { courseId, module } = this;
    const sectionId = CoreNavigator.getRouteNumberParam('sectionId');
    const sectionNumber = CoreNavigator.getRouteNumberParam('sectionNumber');
    const usesSectionOfModule = module && !sectionId && sectionNumber === undefined;
    const isGuest = CoreNavigator.getRouteBooleanParam('isGuest');
    Object.assign(this.contentsTab.pageParams, {
      course: this.course,
      sectionId: usesSectionOfModule ? module.section : sectionId,
      sectionNumber,
      blockInstanceId: CoreNavigator.getRouteNumberParam('blockInstanceId'),
      isGuest,
      moduleId: module?.id,
    });
    // The contents begin to load at once, beside all that follows.
    this.tabs = [this.contentsTab];
    this.loaded = true;

    try {
      this.isGuest =
        isGuest ?? (await CoreCourseHelper.courseUsesGuestAccessInfo(courseId)).guestAccess;
      await this.loadCourse();
    } finally {
      this.areTabsKnown = true;
    }
  }

  async loadCourse(): Promise<void> {
    // A copied address brings only the id.
    this.course ??= await CoreCourseHelper.getCourseInfo(this.courseId);
    if (this.course && !this.isCourseShown && !this.destroyRef.destroyed) {
      this.isCourseShown = true;
      this.download.follow();
      await Promise.all([this.loadOptionTabs(this.course), this.loadTitle(this.course)]);
    }
  }

  ngOnDestroy(): void {
    CoreNavigator.decreaseRouteDepth(this.countedPath);
    this.download.stop();
  }

  /** Whether the address leads to no other tab. Those leave the course's name to the header. */
  private get beginsWithContents(): boolean {
    const [tab] = this.route.snapshot.firstChild?.url ?? [];

    return !tab || tab.path === CORE_COURSE_CONTENTS_PAGE_NAME;
  }

  /** In per cent; nothing when nobody tracks it. */
  protected get progress(): number | undefined {
    const { progress, completionusertracked } = this.course ?? {};
    const isTracked = typeof progress === 'number' && progress >= 0;

    return isTracked && completionusertracked !== false ? progress : undefined;
  }

  /** Whether the large title makes room as people read on. */
  protected get isCollapsible(): boolean {
    return this.isContentsShown() && !this.fullScreenEnabled;
  }

  protected async openSummary(): Promise<void> {
    if (this.course) {
      await CoreCourseHelper.openCourseSummary(this.course);
    }
  }

  protected async deleteDownload(): Promise<void> {
    if (this.course) {
      await CoreCourseHelper.confirmAndDeleteCourseFiles(this.course);
    }
  }

  /** Part by part. */
  protected async manageDownloads(): Promise<void> {
    await CoreNavigator.navigateToSitePath(`storage/${this.courseId}`);
  }

  protected tabSelected(tab: CoreTabsOutletTab): void {
    // The tabs tell it while the page is being drawn, and the header above them is drawn already.
    queueMicrotask(() => this.isContentsShown.set(tab.page === this.contentsTab.page));
    const { module, modNavOptions } = this;
    if (module && this.openModule) {
      this.module = undefined;
      const sectionId = this.contentsTab.pageParams['sectionId'] as number | undefined;
      void CoreCourseHelper.openModule(module, this.courseId, { sectionId, modNavOptions });
    }
  }

  private async loadOptionTabs(course: CoreCourseRecord): Promise<void> {
    const load = ++this.tabLoads;
    const handlers = await CoreCourseOptionsDelegate.getHandlersToDisplay(
      course,
      false,
      this.isGuest,
    );
    if (load !== this.tabLoads) {
      // Plug-ins have come meanwhile, and this answer lacks their tabs.
      return;
    }
    const tabs = handlers.filter(({ data }) => !data.open);
    this.areTabsKnown = true;
    this.menuEntries = handlers.filter(({ data }) => data.open).map(({ data }) => data);
    this.tabs = [
      this.contentsTab,
      // Tabs that were there keep their records, so that nothing moves.
      ...tabs.map(
        ({ name, data }) =>
          this.tabs.find((tab) => tab.name === name) ?? {
            ...data,
            name,
            page: `${this.path}/${data.page}`,
            pageParams: {
              course,
              ...data.pageParams,
              ...(name === this.selectedTab && this.selectedTabParams),
            },
          },
      ),
    ];

    const selected = tabs.findIndex(({ name }) => name === this.selectedTab);
    if (selected >= 0) {
      this.selectedTab = undefined;
      await CoreWait.nextTick();
      await this.tabsOutlet().selectByIndex(selected + 1);
    }
  }

  private async loadTitle(course: CoreCourseRecord): Promise<void> {
    this.title = CoreCourseFormatDelegate.getCourseTitle(course);
    if (CoreCourseFormatDelegate.hasOwnTitle(course)) {
      const sections = await CoreUtils.ignoreErrors(CoreCourse.getSections(this.courseId));
      this.title = CoreCourseFormatDelegate.getCourseTitle(course, sections);
    }
  }

  /** The event names no course: it is for the one that people see. */
  private selectTab(data: { name?: string; sectionId?: number; sectionNumber?: number }): void {
    const { name, sectionId, sectionNumber } = data;
    if (!this.isShown) {
      return;
    }

    if (name) {
      const index = this.tabs.findIndex((tab) => tab.name === name);
      void this.tabsOutlet().selectByIndex(index);
      return;
    }
    const { pageParams } = this.contentsTab;
    if (sectionId || sectionNumber !== undefined) {
      const selection = Number(pageParams['selection'] ?? 0) + 1;
      Object.assign(pageParams, { sectionId: sectionId || undefined, sectionNumber, selection });
    }
    void this.tabsOutlet().selectByIndex(0);
  }

  private get isShown(): boolean {
    return !this.element.closest('.ion-page-hidden') && this.element.isConnected;
  }
}
