/*
 * Builds the quizzes of the demo site, the course modules that lead to them and some attempts in
 * different states. `samples` lists them with their module data inside; `seedQuizzes` splits each
 * into a module and a quiz and numbers both by position. The attempts then refer to quizzes by
 * that position, so a sample put in between or moved shifts ids and sends the attempts below to
 * other quizzes. Times are reckoned from the site's `now`, so that what is open or overdue stays
 * so whenever the site starts.
 */
import { day, dueIn, onEarlierDay, opensIn } from '../core/school-time.ts';
import type { Text } from '../core/text.ts';
import { begin, finish, type Attempt, type Quiz } from './attempts.ts';
import type { DemoSite } from '../core/site.ts';
import type { Question } from './questions.ts';
import { beginReport, riverQuizzes } from './river.ts';
import type { Module } from '../courses/seed.ts';
import { SPECIAL_CASES, specialStudent } from '../courses/special-cases.ts';

/**
 * A quiz as it is written down here: the id comes from its position, and a missing behaviour is
 * filled in by `seedQuizzes`. Of the module just the name is required.
 */
type Sample = Omit<Quiz, 'id' | 'behaviour'> & {
  behaviour?: Quiz['behaviour'];
  module: Pick<Module, 'name'> & Partial<Module>;
};

/**
 * Makes the attempts outside the course of special cases.
 */
const student = 4;
const t = (en: string, id: string): Text => ({ en, id });
const submitIt = { rule: 'submit', description: t('Submit an attempt', 'Mengirim jawaban') };

const roots: Question = {
  type: 'multichoice',
  text: t(
    '<p>Why do many mangroves have roots that grow <em>up</em> out of the mud?</p>',
    '<p>Mengapa banyak bakau mempunyai akar yang tumbuh <em>ke atas</em> dari lumpur?</p>',
  ),
  options: [
    { text: t('To breathe', 'Untuk bernapas'), right: true },
    { text: t('To catch insects', 'Untuk menangkap serangga') },
    { text: t('To warn ships', 'Untuk memperingatkan kapal') },
  ],
  feedback: t('There is hardly any air in the mud.', 'Di dalam lumpur hampir tidak ada udara.'),
};
/**
 * Two options are right, so each is worth half. Fiddler crabs along with camels give (1 - 1) / 2 =
 * 0.
 */
const animals: Question = {
  type: 'multichoice',
  several: true,
  marks: 2,
  text: t(
    '<p>Which of these animals live in the mangroves of Muara Angke?</p>',
    '<p>Hewan mana yang hidup di hutan bakau Muara Angke?</p>',
  ),
  options: [
    { text: t('Fiddler crabs', 'Kepiting biola'), right: true },
    { text: t('Mudskippers', 'Ikan gelodok'), right: true },
    { text: t('Polar bears', 'Beruang kutub') },
    { text: t('Camels', 'Unta') },
  ],
};
const salt: Question = {
  type: 'truefalse',
  right: true,
  text: t(
    '<p>Some mangroves push salt out through their leaves.</p>',
    '<p>Beberapa bakau mengeluarkan garam lewat daunnya.</p>',
  ),
};
/**
 * Either spelling will do, and `judge` ignores capitals.
 */
const genus: Question = {
  type: 'shortanswer',
  right: ['Rhizophora', 'Rizofora'],
  text: t(
    '<p>What is the genus with the long stilt roots called?</p>',
    '<p>Apa nama genus yang berakar tunjang panjang?</p>',
  ),
};
/**
 * 50 / 4 = 12.5, and the tolerance lets 12.4 to 12.6 pass.
 */
const crabs: Question = {
  type: 'numerical',
  right: 12.5,
  tolerance: 0.1,
  text: t(
    '<p>We counted 50 crabs on 4 m². How many are that on one square metre?</p>',
    '<p>Kita menghitung 50 kepiting di 4 m². Berapa ekor per meter persegi?</p>',
  ),
};
/**
 * Gives no marks but takes a slot of its own, which the answers in `seedQuizzes` have to count.
 */
