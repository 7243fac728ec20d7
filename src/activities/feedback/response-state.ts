import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import type { AddonModFeedbackRecord, AddonModFeedbackUnfinished } from './feedback.contract';
import { type AddonModFeedbackItem, proceed } from './feedback-rules.contract';
import { AddonModFeedback } from './feedback-service';
import { AddonModFeedbackSync, type FeedbackPage } from './feedback-sync';

/** How far somebody is with their answers: what the site has of them, and what waits on this device. */
export async function readResponse(
  feedback: AddonModFeedbackRecord,
  reading: AddonModFeedbackItem[] | Promise<AddonModFeedbackItem[]>,
  options: CoreSitesCommonWSOptions & { siteId: string },
): Promise<AddonModFeedbackUnfinished> {
  const [items, onSite] = await Promise.all([
    reading,
    AddonModFeedback.getUnfinishedResponse(feedback, options),
  ]);
  let response = onSite;
  for (const { entry } of await AddonModFeedbackSync.getUnsent(feedback.id, options.siteId)) {
    const { responseId: responseid, step, isLast } = entry.data as FeedbackPage;
    // After a completed response, another one begins.
    const former = response.completed ? { answers: {}, page: 0 } : response;
    const next = proceed(items, former, step);
    response = { ...next, completed: next.completed || isLast, responseid };
  }

  return response;
}
