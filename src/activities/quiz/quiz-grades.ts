import { CoreUtils } from '@/services/util/utils';
import type { AddonModQuizAttemptRecord, AddonModQuizRecord } from './quiz-service';

/** An attempt's marks as a grade; nothing when the person may not see them, or some are still missing. */
export function gradeOfAttempt(
  { sumgrades: most, grade }: AddonModQuizRecord,
  { sumgrades }: AddonModQuizAttemptRecord,
): number | undefined {
  return sumgrades === undefined || !most ? undefined : (sumgrades / most) * grade;
}

/** As people write it in their language, with the decimals that the quiz wants. */
export const formatGrade = ({ decimalpoints }: AddonModQuizRecord, grade: number) =>
  CoreUtils.formatFloat(Number(grade.toFixed(decimalpoints)));