const map: Question = {
  type: 'description',
  text: t(
    '<p>The next questions are about our trip to <strong>Muara Angke</strong>. You may use your notes.</p>',
    '<p>Soal berikutnya tentang kunjungan kita ke <strong>Muara Angke</strong>. Catatan boleh dibuka.</p>',
  ),
};
const essay: Question = {
  type: 'essay',
  marks: 5,
  text: t(
    '<p>What would happen to the coast without its mangroves?</p>',
    '<p>Apa yang terjadi pada pantai tanpa hutan bakau?</p>',
  ),
};
const report: Question = {
  type: 'essay',
  format: 'editor',
  files: 2,
  marks: 5,
  text: t(
    '<p>Describe one animal that you saw. Add a photo or a drawing if you like.</p>',
    '<p>Gambarkan satu hewan yang kamu lihat. Boleh menambahkan foto atau gambar.</p>',
  ),
};
/**
 * There is no text to type, so `isAnswered` goes by the number in `attachments`.
 */
const photos: Question = {
  type: 'essay',
  format: 'none',
  files: 3,
  requiredFiles: 2,
  marks: 2,
  text: t(
    '<p>Take two photos of plants from the window of the bus.</p>',
    '<p>Ambil dua foto tumbuhan dari jendela bus.</p>',
  ),
};

/** Sums, for quizzes that only have to be long. */
const sum = (number: number): Question => {
  // The remainders keep the sums small and varied: `one` runs from 3 to 9, `other` from 2 to 6.
  // Number 1 gives 4 and 3, number 2 gives 5 and 4.
  const [one, other] = [3 + (number % 7), 2 + (number % 5)];

  // Odd numbers ask for a product, as 4 * 3 = 12 for number 1. Even ones offer 8, 10 and 12 legs
  // for each crab: number 2 has the options 40, 50 and 60, and 50 is right.
  return number % 2
    ? {
        type: 'numerical',
        right: one * other,
        text: t(
          `<p>${one} crabs have ${other} snails each for lunch. How many snails is that?</p>`,
          `<p>${one} kepiting makan siang masing-masing ${other} siput. Berapa siput semuanya?</p>`,
        ),
      }
    : {
        type: 'multichoice',
        text: t(
          `<p>How many legs do ${one} crabs have? Claws count.</p>`,
          `<p>Berapa kaki ${one} kepiting? Capit ikut dihitung.</p>`,
        ),
        options: [8, 10, 12].map((legs) => ({ text: String(legs * one), right: legs === 10 })),
      };
};
/**
 * Numbers run on from page to page and begin with 1. With 12 pages of 5, the last place is 11 * 5
 * + 4 + 1 = 60.
 */
const sums = (pages: number, perPage: number) =>
  Array.from({ length: pages }, (_, page) =>
    Array.from({ length: perPage }, (_, place) => sum(page * perPage + place + 1)),
  );

const remarks = [
  { from: 0.8, text: t('<p>Excellent!</p>', '<p>Hebat!</p>') },
  { from: 0, text: t('<p>Read chapter 3 again.</p>', '<p>Baca lagi bab 3.</p>') },
];

/** Their place in the gradebook of Biology 11. */
const SHORT_TESTS = 28;
/** The section for quizzes among the special cases. */
export const quizzesSection = { name: t('Odd quizzes', 'Kuis yang tidak biasa') };

/**
 * The order matters: `seedQuizzes` takes positions 0, 11, 12, 16 and 18 for its attempts. New
 * samples can go to the very end without moving them. The odd cases get the special course and the
 * given section unless their module says otherwise; the first five name no course and get the
 * default one.
 */
