import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreListPage } from '@/ui/list/list-page';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreGrades } from '@/services/grades/grades';
import { Translate } from '@/services/lang/translate';
import { CoreItemsSourcesTracker } from '@/services/lists/items-sources-tracker';
import { CoreSites } from '@/services/sites/sites';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreListComponent } from '@/ui/list/list';
import { CoreListItemDirective } from '@/ui/list/list-item';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import { type CoreGradesCourseEntry, CoreGradesCoursesSource } from './courses-source';

/** What the person has got in each course, beside the grades of the one chosen where there is room. */
@Component({
  selector: 'page-core-grades-courses',
  templateUrl: './courses-page.html',
  styleUrl: './courses-page.scss',
  imports: [
    CoreFormatTextComponent,
    CoreListComponent,
    CoreListItemDirective,
    CorePageHeaderComponent,
    IonBadge,
    IonItem,
    IonLabel,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreGradesCoursesPage extends CoreListPage<
  CoreGradesCourseEntry,
  CoreGradesCoursesSource
> {
  protected getSource(): CoreGradesCoursesSource {
    return CoreItemsSourcesTracker.getOrCreateSource(CoreGradesCoursesSource, []);
  }

  protected override async logView(): Promise<void> {
    const courseId = CoreSites.getCurrentSiteHomeId();
    await CoreGrades.logCoursesGradesView();
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
      ws: 'gradereport_overview_view_grade_report',
      name: Translate.instant('core.grades.grades'),
      data: { courseId, category: 'grades' },
      url: '/grade/report/overview/index.php',
    });
  }
}
