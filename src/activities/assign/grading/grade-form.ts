import { CoreCourse } from '@/services/course/course';
import type { CoreCourseModuleGradeInfo } from '@/services/course/course.contract';
import type { CoreGradeItemRecord } from '@/services/grades/grades.contract';
import { CoreGradesHelper } from '@/services/grades/grades-helper';
import { Translate } from '@/services/lang/translate';
import { endsSoon } from '@/services/sync/patience';
import { CoreText } from '@/services/text/text';
import { type CoreMenuEntry, CoreUtils } from '@/services/util/utils';
import type { AddonModAssignRecord, AddonModAssignStatus } from '../assign.contract';
import { hidesNames } from '../assign-service';
import type { GradeWork } from '../assign-sync';
import { AddonModAssignFeedbackDelegate, type AssignContents } from '../kinds/kinds';

/** What a teacher fills in. */
export interface GradeForm {
  /** As people write numbers; with a scale, the place in it. */
  grade: string | number;
  /** The place in the scale of each outcome, by its number among the grades. */
  outcomes: Partial<Record<string, number>>;
  addAttempt: boolean;
  applyToAll: boolean;
  contents: AssignContents;
}

/** Something else that is judged, with a scale of its own. */
interface GradeOutcome {
  itemNumber: string;
  name: string;
  options: CoreMenuEntry[];
  value: number;
  isLocked: boolean;
}

/** How an assignment is graded, and what the gradebook says about this person. */
export interface GradeRules {
  info: CoreCourseModuleGradeInfo;
  /** The app can only give simple grades. */
  canSaveGrades: boolean;
  scale?: CoreMenuEntry[];
  outcomes: GradeOutcome[];
  /** What can only be read here: outcomes without a scale, or all with a method that the app doesn't know. */
  otherOutcomes: { name: string; label: string }[];
  /** In the gradebook, as the site words it. */
  gradebookGrade?: string;
  isLocked: boolean;
  /** Whether the gradebook has answered. Until then, its outcomes are known by name only. */
  isKnown: boolean;
}

/** Nothing for those who don't grade. `onLate` hears when the gradebook has answered after people went on without it. */
export async function readGradeRules(
  assign: AddonModAssignRecord,
  userId: number,
  onLate?: (items: Promise<CoreGradeItemRecord[]>) => unknown,
  late?: Promise<CoreGradeItemRecord[]>,
): Promise<GradeRules | undefined> {
  // The gradebook knows people by their names.
  const reading =
    late ??
    (hidesNames(assign)
      ? Promise.resolve([])
      : CoreGradesHelper.getGradeModuleItems(assign.course, assign.cmid, userId));
  const [info, isRead] = await Promise.all([
    CoreCourse.getModuleBasicGradeInfo(assign.cmid),
    endsSoon(reading),
  ]);
  if (!info) {
    return undefined;
  }
  if (!isRead) {
    void reading.then(
      () => onLate?.(reading),
      () => undefined,
    );
  }
  const known = isRead ? await CoreUtils.ignoreErrors(reading) : undefined;
  const items = known ?? [];
  const own = items.find(({ outcomeid }) => !outcomeid);
  const canSaveGrades = (info.advancedgrading?.[0]?.method || 'simple') === 'simple';
  const outcomes: GradeOutcome[] = [];
  const otherOutcomes: GradeRules['otherOutcomes'] = [];
  for (const { id, name, scale } of info.outcomes ?? []) {
    const item = items.find(({ outcomeid }) => String(outcomeid) === String(id));
    const label = CoreText.cleanTags(item?.gradeformatted ?? '');
    if (item?.itemnumber !== undefined && scale && canSaveGrades) {
      const options = CoreUtils.makeMenuFromList(scale, Translate.instant('core.grades.nooutcome'));
      const value = CoreGradesHelper.getGradeValueFromLabel(options, label) ?? 0;
      const itemNumber = String(item.itemnumber);
      outcomes.push({ itemNumber, name, options, value, isLocked: isLocked(item) });
    } else if (item || !(known || canSaveGrades)) {
      otherOutcomes.push({ name, label: known ? label : '…' });
    }
  }

  return {
    info,
    canSaveGrades,
    scale: info.scale
      ? CoreUtils.makeMenuFromList(info.scale, Translate.instant('core.nograde'))
      : undefined,
    outcomes,
    otherOutcomes,
    gradebookGrade: own && CoreText.cleanTags(own.gradeformatted),
    isLocked: !!own && isLocked(own),
    isKnown: !!known,
  };
}

/** What the gradebook has of them. */
export const toOutcomes = ({ outcomes }: Pick<GradeRules, 'outcomes'>): GradeForm['outcomes'] =>
  Object.fromEntries(outcomes.map(({ itemNumber, value }) => [itemNumber, value]));

/** What the site has of the form. */
export function toForm(
  { feedbackplugins }: AddonModAssignRecord,
  { feedback }: AddonModAssignStatus,
  rules: GradeRules,
): Pick<GradeForm, 'grade' | 'outcomes' | 'contents'> {
  return {
    grade: showGrade(feedback?.grade, rules),
    outcomes: toOutcomes(rules),
    contents: AddonModAssignFeedbackDelegate.getContents(feedback?.plugins ?? feedbackplugins),
  };
}

/** The form with what waits on this device. */
export const toUnsentForm = (unsent: GradeWork, rules: GradeRules): GradeForm => ({
  grade: showGrade(unsent.grade, rules),
  outcomes: unsent.outcomes,
  addAttempt: unsent.addattempt,
  applyToAll: unsent.applytoall,
  contents: unsent.contents,
});

/** A grade in words. */
export const nameGrade = (grade: number, { scale }: Pick<GradeRules, 'scale'>): string =>
  scale?.find(({ value }) => value === grade)?.label ??
  (grade < 0 ? Translate.instant('core.nograde') : CoreUtils.formatFloat(grade));

/** The outcomes as the gradebook words them. */
export const nameOutcomes = (
  { outcomes }: GradeForm,
  rules: Pick<GradeRules, 'outcomes'>,
): Record<string, string> =>
  Object.fromEntries(
    rules.outcomes.map(({ itemNumber, options }) => {
      const chosen = outcomes[itemNumber];

      return [itemNumber, (chosen && options.find(({ value }) => value === chosen)?.label) || '-'];
    }),
  );

/** The number to send; -1 for none. Nothing when it isn't one that can be given. */
export function readGrade(
  { grade }: GradeForm,
  { scale, info }: Pick<GradeRules, 'scale' | 'info'>,
): number | undefined {
  if (scale) {
    return Number(grade) || -1;
  }
  const number = CoreUtils.unformatFloat(grade, true);
  if (number === '') {
    return -1;
  }

  return number === false || number < 0 || number > (info.grade ?? Infinity) ? undefined : number;
}

const isLocked = ({ gradeislocked, gradeisoverridden }: CoreGradeItemRecord) =>
  !!(gradeislocked || gradeisoverridden);

/** A grade as the form has it. */
export const showGrade = (grade: number | undefined, { scale }: GradeRules): string | number => {
  const given = grade === undefined || grade < 0 ? undefined : grade;

  return scale ? (given ?? 0) : CoreUtils.formatFloat(given);
};
