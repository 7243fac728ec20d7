import { WORKSHOP_PHASES } from '../../src/activities/workshop/workshop.contract.ts';
import { dueIn } from '../core/school-time.ts';
import type { Module, Section } from '../courses/seed.ts';
import { SPECIAL_CASES, specialStudent } from '../courses/special-cases.ts';
import type { Aspect, Workshop } from './data.ts';

const { setup, submission, assessment, evaluation, closed } = WORKSHOP_PHASES;
const t = (en: string, id: string) => ({ en, id });

const aspect = (
  id: number,
  description: { en: string; id: string },
  more: Partial<Aspect>,
): Aspect => ({
  id,
  description: t(`<p>${description.en}</p>`, `<p>${description.id}</p>`),
  weight: 1,
  ...more,
});

const rubric: Aspect[] = [
  aspect(1, t('Does the poster say one thing?', 'Apakah poster ini menyampaikan satu hal?'), {
    levels: [
      {
        grade: 0,
        definition: t('I don’t see what it is about', 'Saya tidak tahu ini tentang apa'),
      },
      { grade: 1, definition: t('It says several things at once', 'Ada beberapa hal sekaligus') },
      { grade: 3, definition: t('One glance is enough', 'Sekali lihat langsung paham') },
    ],
  }),
  aspect(2, t('Are its facts right?', 'Apakah faktanya benar?'), {
    levels: [
      { grade: 0, definition: t('Something is wrong', 'Ada yang salah') },
      { grade: 1, definition: t('I can’t tell where they are from', 'Sumbernya tidak jelas') },
      {
        grade: 2,
        definition: t('They are, and I know their source', 'Benar, dan sumbernya jelas'),
      },
    ],
  }),
];

const points: Aspect[] = [
  aspect(3, t('It can be read in ten seconds.', 'Bisa dibaca dalam sepuluh detik.'), { grade: 10 }),
  aspect(4, t('It is true.', 'Isinya benar.'), { grade: 10, weight: 2 }),
  aspect(5, t('I would stop here.', 'Saya akan berhenti di sini.'), {
    scale: t('No,Perhaps,Gladly', 'Tidak,Mungkin,Dengan senang hati'),
  }),
];

const yesNo = (id: number, en: string, idText: string, weight = 1) =>
  aspect(id, t(en, idText), { weight, grade0: t('No', 'Tidak'), grade1: t('Yes', 'Ya') });

const fieldBook: Aspect[] = [
  yesNo(6, 'Are date, time and place there?', 'Apakah ada tanggal, waktu, dan tempat?'),
  yesNo(7, 'Is it without opinions?', 'Apakah tanpa pendapat?', 2),
  yesNo(8, 'Could you find the place again?', 'Bisakah tempatnya ditemukan lagi?'),
];

const words: Aspect[] = [
  aspect(9, t('What would you answer as the mayor?', 'Apa jawabanmu sebagai wali kota?'), {}),
  aspect(10, t('Which sentence is the best one?', 'Kalimat mana yang paling baik?'), {}),
];

const usual = {
  nattachments: 2,
  grade: 80,
  gradinggrade: 20,
  instructreviewers: t(
    '<p>Say first what you like. Then say what would help.</p>',
    '<p>Katakan dulu apa yang kamu suka. Lalu apa yang bisa membantu.</p>',
  ),
};

export const oddSection: Section = {
  name: t('Workshops out of the ordinary', 'Lokakarya yang tidak biasa'),
};

const module = (instance: number, course: number, name: Module['name']): Module => ({
  id: 1200 + (course === SPECIAL_CASES ? instance : instance - 1),
  course,
  section: 4,
  modname: 'workshop',
  instance,
  name,
  grading: { grade: 80 },
  moreGrading: [{ name: t('Assessing others', 'Menilai teman'), grade: 20 }],
  ...(course !== SPECIAL_CASES && {
    groups: 'visible',
    completion: [{ rule: 'submit', description: t('Hand in your work', 'Kumpulkan karya') }],
  }),
});

export const modules: Module[] = [
  module(1, 11, t('A poster for the river', 'Poster untuk sungai')),
  module(2, 11, t('Signs along the path', 'Papan di sepanjang jalan')),
  module(3, 11, t('River haiku', 'Haiku sungai')),
  module(4, 11, t('A film from the bank', 'Film dari tepi sungai')),
  module(5, 11, t('A page of your field book', 'Satu halaman buku lapangan')),
  module(6, 11, t('A letter to the mayor', 'Surat untuk wali kota')),
  module(
    11,
    SPECIAL_CASES,
    t('Assessed in a way that no app knows', 'Dinilai dengan cara yang tidak dikenal aplikasi'),
  ),
  module(12, SPECIAL_CASES, t('Somebody may only set weights', 'Hanya boleh mengatur bobot')),
  module(13, SPECIAL_CASES, t('Somebody may only set grades', 'Hanya boleh mengatur nilai')),
  module(
    14,
    SPECIAL_CASES,
    t('A workshop that takes nothing', 'Lokakarya yang tidak menerima apa pun'),
  ),
];

