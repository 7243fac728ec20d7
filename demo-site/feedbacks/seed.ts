import { createHash } from 'node:crypto';

import type { AddonModFeedbackAnswer } from '../../src/activities/feedback/feedback-rules.contract.ts';
import { ago, day, dueIn } from '../core/school-time.ts';
import type { Text } from '../core/text.ts';
import type { Module } from '../courses/seed.ts';
import { SPECIAL_CASES } from '../courses/special-cases.ts';
import { itemId, type Feedback, type Item, type Response } from './records.ts';

const t = (en: string, id: string): Text => ({ en, id });
const RIVER = 11;
const DISCUSS = 3;

const nextPage: Item = { typ: 'pagebreak' };
const radio = (name: Text, choices: Text[], rest: Partial<Item> = {}): Item => ({
  ...{ typ: 'multichoice', display: 'radio', name, choices },
  ...rest,
});

/** Three pages with every kind of question that needs no connection. */
const walk: Feedback = {
  id: 1,
  autonumbering: true,
  items: [
    {
      typ: 'label',
      content: t(
        '<p>On Saturday we walked from the sluice at Katulampa to the old bridge. Please tell us what to do better next time. It takes three minutes.</p>',
        '<p>Sabtu lalu kita berjalan dari pintu air Katulampa sampai jembatan tua. Ceritakan apa yang perlu diperbaiki. Hanya butuh tiga menit.</p>',
      ),
    },
    radio(
      t('How far did you get?', 'Sampai di mana kamu berjalan?'),
      [
        t('All the way to the bridge', 'Sampai ke jembatan'),
        t('I turned back earlier', 'Aku kembali lebih awal'),
      ],
      { isRequired: true },
    ),
    {
      typ: 'textfield',
      name: t('What did you carry the water samples in?', 'Sampel air dibawa dengan apa?'),
      length: 40,
    },
    nextPage,
    {
      typ: 'textfield',
      name: t('Where did you turn back, and why?', 'Di mana kamu kembali, dan mengapa?'),
      length: 120,
      isRequired: true,
      dependsOn: [1, 1],
    },
    {
      typ: 'multichoice',
      display: 'dropdown',
      name: t('Which stop was the best?', 'Perhentian mana yang paling bagus?'),
      choices: [
        t('The sluice', 'Pintu air'),
        t('The bamboo grove', 'Rumpun bambu'),
        t('The old bridge', 'Jembatan tua'),
      ],
    },
    {
      typ: 'multichoice',
      display: 'checkboxes',
      name: t('What did you see on the way?', 'Apa saja yang kamu lihat di jalan?'),
      choices: [
        t('A kingfisher', 'Burung raja udang'),
        t('Fish', 'Ikan'),
        t('Rubbish in the water', 'Sampah di air'),
        t('People who wash or fish', 'Orang mencuci atau memancing'),
      ],
    },
    nextPage,
    {
      typ: 'numeric',
      name: t(
        'How many kilometres should the next walk have?',
        'Berapa kilometer sebaiknya jalan berikutnya?',
      ),
      rangefrom: 1,
      rangeto: 12,
      isRequired: true,
    },
    {
      typ: 'textarea',
      name: t('What should we do differently?', 'Apa yang sebaiknya kita ubah?'),
    },
  ],
};

/** For two groups. Many haven't answered. */
const cleaning: Feedback = {
  id: 2,
  items: [
    radio(
      t('Can you come on Sunday?', 'Bisa datang hari Minggu?'),
      [t('Yes', 'Ya'), t('Only in the morning', 'Hanya pagi'), t('No', 'Tidak')],
      { isRequired: true },
    ),
    nextPage,
    {
      typ: 'multichoice',
      display: 'checkboxes',
      name: t('What can you bring?', 'Apa yang bisa kamu bawa?'),
      choices: [t('Gloves', 'Sarung tangan'), t('Sacks', 'Karung'), t('A rake', 'Garu')],
    },
  ],
};

/** Nobody learns who has written what, but only people may answer. */
const lessons: Feedback = {
  id: 3,
  isAnonymous: true,
  items: [
    radio(
      t('The project lessons are …', 'Pelajaran proyek ini …'),
      [t('too fast', 'terlalu cepat'), t('just right', 'pas'), t('too slow', 'terlalu lambat')],
      { isRequired: true },
    ),
    nextPage,
    {
      typ: 'textarea',
      name: t(
        'What would you never say to your teacher’s face?',
        'Apa yang tidak berani kamu katakan langsung kepada guru?',
      ),
    },
    { typ: 'captcha', name: t('Are you a person?', 'Apakah kamu manusia?'), isRequired: true },
  ],
};

const word: Feedback = {
  id: 4,
  isRepeatable: true,
  isPublished: true,
  afterwards: t(
    '<p>Thank you! On Friday, all words together become a <strong>poem</strong>.</p>',
    '<p>Terima kasih! Hari Jumat, semua kata ini menjadi sebuah <strong>puisi</strong>.</p>',
  ),
  next: '/mod/lesson/view.php?id=1300',
  items: [
    {
      typ: 'textfield',
      name: t('One word for our river', 'Satu kata untuk sungai kita'),
      length: 20,
      isRequired: true,
    },
  ],
};

