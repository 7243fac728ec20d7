import type { AddonModWorkshopAspectAnswer } from '../../src/activities/workshop/workshop.contract.ts';
import { WORKSHOP_PHASES } from '../../src/activities/workshop/workshop.contract.ts';
import type { Person } from '../core/people.ts';
import { say, type Text } from '../core/text.ts';
import { nextId } from '../core/written-items.ts';
import type { OpenCall } from '../feature.ts';
import {
  type Aspect,
  type Assessment,
  type Place,
  placeOf,
  studentsOf,
  type WorkshopData,
} from './data.ts';
import { otherWorks, remarks, works } from './works.ts';

/** Those whom visitors sign in as. They write for themselves. */
const visitors = [4, 5, 6, 13];
const isClassmate = (userid: number) => !visitors.includes(userid);

/** How many classmates hand in something at a time. */
const SOME = 5;

/** Some classmates hand in their work. */
export function letOthersSubmit(call: OpenCall<WorkshopData>, place: Place): void {
  const { submissions } = place;
  const hasSubmitted = ({ id }: Person) => submissions.some(({ userid }) => userid === id);
  studentsOf(call, place)
    .filter((person) => isClassmate(person.id) && !hasSubmitted(person))
    .slice(0, SOME)
    .forEach(({ id }) => submit(call, place.workshop.id, id));
}

export function submit(
  { data, now }: Pick<OpenCall<WorkshopData>, 'data' | 'now'>,
  workshopid: number,
  userid: number,
): void {
  const ideas = works[workshopid] ?? otherWorks;
  const { length } = data.submissions.filter((other) => other.workshopid === workshopid);
  data.submissions.push({
    id: nextId(data.submissions),
    ...{ workshopid, userid },
    ...ideas[length % ideas.length],
    files: [],
    modified: now,
  });
}

/** Everybody who has handed in something assesses what the next ones in the list have handed in. */
export function allocate(
  { data }: Pick<OpenCall<WorkshopData>, 'data'>,
  { submissions, assessments }: Place,
): void {
  const each = Math.min(3, submissions.length - 1);
  submissions.forEach(({ userid }, index) => {
    if (assessments.some((assessment) => assessment.userid === userid)) {
      return;
    }
    for (let step = 1; step <= each; step++) {
      const { id } = submissions[(index + step) % submissions.length];
      data.assessments.push(emptyAssessment(nextId(data.assessments), id, userid));
    }
  });
}

const emptyAssessment = (id: number, submissionid: number, userid: number): Assessment => ({
  ...{ id, submissionid, userid },
  weight: 1,
  modified: 0,
  answers: [],
  feedback: '',
  files: [],
});

/** The classmates write all that they still have to. */
export function letOthersAssess(call: OpenCall<WorkshopData>, place: Place): void {
  place.assessments
    .filter(({ userid, modified }) => isClassmate(userid) && !modified)
    .forEach((assessment) => assess(call, place, assessment));
}

/** Somebody says what they think. It depends on who and about what, so that it is the same every time. */
export function assess(
  { now }: Pick<OpenCall, 'now'>,
  { workshop }: Place,
  assessment: Assessment,
): void {
  const { userid, submissionid } = assessment;
  const { aspects, strategy, feedback } = workshop;
  const moodOf = (index: number) => ((userid * 31 + submissionid * 17 + index * 7) % 23) / 22;
  assessment.answers = aspects.map((aspect, index) =>
    answerTo(aspect, strategy, 0.4 + 0.6 * moodOf(index)),
  );
  assessment.feedback = feedback ? inParagraph(remarks[Math.round(2 * moodOf(0))]) : '';
  assessment.modified = now;
}

const inParagraph = (text: Text): Text => ({
  en: `<p>${say(text, 'en')}</p>`,
  id: `<p>${say(text, 'id')}</p>`,
});

/** An answer that gives about this share of what can be had. */
function answerTo(
  { id, grade = 0, scale, levels = [] }: Aspect,
  strategy: string,
  share: number,
): AddonModWorkshopAspectAnswer {
  const place = (length: number) => Math.round(share * (length - 1));
  const words = scale ? say(scale, 'en').split(',').length : 0;
  const comment = strategy === 'comments' ? say(remarks[place(remarks.length)], 'id') : '';
  const given = {
    accumulative: words ? place(words) + 1 : Math.round(share * grade),
    numerrors: share > 0.55 ? 1 : 0,
    rubric: levels[place(levels.length)]?.grade ?? 0,
  }[strategy];

  return { aspectid: id, grade: given ?? null, comment };
}

/** Moves a workshop on, or back. */
export function startPhase(call: OpenCall<WorkshopData>, place: Place, phase: number): Place {
  const { assessment } = WORKSHOP_PHASES;
  place.workshop.phase = phase;
  if (phase === assessment) {
    allocate(call, place);
  }

  return placeOf(call, place.module);
}
