/*
 * Finds the lesson a call is about, decides whether the caller may open or play it, and looks
 * after retakes and their grades. The require functions build on each other: requireLesson loads
 * the place and closes retakes whose time is over, requireUnlocked adds the password, and
 * requirePlayable adds participation, dates and the limit to one retake. Retakes are shared
 * objects in the feature's data, so changes made through a place are stored at once.
 */
import type { AddonModLessonPreventReason } from '../../src/activities/lesson/lesson.contract.ts';
import {
  gradeOf,
  standingOf,
  type AddonModLessonRules,
} from '../../src/activities/lesson/lesson-rules.contract.ts';
import { refuse, requireById } from '../core/refusal.ts';
import type { DemoSite } from '../core/site.ts';
import { say as sayIn } from '../core/text.ts';
import { requireActivity, requireParticipant } from '../courses/activities.ts';
import { markup } from '../courses/contents.ts';
import { coursesOf, teaches } from '../courses/data.ts';
import type { Module } from '../courses/seed.ts';
import type { Call } from '../feature.ts';
import { setGrade } from '../grades/index.ts';
import { rulesOf, type Lesson, type Retake } from './records.ts';

export interface Data {
  lessons: Lesson[];
  retakes: Retake[];
}

/** Everything that a call about one lesson needs. */
export interface Place {
  /**
   * Its instance is the id of the lesson.
   */
  module: Module;
  lesson: Lesson;
  rules: AddonModLessonRules;
  /** The caller's own, in their order. */
  retakes: Retake[];
}

/** What travels may take longer than the time itself. */
const TRAVEL_SECONDS = 20;

export function requireLesson(call: Call<Data>, ids: { cmid?: number; instance?: number }): Place {
  const module = requireActivity(call, 'lesson', ids);
  const lesson = requireById(call.data.lessons, module.instance);
  // filter makes a new list, so sorting leaves the stored order alone, but the retakes in it are
  // the stored ones.
  const retakes = call.data.retakes
    .filter(({ lesson: id, userid }) => id === lesson.id && userid === call.user.id)
    .sort((one, other) => one.number - other.number);
  for (const retake of retakes) {
    // Runs before anything looks at the retakes, so no handler sees one as open after its time is
    // over.
    followTime(lesson, retake, call);
  }

  const rules = rulesOf(lesson, (text) => markup(text, module.course, call));

  return { module, lesson, rules, retakes };
}

/**
 * Teachers of the course need no password, and neither does a lesson that has none.
 */
export const isUnlocked = ({ lesson, module }: Place, { site, user }: Call, password?: string) =>
  !lesson.password || lesson.password === password || teaches(site, user, module.course);

export function requireUnlocked(call: Call<Data>, instance: number, password?: string): Place {
  const place = requireLesson(call, { instance });
  if (!isUnlocked(place, call, password)) {
    refuse('passworderror', wrongPassword);
  }

  return place;
}

export function requirePlayable(call: Call<Data>, instance: number, password?: string): Place {
  const place = requireUnlocked(call, instance, password);
  requireParticipant(call, place.module);
  // The password was checked just above, hence true. Only the first reason is reported, in the
  // order in which reasonsAgainst lists them.
  const [reason] = reasonsAgainst(place, call, true);
  if (reason) {
    refuse(reason.reason, reason.message);
  }

  return place;
}

const wrongPassword = {
  en: 'The password is wrong. Please ask your teacher.',
  id: 'Kata sandi salah. Silakan tanyakan kepada guru.',
};

export function reasonsAgainst(place: Place, call: Call<Data>, isOpen: boolean) {
  const { lesson, module } = place;
  // The opening time is included and the closing time isn't: with 100 and 200, the lesson can be
  // played from 100 up to just before 200. Missing dates set no limit.
  const { timeopen = 0, timeclose = Infinity, retake = true } = lesson;
  const { now, say, site, user } = call;
  // Teachers are never held back, not even by dates or a finished retake.
  if (teaches(site, user, module.course)) {
    return [];
  }
  const isFinished = place.retakes.some(({ endtime }) => endtime !== undefined);
  const reasons: (AddonModLessonPreventReason | false)[] = [
    now < timeopen && {
      reason: 'notopen',
      message: say({ en: 'This lesson isn’t open yet.', id: 'Pelajaran ini belum dibuka.' }),
    },
    now >= timeclose && {
      reason: 'closed',
      message: say({ en: 'This lesson has closed.', id: 'Pelajaran ini sudah ditutup.' }),
    },
    !retake &&
      isFinished && {
        reason: 'noretake',
        message: say({
          en: 'You have finished this lesson. It can be taken only once.',
          id: 'Anda sudah menyelesaikan pelajaran ini. Pelajaran ini hanya bisa diikuti sekali.',
        }),
      },
    !isOpen && {
      reason: 'password',
      message: say({
        en: 'This lesson has a password.',
        id: 'Pelajaran ini dilindungi kata sandi.',
      }),
    },
  ];

  return reasons.filter((reason) => !!reason);
}

