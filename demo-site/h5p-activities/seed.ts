/*
 * Makes the activities, the texts with embedded contents and the past attempts with which the demo
 * site starts. Activities get their ids by counting, and attempts refer to them by instance, so
 * the order of the list matters. Who did what follows from remainders of the user id, the place of
 * the activity and the number of the attempt, not from chance, so the pattern is the same at each
 * start.
 */
import { systemContext } from '../core/contexts.ts';
import { onEarlierDay, timeOfDay } from '../core/school-time.ts';
import type { Text } from '../core/text.ts';
import { type Module, students } from '../courses/seed.ts';
import { SPECIAL_CASES, specialStudent } from '../courses/special-cases.ts';
import { delta, floods, samples, water } from './exercises.ts';
import type { Exercise, Task } from './package.ts';
import type { Attempt, Statement } from './results.ts';

/**
 * Also the key under which the students of this course are found.
 */
const RIVER = 11;
const LEARN = 1;
const JUDGE = 4;

export interface Activity {
  module: Module;
  exercise: Exercise;
  /** 0: not graded; 1: the best attempt counts; 2: the average of all. */
  grademethod: number;
  /** Whether it forgets where people stop. */
  isForgetful?: boolean;
}

/**
 * Counts up with each call of activity, so an entry put in the middle of the list would shift the
 * instances and ids of those after it.
 */
let lastInstance = 0;
const activity = (
  name: Text,
  exercise: Exercise,
  grademethod: number,
  { module, isForgetful }: { module?: Partial<Module>; isForgetful?: boolean } = {},
): Activity => {
  const instance = ++lastInstance;

  // Ids begin at 1800 for instance 1 and must stay below 1850, where the texts begin. A
  // grademethod of 0 adds no grading, since spreading 0 adds nothing. The given module fields come
  // last, so they can replace course and section.
  return {
    exercise,
    grademethod,
    isForgetful,
    module: {
      ...{ id: 1799 + instance, instance, modname: 'h5pactivity', course: RIVER, section: LEARN },
      name,
      ...(grademethod && { grading: { grade: 100 } }),
      ...module,
    },
  };
};

/**
 * Seeding relies on the places here: the first three get attempts from the class, and the fourth
 * gets the odd one.
 */
export const activities: Activity[] = [
  activity({ en: 'How clean is this water?', id: 'Seberapa bersih air ini?' }, water, 1, {
    module: {
      description: {
        en: '<p>Three questions before we go to the river. You can stop at any time and go on later.</p>',
        id: '<p>Tiga pertanyaan sebelum kita pergi ke sungai. Kamu bisa berhenti kapan saja dan melanjutkan nanti.</p>',
      },
      completion: [
        { rule: 'submit', description: { en: 'Answer all questions', id: 'Menjawab semua soal' } },
      ],
    },
  }),
  activity({ en: 'Taking samples', id: 'Mengambil sampel' }, samples, 2, { isForgetful: true }),
  activity({ en: 'What would you do?', id: 'Apa yang akan kamu lakukan?' }, floods, 0, {
    module: { section: JUDGE },
  }),
  activity({ en: 'Answers of all kinds', id: 'Segala jenis jawaban' }, water, 0, {
    module: { course: SPECIAL_CASES, section: 0 },
  }),
  activity(delta.title, delta, 0, { module: { course: SPECIAL_CASES, section: 0 } }),
];

export const oddSection = { name: { en: 'Odd contents', id: 'Konten yang aneh' } };

/** A content as it stands in a text. Packages of other sites have an address there. */
const embed = ({ name }: Exercise, language: string, site = '@site') => {
  // The file name has the form that the package lookup and the player take apart again, name and
  // language.
  const file = `${site}/pluginfile/${systemContext}/core_h5p/export/0/${name}-${language}.h5p`;

  return `<p><iframe src="${site}/h5p/embed.php?url=${file}&amp;copyright=1" width="640" height="360" allowfullscreen></iframe></p>`;
};

