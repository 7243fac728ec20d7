import type { Attachment } from '../core/attachments.ts';
import type { Text } from '../core/text.ts';
import type { Module } from '../courses/seed.ts';

export interface Glossary {
  id: number;
  categories: { id: number; name: Text }[];
  canadd: boolean;
  /** Whether others see entries of students only once a teacher has approved them. */
  needsApproval: boolean;
  allowcomments: boolean;
  maxattachments: number;
  /** One of `RATING_AGGREGATES`, and the scale; 0 when nobody rates. */
  assessed: number;
  scale: number;
}

export interface GlossaryEntry {
  id: number;
  glossaryid: number;
  concept: Text;
  definition: Text;
  aliases: string[];
  categoryid: number;
  userid: number;
  created: number;
  modified: number;
  approved: boolean;
  attachments: Attachment[];
}

export const glossaryModules: Module[] = [
  {
    id: 1500,
    course: 2,
    section: 1,
    modname: 'glossary',
    instance: 1,
    name: { en: 'Words of the coast', id: 'Kata-kata pesisir' },
    description: {
      en: '<p>Each of you explains two words, in a way that your little sister would understand.</p>',
      id: '<p>Jelaskan dua kata, supaya adikmu pun mengerti.</p>',
    },
    completion: [
      { rule: 'submit', description: { en: 'Add an entry', id: 'Menambahkan satu entri' } },
    ],
  },
  {
    id: 1501,
    course: 2,
    section: 2,
    modname: 'glossary',
    instance: 2,
    name: { en: 'Latin names', id: 'Nama Latin' },
  },
];

export const glossaries: Glossary[] = [
  {
    id: 1,
    categories: [
      { id: 1, name: { en: 'Animals', id: 'Hewan' } },
      { id: 2, name: { en: 'Plants', id: 'Tumbuhan' } },
    ],
    canadd: true,
    needsApproval: false,
    allowcomments: true,
    maxattachments: 2,
    assessed: 1,
    scale: 1,
  },
  {
    id: 2,
    categories: [],
    canadd: false,
    needsApproval: false,
    allowcomments: false,
    maxattachments: 0,
    assessed: 0,
    scale: 0,
  },
];

const day = 86_400;

/** Category, author, days since then, the word, what it means, and other words for it. */
type Sample = [number, number, number, Text, Text, string[]?];

const words: Sample[] = [
  [
    2,
    3,
    40,
    { en: 'Mangrove', id: 'Bakau' },
    {
      en: '<p>A tree that lives where the sea comes and goes. Its roots stand <b>above</b> the mud, and breathe.</p>',
      id: '<p>Pohon yang hidup di daerah pasang surut. Akarnya berdiri <b>di atas</b> lumpur dan bernapas.</p>',
    },
    ['Rhizophora'],
  ],
  [
    1,
    5,
    12,
    { en: 'Fiddler crab', id: 'Kepiting biola' },
    {
      en: '<p>A small crab. The male has one big claw, and waves with it.</p>',
      id: '<p>Kepiting kecil. Pejantan punya satu capit besar untuk melambai.</p>',
    },
  ],
  [
    1,
    6,
    9,
    { en: 'Mudskipper', id: 'Ikan gelodok' },
    {
      en: '<p>A fish that walks. It carries water in its cheeks.</p>',
      id: '<p>Ikan yang bisa berjalan. Ia menyimpan air di pipinya.</p>',
    },
  ],
  [
    0,
    3,
    40,
    { en: 'Brackish water', id: 'Air payau' },
    {
      en: '<p>What becomes of a river when it meets the sea: neither sweet nor salty.</p>',
      id: '<p>Air sungai yang bertemu laut: tidak tawar, tidak asin.</p>',
    },
  ],
  [
    2,
    9,
    3,
    { en: 'Propagule', id: 'Propagul' },
    {
      en: '<p>A seed that begins to grow while it still hangs on its tree.</p>',
      id: '<p>Biji yang mulai tumbuh selagi masih di pohonnya.</p>',
    },
  ],
  [
    0,
    4,
    2,
    { en: 'Tide', id: 'Pasang surut' },
    {
      en: '<p>Twice a day the moon pulls the sea up, and lets it fall again.</p>',
      id: '<p>Dua kali sehari bulan menarik laut naik, lalu melepasnya.</p>',
    },
    ['Ebb', 'Flood'],
  ],
];

const latin = ['Avicennia', 'Bruguiera', 'Ceriops', 'Nypa', 'Rhizophora', 'Sonneratia'];
const kinds = ['alba', 'cylindrica', 'decandra', 'fruticans', 'gymnorrhiza', 'marina', 'mucronata'];

export function seedEntries(now: number): GlossaryEntry[] {
  const entry = (
    glossaryid: number,
    [categoryid, userid, days, concept, definition, aliases = []]: Sample,
  ) => ({
    glossaryid,
    concept,
    definition,
    aliases,
    categoryid,
    userid,
    created: now - days * day,
    modified: now - days * day,
    approved: true,
    attachments: [],
  });
  const names = latin.flatMap((family) => kinds.map((kind) => `${family} ${kind}`));

  return [
    ...words.map((word) => entry(1, word)),
    ...names.map((name, days) => entry(2, [0, 3, days, name, `<p><i>${name}</i></p>`])),
  ].map((each, index) => ({ id: index + 1, ...each }));
}
