import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import { TestAccounts } from '@/testing/accounts';
import type { AddonModLessonLessonData } from './lesson.contract';
import type { AddonModLessonResult } from './lesson-rules.contract';
import { AddonModLesson } from './lesson-service';
import { endId, LESSON_END } from './lesson-sync';

it('A lesson that was just finished is over', async () => {
  const accounts = new TestAccounts();
  const siteId = await accounts.signIn('https://school.example');
  accounts.sites.answers.mod_lesson_finish_attempt = () => ({}) as AddonModLessonResult;
  accounts.sites.answers.mod_lesson_get_lesson = () => {
    const access = { attemptscount: 0, open: { starttime: 1 }, preventaccessreasons: [] };

    return { id: 3, retake: false, access } as unknown as AddonModLessonLessonData;
  };
  const readingStrategy = CoreSitesReadingStrategy.CACHE_FIRST;
  const read = () => AddonModLesson.getLesson(130, { readingStrategy });
  await read();
  const retake = { lessonId: 3, cmId: 130, retake: 0, starttime: 1, isOffline: false };
  const data = { ...retake, outoftime: false, time: 2 };
  await CoreOfflineSend.run(LESSON_END, { siteId, id: endId(retake), group: '3', data });

  expect((await read()).access).toMatchObject({
    attemptscount: 1,
    preventaccessreasons: [{ reason: 'noretake' }],
  });
});
