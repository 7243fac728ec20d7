import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  forwardRef,
  inject,
  OnInit,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonContent } from '@ionic/angular/ion-content';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { TranslatePipe } from '@ngx-translate/core';

import { CORE_COURSE_PAGE_NAME, CoreCourse, CoreCourseProvider } from '@/services/course/course';
import type { CoreCourseSectionData } from '@/services/course/course-data';
import { CoreCourseHelper } from '@/services/course/course-helper';
import { CoreCourseSync, CoreCourseSyncProvider } from '@/services/course/course-sync';
import type { CoreCourseRecord } from '@/services/course/course.contract';
import { CoreCourses } from '@/services/course/courses';
import { CORE_SITE_PLUGINS_UPDATE_COURSE_CONTENT } from '@/services/course/module-events';
import { modulesOf, noteContent, withModule } from '@/services/course/sections';
import { CoreCourseFormatDelegate } from '@/services/delegates/courses/course-format-delegate';
import { CoreCourseModulePrefetchDelegate } from '@/services/delegates/courses/course-module-prefetch-delegate';
import { CoreToasts } from '@/services/dialogs/toasts';
import { lookForChanges } from '@/services/downloads/courses';
import { CoreEvents, listen } from '@/services/events/events';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreLoadsManager } from '@/services/sites/loads-manager';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CorePresent } from '@/services/time/present';
import { CoreUtils } from '@/services/util/utils';
import { CoreBlockHelper } from '@/ui/blocks/block-helper';
import { openSideBlocks } from '@/ui/blocks/open-side-blocks';
import { CoreBlockSideBlocksButtonComponent } from '@/ui/blocks/side-blocks-button';
import { loadPreparation } from '@/ui/format-text/preparation';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { COURSE_CONTENTS_PAGE } from '../module/resource-base';
import { CoreCoursePageLoad } from '@/ui/page-content/page-load';
import { CoreCourseFormatComponent } from './course-format';
import { COURSE_PAGE } from './course-page';
import { readDisplay } from './display-choices';
import { firstScreenOf } from './first-screen';
import { logCourseView } from './log-view';
import { prepareModules } from './prepare-modules';

/** How long the site gets to open what a completed activity was the condition for. */
const SETTLE = 1500;

