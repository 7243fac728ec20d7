import type { AddonModLessonLessonData } from './lesson.contract';
import type { AddonModLessonStep } from './lesson-rules.contract';
import { AddonModLessonSync, LESSON_END, LESSON_STEP, type LessonRetake } from './lesson-sync';

/** How far somebody is in their retake. */
export interface RetakeState {
  /** Retakes count from 0. */
  number: number;
  /** By the site's clock, in seconds; absent when it hasn't begun. */
  starttime?: number;
  steps: AddonModLessonStep[];
  /** How it was finished on this device, while the site doesn't know yet. */
  end?: { time: number; outoftime: boolean };
}

/** What the site has of a retake, and what waits on this device. */
export async function readRetake(
  { id, access }: Pick<AddonModLessonLessonData, 'id' | 'access'>,
  siteId: string,
): Promise<RetakeState> {
  const { attemptscount: number, open } = access;
  const unsent = await AddonModLessonSync.getUnsent(id, siteId);
  // Others were finished elsewhere: the site will refuse them.
  const own = unsent.filter(({ entry }) => (entry.data as LessonRetake).retake === number);
  const steps = new Map(open?.steps.map((step) => [step.id, step]));
  for (const { work, entry } of own) {
    if (work === LESSON_STEP) {
      const { step } = entry.data as { step: AddonModLessonStep };
      steps.set(step.id, step);
    }
  }
  const begun = own.map(({ entry }) => (entry.data as LessonRetake).starttime);

  return {
    number,
    starttime: open?.starttime ?? begun[0],
    steps: [...steps.values()],
    end: own.find(({ work }) => work === LESSON_END)?.entry.data as RetakeState['end'],
  };
}
