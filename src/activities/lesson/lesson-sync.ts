import { CoreStorage } from '@/services/config/storage';
import { CoreActivitySync } from '@/services/course/activity-sync';
import { Translate } from '@/services/lang/translate';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import type { CoreOfflineWork, CoreSending } from '@/services/sync/offline-work';
import { updateOne } from '@/services/sync/update-one';
import { CoreUtils } from '@/services/util/utils';
import type {
  AddonModLessonOutcome,
  AddonModLessonResult,
  AddonModLessonStep,
} from './lesson-rules.contract';
import { AddonModLesson } from './lesson-service';

/** Names a retake. The password isn't among the data: it is looked up when they are sent. */
export interface LessonRetake {
  lessonId: number;
  cmId: number;
  retake: number;
  /** By the site's clock, in seconds. */
  starttime: number;
  /** Whether the retake goes on without a connection: the device then needs to know what the site has. */
  isOffline: boolean;
}

/** An answer, or a button that was pressed. Trying again is another step. */
export const LESSON_STEP: CoreOfflineWork<
  LessonRetake & { title: string; text: string; step: AddonModLessonStep },
  AddonModLessonOutcome
> = {
  name: 'mod_lesson_step',
  getTitle: ({ title }) => title,
  getText: ({ text }) => text,
  async canSave({ data: { retake } }, cmId, options) {
    const { attemptscount, preventaccessreasons } = (await AddonModLesson.getLesson(cmId, options))
      .access;
    const isOpen = preventaccessreasons.every(({ reason }) => reason === 'password');

    return isOpen && attemptscount === retake;
  },
  getItemId: (_, id) => id,
  getSequence,
  send: async (sending) => {
    const { data, write } = sending;
    const outcome = await write('mod_lesson_process_page', async () => ({
      ...(await toParams(sending)),
      step: data.step,
    }));
    await readBack(sending);

    return outcome;
  },
};

/** The end of a retake, under `endId`. */
export const LESSON_END: CoreOfflineWork<
  LessonRetake & { outoftime: boolean; time: number },
  AddonModLessonResult
> = {
  name: 'mod_lesson_end',
  updateAnswers: ({ site, data: { lessonId, retake } }) =>
    updateOne(site, 'mod_lesson_get_lesson', lessonId, (lesson) => {
      const { access, retake: canRepeat } = lesson;
      if (access.attemptscount > retake) {
        return lesson;
      }
      const message = Translate.instant('addon.mod_lesson.completed');
      const reasons = canRepeat ? [] : [{ reason: 'noretake' as const, message }];

      return {
        ...lesson,
        access: {
          ...access,
          attemptscount: retake + 1,
          open: undefined,
          preventaccessreasons: [...access.preventaccessreasons, ...reasons],
        },
      };
    }),
  getTitle: () => Translate.instant('addon.mod_lesson.endoflesson'),
  // So that people can be shown later what came of it.
  getItemId: (_, id) => id,
  getSequence,
  send: async (sending) => {
    const { data, site, write } = sending;
    const { lessonId, retake, outoftime, time } = data;
    const result = await write('mod_lesson_finish_attempt', async () => ({
      ...(await toParams(sending)),
      ...{ outoftime, time },
    }));
    await CoreStorage.forSite(site).set(finishedName(lessonId), retake);
    await readBack(sending);

    return result;
  },
};

export const endId = ({ lessonId, retake }: Pick<LessonRetake, 'lessonId' | 'retake'>) =>
  `${lessonId} ${retake}`;

/** Sends what people do in lessons, in its order: a page is worth nothing without those before it. */
class LessonSync extends CoreActivitySync {
  /** The number of a retake that was finished while nobody saw what came of it. */
  getRetakeFinishedInSync(lessonId: number, siteId: string): Promise<number | null> {
    return CoreStorage.forSite({ id: siteId }).get(finishedName(lessonId));
  }

  async deleteRetakeFinishedInSync(lessonId: number, siteId: string): Promise<void> {
    await CoreStorage.forSite({ id: siteId }).remove(finishedName(lessonId));
  }
}

export const AddonModLessonSync = new LessonSync(AddonModLesson, [LESSON_STEP, LESSON_END]);

const finishedName = (lessonId: number) => `AddonModLessonFinishedInSync:${lessonId}`;

/** All that belongs to one retake. The next one begins once the site has the end of the last. */
function getSequence({ retake }: LessonRetake): string {
  return `retake ${retake}`;
}

async function toParams({ data, site }: CoreSending<LessonRetake>) {
  const { lessonId: lessonid, cmId, retake, starttime } = data;

  return { lessonid, retake, starttime, password: await AddonModLesson.getPassword(cmId, site.id) };
}

/** Before something leaves this device, it has to have it from the site: else the rules forget it. */
async function readBack({ data, site }: CoreSending<LessonRetake>): Promise<void> {
  if (!data.isOffline) {
    return;
  }
  const readingStrategy = CoreSitesReadingStrategy.SERVER_ONLY;
  try {
    await AddonModLesson.getLesson(data.cmId, { siteId: site.id, readingStrategy });
  } catch (error) {
    // What was sent is there, even where the lesson can't be read any more.
    if (!CoreUtils.isWebServiceError(error)) {
      throw error;
    }
  }
}