export const seedFeedbacks = (now: number): Feedback[] =>
  structuredClone([
    walk,
    cleaning,
    lessons,
    word,
    { id: 5, items: [] },
    { id: 6, items: cleaning.items, timeclose: dueIn(now, -10) },
  ]);

const module = (instance: number, name: Text, rest: Partial<Module> = {}): Module => ({
  ...{ id: 1899 + instance, course: RIVER, section: DISCUSS, modname: 'feedback', instance, name },
  completion: [{ rule: 'submit', description: t('Give your feedback', 'Beri umpan balik') }],
  ...rest,
});

export const feedbackModules = (oddSection: number): Module[] => [
  module(1, t('After the walk along the river', 'Setelah jalan menyusuri sungai')),
  module(2, t('Clean-up day: who does what?', 'Hari bersih-bersih: siapa melakukan apa?'), {
    groups: 'separate',
  }),
  module(3, t('Honestly: our lessons', 'Jujur saja: pelajaran kita')),
  module(4, t('One word', 'Satu kata')),
  module(5, t('A feedback without questions', 'Umpan balik tanpa pertanyaan'), {
    ...{ course: SPECIAL_CASES, section: oddSection },
  }),
  module(6, t('A feedback that has closed', 'Umpan balik yang sudah ditutup'), {
    ...{ course: SPECIAL_CASES, section: oddSection },
    dates: [{ label: t('Closed:', 'Ditutup:'), day: -10 }],
  }),
];

export const oddSection = { name: t('Odd feedbacks', 'Umpan balik yang aneh') };

const containers = ['A jar', 'Botol bekas', 'Two bottles', 'Toples selai', 'Termos'];
/** By the ids of who has written them, from 20. */
const reasons = ['At the bamboo grove. My shoe broke.', 'Di warung kopi. Hujan deras!'];
const wishes = [
  'Start earlier. At eleven it was too hot.',
  'Bawa air minum lebih banyak.',
  '',
  'More time at the bridge, and less talking.',
  'Kelompoknya lebih kecil saja, jadi semua bisa melihat.',
  'Nothing! It was the best Saturday of the year.',
  '',
  'Tolong bawa teropong untuk melihat burung.',
  'A map for each group.',
];
const secrets = [
  'Kadang saya tidak mengerti, tapi malu bertanya.',
  'You speak too softly in the last row.',
  'Soal latihannya bagus, tapi terlalu banyak.',
  'I copy the tables from my friend.',
  'Tolong jangan tunjuk saya terus.',
];
const words = ['Brown', 'Rumah', 'Tired', 'Sabar', 'Alive'];

/** What the classes have answered so far. */
export function seedResponses(now: number): Response[] {
  const response = (
    { id: feedback, isAnonymous }: Feedback,
    userid: number,
    given: [index: number, answer: AddonModFeedbackAnswer][],
    isCompleted = true,
  ): Response => ({
    key: createHash('sha1').update(`${feedback} ${userid}`).digest('hex'),
    feedback,
    userid: isAnonymous ? undefined : userid,
    answers: Object.fromEntries(
      given
        .filter(([, answer]) => answer !== '')
        .map(([index, answer]) => [itemId(feedback, index), answer]),
    ),
    page: isCompleted ? 0 : 1,
    ...(isCompleted && { completed: isAnonymous ? 0 : ago(now, (userid % 7) * day + userid * 60) }),
  });
  const several = (number: number, choices: number) =>
    Array.from({ length: choices }, (_, index) => String(index + 1)).filter(
      (_, index) => (number >> index) % 2,
    );
  const people = (from: number, to: number) =>
    Array.from({ length: to - from + 1 }, (_, index) => from + index);

  return [
    ...people(20, 31).map((id) => {
      const reason = id % 5 ? '' : (reasons[(id - 20) / 5] ?? 'Sakit perut.');
      return response(walk, id, [
        [1, reason ? '2' : '1'],
        [2, containers[id % containers.length]],
        [4, reason],
        [5, String(1 + (((id * 5) % 7) % 3))],
        [6, several(id, 4)],
        [8, 4 + ((id * 3) % 5)],
        [9, wishes[id - 20] ?? ''],
      ]);
    }),
    ...people(20, 34).map((id) =>
      response(cleaning, id, [
        [0, String(1 + (id % 3))],
        [2, several(id, 3)],
      ]),
    ),
    ...[35, 36, 60, 61].map((id) => response(cleaning, id, [[0, '1']], false)),
    ...people(20, 29).map((id) =>
      response(lessons, id, [
        [0, String(1 + (((id * 3) % 4) % 3))],
        [2, id % 2 ? secrets[id % secrets.length] : ''],
      ]),
    ),
    ...words.map((text, index) => response(word, 20 + index, [[0, text]])),
  ];
}
