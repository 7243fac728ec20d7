import { withMoment } from '@/services/sites/answer-moments';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import { nextMoment } from '@/services/util/moments';
import { TestAccounts } from '@/testing/accounts';
import type { AddonModLessonLessonData } from './lesson.contract';
import type { AddonModLessonResult } from './lesson-rules.contract';
import { endId, LESSON_END } from './lesson-sync';
import { withSentEnd } from './retake-state';

it('A lesson that was just finished is over, until the site tells of it', async () => {
  const accounts = new TestAccounts();
  const siteId = await accounts.signIn('https://school.example');
  accounts.sites.answers.mod_lesson_finish_attempt = () => ({}) as AddonModLessonResult;
  const askSite = () => {
    const access = { attemptscount: 0, open: { starttime: 1 }, preventaccessreasons: [] };

    return withMoment({ id: 3, retake: false, access }, nextMoment());
  };
  const show = async (answer: object) =>
    (await withSentEnd(answer as AddonModLessonLessonData, siteId)).access;
  const before = askSite();

  const retake = { lessonId: 3, cmId: 130, retake: 0, starttime: 1, isOffline: false };
  const data = { ...retake, outoftime: false, time: 2 };
  await CoreOfflineSend.run(LESSON_END, { siteId, id: endId(retake), group: '3', data });
  expect(await show(before)).toMatchObject({
    attemptscount: 1,
    open: undefined,
    preventaccessreasons: [{ reason: 'noretake' }],
  });
  expect(await show(askSite())).toMatchObject({ attemptscount: 0, preventaccessreasons: [] });
});
