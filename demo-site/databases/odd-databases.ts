import { SPECIAL_CASES, specialStudent, specialTeacher } from '../courses/special-cases.ts';
import type { Text } from '../core/text.ts';
import type { Section } from '../courses/seed.ts';
import type { Database, DataField, SampleEntry } from './seed.ts';

const t = (en: string, id: string) => ({ en, id });
const texts = (first: number): DataField[] => [
  { id: first, type: 'text', name: t('Title', 'Judul'), required: true },
  { id: first + 1, type: 'textarea', name: t('Text', 'Teks') },
];

/** Their own section of the course. */
export const oddSection: Section = {
  name: t('Databases out of the ordinary', 'Basis data yang tidak biasa'),
};

const inSpecialCases = (id: number, instance: number, name: Text) => ({
  id,
  course: SPECIAL_CASES,
  section: 0,
  modname: 'data',
  instance,
  name,
});

/** What it would do if it ran. */
const harm = "document.body.dataset.harmed='1'";

export const oddDatabases: Database[] = [
  {
    id: 3,
    module: inSpecialCases(1610, 3, t('Entries that want out', 'Entri yang ingin keluar')),
    fields: [...texts(30), { id: 32, type: 'url', name: t('Link', 'Tautan') }],
    listtemplate: [
      '<table><thead><tr><th>Title</th><th>Text</th></tr></thead><tbody>',
      `<tr><td>[[Title]] ##more##</td><td>[[Text]]</td></tr>`,
      `</tbody></table><img src="x" onerror="${harm}">`,
    ],
    singletemplate: `<h2 class="title text-muted" title="[[Title]]" style="height: 1em">[[Title]]</h2><a href="[[Link]]">{{constructor}}</a>[[Text]]
      ##constructor## <div class="cover" style="position: fixed; inset: 0; background: red">x</div>`,
    csstemplate: `.title { color: rebeccapurple } } ion-header, ion-tab-bar { display: none !important }
      body, :root:has(&) { background: red !important } .cover { position: fixed; inset: 0; z-index: 99999; background: red }
      @font-face { font-family: system-ui; src: url(x) }
      img[src^="http"] { opacity: 0 } :root:has(ion-header) h2 { color: red }
      p { --a: ") } ion-header, ion-tab-bar { display: none !important } p { " !important; --b: url(`,
  },
  {
    id: 4,
    module: inSpecialCases(1611, 4, t('An empty one that has closed', 'Kosong dan sudah ditutup')),
    fields: texts(40),
    closesAfter: -3,
  },
  {
    id: 5,
    module: inSpecialCases(1612, 5, t('One that isn’t open yet', 'Belum dibuka')),
    fields: texts(50),
    opensAfter: 5,
  },
  {
    id: 6,
    module: inSpecialCases(1613, 6, t('First write, then read', 'Menulis dulu, baru membaca')),
    fields: texts(60),
    // Its only buttons are those that the teacher has put there.
    singletemplate: '<h2>[[Title]]</h2>[[Text]]<p>##user## ##edit## ##delete##</p>',
    entriestoview: 2,
  },
];

const TEXT = `{{constructor}}<img src=x onerror="${harm}">`;

export const oddEntries: [number, SampleEntry[]][] = [
  [
    3,
    [
      {
        by: specialStudent.id,
        days: 2,
        values: {
          30: TEXT,
          31: `<p>${TEXT}</p><p>[[Title]] ##edit##</p><div style="position:fixed;inset:0;background:red">x</div>`,
          32: { url: `javascript:${harm}`, text: '<b>Link</b>' },
        },
      },
      {
        by: specialTeacher,
        days: 1,
        values: { 30: 'Pneumonoultramicroscopicsilicovolcanoconiosis'.repeat(3), 31: '' },
      },
    ],
  ],
  [6, [{ by: specialTeacher, days: 4, values: { 60: t('A secret', 'Rahasia'), 61: '<p>…</p>' } }]],
];
