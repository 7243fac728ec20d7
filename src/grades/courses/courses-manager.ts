import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreGrades } from '@/services/grades/grades';
import { Translate } from '@/services/lang/translate';
import { CorePagedListManager } from '@/services/lists/paged-list-manager';
import { CoreSites } from '@/services/sites/sites';
import type { CoreGradesCourseEntry, CoreGradesCoursesSource } from './courses-source';

export class CoreGradesCoursesManager extends CorePagedListManager<
  CoreGradesCourseEntry,
  CoreGradesCoursesSource
> {
  protected override async logActivity(): Promise<void> {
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
