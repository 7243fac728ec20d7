import type { CoreCourseModuleGradeInfo } from '../../src/services/course/course.contract.ts';
import type { Text } from '../core/text.ts';
import { SPECIAL_CASES, specialStudent, specialTeacher } from './special-cases.ts';

export interface Course {
  id: number;
  categoryid: number;
  shortname: string;
  fullname: Text;
  summary: Text;
  picture?: string;
  /** Only teachers see a hidden one. */
  hidden?: boolean;
  /** "topics", "weeks", "singleactivity", or that of a plug-in. */
  format: string;
  /** The ids of people; person 3 when absent. */
  teachers?: number[];
  /** How people may come in, beside being enrolled by the school. */
  joining?: Joining[];
  customfields?: {
    type: 'text' | 'select' | 'textarea';
    shortname: string;
    name: Text;
    value: Text;
  }[];
  /** Beginning and end, in days from when the site starts. */
  days: [start: number, end: number];
  /** By their number; the first is the general one at the top. */
  sections: Section[];
  blocks?: Block[];
}

/** By themselves, as a guest, or by paying on the site's own page. */
export interface Joining {
  type: 'self' | 'guest' | 'fee';
  /** What they need to know to come in. */
  key?: string;
}

export interface Section {
  name: Text;
  summary?: Text;
  hidden?: boolean;
  /** Opens that many days after the site has started. */
  opensAfter?: number;
  /** The number of the section that it stands in, after what is there. */
  inside?: number;
}

/** What stands beside the contents of a course. */
export interface Block {
  name: string;
  title: Text;
  content: Text;
}

/** An activity or resource in a course. Texts name pictures as in `src="@pictures/dice.svg"`. */
export interface Module {
  id: number;
  course: number;
  /** The number of its section. */
  section: number;
  modname: string;
  /** The activity's own id. */
  instance: number;
  name: Text;
  description?: Text;
  hidden?: boolean;
  opensAfter?: number;
  indent?: number;
  /** Students tick it off themselves, or what they have to do. */
  completion?: 'manual' | Condition[];
  /** Can be used, but stands on no page of its course. */
  stealth?: boolean;
  /** In days from when the site starts: in the morning for what `opens`, else at the end of the day. */
  dates?: { label: Text; day: number; opens?: boolean }[];
  /** Seconds after which its files are new ones again. */
  changesEvery?: number;
  /** Whether groups see each other. Absent: there are none. */
  groups?: 'separate' | 'visible';
  files?: ModuleFile[];
  /** The address that a link leads to; "@site/" stands for the site's own. */
  link?: string;
  /** How a file or a link is to be shown; as the app likes when absent. */
  display?: 'embed' | 'frame' | 'open';
  /** The number of the section that a subsection stands for. */
  opensSection?: number;
  /** How teachers grade it. Whatever has this stands in the gradebook. */
  grading?: CoreCourseModuleGradeInfo;
  /** Its category in the gradebook, from `grades/seed.ts`; the course itself when absent. */
  gradeCategory?: number;
  /** The points from which it is passed. */
  gradePass?: number;
  /** Further grades that it gives, such as one for judging others. */
  moreGrading?: { name: Text; grade?: number; scale?: string }[];
}

/** Something that completes an activity. */
export interface Condition {
  /** "view", or what the activity's feature notes with `meetCondition`, such as "submit". Others are never met. */
  rule: string;
  description: Text;
}

/** A text, a drawn picture, a tune, the pages of a document, or a file from `media/`. */
export type ModuleFile = {
  filename: string;
  /** As in "week 1/songs"; beside the others when absent. */
  folder?: string;
  /** The site lists it, but doesn't have it any more. */
  isMissing?: boolean;
} & (
  { text: Text } | { picture: string } | { notes: number[] } | { pages: Text[] } | { media: string }
);

export const categories: { id: number; parent: number; name: Text; description?: Text }[] = [
  { id: 1, parent: 0, name: { en: 'Class 11', id: 'Kelas 11' } },
  {
    id: 2,
    parent: 1,
    name: { en: 'Sciences', id: 'Ilmu Alam' },
    description: {
      en: '<p>The laboratories are open until four. Outside the lessons, ask Mr Budi for the key.</p>',
      id: '<p>Laboratorium buka sampai pukul empat. Di luar jam pelajaran, minta kunci kepada Pak Budi.</p>',
    },
  },
  { id: 3, parent: 0, name: { en: 'Clubs', id: 'Ekstrakurikuler' } },
  { id: 4, parent: 2, name: { en: 'Competitions', id: 'Lomba' } },
  { id: 5, parent: 0, name: { en: 'Class 10', id: 'Kelas 10' } },
  { id: 6, parent: 0, name: { en: 'Class 12', id: 'Kelas 12' } },
  {
    id: 7,
    parent: 0,
    name: { en: 'Holiday courses', id: 'Kursus liburan' },
    description: {
      en: '<p>We plan them in May.</p>',
      id: '<p>Direncanakan bulan Mei.</p>',
    },
  },
];

