import { withMoment } from '@/services/sites/answer-moments';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import { nextMoment } from '@/services/util/moments';
import { TestAccounts } from '@/testing/accounts';
import type {
  AddonModFeedbackAccessInformation,
  AddonModFeedbackRecord,
} from './feedback.contract';
import { FEEDBACK_PAGE } from './feedback-sync';
import { withSentResponse } from './response-state';

it('Whoever has just answered can’t do so again, until the site says otherwise', async () => {
  const accounts = new TestAccounts();
  const siteId = await accounts.signIn('https://school.example');
  accounts.sites.answers.mod_feedback_process_page = () => ({ completed: true });
  accounts.sites.answers.mod_feedback_get_unfinished_response = () => ({ answers: {}, page: 0 });
  const askSite = () => withMoment({ cansubmit: true }, nextMoment());
  const before = askSite();
  const page = { feedbackId: 3, cmId: 130, responseId: 'a', isLast: true, text: '' };
  const data = { ...page, step: { page: 0, answers: {}, goprevious: false } };
  await CoreOfflineSend.run(FEEDBACK_PAGE, { siteId, id: 'a 0', group: '3', data });

  const canSubmit = async (answer: object, multiplesubmit = false) => {
    const feedback = { id: 3, multiplesubmit } as AddonModFeedbackRecord;
    const access = answer as AddonModFeedbackAccessInformation;

    return (await withSentResponse(access, feedback, siteId)).cansubmit;
  };
  expect(await canSubmit(before)).toBe(false);
  expect(await canSubmit(before, true)).toBe(true);
  expect(await canSubmit(askSite())).toBe(true);
});
