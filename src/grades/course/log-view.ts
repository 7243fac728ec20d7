import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreGrades } from '@/services/grades/grades';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';

/** Tells that somebody's grades in a course are looked at. */
export async function logGradesView(view: {
  courseId: number;
  userId: number;
  siteId: string;
  title: string;
}): Promise<void> {
  const { courseId, userId, siteId, title } = view;
  const isOwn = userId === CoreSites.getCurrentSiteUserId();
  await CoreUtils.ignoreErrors(CoreGrades.logCourseGradesView(courseId, userId, siteId));
  await CoreAnalytics.logEvent({
    type: CoreAnalyticsEventType.VIEW_ITEM,
    ws: 'gradereport_user_view_grade_report',
    name: title,
    data: { id: courseId, userid: userId, category: 'grades' },
    url: `/grade/report/user/index.php?id=${courseId}${isOwn ? '' : `&userid=${userId}`}`,
  });
}