export const courses: Course[] = [
  {
    id: 1,
    categoryid: 0,
    shortname: 'SMA',
    fullname: { en: 'Nusantara Secondary School', id: 'SMA Nusantara' },
    summary: '',
    teachers: [],
    format: 'topics',
    days: [-300, 600],
    sections: [
      { name: '' },
      {
        name: { en: 'Welcome', id: 'Selamat datang' },
        summary: {
          en: '<p>Here you find your courses, your homework and everything that happens at school.</p>',
          id: '<p>Di sini ada mata pelajaran, tugas, dan kabar sekolahmu.</p>',
        },
      },
    ],
  },
  {
    id: 2,
    categoryid: 2,
    shortname: 'BIO-11',
    fullname: {
      en: 'Biology 11: Life in the mangroves',
      id: 'Biologi 11: Kehidupan di hutan bakau',
    },
    summary: {
      en: '<p>Why do crabs climb trees, and who eats whom? We explore the mangrove forest of Muara Angke and learn how an ecosystem works.</p>',
      id: '<p>Mengapa kepiting memanjat pohon, dan siapa memakan siapa? Kita menjelajahi hutan bakau Muara Angke dan belajar cara kerja ekosistem.</p>',
    },
    picture: 'mangrove.svg',
    format: 'topics',
    days: [-40, 110],
    sections: [
      { name: { en: 'General', id: 'Umum' } },
      {
        name: { en: 'Trees that stand in the sea', id: 'Pohon yang berdiri di laut' },
        summary: {
          en: '<p>Salt, mud and hardly any air in the ground: how do these trees manage?</p>',
          id: '<p>Air asin, lumpur, dan tanah yang hampir tanpa udara: bagaimana pohon ini bertahan?</p>',
        },
      },
      { name: { en: 'Who eats whom?', id: 'Siapa memakan siapa?' } },
      {
        name: { en: 'Our field trip', id: 'Kunjungan lapangan' },
        summary: {
          en: '<p>Bring a hat, drinking water and shoes that may get dirty.</p>',
          id: '<p>Bawa topi, air minum, dan sepatu yang boleh kotor.</p>',
        },
        opensAfter: 14,
      },
      { name: { en: 'Drafts for next year', id: 'Konsep untuk tahun depan' }, hidden: true },
      {
        name: { en: 'For the curious', id: 'Untuk yang penasaran' },
        summary: {
          en: '<p>Not in the test. Just because it is beautiful.</p>',
          id: '<p>Tidak masuk ujian. Hanya karena indah.</p>',
        },
        inside: 1,
      },
    ],
    blocks: [
      {
        name: 'html',
        title: { en: 'This week', id: 'Minggu ini' },
        content: {
          en: '<p>Thursday: bring a glass jar with a lid.</p>',
          id: '<p>Kamis: bawa toples kaca yang ada tutupnya.</p>',
        },
      },
      { name: 'selfcompletion', title: '', content: '' },
      { name: 'search_forums', title: '', content: '' },
    ],
  },
  {
    id: 3,
    categoryid: 1,
    shortname: 'BIN-11',
    fullname: { en: 'Indonesian 11: Writing reports', id: 'Bahasa Indonesia 11: Menulis laporan' },
    summary: {
      en: '<p>From notes to a text that others like to read.</p>',
      id: '<p>Dari catatan menjadi tulisan yang enak dibaca.</p>',
    },
    picture: 'writing.svg',
    format: 'weeks',
    days: [-40, 110],
    sections: [
      { name: { en: 'General', id: 'Umum' } },
      { name: { en: 'Observing', id: 'Mengamati' } },
      { name: { en: 'Writing', id: 'Menulis' } },
    ],
  },
  {
    id: 4,
    categoryid: 2,
    shortname: 'MAT-11',
    fullname: { en: 'Mathematics 11: Chance', id: 'Matematika 11: Peluang' },
    summary: {
      en: '<p>Dice, queues and the weather: how likely is that?</p>',
      id: '<p>Dadu, antrean, dan cuaca: seberapa besar peluangnya?</p>',
    },
    picture: 'dice.svg',
    format: 'topics',
    days: [-40, 110],
    sections: [
      { name: { en: 'General', id: 'Umum' } },
      { name: { en: 'Two dice', id: 'Dua dadu' } },
    ],
  },
  {
    id: 5,
    categoryid: 3,
    shortname: 'KARAWITAN',
    fullname: { en: 'Gamelan for beginners', id: 'Karawitan untuk pemula' },
    summary: {
      en: '<p>Wednesdays at three in the hall. You don’t need to read music.</p>',
      id: '<p>Setiap Rabu pukul tiga di aula. Tidak perlu bisa membaca not.</p>',
    },
    picture: 'gamelan.svg',
    format: 'topics',
    days: [-200, 165],
    sections: [
      { name: { en: 'General', id: 'Umum' } },
      { name: { en: 'First tunes', id: 'Lagu pertama' } },
    ],
  },
  {
    id: 6,
    categoryid: 3,
    shortname: 'FOTO',
    fullname: { en: 'Photography club', id: 'Klub fotografi' },
    summary: {
      en: '<p>A walk each month, and a small exhibition at the end. A phone is enough.</p>',
      id: '<p>Jalan-jalan setiap bulan dan pameran kecil di akhir tahun. Cukup dengan ponsel.</p>',
    },
    picture: 'camera.svg',
    format: 'topics',
    joining: [{ type: 'self' }, { type: 'guest' }],
    days: [-200, 165],
    sections: [{ name: { en: 'General', id: 'Umum' } }],
  },
  {
    id: 7,
    categoryid: 1,
    shortname: 'GEO-12',
    fullname: { en: 'Geography 12 (in preparation)', id: 'Geografi 12 (sedang disiapkan)' },
    summary: '',
    teachers: [],
    hidden: true,
    format: 'topics',
    days: [110, 300],
    sections: [{ name: { en: 'General', id: 'Umum' } }],
  },
  {
    id: 11,
    categoryid: 1,
    shortname: 'CILIWUNG',
    fullname: { en: 'Our river: a project of all classes', id: 'Sungai kita: proyek semua kelas' },
    summary: {
      en: '<p>From the spring to the sea: what lives in the Ciliwung, who lives from it, and what can we do for it?</p>',
      id: '<p>Dari mata air sampai ke laut: apa yang hidup di Ciliwung, siapa yang hidup darinya, dan apa yang bisa kita lakukan?</p>',
    },
    format: 'topics',
    days: [-60, 120],
    sections: [
      { name: { en: 'General', id: 'Umum' } },
      { name: { en: 'Learn', id: 'Belajar' } },
      { name: { en: 'Collect', id: 'Mengumpulkan' } },
      { name: { en: 'Discuss', id: 'Berdiskusi' } },
      { name: { en: 'Judge', id: 'Menilai' } },
    ],
  },
  {
    id: SPECIAL_CASES,
    categoryid: 3,
    shortname: 'KASUS',
    fullname: {
      en: 'Special cases: everything that is longer, emptier or odder than usual in the daily life of a school',
      id: 'Kasus khusus: segala sesuatu yang lebih panjang, lebih kosong, atau lebih aneh daripada biasanya di sekolah',
    },
    summary: '',
    format: 'topics',
    teachers: [specialTeacher],
    days: [-400, -35],
    sections: [
      { name: { en: 'General', id: 'Umum' } },
      { name: { en: 'A section without anything in it', id: 'Bagian tanpa isi' } },
      {
        name: {
          en: 'Pneumonoultramicroscopicsilicovolcanoconiosis and other words that don’t fit on a line',
          id: 'Mempertanggungjawabkannya dan kata-kata lain yang sangat panjang dalam satu baris',
        },
      },
    ],
  },
];

