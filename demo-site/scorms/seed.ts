/*
 * Lists the demo's SCORM activities, with the module, the lesson and the parts of each, and
 * derives finished attempts from two of them. Small builders make the parts and modules and take
 * ids from two counters while the list is evaluated, so the order of the entries decides the ids.
 * An entry put before others shifts their ids, and also the positions 2 and 3 that seedAttempts
 * reads. Parts that launch part.html carry a number by which lesson.js picks the content.
 */
import type { AddonModScormSiteRecord } from '../../src/activities/scorm/scorm.contract.ts';
import { onEarlierDay } from '../core/school-time.ts';
import type { Text } from '../core/text.ts';
import type { Module } from '../courses/seed.ts';
import { SPECIAL_CASES } from '../courses/special-cases.ts';
import type { Attempt } from './attempts.ts';
import { river } from './lessons/river.ts';
import { type Lesson, OLD_COURSE } from './lessons/zip.ts';

/** A part of a package, or a heading above parts. */
export interface Part {
  id: number;
  /**
   * Names one of the package's organizations by its identifier, so the two have to agree.
   */
  organization: string;
  /**
   * The identifier of the heading above it, in the same organization: 'ALL' for the two parts
   * under "The whole way".
   */
  parent?: string;
  identifier: string;
  title: Text;
  /**
   * A path inside the package, with its query. Headings such as 'ALL' have none.
   */
  launch?: string;
  /**
   * Holds the identifier of another part, not its id: 'SPRING' stands before the city.
   */
  prerequisites?: string;
  isAsset?: boolean;
  isHidden?: boolean;
  /**
   * A number written as text. With '80', a right answer in lesson.js (100) reaches it and a wrong
   * one (40) doesn't.
   */
  masteryScore?: string;
  launchData?: string;
}

export interface Package {
  module: Module;
  lesson: Lesson | typeof OLD_COURSE;
  organizations: { identifier: string; title: Text }[];
  parts: Part[];
  /** Where it isn't like most. */
  settings?: Partial<AddonModScormSiteRecord>;
  warning?: Text;
}

const PROJECT = 11;
const LEARN = 1;
const JUDGE = 4;

const graded = { grade: 100 };
const finish: Module['completion'] = [
  { rule: 'submit', description: { en: 'Finish all parts', id: 'Menyelesaikan semua bagian' } },
];
/**
 * Its identifier has to stay the same as the default organization in part(), since packages that
 * use this list leave that default alone.
 */
const all = [{ identifier: 'ORG', title: { en: 'The river', id: 'Sungai' } }];

/**
 * Runs on through all packages and doesn't start again in each: the first package gets 1 to 4, the
 * second 5 to 8.
 */
let lastId = 0;
/**
 * What is in more comes last and wins over the defaults, which is how city({ organization: 'SHORT'
 * }) leaves 'ORG'.
 */
const part = (
  identifier: string,
  title: Text,
  launch?: string,
  more: Partial<Part> = {},
): Part => ({
  id: ++lastId,
  organization: 'ORG',
  identifier,
  title,
  launch,
  ...more,
});
/**
 * The number in the address counts from 1, so no=1 shows river.parts[0]. The title is repeated
 * here and has to be kept in step with the lesson's own.
 */
const source = (more?: Partial<Part>) =>
  part('SPRING', { en: 'Where it begins', id: 'Di mana mulainya' }, 'part.html?no=1', more);
const city = (more?: Partial<Part>) =>
  part('CITY', { en: 'Through the city', id: 'Melewati kota' }, 'part.html?no=2', more);
const mouth = (more?: Partial<Part>) =>
  part('SEA', { en: 'Into the sea', id: 'Sampai ke laut' }, 'part.html?no=3', more);
const words = () =>
  part('WORDS', { en: 'Words for the river', id: 'Kata-kata tentang sungai' }, 'words.html', {
    isAsset: true,
  });

let lastInstance = 0;
/**
 * Gives the module's id and its instance from one counter: the first package is module 1700 with
 * instance 1, the third 1702 with instance 3. As more is spread last, it can replace the course or
 * the grading.
 */
const inProject = (section: number, name: Text, more: Partial<Module> = {}): Module => {
  const instance = ++lastInstance;

  return {
    id: 1699 + instance,
    instance,
    modname: 'scorm',
    course: PROJECT,
    section,
    name,
    grading: graded,
    ...more,
  };
};
/** Where the odd ones stand, in the course with all special cases. */
export const packagesSection = {
  name: { en: 'Odd packages', id: 'Paket yang aneh' },
};
/**
 * Still counts on in the same numbering as the project's packages; only the course differs, and
 * the section is 0.
 */
const inSpecialCases = (name: Text) => inProject(0, name, { course: SPECIAL_CASES });

/**
 * Most entries show one variation, in settings, parts or lesson, so that each can be tried by
 * itself. New ones are best added at the end, where they leave the existing ids as they are.
 */
