import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import { TestAccounts } from '@/testing/accounts';
import type {
  AddonModFeedbackAccessInformation,
  AddonModFeedbackRecord,
} from './feedback.contract';
import { AddonModFeedback } from './feedback-service';
import { FEEDBACK_PAGE } from './feedback-sync';

it.each([false, true])(
  'Whoever has just answered can do so again only where that is wanted (%s)',
  async (multiplesubmit) => {
    const accounts = new TestAccounts();
    const siteId = await accounts.signIn('https://school.example');
    const { answers } = accounts.sites;
    const feedback = { id: 3, coursemodule: 130, multiplesubmit } as AddonModFeedbackRecord;
    answers.mod_feedback_process_page = () => ({ completed: true });
    answers.mod_feedback_get_unfinished_response = () => ({ answers: {}, page: 0 });
    answers.mod_feedback_get_feedback = () => feedback;
    answers.mod_feedback_get_feedback_access_information = () =>
      ({ cansubmit: true }) as AddonModFeedbackAccessInformation;
    const readingStrategy = CoreSitesReadingStrategy.CACHE_FIRST;
    const read = () => AddonModFeedback.getFeedbackAccessInformation(feedback, { readingStrategy });
    await read();
    const page = { feedbackId: 3, cmId: 130, responseId: 'a', isLast: true, text: '' };
    const data = { ...page, step: { page: 0, answers: {}, goprevious: false } };
    await CoreOfflineSend.run(FEEDBACK_PAGE, { siteId, id: 'a 0', group: '3', data });

    expect((await read()).cansubmit).toBe(multiplesubmit);
  },
);
