/*
 * Turns stored lesson retakes into two reports: one of a whole lesson, with its students and their
 * averages and extremes, and one of a single retake, page by page. Both narrow the call's retakes
 * to one lesson first and leave scoring to the shared rules functions. Nothing is saved: the
 * figures are worked out anew on each call.
 */
import type {
  AddonModLessonAnswerPage,
  AddonModLessonRetakesOverview,
  AddonModLessonStudent,
  AddonModLessonUserRetake,
} from '../../src/activities/lesson/lesson.contract.ts';
import {
  gradeOf,
  isQuestion,
  judge,
  standingOf,
  type AddonModLessonPage,
  type AddonModLessonRules,
  type AddonModLessonStep,
} from '../../src/activities/lesson/lesson-rules.contract.ts';
import { html, Html } from '../core/html.ts';
import { personRecord } from '../core/person-records.ts';
import { refuse } from '../core/refusal.ts';
import { coursesOf } from '../courses/data.ts';
import type { Module } from '../courses/seed.ts';
import type { Call } from '../feature.ts';
import type { Retake } from './records.ts';

type RetakesCall = Call<{ retakes: Retake[] }>;

/**
 * Keyed by the page type itself, so a type added to the contract doesn't compile until it has a
 * name here.
 */
const typeNames: Record<AddonModLessonPage['type'], { en: string; id: string }> = {
  content: { en: 'Content', id: 'Materi' },
  multichoice: { en: 'Multiple choice', id: 'Pilihan ganda' },
  shortanswer: { en: 'Short answer', id: 'Jawaban singkat' },
  numerical: { en: 'Number', id: 'Angka' },
  matching: { en: 'Matching', id: 'Menjodohkan' },
  essay: { en: 'Text', id: 'Uraian' },
};

/** What the students of a course have done in a lesson; of one group, or all. */
export function overviewOf(
  { course, instance }: Module,
  rules: AddonModLessonRules,
  { site, data }: RetakesCall,
  groupid: number,
): AddonModLessonRetakesOverview {
  const { enrolments, groups } = coursesOf(site);
  // An id that matches no group leaves this undefined, and the filter below then lets the students
  // of the whole course through.
  const group = groups.find(({ id }) => id === groupid);
  const retakes = data.retakes.filter(({ lesson }) => lesson === instance);
  const students = enrolments
    .filter(({ courseid, role }) => courseid === course && role === 'student')
    .filter(({ userid }) => retakes.some((retake) => retake.userid === userid))
    .filter(({ userid }) => !group || group.members.includes(userid))
    .map(({ userid }): AddonModLessonStudent => {
      // Counts on the site knowing a person for each enrolment; the type check is switched off
      // here.
      const person = site.person(userid)!;
      // A retake without an endtime keeps its place in the list but has no grade yet.
      const attempts = retakes
        .filter((retake) => retake.userid === userid)
        .map(({ number, steps, starttime, endtime }) => ({
          try: number,
          grade: endtime === undefined ? undefined : gradeOf(rules, standingOf(rules, steps)),
          timestart: starttime,
          end: endtime,
        }))
        .sort((one, other) => one.try - other.try);
      // A missing grade counts as 0 here, and the leading 0 is the floor: an unfinished retake and
      // a 6 give 6, an unfinished one alone gives 0.
      return {
        ...personRecord(site, person),
        bestgrade: Math.max(0, ...attempts.map(({ grade = 0 }) => grade)),
        attempts,
      };
    })
    .sort((one, other) => one.fullname.localeCompare(other.fullname));

  // Taken from the students that are left, so choosing a group narrows the figures of the lesson
  // as well.
  const finished = students.flatMap(({ attempts }) => attempts).filter(({ end }) => end);
  const times = finished.map(({ timestart, end }) => end! - timestart);
  // Can be shorter than the list of times, since a finished retake without a grade is dropped here
  // but still counted as an attempt.
  const grades = finished.map(({ grade }) => grade).filter((grade) => grade !== undefined);

  return {
    lessonscored: rules.pages.some(({ type }) => isQuestion(type)),
    numofattempts: finished.length,
    ...{ avescore: average(grades), avetime: average(times) },
    ...{ highscore: most(grades), hightime: most(times) },
    ...{ lowscore: least(grades), lowtime: least(times) },
    students,
  };
}

/**
 * Null stands for "nothing to measure", where dividing by a length of 0 would give NaN; 6 and 9
 * give 7.5.
 */
const average = (list: number[]) =>
  list.length ? list.reduce((sum, one) => sum + one, 0) / list.length : null;
/**
 * Without the check, an empty list would give -Infinity here, and Infinity for the least.
 */
const most = (list: number[]) => (list.length ? Math.max(...list) : null);
const least = (list: number[]) => (list.length ? Math.min(...list) : null);