const samples = (now: number, section: number): Sample[] => [
  {
    module: {
      section: 1,
      name: t('Mangroves: what do you know?', 'Bakau: apa yang kamu tahu?'),
      description: t(
        '<p>For practice, as often as you like. Your best attempt counts.</p>',
        '<p>Untuk latihan, boleh diulang sesukamu. Nilai terbaik yang dihitung.</p>',
      ),
      completion: [submitIt],
      grading: { grade: 10 },
      gradeCategory: SHORT_TESTS,
    },
    pages: [
      [roots, animals, salt],
      [map, genus, crabs],
    ],
    remarks,
  },
  {
    module: {
      section: 1,
      name: t('Check yourself: roots and salt', 'Periksa dirimu: akar dan garam'),
    },
    behaviour: 'immediatefeedback',
    pages: [[roots, salt], [genus]],
  },
  {
    module: {
      section: 2,
      name: t('Quiz for the bus ride', 'Kuis untuk di bus'),
      description: t(
        '<p>Start it at school. It also works where there is no signal, and is sent when you are back.</p>',
        '<p>Mulailah di sekolah. Kuis ini juga bisa dikerjakan tanpa sinyal, dan dikirim setelah kembali.</p>',
      ),
    },
    isOffline: true,
    pages: [
      [roots, salt],
      [genus, crabs],
      [essay, photos],
    ],
  },
  {
    module: {
      section: 2,
      name: t('Chapter test', 'Ulangan bab'),
      description: t(
        '<p>Your teacher tells you the password at the beginning of the lesson.</p>',
        '<p>Kata sandi diberitahukan guru di awal pelajaran.</p>',
      ),
      grading: { grade: 100 },
      gradeCategory: SHORT_TESTS,
    },
    password: 'avicennia',
    timelimit: 1800,
    maxattempts: 1,
    pages: [
      [roots, animals],
      [essay, report],
    ],
  },
  {
    module: {
      section: 2,
      name: t('60 questions before the exam', '60 soal sebelum ujian'),
      dates: [{ label: t('Closes:', 'Ditutup:'), day: 20 }],
    },
    timeclose: dueIn(now, 20),
    isOffline: true,
    pages: sums(12, 5),
  },
  // Odd cases stand in a course of their own.
  ...[
    {
      module: { name: t('One page after the other', 'Halaman demi halaman') },
      isSequential: true,
      pages: [[roots], [salt], [genus]],
    },
    {
      module: { name: t('20 seconds', '20 detik') },
      timelimit: 20,
      pages: [[genus, salt], [crabs]],
    },
    {
      module: { name: t('20 seconds, and time to submit', '20 detik, dan waktu untuk mengirim') },
      timelimit: 20,
      graceperiod: 3600,
      pages: [[genus, salt], [crabs]],
    },
    {
      module: { name: t('With a drawing', 'Dengan gambar') },
      pages: [
        [roots, { type: 'drawing', text: t('<p>Draw a crab.</p>', '<p>Gambarlah kepiting.</p>') }],
      ] satisfies Question[][],
    },
    {
      module: { name: t('Only a drawing', 'Hanya gambar') },
      pages: [
        [{ type: 'drawing', text: t('<p>Draw a crab.</p>', '<p>Gambarlah kepiting.</p>') }],
      ] satisfies Question[][],
    },
    { module: { name: t('A quiz without questions', 'Kuis tanpa soal') }, pages: [] },
    {
      module: { name: t('Done, and not to be seen', 'Selesai, dan tidak bisa dilihat') },
      maxattempts: 1,
      review: 'never' as const,
      pages: [[roots, salt]],
    },
    {
      module: { name: t('Forgotten to submit', 'Lupa dikirim') },
      timelimit: 600,
      graceperiod: 30 * day,
      pages: [[roots], [salt]],
    },
    {
      module: { name: t('Only with the exam browser', 'Hanya dengan peramban ujian') },
      otherRules: ['exambrowser'],
      pages: [[roots]],
    },
    {
      module: { name: t('A way of judging that is new', 'Cara penilaian yang baru') },
      behaviour: 'adaptivehints' as const,
      pages: [[roots]],
    },
    {
      module: { name: t('Opens tomorrow', 'Dibuka besok') },
      timeopen: opensIn(now, 1),
      pages: [[roots]],
    },
    {
      module: { name: t('Answers once it has closed', 'Jawaban setelah ditutup') },
      timeclose: dueIn(now, 1),
      review: 'later' as const,
      pages: [[roots, salt]],
    },
  ].map((sample) => ({ ...sample, module: { course: SPECIAL_CASES, section, ...sample.module } })),
  ...riverQuizzes,
];