/** The contents of a course, in its format: a tab of the course's page. */
@Component({
  selector: 'page-core-course-contents',
  templateUrl: './contents-page.html',
  imports: [
    CoreBlockSideBlocksButtonComponent,
    CoreCourseFormatComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    IonContent,
    IonRefresher,
    IonRefresherContent,
    TranslatePipe,
  ],
  providers: [
    CoreLoadsManager,
    { provide: COURSE_CONTENTS_PAGE, useExisting: forwardRef(() => CoreCourseContentsPage) },
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreCourseContentsPage extends CoreCoursePageLoad implements OnInit {
  readonly courseId = CoreNavigator.getRouteNumberParam('courseId') ?? 0;
  course = CoreNavigator.getRouteParam<CoreCourseRecord>('course');
  /** Stands for a course of which the device knows only the contents. */
  readonly unknownCourse: CoreCourseRecord = {
    id: this.courseId,
    fullname: '',
    displayname: '',
    shortname: '',
    summary: '',
    categoryid: 0,
  };
  sections: CoreCourseSectionData[] = [];
  sectionId?: number;
  sectionNumber?: number;
  readonly moduleId = CoreNavigator.getRouteNumberParam('moduleId');
  display?: Awaited<ReturnType<typeof readDisplay>>;
  hasBlocks = false;

  private readonly format = viewChild(CoreCourseFormatComponent);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly coursePage = inject(COURSE_PAGE, { optional: true });
  private readonly loads = inject(CoreLoadsManager);
  private selection = CoreNavigator.getRouteNumberParam('selection');
  /** How often something was marked or completed here. */
  private changes = 0;
  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly reloadSoon = CoreUtils.debounce(
    () => CoreSites.isCurrentSite(this.siteId) && void this.loadAgain(),
    SETTLE,
  );

  constructor() {
    super();
    listen(CoreEvents.MANUAL_COMPLETION_CHANGED, ({ completion }) =>
      this.follow(completion.courseId),
    );
    listen(
      CoreCourseProvider.COMPLETION_UPDATED,
      ({ courseId }) => this.follow(courseId),
      this.siteId,
    );
    listen(
      CoreCourseSyncProvider.AUTO_SYNCED,
      ({ courseId, warnings }) => {
        this.follow(courseId);
        if (courseId === this.courseId && warnings.length) {
          void CoreToasts.show({ message: warnings.join(' ') });
        }
      },
      this.siteId,
    );
    listen(
      CoreEvents.SITE_PLUGINS_LOADED,
      () => {
        void this.loadAgain();
        void this.findBlocks();
      },
      this.siteId,
    );
    listen(
      CORE_SITE_PLUGINS_UPDATE_COURSE_CONTENT,
      ({ cmId, alreadyFetched }) => CoreUtils.ignoreErrors(this.updateModule(cmId, alreadyFetched)),
      this.siteId,
    );
    CorePresent.newDay.pipe(takeUntilDestroyed()).subscribe(() => this.loadAgain());
    this.readTarget();
    this.loads.onRefreshPage.pipe(takeUntilDestroyed()).subscribe(() => this.loadAgain());
  }

  override async ngOnInit(): Promise<void> {
    this.element.addEventListener('ionViewWillEnter', () => {
      this.followSelection();
      void this.followLastViewed();
    });
    await super.ngOnInit();
    if (this.errorMessage === undefined) {
      void logCourseView(this.courseId, this.course);
      void CoreUtils.ignoreErrors(CoreCourseSync.syncCourse(this.courseId, this.siteId));
    }
    await this.findBlocks();
    const initialBlockInstanceId = CoreNavigator.getRouteNumberParam('blockInstanceId');
    if (this.hasBlocks && initialBlockInstanceId) {
      await CoreNavigator.untilInSight(this.element);
      await openSideBlocks({
        contextLevel: 'course',
        instanceId: this.courseId,
        initialBlockInstanceId,
      });
    }
  }

  takesInput(): boolean {
    return this.format()?.takesInput() ?? false;
  }

  /** A course that is one activity may hold what somebody has filled in there. */
  async canLeave(): Promise<boolean> {
    return (await this.format()?.canLeave()) ?? true;
  }

  /** The page around this one may have failed in the same moment. */
  override async tryAgain(): Promise<void> {
    await super.tryAgain();
    if (this.errorMessage === undefined) {
      await this.coursePage?.loadCourse();
    }
  }

  protected get canRefresh(): boolean {
    return (
      this.loaded &&
      (!this.course || CoreCourseFormatDelegate.displayRefresher(this.course, this.sections))
    );
  }

  protected override async refresh(refresher?: HTMLIonRefresherElement): Promise<void> {
    await CoreUtils.ignoreErrors(CoreCourseSync.syncCourse(this.courseId, this.siteId));
    await super.refresh(refresher);
    void CoreUtils.ignoreErrors(lookForChanges(this.siteId, this.courseId));
    await this.format()?.doRefresh();
  }

  /** Its loads wait for the site by themselves. */
  protected override async catchUp(): Promise<void> {}

  protected async fetchContent(): Promise<void> {
    const { courseId, changes } = this;
    const load = this.loads.startPageLoad(this, !this.loaded);
    const request = load.watchRequest(
      CoreCourse.getSectionsObservable(courseId, { readingStrategy: load.getReadingStrategy() }),
    );
    const [sections, course, display] = await Promise.all([
      this.loaded ? request : request.catch((error) => this.handleRefusal(error)),
      this.course ?? CoreCourseHelper.getCourseInfo(courseId),
      readDisplay(courseId),
      // So that texts come together with what is around them.
      CoreUtils.ignoreErrors(loadPreparation()),
    ]);
    await CoreCourseHelper.loadOfflineCompletion(courseId, sections);
    if (!this.loaded) {
      // So that all of it comes at once.
      const start =
        this.sectionId ??
        (course && CoreCourseFormatDelegate.getCurrentSection(course, sections))?.id;
      await prepareModules(firstScreenOf(sections, start, display.collapsed));
    }
    if (this.loaded && changes !== this.changes) {
      // Somebody has marked something meanwhile. The next load knows of it.
      return;
    }
    noteContent(sections);
    this.course = course;
    this.display = display;
    this.sections = sections.filter((section) => !CoreCourseHelper.isSectionStealth(section));
  }

  /** Whoever doesn't take part in the course finds out what it is, and how to join. */
  private async handleRefusal(error: unknown): Promise<never> {
    const { courseId, siteId } = this;
    const courses = await CoreUtils.ignoreErrors(CoreCourses.getUserCourses({ siteId }));
    const isStranger = !!courses && !courses.some(({ id }) => id === courseId);
    // Whoever has gone elsewhere meanwhile stays there.
    const isToGoOn = CoreUtils.isWebServiceError(error) && isStranger;
    if (isToGoOn && (await CoreNavigator.isInSight(this.element))) {
      await CoreNavigator.navigateToSitePath(`${CORE_COURSE_PAGE_NAME}/${courseId}/summary`, {
        params: { goesOn: true },
        replace: true,
      });
    }
    throw error;
  }

  protected async invalidateContent(): Promise<void> {
    const { courseId, sections } = this;
    await Promise.allSettled([
      CoreCourse.invalidateSections(courseId),
      CoreCourses.invalidateUserCourses(),
      CoreCourse.invalidateCourseBlocks(courseId),
      CoreCourseModulePrefetchDelegate.invalidateModules(
        CoreCourse.getSectionsModules(sections),
        courseId,
      ),
    ]);
  }

  /** Shows one activity as it is now. */
  private async updateModule(cmId: number, alreadyFetched = false): Promise<void> {
    const { courseId, siteId } = this;
    if (!modulesOf(this.sections).some(({ id }) => id === Number(cmId))) {
      return;
    }

    const readingStrategy = alreadyFetched ? undefined : CoreSitesReadingStrategy.SERVER_ONLY;
    const module = await CoreCourse.getModule(Number(cmId), courseId, { siteId, readingStrategy });
    await CoreCourseHelper.loadModuleOfflineCompletion(courseId, module);
    this.sections = withModule(this.sections, module);
    // The stored contents still have it as it was.
    await CoreCourse.invalidateSections(courseId, siteId);
  }

  private async findBlocks(): Promise<void> {
    this.hasBlocks = await CoreUtils.ignoreErrors(
      CoreBlockHelper.hasCourseBlocks(this.courseId),
      false,
    );
  }

  /** The tab is entered again when somebody wants to see another section, or the same one once more. */
  private followSelection(): void {
    const selection = CoreNavigator.getRouteNumberParam('selection');
    if (selection !== this.selection) {
      this.selection = selection;
      this.sectionId = this.sectionNumber = undefined;
      setTimeout(() => this.readTarget());
    }
  }

  /** People come back from an activity. */
  private async followLastViewed(): Promise<void> {
    if (this.display) {
      this.display = await readDisplay(this.courseId);
    }
  }

  private readTarget(): void {
    this.sectionId = CoreNavigator.getRouteNumberParam('sectionId');
    this.sectionNumber = CoreNavigator.getRouteNumberParam('sectionNumber');
  }

  private follow(courseId: number): void {
    if (courseId === this.courseId) {
      this.changes++;
      this.reloadSoon();
    }
  }
}
