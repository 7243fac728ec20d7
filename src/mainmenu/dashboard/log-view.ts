import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreCourses } from '@/services/course/courses';
import { Translate } from '@/services/lang/translate';
import { CoreUtils } from '@/services/util/utils';

const PAGES = {
  dashboard: { name: 'core.courses.mytavrek', url: '/my/' },
  my: { name: 'core.courses.mycourses', url: '/my/courses.php' },
};

/** Tells the site, and those who count it, that somebody looks at one of their own pages. */
export async function logMyPageView(page: keyof typeof PAGES): Promise<void> {
  await CoreUtils.ignoreErrors(CoreCourses.logView(page));
  await CoreAnalytics.logEvent({
    type: CoreAnalyticsEventType.VIEW_ITEM,
    ws: 'core_my_view_page',
    name: Translate.instant(PAGES[page].name),
    data: { category: 'course', page },
    url: PAGES[page].url,
  });
}