/** Who takes part: the ids of people by course. */
export const students: Record<number, number[]> = {
  2: [
    ...[4, 5, 6, 8, 9, 10, 11, 12, 99],
    ...Array.from({ length: 18 }, (_, index) => 20 + index),
    ...Array.from({ length: 39 }, (_, index) => 60 + index),
  ],
  3: [4, 5, 6, 20, 21, 22, 23, 24, ...Array.from({ length: 18 }, (_, index) => 60 + index)],
  4: [4, 6, 25, 26, 27, 28],
  5: [4, 5, 30, 31],
  6: [5, 32],
  [SPECIAL_CASES]: [specialStudent.id],
  11: [
    ...[4, 5, 6, 40, 41, 42, 43, 44],
    ...Array.from({ length: 18 }, (_, index) => 20 + index),
    ...Array.from({ length: 19 }, (_, index) => 60 + index),
  ],
  80: [20, 21, 22],
  82: [23],
};

export const groups: { id: number; courseid: number; name: string; members: number[] }[] = [
  { id: 1, courseid: 2, name: 'Rhizophora', members: [4, 20, 21, 22, 23, 24, 25, 26, 27] },
  { id: 2, courseid: 2, name: 'Avicennia', members: [5, 28, 29, 30, 31, 32, 33, 34, 35, 36, 37] },
  { id: 3, courseid: 11, name: 'Upstream', members: [4, 20, 21, 22, 23, 24, 25, 26, 27, 28, 29] },
  { id: 4, courseid: 11, name: 'Downstream', members: [5, 30, 31, 32, 33, 34, 35, 36, 37, 38, 39] },
];
