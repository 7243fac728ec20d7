import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import type {
  AddonModFeedbackAccessInformation,
  AddonModFeedbackOutcome,
  AddonModFeedbackRecord,
  AddonModFeedbackUnfinished,
} from './feedback.contract';
import { type AddonModFeedbackItem, proceed } from './feedback-rules.contract';
import { AddonModFeedback } from './feedback-service';
import { AddonModFeedbackSync, FEEDBACK_PAGE, type FeedbackPage } from './feedback-sync';

/** What the person may do in a feedback, which they may have completed since the site was asked for that. */
export async function withSentResponse(
  access: AddonModFeedbackAccessInformation,
  { id, multiplesubmit }: AddonModFeedbackRecord,
  siteId: string,
): Promise<AddonModFeedbackAccessInformation> {
  const pages = await CoreOfflineSend.getShown(FEEDBACK_PAGE, siteId, String(id), access);
  const isCompleted = pages.some(
    ({ isSent, formerAnswer }) => isSent && (formerAnswer as AddonModFeedbackOutcome).completed,
  );

  return isCompleted && !multiplesubmit ? { ...access, cansubmit: false } : access;
}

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