/** Contents in the middle of texts. */
export const texts: Module[] = [
  {
    ...{ id: 1850, instance: 1850, modname: 'page', course: RIVER, section: LEARN },
    name: { en: 'Why rivers flood', id: 'Mengapa sungai meluap' },
    files: [
      {
        filename: 'index.html',
        text: {
          en: `<p>After heavy rain the Ciliwung can rise by two metres in an hour. Where the ground takes in water, it rises slowly.</p>${embed(floods, 'en')}<p>On Friday we look at the sluice at Manggarai, where the water is measured.</p>`,
          id: `<p>Setelah hujan deras, Ciliwung bisa naik dua meter dalam satu jam. Di tempat tanah menyerap air, naiknya pelan.</p>${embed(floods, 'id')}<p>Hari Jumat kita melihat pintu air Manggarai, tempat tinggi air diukur.</p>`,
        },
      },
    ],
  },
  {
    ...{ id: 1851, instance: 1851, modname: 'label', course: RIVER, section: LEARN },
    name: { en: 'A question for the way', id: 'Pertanyaan untuk di jalan' },
    description: {
      en: `<p>A question for the way:</p>${embed(samples, 'en')}`,
      id: `<p>Pertanyaan untuk di jalan:</p>${embed(samples, 'id')}`,
    },
  },
  {
    ...{ id: 1852, instance: 1852, modname: 'page', course: SPECIAL_CASES, section: 0 },
    name: { en: 'A content of another site', id: 'Konten dari situs lain' },
    files: [
      {
        filename: 'index.html',
        text: {
          en: `<p>Our neighbours have made this:</p>${embed(floods, 'en', '@site/../neighbours')}`,
          id: `<p>Ini buatan sekolah tetangga:</p>${embed(floods, 'id', '@site/../neighbours')}`,
        },
      },
    ],
  },
];

/** What a whole class has done: some passed, some didn't, some have stopped halfway, and some haven't begun. */
export function seedAttempts(now: number): Attempt[] {
  // The first three activities are those of the river course, whose students are taken here.
  const attempts = activities.slice(0, 3).flatMap(({ module, exercise }, place) =>
    students[RIVER].flatMap((userid) => {
      // Siti and Made are asked by visitors and tests.
      const count = [4, 5].includes(userid) ? 0 : (userid + place) % 4;

      return Array.from({ length: count }, (_, index): Attempt => {
        const begun = timeOfDay(now, index - 9, 8, (userid * 37) % 600);
        // Somebody who left has answered just the first task and told nothing about the whole, so
        // the attempt is never complete.
        const isLeft = (userid + index) % 6 === 0;
        // Without scores maxscore is 0, so such an attempt counts neither as the best nor in the
        // average.
        const isUnscored = (userid + index) % 11 === 0;
        const tasks = isLeft ? exercise.tasks.slice(0, 1) : exercise.tasks;

        // The id is a placeholder until all attempts are numbered at the end. Statements lie a
        // minute apart, and an answer is wrong where the sum of user, task and attempt can be
        // divided by 3: for user 6, the first task of the first attempt.
        return {
          ...{ id: 0, activity: module.instance, userid, key: `seed-${userid}-${index}`, begun },
          statements: [
            ...tasks.map((task, at) => answerTo(task, at, (userid + at + index) % 3 !== 0)),
            ...(isLeft ? [] : [whole]),
          ].map((statement, at) => ({
            ...statement,
            ...(isUnscored && { score: undefined }),
            time: begun + 60 * (at + 1),
          })),
        };
      });
    }),
  );
  // Belongs to the fourth activity, which isn't graded, so its unusual answers have no effect on a
  // grade.
  const odd: Attempt = {
    ...{
      id: 0,
      activity: 4,
      userid: specialStudent.id,
      key: 'seed-odd',
      begun: onEarlierDay(now, 1),
    },
    statements: oddAnswers.map((statement, at) => ({
      ...statement,
      time: onEarlierDay(now, 1) + at,
    })),
  };

  // Numbers them from 1 over all people and activities, because the results of an attempt are
  // asked for by this id.
  return [...attempts, odd].map((attempt, index) => ({ ...attempt, id: index + 1 }));
}

