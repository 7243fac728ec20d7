/*
 * Holds the surveys, the modules that show them in course 2, and an answer given before the start.
 * `group` expands a heading and its statements into flat questions that refer back by `parent`.
 * Surveys and modules are tied by number: the `instance` of a module is the `id` of a survey.
 * These values are shared, so the feature clones the modules and answers for each site.
 */
import type { Text } from '../core/text.ts';
import type { Module } from '../courses/seed.ts';

export interface SurveyQuestion {
  /**
   * Part of the field names in answers, as in "q40", so it has to be unique within its survey.
   */
  id: number;
  /**
   * The id of the heading, or 0 outside a group.
   */
  parent: number;
  /**
   * On a heading it tells which fields its members need: 1 for `q`, 2 for `qP`, 3 for both.
   * Outside groups, 0 is a free text and 1 a choice among `options`.
   */
  type: number;
  text: Text;
  intro?: Text;
  /** With commas between them. */
  options?: Text;
  /**
   * Makes no difference for members of a group, which have to be answered in any case.
   */
  required?: boolean;
}

export interface Survey {
  id: number;
  questions: SurveyQuestion[];
}

/**
 * Both languages need the same five options in the same order, because answers hold the position:
 * "3" is Sometimes and Kadang.
 */
const howOften: Text = {
  en: 'Never,Seldom,Sometimes,Often,Always',
  id: 'Tidak pernah,Jarang,Kadang,Sering,Selalu',
};

/** Numbers the questions of a group after it: 10, 11, 12 … */
const group = (
  id: number,
  {
    questions,
    ...heading
  }: Pick<SurveyQuestion, 'type' | 'text' | 'intro'> & { questions: Text[] },
): SurveyQuestion[] => [
  { id, parent: 0, options: howOften, ...heading },
  ...questions.map((text, index) => ({
    id: id + index + 1,
    parent: id,
    type: 1,
    text,
    options: howOften,
  })),
];

/**
 * Groups start ten apart because their members take the ids that follow: the one at 10 has three
 * statements and fills 10 to 13. More than nine statements would run into the next group.
 */
export const surveys: Survey[] = [
  {
    id: 1,
    questions: [
      ...group(10, {
        type: 1,
        text: { en: 'In the mangroves', id: 'Di hutan bakau' },
        intro: {
          en: '<p>Think of our last three visits.</p>',
          id: '<p>Ingat tiga kunjungan terakhir kita.</p>',
        },
        questions: [
          { en: 'I knew what to look for.', id: 'Saya tahu apa yang harus diamati.' },
          { en: 'There was enough time to draw.', id: 'Waktu untuk menggambar cukup.' },
          {
            en: 'Somebody in my group explained things to me.',
            id: 'Teman sekelompok membantu menjelaskan.',
          },
        ],
      }),
      ...group(20, {
        type: 3,
        text: { en: 'In the laboratory', id: 'Di laboratorium' },
        intro: {
          en: '<p>Tell how you would like it, and how it was.</p>',
          id: '<p>Ceritakan yang Anda inginkan, dan kenyataannya.</p>',
        },
        questions: [
          {
            en: 'we try things out before we read about them.',
            id: 'kita mencoba dulu sebelum membaca.',
          },
          { en: 'everybody has a task.', id: 'setiap orang punya tugas.' },
        ],
      }),
      ...group(30, {
        type: 2,
        text: { en: 'Next time I would like …', id: 'Lain kali saya ingin …' },
        questions: [
          { en: 'to go out when it rains, too', id: 'tetap pergi saat hujan' },
          { en: 'to choose my own question', id: 'memilih pertanyaan sendiri' },
        ],
      }),
      {
        id: 40,
        parent: 0,
        type: 1,
        text: {
          en: 'How long did the last report take you?',
          id: 'Berapa lama Anda mengerjakan laporan terakhir?',
        },
        options: {
          en: 'Less than an hour,One to two hours,Three hours or more',
          id: 'Kurang dari satu jam,Satu sampai dua jam,Tiga jam atau lebih',
        },
        required: true,
      },
      {
        id: 41,
        parent: 0,
        type: 1,
        text: { en: 'Where did you write it?', id: 'Di mana Anda mengerjakannya?' },
        options: { en: 'At school,At home,On the way', id: 'Di sekolah,Di rumah,Di perjalanan' },
      },
      {
        id: 42,
        parent: 0,
        type: 0,
        text: { en: 'What else should we know?', id: 'Apa lagi yang perlu kami ketahui?' },
      },
    ],
  },
  {
    id: 2,
    questions: [
      {
        id: 50,
        parent: 0,
        type: 1,
        text: { en: 'How did you get to school today?', id: 'Naik apa ke sekolah hari ini?' },
        options: { en: 'On foot,By bus,By motorbike', id: 'Jalan kaki,Bus,Sepeda motor' },
        required: true,
      },
    ],
  },
  {
    id: 3,
    questions: [
      {
        id: 60,
        parent: 0,
        type: 0,
        text: {
          en: 'Your advice to next year’s class',
          id: 'Saran Anda untuk kelas tahun depan',
        },
        required: true,
      },
    ],
  },
];

/** Who has answered at the start, and what. */
export const surveyAnswers = [{ surveyid: 2, userid: 4, answers: { q50: '2' } }];

/**
 * `submit` is the condition that `mod_survey_submit_answers` meets, so the two names have to
 * agree.
 */
const answer = [{ rule: 'submit', description: { en: 'Send your answers', id: 'Kirim jawaban' } }];

/**
 * One module for each survey. Only the first has a completion rule; the second is already answered
 * at the start by user 4.
 */
export const surveyModules: Module[] = [
  {
    id: 2200,
    course: 2,
    section: 1,
    modname: 'survey',
    instance: 1,
    name: { en: 'How do we work together?', id: 'Bagaimana kita bekerja bersama?' },
    description: {
      en: '<p>Your names aren’t kept with the answers.</p>',
      id: '<p>Jawaban disimpan tanpa nama.</p>',
    },
    completion: answer,
  },
  {
    id: 2201,
    course: 2,
    section: 2,
    modname: 'survey',
    instance: 2,
    name: { en: 'The way to school', id: 'Perjalanan ke sekolah' },
  },
  {
    id: 2202,
    course: 2,
    section: 2,
    modname: 'survey',
    instance: 3,
    name: { en: 'One piece of advice', id: 'Satu saran' },
  },
];
