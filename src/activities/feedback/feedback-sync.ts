import { CoreActivitySync } from '@/services/course/activity-sync';
import { Translate } from '@/services/lang/translate';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import type { CoreOfflineWork } from '@/services/sync/offline-work';
import { CoreUtils } from '@/services/util/utils';
import type { AddonModFeedbackOutcome } from './feedback.contract';
import type { AddonModFeedbackStep } from './feedback-rules.contract';
import { AddonModFeedback } from './feedback-service';

export interface FeedbackPage {
  feedbackId: number;
  cmId: number;
  responseId: string;
  step: AddonModFeedbackStep;
  /** Whether it ends the response, as far as this device knows. */
  isLast: boolean;
  /** The answers as people read them; markup. */
  text: string;
}

/** What the site has said to completed responses, by their ids, since the app was opened. */
export const completedResponses = new Map<string, AddonModFeedbackOutcome>();

/** A page of a feedback that somebody has answered. */
export const FEEDBACK_PAGE: CoreOfflineWork<
  FeedbackPage,
  AddonModFeedbackOutcome & { isExpected: boolean }
> = {
  name: 'mod_feedback_page',
  async updateAnswers({ site, data: { feedbackId: feedbackid, cmId }, answer }) {
    const readingStrategy = CoreSitesReadingStrategy.CACHE_FIRST;
    const options = { siteId: site.id, readingStrategy };
    if (answer.completed && !(await AddonModFeedback.getFeedback(cmId, options)).multiplesubmit) {
      await site.updateAnswers(
        'mod_feedback_get_feedback_access_information',
        { feedbackid },
        (access) => ({ ...access, cansubmit: false }),
      );
    }
  },
  getTitle: ({ step }) => Translate.instant('addon.mod_feedback.page', { $a: step.page + 1 }),
  getText: ({ text }) => text,
  getItemId: (_, id) => id,
  // The site ends a response with its last page, so all others have to be there.
  getSequence: () => 'response',
  getRemark: ({ isExpected }) =>
    isExpected ? undefined : Translate.instant('addon.mod_feedback.notfinished'),
  send: async ({ data, site, write }) => {
    const { feedbackId: feedbackid, cmId, responseId: responseid, step, isLast } = data;
    const outcome = await write('mod_feedback_process_page', { feedbackid, responseid, ...step });
    if (outcome.completed) {
      completedResponses.set(responseid, outcome);
    }
    // Before the answers leave this device, it has to have them from the site: other questions depend on them. Once the
    // response is completed, the site has none, and then this device has none either.
    const readingStrategy = CoreSitesReadingStrategy.SERVER_ONLY;
    const feedback = { id: feedbackid, coursemodule: cmId };
    try {
      await AddonModFeedback.getUnfinishedResponse(feedback, { siteId: site.id, readingStrategy });
    } catch (error) {
      // What was sent is there, even where the feedback can't be read any more.
      if (!CoreUtils.isWebServiceError(error)) {
        throw error;
      }
    }

    return { ...outcome, isExpected: outcome.completed || !isLast };
  },
};

/** Sends what people answer in feedbacks, in its order. */
export const AddonModFeedbackSync = new CoreActivitySync(AddonModFeedback, [FEEDBACK_PAGE]);
