import type { Module, Section } from '../courses/seed.ts';

/** One activity in each state that courses know, for the course with the special cases. */
export const statesSection: Section = {
  name: { en: 'Every state', id: 'Semua keadaan' },
  summary: {
    en: '<p>Hidden, locked, indented, done: one of each.</p>',
    id: '<p>Tersembunyi, terkunci, menjorok, selesai: satu contoh untuk masing-masing.</p>',
  },
};

type Sample = Omit<Module, 'course' | 'section' | 'instance'>;

const page = (en: string, id: string): Pick<Module, 'modname' | 'files'> => ({
  modname: 'page',
  files: [{ filename: 'index.html', text: { en: `<p>${en}</p>`, id: `<p>${id}</p>` } }],
});

export const stateModules: Sample[] = [
  {
    id: 820,
    modname: 'label',
    name: { en: 'A text between others', id: 'Teks di antara yang lain' },
    description: {
      en: '<p>This is only a text. It can’t be opened.</p>',
      id: '<p>Ini hanya teks, tidak bisa dibuka.</p>',
    },
  },
  {
    id: 821,
    name: { en: 'Mark me yourself', id: 'Tandai sendiri' },
    completion: 'manual',
    ...page('Done? Then say so.', 'Sudah selesai? Tandai.'),
  },
  {
    id: 822,
    name: { en: 'Done by reading it', id: 'Selesai setelah dibaca' },
    description: {
      en: '<p>One page, and no more.</p><table width="900"><tr><td>Wider than a phone</td></tr></table>',
      id: '<p>Satu halaman saja.</p><table width="900"><tr><td>Lebih lebar dari ponsel</td></tr></table>',
    },
    completion: [{ rule: 'view', description: { en: 'Read it', id: 'Baca' } }],
    ...page('That was all.', 'Itu saja.'),
  },
  {
    id: 823,
    name: { en: 'Two things to do', id: 'Dua hal yang perlu dilakukan' },
    completion: [
      { rule: 'view', description: { en: 'Read it', id: 'Baca' } },
      {
        rule: 'other',
        description: { en: 'Tell the class about it', id: 'Ceritakan di depan kelas' },
      },
    ],
    ...page('Read this, and tell the others.', 'Baca ini, lalu ceritakan.'),
  },
  {
    id: 824,
    name: { en: 'Marked by the teacher', id: 'Ditandai oleh guru' },
    completion: 'manual',
    ...page('Your teacher has seen it.', 'Gurumu sudah melihatnya.'),
  },
  {
    id: 825,
    name: { en: 'Counted as done by the teacher', id: 'Dianggap selesai oleh guru' },
    completion: [
      { rule: 'other', description: { en: 'Bring your field book', id: 'Bawa buku lapanganmu' } },
    ],
    ...page('No field book? Tell me why.', 'Tidak ada buku lapangan? Ceritakan alasannya.'),
  },
  {
    id: 826,
    name: { en: 'Opens in two weeks', id: 'Dibuka dua minggu lagi' },
    opensAfter: 14,
    ...page('Here we are.', 'Sudah dibuka.'),
  },
  {
    id: 827,
    name: { en: 'With dates', id: 'Dengan tanggal' },
    dates: [
      { label: { en: 'Opened:', id: 'Dibuka:' }, day: -3, opens: true },
      { label: { en: 'Due:', id: 'Tenggat:' }, day: 4 },
    ],
    ...page('Due next week.', 'Tenggatnya minggu depan.'),
  },
  {
    id: 828,
    name: { en: 'Indented', id: 'Menjorok' },
    indent: 3,
    ...page('A little to the side.', 'Sedikit ke samping.'),
  },
  {
    id: 829,
    name: { en: 'Hidden from students', id: 'Disembunyikan dari siswa' },
    hidden: true,
    ...page('Only teachers see this.', 'Hanya guru yang melihat ini.'),
  },
  {
    id: 830,
    name: { en: 'Only by its link', id: 'Hanya lewat tautan' },
    stealth: true,
    ...page('You have found it.', 'Kamu menemukannya.'),
  },
  {
    id: 831,
    modname: 'crossword',
    name: { en: 'Another crossword for the browser', id: 'Teka-teki silang lain untuk peramban' },
  },
  {
    id: 832,
    name: { en: 'New every ten minutes', id: 'Baru setiap sepuluh menit' },
    description: {
      en: '<p>Download it, and look again later.</p>',
      id: '<p>Unduh, lalu lihat lagi nanti.</p>',
    },
    changesEvery: 600,
    ...page('The tide is coming in.', 'Air sedang pasang.'),
  },
];

/** What the teacher has decided for one student. */
export const decidedByTeacher = [824, 825];
