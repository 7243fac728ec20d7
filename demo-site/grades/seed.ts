import type { Text } from '../core/text.ts';

type Words = [en: string, id: string];

/** A part of a course's gradebook. What counts in it is added up by weight. */
export interface GradeCategory {
  id: number;
  course: number;
  /** The category around it; the course itself when absent. */
  parent?: number;
  name: Text;
  /** Its share in what is around it, beside the others there. */
  weight: number;
}

/** Something that is graded outside the activities, such as a test on paper. */
export interface ManualItem {
  id: number;
  course: number;
  category?: number;
  name: Text;
  maximum?: number;
  /** Words in place of points, the lowest first. */
  scale?: Text[];
  weight?: number;
  /** The points from which it is passed. */
  pass?: number;
  /** Only teachers see it. */
  hidden?: boolean;
}

/** What a course's table of grades tells beside names and grades. */
export const gradeColumns: Record<number, string[]> = {
  2: [
    'weight',
    'grade',
    'range',
    'percentage',
    'lettergrade',
    'feedback',
    'contributiontocoursetotal',
  ],
  3: ['grade', 'range', 'rank', 'average', 'feedback'],
};

const text = ([en, id]: Words) => ({ en, id });

const care: Text[] = [
  { en: 'Not yet', id: 'Belum' },
  { en: 'Getting there', id: 'Berkembang' },
  { en: 'Good', id: 'Baik' },
  { en: 'Excellent', id: 'Sangat baik' },
];

const category = (id: number, name: Words, weight: number, parent?: number): GradeCategory => ({
  id,
  course: 2,
  name: text(name),
  weight,
  parent,
});

/** Activities choose theirs with `gradeCategory`. */
export const gradeCategories: GradeCategory[] = [
  category(21, ['Outdoors', 'Di luar kelas'], 30),
  category(24, ['Field book', 'Buku lapangan'], 2, 21),
  category(25, ['In the mangroves', 'Di hutan bakau'], 1, 21),
  category(22, ['Laboratory', 'Laboratorium'], 30),
  category(26, ['Experiments', 'Percobaan'], 3, 22),
  category(27, ['Drawings', 'Gambar'], 1, 22),
  category(23, ['Tests', 'Ujian'], 40),
  category(28, ['Short tests', 'Ulangan harian'], 1, 23),
  category(29, ['Big tests', 'Ujian besar'], 2, 23),
  {
    id: 31,
    course: 3,
    name: { en: 'Texts', id: 'Tulisan' },
    weight: 1,
  },
];

