import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreCourseLogHelper } from '@/services/course/log-helper';
import type { SiteFunctionName, SiteParams } from '@/services/sites/protocol.contract';
import { CoreUtils } from '@/services/util/utils';
import type { AddonModQuizRecord } from './quiz-service';

/** Tells the site what people look at. Nobody minds when that fails. */
export async function logQuizView<Name extends SiteFunctionName>(
  wsFunction: Name,
  params: SiteParams<Name>,
  siteId: string,
): Promise<void> {
  await CoreUtils.ignoreErrors(CoreCourseLogHelper.log(wsFunction, params, { siteId }));
}

/** The same for the analytics. `page` is that of the quiz's web pages on which the same can be seen. */
export function logQuizEvent(
  ws: string,
  { id: quizid, name, coursemodule }: AddonModQuizRecord,
  { id, page }: { id: number; page?: number },
  webPage: string,
  more = '',
): void {
  void CoreAnalytics.logEvent({
    type: CoreAnalyticsEventType.VIEW_ITEM,
    ws,
    name,
    data: { id, quizid, category: 'quiz', ...(page !== undefined && { page }) },
    url: `/mod/quiz/${webPage}?attempt=${id}&cmid=${coursemodule}${more}`,
  });
}
