import type { AddonModLessonLessonData } from './lesson.contract';
import { type AddonModLessonStep, withSteps } from './lesson-rules.contract';
import { AddonModLessonSync, LESSON_END, LESSON_STEP, type LessonRetake } from './lesson-sync';

/** How far somebody is in one of their retakes. */
export interface RetakeState {
  /** By the site's clock, in seconds; absent when it hasn't begun. */
  starttime?: number;
  steps: AddonModLessonStep[];
  /** How it was finished on this device, while the site doesn't know yet. */
  end?: { time: number; outoftime: boolean };
  /** Whether the site takes no more of it. Then only what the site has counts. */
  isRefused: boolean;
}

/** What the site has of a retake, and what waits on this device. */
export async function readRetake(
  { id, access }: Pick<AddonModLessonLessonData, 'id' | 'access'>,
  siteId: string,
  number = access.attemptscount,
): Promise<RetakeState> {
  const open = number === access.attemptscount ? access.open : undefined;
  const unsent = (await AddonModLessonSync.getUnsent(id, siteId)).filter(
    ({ entry }) => (entry.data as LessonRetake).retake === number,
  );
  const isRefused = unsent.some(({ entry }) => entry.problem !== null);
  const own = isRefused ? [] : unsent;
  const steps = own
    .filter(({ work }) => work === LESSON_STEP)
    .map(({ entry }) => (entry.data as { step: AddonModLessonStep }).step);

  return {
    starttime: open?.starttime ?? (own[0]?.entry.data as LessonRetake | undefined)?.starttime,
    steps: withSteps(open?.steps ?? [], steps),
    end: own.find(({ work }) => work === LESSON_END)?.entry.data as RetakeState['end'],
    isRefused,
  };
}