/** A retake page by page, with what the others have answered. */
export function userRetake(
  rules: AddonModLessonRules,
  call: RetakesCall,
  { lesson, userid, number }: Pick<Retake, 'lesson' | 'userid' | 'number'>,
): AddonModLessonUserRetake {
  const all = call.data.retakes.filter((retake) => retake.lesson === lesson);
  // The lines below read the retake at once, so they count on refuse not returning.
  const retake =
    all.find((one) => one.userid === userid && one.number === number) ?? refuse('invalidrecord');
  const { steps, starttime, endtime } = retake;
  // The two sums are taken out for gradeinfo and put back for gradeOf, which needs the whole
  // standing.
  const { earned, total, ...standing } = standingOf(rules, steps);

  return {
    userstats:
      endtime === undefined
        ? {}
        : {
            grade: gradeOf(rules, { earned, total, ...standing }),
            gradeinfo: { earned, total },
            timetotake: endtime - starttime,
            completed: endtime,
          },
    answerpages: rules.pages.map((page) => answerPage(rules, page, retake, all, call)),
  };
}

function answerPage(
  rules: AddonModLessonRules,
  page: AddonModLessonPage,
  { steps }: Retake,
  all: Retake[],
  { say }: RetakesCall,
): AddonModLessonAnswerPage {
  const { title, type, pagecontent } = page;
  // A page can be answered more than once in a retake; the last answer is the one that is shown.
  const step = steps.findLast(({ pageid }) => pageid === page.id);
  // The form is cut out of the contents, over several lines if need be, as the answers are listed
  // on their own. A page that was never reached is returned with just these fields, grayed out.
  const shown = {
    ...{ title, type },
    qtype: say(typeNames[type]),
    contents: pagecontent.replace(/<form>.*<\/form>/s, ''),
    grayout: !step,
  };
  if (!step) {
    return shown;
  }

  // One answer for each retake that reached the page, the shown retake included, so the list has
  // at least one entry and the division below never meets 0.
  const others = all
    .map((retake) => retake.steps.findLast(({ pageid }) => pageid === page.id))
    .filter((other) => !!other);
  const share = (isSame: (other: AddonModLessonStep) => boolean) => {
    // Two equal answers among three give 67%.
    const percent = Math.round((others.filter(isSame).length / others.length) * 100);
    return say({ en: `${percent}% answered this`, id: `${percent}% menjawab ini` });
  };
  // Judged and summed over this one step, so the points are those of the page and not of the
  // retake so far.
  const { response } = judge(rules, [], step);
  const { earned, total, essays } = standingOf(rules, [step]);

  return {
    ...shown,
    answerdata: {
      answers: answersOf(rules, page, step, share, say),
      response,
      score: isQuestion(type)
        ? essays
          ? say({ en: 'Nobody has judged this yet.', id: 'Belum dinilai.' })
          : say({ en: `Points: ${earned} of ${total}`, id: `Poin: ${earned} dari ${total}` })
        : undefined,
    },
  };
}

/** What was given, in the fields of the site's own page. */
function answersOf(
  rules: AddonModLessonRules,
  { type, several, answers, pairs = [] }: AddonModLessonPage,
  { given }: AddonModLessonStep,
  share: (isSame: (other: AddonModLessonStep) => boolean) => string,
  say: RetakesCall['say'],
): [string, string?][] {
  const { answerids = [], text = '', matches = {} } = given;
  switch (type) {
    case 'content':
      // Lists the chosen buttons only, each with the title of the page it leads to; a target that
      // is no page's id reads as the end.
      return answers
        .filter(({ id }) => answerids.includes(id))
        .map(({ answer, jumpto }) => {
          const next = rules.pages.find(({ id }) => id === jumpto)?.title;
          const end = say({ en: 'The end', id: 'Selesai' });
          return [html`<button disabled>${new Html(answer)}</button> → ${next ?? end}`.text];
        });
    case 'multichoice':
      // Lists every option, chosen or not. The share is counted for each option, so where several
      // can be chosen the percentages may add up to more than 100.
      return answers.map(({ id, answer, score }) => {
        const isChosen = answerids.includes(id);
        const badge = html`<span class="badge">${say({ en: 'Right', id: 'Benar' })}</span>`;
        return [
          html`<input
              type="${several ? 'checkbox' : 'radio'}"
              name="answer${several ? id : ''}"
              disabled
              ${isChosen ? new Html('checked') : ''}
            /><label class="${isChosen ? 'highlight' : ''}">${new Html(answer)}</label>
            ${score > 0 ? badge : ''}`.text,
          share((other) => !!other.given.answerids?.includes(id)),
        ];
      });
    case 'matching':
      return pairs.map(({ id, text: left }) => {
        // A given match is an id, so its text is looked up among the matches of all pairs, not
        // just this one; no match shows a dash.
        const match = pairs.find((pair) => pair.match.id === matches[id])?.match.text;
        return [
          html`<label>${new Html(left)}</label
            ><select disabled>
              <option selected>${match ?? '–'}</option>
            </select>`.text,
          share((other) => other.given.matches?.[id] === matches[id]),
        ];
      });
    case 'essay':
      return [[text]];
    // Short answers and numbers: case and outer spaces don't count, so " Manggarai" and
    // "manggarai" are the same answer.
    default:
      return [
        [
          html`<input type="text" disabled value="${text}" />`.text,
          share((other) => other.given.text?.trim().toLowerCase() === text.trim().toLowerCase()),
        ],
      ];
  }
}