/**
 * The base for seeded statements. It has no part, so whoever builds an answer from it must add
 * one, or it would count as the statement about the whole.
 */
const plain: Omit<Statement, 'time'> = {
  ...{ id: '', description: '', interactiontype: '', choices: [], targets: [], correct: [] },
  ...{ response: '', completion: true, duration: 60 },
};
/** Ends an attempt. Its points are those of the answers before it. */
const whole = { ...plain, duration: 190 };

function answerTo(task: Task, at: number, isRight: boolean): Omit<Statement, 'time'> {
  const { question, options, correct = [], gaps = [] } = task;
  // Options are named by their index as a string, the same ids that choices gets below. Gaps use
  // the English word, whatever language the reader has.
  const right = options ? correct.map(String) : gaps.map((gap) => textOf(gap));
  // Takes the first option that isn't right: with 0 and 2 right, that is 1. A task needs at least
  // one wrong option, or findIndex would give -1.
  const wrong = options
    ? [String(options.findIndex((_, index) => !correct.includes(index)))]
    : gaps.map(() => '?');

  // There are no half points: two right options give 2 of 2 or 0 of 2. The id is the place of the
  // task, which is unique within an attempt.
  return {
    ...plain,
    ...{ id: `${at}`, part: `task-${at}`, description: question },
    interactiontype: options ? 'choice' : 'fill-in',
    choices: (options ?? []).map((description, id) => ({ id: `${id}`, description })),
    correct: [right.join('[,]')],
    response: (isRight ? right : wrong).join('[,]'),
    score: { raw: isRight ? right.length : 0, max: right.length },
    success: isRight,
  };
}

/**
 * A Text may also be a plain string, which is the same in all languages.
 */
const textOf = (text: Text) => (typeof text === 'string' ? text : text.en);

const choice = (id: string, description: Text) => ({ id, description });
/**
 * One answer for each way of showing results, and a performance, for which there are no options to
 * show. The ids are all empty, which works because seeding doesn't pass through saveResults, where
 * equal ids count once. The scores add up to 2 of 5; the statement about the whole gives no score
 * or success, so 2 is compared with 2.5 and the attempt isn't passed.
 */
const oddAnswers: Omit<Statement, 'time'>[] = [
  {
    ...plain,
    ...{ part: 'a', interactiontype: 'true-false', correct: ['true'], response: 'false' },
    description: {
      en: 'Salt water is heavier than <em>fresh</em> water.',
      id: 'Air asin lebih berat daripada air <em>tawar</em>.',
    },
    score: { raw: 0, max: 1 },
  },
  {
    ...plain,
    ...{
      part: 'b',
      interactiontype: 'matching',
      correct: ['0[.]1[,]1[.]0'],
      response: '0[.]1[,]1[.]1',
    },
    description: { en: 'Who eats what?', id: 'Siapa makan apa?' },
    choices: [
      choice('0', { en: 'Heron', id: 'Bangau' }),
      choice('1', { en: 'Snail', id: 'Siput' }),
    ],
    targets: [
      choice('0', { en: 'Algae', id: 'Ganggang' }),
      choice('1', { en: 'Fish', id: 'Ikan' }),
    ],
    score: { raw: 1, max: 2 },
  },
  {
    ...plain,
    ...{ part: 'c', interactiontype: 'fill-in', correct: ['<p>[,]</p>'] },
    description: {
      en: 'Which tags stand around a paragraph?',
      id: 'Tag apa yang mengapit sebuah paragraf?',
    },
    response: '<p>[,]<b onclick="alert(1)">bold</b>',
    score: { raw: 1, max: 2 },
  },
  {
    ...plain,
    ...{ part: 'd', interactiontype: 'long-fill-in' },
    description: { en: 'What does the river smell of?', id: 'Seperti apa bau sungai itu?' },
    response: 'Of rain, and a little of soap.',
  },
  {
    ...plain,
    ...{ part: 'e', interactiontype: 'performance' },
    description: { en: 'Sing the song of the river.', id: 'Nyanyikan lagu sungai.' },
  },
  { ...whole, success: undefined },
];
