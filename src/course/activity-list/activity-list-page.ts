import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, OnInit } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreCourse } from '@/services/course/course';
import type { CoreCourseSectionData } from '@/services/course/course-data';
import { CoreCourseHelper } from '@/services/course/course-helper';
import { sectionContentIsModule } from '@/services/course/sections';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreEvents, listen } from '@/services/events/events';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreUtils } from '@/services/util/utils';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreInfiniteLoadingComponent } from '@/ui/loading/infinite-loading';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreCourseModuleComponent } from '../module/module-item';
import { CoreCoursePageLoad } from '@/ui/page-content/page-load';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import { keepActivitiesOfType, siteListOf } from './activities-of-type';

/** All activities of one type in a course, such as its forums, by section. */
@Component({
  selector: 'page-core-course-list-mod-type',
  templateUrl: './activity-list-page.html',
  styleUrl: './activity-list-page.scss',
  imports: [
    CoreCourseModuleComponent,
    CoreEmptyBoxComponent,
    CoreFormatTextComponent,
    CoreInfiniteLoadingComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CorePageHeaderComponent,
    IonContent,
    IonRefresher,
    IonRefresherContent,
    NgTemplateOutlet,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreCourseListModTypePage extends CoreCoursePageLoad implements OnInit {
  /** How many activities each step adds at least. Sections are shown whole. */
  static readonly PAGE_LENGTH = 10;

  title = CoreNavigator.getRouteParam('title') ?? '';
  sections: CoreCourseSectionData[] = [];
  shownSections: CoreCourseSectionData[] = [];

  protected readonly isModule = sectionContentIsModule;

  private courseId = 0;
  private modName = '';

  constructor() {
    super();
    listen(CoreEvents.SITE_PLUGINS_LOADED, () => void this.loadAgain());
  }

  override async ngOnInit(): Promise<void> {
    try {
      this.courseId = CoreNavigator.getRequiredRouteNumberParam('courseId');
      this.modName = CoreNavigator.getRequiredRouteParam('modName');
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.back();
      return;
    }

    await super.ngOnInit();
  }

  protected get canLoadMore(): boolean {
    return this.shownSections.length < this.sections.length;
  }

  /** Shows the next sections, until there are enough new activities to read. */
  showMoreActivities(done?: () => void): void {
    let count = 0;
    while (this.canLoadMore && count < CoreCourseListModTypePage.PAGE_LENGTH) {
      const section = this.sections[this.shownSections.length];
      this.shownSections = [...this.shownSections, section];
      count += CoreCourse.getSectionsModules([section]).length;
    }
    done?.();
  }

  protected async fetchContent(): Promise<void> {
    const { courseId, modName } = this;
    const sections = keepActivitiesOfType(await CoreCourse.getSections(courseId), modName);
    await CoreCourseHelper.addHandlerDataForModules(sections, courseId);
    this.title ||= CoreCourse.getSectionsModules(sections)[0]?.modplural ?? '';
    this.sections = sections;
    this.shownSections = [];
    this.showMoreActivities();
    if (!this.loaded) {
      this.logView();
    }
  }

  protected async invalidateContent(): Promise<void> {
    await CoreUtils.ignoreErrors(CoreCourse.invalidateSections(this.courseId));
  }

  private logView(): void {
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
      ws: 'core_course_get_contents',
      name: this.title,
      data: { category: this.modName },
      url: siteListOf(this.courseId, this.modName),
    });
  }
}
