import { refuse } from '../core/refusal.ts';
import { onEarlierDay } from '../core/school-time.ts';
import type { DemoSite } from '../core/site.ts';
import type { Text } from '../core/text.ts';
import { coursesOf } from '../courses/data.ts';
import { notify } from '../notifications/data.ts';
import { gradedNews } from '../notifications/graded.ts';
import type { Module } from '../courses/seed.ts';
import { feedbacks, manualItems, type ManualItem } from './seed.ts';
import { specialStudent } from '../courses/special-cases.ts';

/** Something that is graded in a course. */
export interface GradeItem extends ManualItem {
  /** The activity that it belongs to, and which of that activity's grades it is. */
  module?: Module;
  itemnumber?: number;
  outcome?: number;
}

export interface Grade {
  item: number;
  person: number;
  /** Points, or the place in the scale, from 1. */
  value: number | null;
  feedback?: Text;
  time: number;
  by?: number;
  /** A teacher has changed it in the gradebook: what the activity says no longer counts. */
  overridden?: boolean;
  locked?: boolean;
  /** The person doesn't see it yet. */
  hidden?: boolean;
}

/** A grade that an activity gives. */
export interface GivenGrade {
  cmid: number;
  person: number;
  /** Points, or the place in the scale, from 1; `null` takes the grade back. */
  grade: number | null;
  feedback?: Text;
  /** Who has graded; nobody when the activity did it by itself. */
  by?: number;
  /** For activities with several grades, from 0. */
  itemnumber?: number;
  /** The outcome that is graded, in place of the work itself. */
  outcome?: number;
}

/** What the feature "grades" keeps. */
export const gradeData = {
  name: 'grades',
  seed: (site: DemoSite): { grades: Grade[] } => ({ grades: seedGrades(site) }),
};

/**
 * Puts a grade of an activity into the gradebook; every activity calls it, so that all screens tell the same.
 * The activity needs `grading` in its module.
 */
export function setGrade(site: DemoSite, given: GivenGrade): void {
  const { person, grade: value, feedback, by } = given;
  const item = moduleItem(site, given) ?? refuse('invalidrecord');
  const highest = item.scale?.length ?? item.maximum ?? 0;
  if (value !== null && !(value >= 0 && value <= highest)) {
    refuse('invalidparameter', {
      en: `Please choose a grade from 0 to ${highest}.`,
      id: `Pilih nilai dari 0 sampai ${highest}.`,
    });
  }
  const { grades } = site.dataOf(gradeData);
  const old = gradeOf(site, item, person);
  if (old?.overridden || old?.locked) {
    return;
  }
  if (old) {
    grades.splice(grades.indexOf(old), 1);
  }
  grades.push({ item: item.id, person, value, feedback, time: site.timeOfAction, by });
  if (item.module && by && value !== null && given.outcome === undefined) {
    notify(site, { ...gradedNews(item.module), to: person, from: by });
  }
}

/** Somebody's grade in an activity, as the gradebook has it. */
export function getGrade(
  site: DemoSite,
  of: Pick<GivenGrade, 'cmid' | 'person' | 'itemnumber' | 'outcome'>,
): Grade | undefined {
  const item = moduleItem(site, of);
  return item && gradeOf(site, item, of.person);
}

export function gradeOf(site: DemoSite, item: GradeItem, person: number): Grade | undefined {
  return site
    .dataOf(gradeData)
    .grades.find((grade) => grade.item === item.id && grade.person === person);
}

/** All that is graded in a course: in its activities, and besides. */
export function itemsOf(site: DemoSite, courseid: number): GradeItem[] {
  return [
    ...manualItems.filter(({ course }) => course === courseid),
    ...coursesOf(site)
      .modules.filter(({ course }) => course === courseid)
      .flatMap(itemsOfModule),
  ];
}

function itemsOfModule(module: Module): GradeItem[] {
  const { grading, gradeCategory, hidden, id, course, name } = module;
  if (!grading) {
    return [];
  }
  const about = { course, category: gradeCategory, hidden, module };
  const scaleOf = (scale: string) => scale.split(',').map((word) => word.trim());
  const works = [grading, ...(module.moreGrading ?? [])].filter((work) => work.grade || work.scale);
  return [
    ...works.map((work, itemnumber) => ({
      ...about,
      id: itemId(id, itemnumber),
      itemnumber,
      name: 'name' in work ? work.name : name,
      ...(work.scale ? { scale: scaleOf(work.scale) } : { maximum: work.grade }),
      pass: module.gradePass,
    })),
    ...(grading.outcomes ?? []).map((outcome, index) => ({
      ...about,
      id: itemId(id, 10 + index),
      itemnumber: 10 + index,
      outcome: outcome.id,
      name: outcome.name,
      scale: scaleOf(outcome.scale),
    })),
  ];
}

const itemId = (cmid: number, itemnumber: number) => 1_000_000 + cmid * 100 + itemnumber;

function moduleItem(
  site: DemoSite,
  { cmid, itemnumber = 0, outcome }: Pick<GivenGrade, 'cmid' | 'itemnumber' | 'outcome'>,
): GradeItem | undefined {
  const module = coursesOf(site).modules.find(({ id }) => id === cmid);
  return (module ? itemsOfModule(module) : []).find((item) =>
    outcome ? item.outcome === outcome : item.itemnumber === itemnumber,
  );
}

/** The teacher has graded what there was so far. The last tests are still to come. */
function seedGrades(site: DemoSite): Grade[] {
  const { enrolments } = coursesOf(site);
  const given = manualItems.flatMap((item, index) =>
    enrolments
      .filter(({ courseid, role }) => courseid === item.course && role === 'student')
      .filter(({ userid }) => !isToCome(item) && (userid * 7 + index * 3) % 17 > 0)
      .map(({ userid }): Grade => {
        const skill = 0.62 + (((userid * 31 + index * 17) % 23) / 23) * 0.36;
        const feedback = feedbacks[item.id];
        return {
          item: item.id,
          person: userid,
          value: item.scale
            ? Math.max(1, Math.round(item.scale.length * skill))
            : Math.round(item.maximum! * skill * 2) / 2,
          ...(feedback && { feedback }),
          time: onEarlierDay(site.now, (index % 40) + 1),
          by: 3,
          ...(item.id === 2605 && { overridden: true }),
          ...(item.id === 2806 && { hidden: true }),
        };
      }),
  );
  return [
    ...given,
    {
      item: itemId(805, 0),
      person: specialStudent.id,
      value: 8.5,
      feedback: {
        en: '<p>Well done! Only <em>7 down</em> is spelled with two l.</p>',
        id: '<p>Bagus sekali! Hanya <em>7 menurun</em> ditulis dengan dua l.</p>',
      },
      time: onEarlierDay(site.now, 1),
      by: 3,
    },
  ];
}

const isToCome = ({ id }: ManualItem) => [2411, 2608, 2703, 2807, 2901, 2990, 3101].includes(id);
