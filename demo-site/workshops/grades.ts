import type { AddonModWorkshopAspectAnswer } from '../../src/activities/workshop/workshop.contract.ts';
import { WORKSHOP_PHASES } from '../../src/activities/workshop/workshop.contract.ts';
import type { DemoSite } from '../core/site.ts';
import { setGrade } from '../grades/gradebook.ts';
import type { Aspect, Assessment, Place, Submission, Workshop } from './data.ts';

/** What the answers make of a submission, from 0 to 1; nothing where there are only words. */
export function shareOf(
  { strategy, aspects, errorGrades = [] }: Pick<Workshop, 'strategy' | 'aspects' | 'errorGrades'>,
  answers: AddonModWorkshopAspectAnswer[],
): number | undefined {
  const gradeOf = ({ id }: Aspect) => answers.find(({ aspectid }) => aspectid === id)?.grade ?? 0;
  const sum = (numberOf: (aspect: Aspect) => number) =>
    aspects.reduce((total, aspect) => total + numberOf(aspect), 0);

  switch (strategy) {
    case 'accumulative':
      return (
        sum((aspect) => aspect.weight * pointsOf(aspect, gradeOf(aspect))) /
        sum(({ weight }) => weight)
      );
    case 'numerrors': {
      const errors = sum((aspect) => (gradeOf(aspect) ? 0 : aspect.weight));
      return errors ? (errorGrades[errors - 1] ?? 0) / 100 : 1;
    }
    case 'rubric': {
      const levelsOf = ({ levels = [] }: Aspect) => levels.map(({ grade }) => grade);
      const least = sum((aspect) => Math.min(...levelsOf(aspect)));
      const most = sum((aspect) => Math.max(...levelsOf(aspect)));
      return (sum(gradeOf) - least) / (most - least);
    }
    default:
      return undefined;
  }
}

const wordsOf = ({ scale }: Aspect) =>
  scale ? (typeof scale === 'string' ? scale : scale.en).split(',').length : 0;

/** The share of an aspect's points, or of the way through its scale. */
function pointsOf(aspect: Aspect, grade: number): number {
  const words = wordsOf(aspect);

  return words ? (grade - 1) / (words - 1) : grade / (aspect.grade ?? 1);
}

/** What an assessment gives the submission. */
export function gradeGiven({ workshop }: Place, { modified, answers }: Assessment) {
  const share = modified ? shareOf(workshop, answers) : undefined;

  return share === undefined ? undefined : round(share * workshop.grade);
}

/** What a submission gets: the average of its assessments, by their weights. */
export function submissionGrade(place: Place, { id }: Pick<Submission, 'id'>): number | undefined {
  const given = place.assessments
    .filter(({ submissionid }) => submissionid === id)
    .map((assessment) => ({ weight: assessment.weight, grade: gradeGiven(place, assessment) }))
    .filter(({ weight, grade }) => weight && grade !== undefined);
  const weights = given.reduce((sum, { weight }) => sum + weight, 0);

  return weights
    ? round(given.reduce((sum, { weight, grade }) => sum + weight * grade!, 0) / weights)
    : undefined;
}

/** What a reviewer gets for an assessment: the more, the nearer it is to what all say together. */
export function gradingGrade(place: Place, assessment: Assessment): number | undefined {
  const { workshop } = place;
  if (!assessment.modified) {
    return undefined;
  }
  const given = gradeGiven(place, assessment);
  const all = submissionGrade(place, { id: assessment.submissionid });
  const distance =
    given === undefined || all === undefined ? 0 : Math.abs(given - all) / workshop.grade;

  return round((1 - distance) * workshop.gradinggrade);
}

/** What somebody gets for assessing: the average. What they haven't assessed counts as 0. */
export function assessingGrade(place: Place, userid: number): number | undefined {
  const own = place.assessments.filter((assessment) => assessment.userid === userid);
  const sum = own.reduce(
    (total, assessment) =>
      total + (assessment.gradinggradeover ?? gradingGrade(place, assessment) ?? 0),
    0,
  );

  return own.length ? round(sum / own.length) : undefined;
}

/** The gradebook has the grades while the workshop is closed. */
export function putIntoGradebook(site: DemoSite, place: Place): void {
  const { workshop, module, submissions, assessments } = place;
  const isClosed = workshop.phase === WORKSHOP_PHASES.closed;
  const people = new Set([...submissions, ...assessments].map(({ userid }) => userid));
  for (const person of people) {
    const submission = submissions.find(({ userid }) => userid === person);
    const grade = submission && (submission.gradeover ?? submissionGrade(place, submission));
    const given = [grade, assessingGrade(place, person)];
    given.forEach((value, itemnumber) =>
      setGrade(site, {
        ...{ cmid: module.id, person, itemnumber },
        grade: (isClosed ? value : undefined) ?? null,
      }),
    );
  }
}

const round = (grade: number) => Math.round(grade * 100) / 100;
