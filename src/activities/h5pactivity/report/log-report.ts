/*
 * Reports a view twice, first to the site's own log and then to analytics, with the same ids in
 * both.
 */
import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreUrl } from '@/services/text/url';
import { CoreUtils } from '@/services/util/utils';
import { AddonModH5PActivity, type AddonModH5PActivityRecord } from '../h5pactivity-service';

/** Tells that somebody looks at all attempts, at those of a person, or at one. */
export async function logReport(
  { id, name }: AddonModH5PActivityRecord,
  siteId: string,
  type:
    | CoreAnalyticsEventType.VIEW_ITEM
    | CoreAnalyticsEventType.VIEW_ITEM_LIST = CoreAnalyticsEventType.VIEW_ITEM,
  { userId, attemptId }: { userId?: number; attemptId?: number } = {},
): Promise<void> {
  // A failed log call is swallowed, so the analytics event still goes out and the calling page
  // isn't disturbed.
  await CoreUtils.ignoreErrors(
    AddonModH5PActivity.logViewReport(id, { userId, attemptId }, siteId),
  );
  // Spreading false adds no key, so an id that is undefined appears in neither data nor URL, while
  // 0 would.
  const of = {
    ...(userId !== undefined && { userid: userId }),
    ...(attemptId !== undefined && { attemptid: attemptId }),
  };
  // Not awaited: the caller's promise settles without it.
  void CoreAnalytics.logEvent({
    type,
    ws: 'mod_h5pactivity_log_report_viewed',
    name,
    data: { id, ...of, category: 'h5pactivity' },
    url: CoreUrl.addParamsToUrl('/mod/h5pactivity/report.php', { a: id, ...of }),
  });
}