const names: [category: number, more: Partial<ManualItem>, names: Words[]][] = [
  [
    24,
    { maximum: 10 },
    [
      ['Mud, and what lives in it', 'Lumpur dan penghuninya'],
      ['High tide, low tide', 'Pasang dan surut'],
      ['Twenty leaves', 'Dua puluh helai daun'],
      ['Birds before seven', 'Burung sebelum pukul tujuh'],
      ['The crab that climbs', 'Kepiting yang memanjat'],
      ['One square metre', 'Satu meter persegi'],
      ['After the rain', 'Sesudah hujan'],
      ['Seeds that travel', 'Biji yang merantau'],
      ['What people leave behind', 'Yang ditinggalkan orang'],
      ['A morning on the boat', 'Pagi di atas perahu'],
      ['Sounds at dusk', 'Suara senja'],
      ['My favourite page', 'Halaman kesukaanku'],
    ],
  ],
  [
    25,
    { scale: care },
    [
      ['Preparing the trip', 'Persiapan kunjungan'],
      ['Working as a group', 'Kerja kelompok'],
      ['Planting', 'Menanam'],
      ['Leaving no trace', 'Tidak meninggalkan jejak'],
    ],
  ],
  [
    26,
    { maximum: 100, pass: 70 },
    [
      ['Salt water and fresh water', 'Air asin dan air tawar'],
      ['How a leaf sweats', 'Daun yang berkeringat'],
      ['Breathing roots', 'Akar yang bernapas'],
      ['Plankton under the microscope', 'Plankton di bawah mikroskop'],
      ['Oxygen in three jars', 'Oksigen dalam tiga stoples'],
      ['Acid or not?', 'Asam atau bukan?'],
      ['A food web on the table', 'Jaring makanan di atas meja'],
      ['Growing in the dark', 'Tumbuh dalam gelap'],
      ['Repeat what went wrong', 'Mengulang yang gagal'],
    ],
  ],
  [
    27,
    { scale: care },
    [
      ['A root', 'Akar'],
      ['A crab', 'Kepiting'],
      ['A cell', 'Sel'],
      ['The whole coast', 'Seluruh pantai'],
    ],
  ],
  [
    28,
    { maximum: 20, pass: 12 },
    [
      ['Test 1: Salt', 'Ulangan 1: Garam'],
      ['Test 2: Roots', 'Ulangan 2: Akar'],
      ['Test 3: Food chains', 'Ulangan 3: Rantai makanan'],
      ['Test 4: Energy', 'Ulangan 4: Energi'],
      ['Test 5: Names of species', 'Ulangan 5: Nama spesies'],
      ['Test 6: Cycles', 'Ulangan 6: Daur'],
      ['Test 7: Populations', 'Ulangan 7: Populasi'],
      ['Test 8: Coasts', 'Ulangan 8: Pesisir'],
    ],
  ],
  [
    29,
    { maximum: 100, pass: 65 },
    [
      ['Middle of the term', 'Ujian tengah semester'],
      ['End of the term', 'Ujian akhir semester'],
    ],
  ],
];

export const manualItems: ManualItem[] = [
  ...names.flatMap(([category, more, items]) =>
    items.map((name, index) => ({
      id: category * 100 + index,
      course: 2,
      category,
      name: text(name),
      ...more,
    })),
  ),
  {
    id: 2990,
    course: 2,
    category: 29,
    name: { en: 'Test for those who were ill', id: 'Ujian susulan' },
    maximum: 100,
    hidden: true,
  },
  ...[
    ['An interview at the market', 'Wawancara di pasar'],
    ['The report', 'Laporan'],
  ].map((name, index) => ({
    id: 3100 + index,
    course: 3,
    category: 31,
    name: text(name as Words),
    maximum: 100,
  })),
];

/** What the teacher wrote beside some grades, by what was graded. */
export const feedbacks: Record<number, Text> = {
  2402: {
    en: '<p>Beautifully pressed. <strong>Write the place and the date</strong> beside each leaf, or nobody can use them later.</p>',
    id: '<p>Rapi sekali. <strong>Tulis tempat dan tanggal</strong> di samping setiap daun supaya berguna nanti.</p>',
  },
  2404: {
    en: '<p>You saw what the book doesn’t say: they also come down to wet their gills.</p>',
    id: '<p>Kamu melihat yang tidak tertulis di buku: kepiting juga turun untuk membasahi insangnya.</p>',
  },
  2602: {
    en: '<p>A good idea, but the second jar had no lid, so we can’t compare them:</p><ul><li>change one thing only,</li><li>measure at the same hour,</li><li>note also what you didn’t expect.</li></ul><p>Would you like to try again on Thursday? I’ll leave the jars on the table by the window.</p>',
    id: '<p>Idenya bagus, tetapi stoples kedua tidak ditutup sehingga tidak bisa dibandingkan:</p><ul><li>ubah satu hal saja,</li><li>ukur pada jam yang sama,</li><li>catat juga hal yang tidak terduga.</li></ul><p>Mau mencoba lagi hari Kamis? Stoplesnya saya simpan di meja dekat jendela.</p>',
  },
  2801: {
    en: '<p>Please look again at pages 31 to 33.</p>',
    id: '<p>Baca lagi halaman 31 sampai 33, ya.</p>',
  },
};
