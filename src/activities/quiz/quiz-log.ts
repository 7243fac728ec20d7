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

/** Somebody looks at a page of an attempt. */
export async function logAttemptPage(
  quiz: AddonModQuizRecord,
  attemptid: number,
  page: number,
  siteId: string,
): Promise<void> {
  const name = 'mod_quiz_view_attempt';
  const more = page > 0 ? `&page=${page}` : '';
  await logQuizView(name, { attemptid, page }, siteId);
  logQuizEvent(name, quiz, { id: attemptid, page }, 'attempt.php', more);
}

/** Somebody looks at its summary. */
export async function logAttemptSummary(
  quiz: AddonModQuizRecord,
  attemptid: number,
  siteId: string,
): Promise<void> {
  const name = 'mod_quiz_view_attempt_summary';
  await logQuizView(name, { attemptid }, siteId);
  logQuizEvent(name, quiz, { id: attemptid }, 'summary.php');
}