/** The quizzes, and what the student has done of them. */
export function seedQuizzes(
  site: DemoSite,
  section: number,
): {
  /**
   * Stands at the same index as its quiz, and its `instance` is the quiz's id.
   */
  modules: Module[];
  quizzes: Quiz[];
  /**
   * Some are finished, one is overdue and one is still being written.
   */
  attempts: Attempt[];
} {
  const { now } = site;
  const modules: Module[] = [];
  // Besides returning the quiz, each round pushes its module, which keeps the two lists in step.
  // Quiz ids count from 1 and module ids from 1100. The sample's own module data is spread last,
  // so a `course` or `section` given there wins over the defaults.
  const quizzes = samples(now, section).map(({ module, ...quiz }, index): Quiz => {
    const id = index + 1;
    modules.push({
      course: 2,
      section: 1,
      id: 1100 + index,
      modname: 'quiz',
      instance: id,
      ...module,
    });

    // The defaults stand before the sample so that it can replace them, and the id stands after
    // it.
    return { behaviour: 'deferredfeedback', autosaveperiod: 30, ...quiz, id };
  });

  const attempts: Attempt[] = [];
  // Begins an attempt and puts answers into it, by slot. Slots count from 1 across the pages. The
  // attempt is left open: callers finish it or set its state themselves.
  const add = (index: number, daysAgo: number, answers: Record<number, Record<string, string>>) => {
    const time = onEarlierDay(now, daysAgo);
    // Counts the earlier attempts at this quiz, whoever made them, so the first gets 1. That works
    // as long as one person attempts each quiz here.
    const number = attempts.filter(({ quiz }) => quiz === index + 1).length + 1;
    // Attempts at odd cases belong to the special student, others to the usual one.
    const person = modules[index].course === SPECIAL_CASES ? specialStudent.id : student;
    const attempt = begin(quizzes[index], person, attempts.length + 1, number, time);
    // Object.entries turns the slots into strings, hence the Number below. Each answer is dated a
    // minute after the beginning.
    for (const [slot, values] of Object.entries(answers)) {
      attempt.responses[Number(slot)] = { answers: values, sequenceCheck: 2, time: time + 60 };
    }
    attempts.push(attempt);

    // It is the same object as in the list, so what callers change in it afterwards is kept.
    return attempt;
  };
  // Slot 4 is the description, so `genus` is 5, and `crabs` in slot 6 stays empty. `judge` gives
  // `roots` 1, `animals` (1 - 1) / 2 = 0, `salt` 0 as "0" means false, and `genus` 1.
  const first = add(0, 6, {
    1: { answer: '0' },
    2: { choice0: '1', choice1: '0', choice2: '0', choice3: '1' },
    3: { answer: '0' },
    5: { answer: 'rhizophora' },
  });
  finish(first, first.timestart + 412);
  // Both answers are right, but this quiz has `review` set to never.
  const unseen = add(11, 3, { 1: { answer: '0' }, 2: { answer: '1' } });
  finish(unseen, unseen.timestart + 95);
  // Made yesterday at a quiz that closes tomorrow and shows its review later, so the attempt is
  // finished while the quiz is still open.
  const early = add(16, 1, { 1: { answer: '0' }, 2: { answer: '0' } });
  finish(early, early.timestart + 120);
  // Begun two days ago with a limit of 600 seconds and never finished. The 30 days of grace aren't
  // over, so it can still be overdue rather than lost.
  add(12, 2, { 1: { answer: '0' } }).state = 'overdue';
  // Position 18 is the report of the river project. It isn't among the special cases, so `add`
  // gives it to `student`, the same person whose draft `beginReport` saves.
  add(18, 1, {}).responses[1] = beginReport(site, student);

  return { modules, quizzes, attempts };
}