export const packages: Package[] = [
  {
    module: inProject(
      LEARN,
      { en: 'Down the Ciliwung', id: 'Menyusuri Ciliwung' },
      {
        completion: finish,
        description: {
          en: '<p>Follow the Ciliwung for 120 kilometres. You can stop at any time and go on later, also on the train.</p>',
          id: '<p>Ikuti Ciliwung sepanjang 120 kilometer. Kamu bisa berhenti kapan saja dan melanjutkan nanti, juga di kereta.</p>',
        },
      },
    ),
    lesson: river,
    organizations: all,
    parts: [source(), city({ prerequisites: 'SPRING' }), mouth({ masteryScore: '80' }), words()],
  },
  {
    module: inProject(LEARN, { en: 'Water for Jakarta', id: 'Air untuk Jakarta' }),
    lesson: river,
    organizations: [
      { identifier: 'SHORT', title: { en: 'In ten minutes', id: 'Dalam sepuluh menit' } },
      { identifier: 'LONG', title: { en: 'For the curious', id: 'Untuk yang penasaran' } },
    ],
    parts: [
      city({ organization: 'SHORT' }),
      part('ALL', { en: 'The whole way', id: 'Seluruh perjalanan' }, undefined, {
        organization: 'LONG',
      }),
      source({ organization: 'LONG', parent: 'ALL' }),
      mouth({ organization: 'LONG', parent: 'ALL' }),
    ],
    settings: { popup: true, width: 640, height: 480 },
  },
  {
    module: inProject(JUDGE, { en: 'Test: how clean is it?', id: 'Ujian: seberapa bersih?' }),
    lesson: river,
    organizations: all,
    parts: [source()],
    settings: { maxattempt: 1, lastattemptlock: true, hidebrowse: true },
  },
  {
    module: inProject(LEARN, { en: 'Before the excursion', id: 'Sebelum kunjungan' }),
    lesson: river,
    organizations: all,
    parts: [source(), city()],
    settings: { auto: true },
  },
  {
    module: inSpecialCases({ en: 'A package to look at', id: 'Paket untuk dilihat' }),
    lesson: river,
    organizations: all,
    parts: [source(), city({ prerequisites: 'SPRING' })],
    settings: { cansavetrack: false },
  },
  {
    module: inSpecialCases({ en: 'A package that remembers a lot', id: 'Paket yang ingat banyak' }),
    lesson: { ...river, memory: 20_000 },
    organizations: all,
    parts: [source()],
    settings: { scormStandard: false, displaycoursestructure: false },
  },
  {
    module: inSpecialCases({ en: 'A package with a warning', id: 'Paket dengan peringatan' }),
    lesson: river,
    organizations: all,
    parts: [source()],
    warning: {
      en: 'This package opens on Monday, when everybody is back.',
      id: 'Paket ini dibuka hari Senin, ketika semua sudah kembali.',
    },
  },
  {
    module: inSpecialCases({ en: 'A package with nothing in it', id: 'Paket kosong' }),
    lesson: river,
    organizations: all,
    parts: [part('NOTHING', { en: 'Only a heading', id: 'Hanya judul' })],
  },
  {
    module: inSpecialCases({ en: 'A curious package', id: 'Paket yang ingin tahu' }),
    lesson: river,
    organizations: all,
    parts: [
      part('LOOK', { en: 'Looking around', id: 'Melihat-lihat' }, 'look.html', { isAsset: true }),
    ],
    settings: { skipview: true },
  },
  {
    module: inSpecialCases({ en: 'A package of another kind', id: 'Paket jenis lain' }),
    lesson: river,
    organizations: all,
    parts: [source()],
    settings: { version: 'SCORM_1.3' },
  },
  {
    module: inSpecialCases({ en: 'A course made of frames', id: 'Kursus dari bingkai' }),
    lesson: OLD_COURSE,
    organizations: all,
    parts: [part('WALK', { en: 'A walk', id: 'Berjalan-jalan' }, 'index.html')],
  },
];

/** Siti has used her one attempt at the test, and is through with what comes before the excursion. */
export function seedAttempts(now: number): Attempt[] {
  const begun = onEarlierDay(now, 3);
  // Builds the values of one part, all with the same time. Location '3' is the closing page of the
  // parts used here: two steps (0 and 1), the question (2), then the end.
  const done = (status: string, score: string) =>
    Object.fromEntries(
      Object.entries({
        'cmi.core.lesson_status': status,
        'cmi.core.score.raw': score,
        'cmi.core.lesson_location': '3',
        'cmi.core.total_time': '00:04:10',
        'cmi.core.exit': 'logout',
      }).map(([element, value]) => [element, { value, time: begun + 300 }]),
    );

  // Positions in packages: 2 is the test, whose maxattempt is 1, and 3 is "Before the excursion".
  // The second has two parts, so its attempt holds values under two part ids.
  return [2, 3].map((index) => {
    const { module, parts } = packages[index];

    return {
      scormid: module.instance,
      userid: 4,
      num: 1,
      key: `seed-${module.instance}`,
      begun,
      values: Object.fromEntries(parts.map(({ id }) => [id, done('completed', '100')])),
    };
  });
}
