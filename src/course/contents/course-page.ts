import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  Injector,
  OnDestroy,
  OnInit,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreCourse, CoreCourseProvider } from '@/services/course/course';
import type { CoreCourseRecord, CoreEnrolledCourseRecord } from '@/services/course/course.contract';
import type { CoreCourseModuleData, CoreCourseSectionData } from '@/services/course/course-data';
import { CoreCourseHelper } from '@/services/course/course-helper';
import { CoreCourses } from '@/services/course/courses';
import type { CoreCourseModuleNavigationOptions } from '@/services/delegates/courses/course-module-delegate';
import { CoreEvents } from '@/services/events/events';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreProgressBarComponent } from '@/ui/progress-bar/progress-bar';
import { CoreCoursePageLoad } from '../page-load';
import { CoreCourseSectionComponent } from './course-section';

/** A course: its sections with all that is in them. */
@Component({
  selector: 'page-core-course-index',
  templateUrl: './course-page.html',
  styleUrl: './course-page.scss',
  imports: [
    CoreBackButton,
    CoreCourseSectionComponent,
    CoreEmptyBoxComponent,
    CoreFormatTextComponent,
    CoreLoadingComponent,
    CoreProgressBarComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonRefresher,
    IonRefresherContent,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreCourseIndexPage extends CoreCoursePageLoad implements OnInit, OnDestroy {
  readonly courseId = CoreNavigator.getRouteNumberParam('courseId') ?? 0;
  course = CoreNavigator.getRouteParam<CoreCourseRecord & Partial<CoreEnrolledCourseRecord>>(
    'course',
  );
  sections: CoreCourseSectionData[] = [];
  /** The ids of the sections that the person has closed; kept on this device. */
  collapsed: number[] = [];

  private readonly site = CoreSites.getRequiredCurrentSite();
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  private readonly sectionId = CoreNavigator.getRouteNumberParam('sectionId');
  private readonly module = CoreNavigator.getRouteParam<CoreCourseModuleData>('module');
  private readonly modNavOptions =
    CoreNavigator.getRouteParam<CoreCourseModuleNavigationOptions>('modNavOptions');
  private readonly progressObserver = CoreEvents.on(
    CoreCourseProvider.PROGRESS_UPDATED,
    ({ courseId, progress }) => {
      if (this.course && courseId === this.courseId) {
        this.course.progress = progress;
      }
    },
    this.site.id,
  );

  override async ngOnInit(): Promise<void> {
    await super.ngOnInit();
    if (this.errorMessage !== undefined) {
      return;
    }
    void CoreUtils.ignoreErrors(CoreCourse.logView(this.courseId));

    if (this.module) {
      const { sectionId, modNavOptions } = this;
      await CoreCourseHelper.openModule(this.module, this.courseId, { sectionId, modNavOptions });
    } else if (this.sectionId) {
      afterNextRender(() => this.showSection(this.sectionId!), { injector: this.injector });
    }
  }

  ngOnDestroy(): void {
    this.progressObserver.off();
  }

  private get collapsedKey(): string {
    return `CoreCourse:collapsed:${this.courseId}`;
  }

  /** In percent; nothing when the course doesn't track it. */
  protected get progress(): number | undefined {
    const { progress, completionusertracked } = this.course ?? {};

    return completionusertracked === false ? undefined : (progress ?? undefined);
  }

  protected async toggleSection(id: number): Promise<void> {
    this.collapsed = this.collapsed.includes(id)
      ? this.collapsed.filter((other) => other !== id)
      : [...this.collapsed, id];
    await this.site.setLocalSiteConfig(this.collapsedKey, this.collapsed);
  }

  protected async fetchContent(): Promise<void> {
    const [course, sections, collapsed] = await Promise.all([
      CoreCourseHelper.getCourseInfo(this.courseId),
      CoreCourse.getSections(this.courseId, false, true),
      this.site.getLocalSiteConfig<number[]>(this.collapsedKey, []),
    ]);
    await CoreCourseHelper.addHandlerDataForModules(
      sections,
      this.courseId,
      undefined,
      course?.fullname,
      true,
    );
    this.course = course ?? this.course;
    // The section that the page was opened for is shown at first.
    this.collapsed = this.loaded ? collapsed : collapsed.filter((id) => id !== this.sectionId);
    // The general section at the top has no heading worth showing when it is empty.
    this.sections = sections.filter(
      (section) =>
        !CoreCourseHelper.isSectionStealth(section) && (section.hasContent || section.section > 0),
    );
  }

  protected async invalidateContent(): Promise<void> {
    await Promise.all([
      CoreCourse.invalidateSections(this.courseId),
      CoreCourses.invalidateUserCourses(),
    ]);
  }

  private showSection(id: number): void {
    this.element.querySelector(`#core-section-${id}`)?.scrollIntoView();
  }
}
