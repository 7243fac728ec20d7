import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import { TestAccounts } from '@/testing/accounts';
import { attemptWorkId, QUIZ_ATTEMPT } from './attempt-work';
import type { AddonModQuizSiteRecord } from './quiz.contract';
import { AddonModQuiz } from './quiz-service';

it.each([
  { maxattempts: 1, reasons: ['addon.mod_quiz.nomoreattempts'] },
  { maxattempts: 2, reasons: [] },
])('Whoever has just submitted an attempt has $maxattempts in all', async (quiz) => {
  const accounts = new TestAccounts();
  const siteId = await accounts.signIn('https://school.example');
  const { answers } = accounts.sites;
  const attempt = { id: 7, attempt: 1, state: 'inprogress' };
  answers.mod_quiz_process_attempt = () => ({ state: 'finished' });
  answers.mod_quiz_get_quiz = () =>
    ({
      ...{ id: 3, maxattempts: quiz.maxattempts },
      ...{ attempts: [attempt], preventnewattemptreasons: [] },
    }) as unknown as AddonModQuizSiteRecord;
  const readingStrategy = CoreSitesReadingStrategy.CACHE_FIRST;
  const read = () => AddonModQuiz.getQuiz(130, { readingStrategy });
  await read();
  const data = {
    ...{ cmId: 130, attemptId: 7, attempt: 1, answers: [], page: 0 },
    ...{ isFinal: true, finish: true, timeUp: false, isOffline: false },
  };
  await CoreOfflineSend.run(QUIZ_ATTEMPT, { siteId, id: attemptWorkId(7), group: '3', data });

  const { attempts, preventnewattemptreasons } = await read();
  expect(attempts).toMatchObject([{ id: 7, state: 'finished' }]);
  expect(preventnewattemptreasons).toEqual(quiz.reasons);
});