export const seedWorkshops = (now: number): Workshop[] => [
  {
    ...usual,
    id: 1,
    phase: assessment,
    strategy: 'rubric',
    aspects: rubric,
    text: 1,
    file: 1,
    feedback: 2,
    assessmentend: dueIn(now, 6),
    instructauthors: t(
      '<p>Make a poster for the footbridge. A drawing, a photo or an idea in words is enough.</p>',
      '<p>Buatlah poster untuk jembatan. Gambar, foto, atau ide dalam kata-kata sudah cukup.</p>',
    ),
  },
  {
    ...usual,
    id: 2,
    phase: submission,
    strategy: 'accumulative',
    aspects: points,
    text: 2,
    file: 1,
    feedback: 1,
    feedbackfiles: 1,
    submissionend: dueIn(now, 4),
    instructauthors: t(
      '<p>Write a sign for one place on the path along the river. <strong>At most 40 words.</strong></p>',
      '<p>Tulis sebuah papan untuk satu tempat di jalan tepi sungai. <strong>Paling banyak 40 kata.</strong></p>',
    ),
  },
  {
    ...usual,
    id: 3,
    phase: closed,
    strategy: 'accumulative',
    aspects: points,
    text: 2,
    file: 0,
    feedback: 1,
    instructauthors: t('<p>Three lines about the river.</p>', '<p>Tiga baris tentang sungai.</p>'),
    conclusion: t(
      '<p>Three of your poems will hang in the library. Those that surprised us had one thing in common: they show something, and explain nothing.</p>',
      '<p>Tiga puisi kalian akan dipajang di perpustakaan. Yang mengejutkan punya satu kesamaan: menunjukkan sesuatu, dan tidak menjelaskan apa pun.</p>',
    ),
  },
  {
    ...usual,
    id: 4,
    phase: setup,
    strategy: 'rubric',
    aspects: rubric,
    text: 0,
    file: 2,
    filetypes: 'video',
    feedback: 1,
    instructauthors: t('<p>One minute, one place.</p>', '<p>Satu menit, satu tempat.</p>'),
  },
  {
    ...usual,
    id: 5,
    phase: evaluation,
    strategy: 'numerrors',
    aspects: fieldBook,
    errorGrades: [75, 50, 25, 0],
    text: 2,
    file: 1,
    feedback: 1,
    instructauthors: t(
      '<p>Copy one page of your field book.</p>',
      '<p>Salin satu halaman buku lapanganmu.</p>',
    ),
  },
  {
    ...usual,
    id: 6,
    phase: assessment,
    strategy: 'comments',
    aspects: words,
    text: 2,
    file: 0,
    feedback: 0,
    instructauthors: t(
      '<p>What should change along the river? Ask for one thing.</p>',
      '<p>Apa yang harus berubah di tepi sungai? Minta satu hal saja.</p>',
    ),
  },
  ...[11, 12, 13, 14].map((id): Workshop => {
    const assistant = { 12: 'allocate', 13: 'override' }[id] as 'allocate' | 'override' | undefined;

    return {
      ...usual,
      id,
      phase: { 11: assessment, 14: submission }[id] ?? evaluation,
      strategy: id === 11 ? 'holistic' : 'numerrors',
      aspects: fieldBook,
      errorGrades: [75, 50, 25, 0],
      text: id === 14 ? 0 : 1,
      file: id === 14 ? 0 : 1,
      feedback: 1,
      instructauthors: '',
      ...(assistant && { assistants: { [specialStudent.id]: assistant } }),
    };
  }),
];

/** Who has handed in something, by workshop, and who has assessed what they had to; the others haven't begun. */
export const seedPeople: Record<number, { submitted: number[]; idle: number[] }> = {
  1: { submitted: [4, 20, 5, 21, 22, 6, 23], idle: [4, 5, 6, 23] },
  2: { submitted: [5, 24], idle: [] },
  3: { submitted: [4, 5, 25, 26, 6, 27], idle: [] },
  5: { submitted: [4, 28, 5, 29, 30], idle: [5] },
  6: { submitted: [4, 31, 5, 32], idle: [4, 5, 32] },
  11: { submitted: [specialStudent.id, 20, 21], idle: [specialStudent.id, 20, 21] },
  12: { submitted: [20, 21, 22], idle: [22] },
  13: { submitted: [20, 21, 22], idle: [22] },
};