export const openRetake = ({ retakes }: Place) =>
  retakes.find(({ endtime }) => endtime === undefined);

/**
 * Expects that no retake is open. The new one goes into the stored data but not into
 * place.retakes, which is a separate list, so callers must use what is returned.
 */
export function begin(
  { lesson, retakes }: Place,
  { data, user }: Call<Data>,
  starttime: number,
): Retake {
  // Retakes count from 0: after numbers 0 and 1 the next is 2.
  const number = retakes.length;
  const retake = { lesson: lesson.id, userid: user.id, number, starttime, steps: [] };
  data.retakes.push(retake);

  return retake;
}

/** The retake that is played, which may have begun on a device without a connection. */
export function requireRetake(
  place: Place,
  call: Call<Data>,
  number: number,
  starttime: number,
): Retake {
  const open = openRetake(place);
  // Accepts the number of the open retake or, if none is open, the next free one. With retake 0
  // finished, only 1 will do. A lesson with a time limit must be launched first, so that the site
  // knows when the time began.
  if (number !== (open?.number ?? place.retakes.length) || (!open && place.lesson.timelimit)) {
    refuse('retakeover', {
      en: 'This retake was finished already. What the site had by then counts.',
      id: 'Percobaan ini sudah selesai. Yang dihitung adalah jawaban yang sudah diterima situs.',
    });
  }

  // A start reported by a device is kept, but never later than the present.
  return open ?? begin(place, call, within(starttime, 0, call.now));
}

export const requireReviewed = ({ lesson, retakes }: Place): Retake =>
  (lesson.canreview && retakes.findLast(({ endtime }) => endtime !== undefined)) ||
  refuse('noreview', {
    en: 'There is nothing to look back at.',
    id: 'Belum ada yang bisa ditinjau.',
  });

/** Once the time is over, the lesson is as well. */
function followTime({ timelimit }: Lesson, retake: Retake, call: Call<Data>): void {
  // A limit that is missing or 0 becomes Infinity, so such a retake never ends by itself.
  const end = retake.starttime + (timelimit || Infinity);
  // Started at 1000 with a limit of 30, a retake ends at 1030 but is closed only from 1050 on. The
  // stored end stays 1030, without the travel time.
  if (retake.endtime === undefined && call.now >= end + TRAVEL_SECONDS) {
    Object.assign(retake, { endtime: end, outoftime: true });
    putIntoGradebook(call.site, retake, call.data);
  }
}

/** The best retake counts. */
export function putIntoGradebook(
  site: DemoSite,
  { lesson: id, userid: person }: Retake,
  data: Data,
): void {
  const module = coursesOf(site).modules.find(
    ({ modname, instance }) => modname === 'lesson' && instance === id,
  )!;
  // English will do for all, as the ids, scores and jumps in the rules don't depend on the
  // language.
  const rules = rulesOf(
    data.lessons.find((lesson) => lesson.id === id)!,
    (text) => sayIn(text, 'en'),
  );
  // Takes all finished retakes of this person in the lesson, not just the one handed in, and drops
  // those that have no grade.
  const grades = data.retakes
    .filter(
      ({ lesson, userid, endtime }) => lesson === id && userid === person && endtime !== undefined,
    )
    .map(({ steps }) => gradeOf(rules, standingOf(rules, steps)))
    .filter((grade) => grade !== undefined);
  const highest = module.grading?.grade;
  // Nothing is written for teachers, for modules without a highest grade or when no retake has a
  // grade; Math.max of an empty list would be -Infinity.
  if (highest && grades.length && !teaches(site, site.person(person)!, module.course)) {
    // Grades from the rules are percentages: a best of 75 with a highest grade of 10 is stored as
    // 7.5.
    setGrade(site, { cmid: module.id, person, grade: (Math.max(...grades) / 100) * highest });
  }
}

/**
 * Rounds down to whole numbers: between 10 and 20, 5 gives 10, 12.9 gives 12 and 25 gives 20. If
 * the range is reversed, to wins.
 */
export const within = (time: number, from: number, to: number) =>
  Math.floor(Math.min(Math.max(time, from), to));
