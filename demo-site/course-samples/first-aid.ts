import type { Course, Module } from '../courses/seed.ts';

/** A course that is one activity and nothing else. */
export const firstAid: Course = {
  id: 32,
  categoryid: 3,
  shortname: 'P3K',
  fullname: { en: 'First aid in five minutes', id: 'Pertolongan pertama dalam lima menit' },
  summary: {
    en: '<p>What everybody at this school should know by heart.</p>',
    id: '<p>Yang perlu dihafal semua orang di sekolah ini.</p>',
  },
  format: 'singleactivity',
  days: [-200, 165],
  sections: [{ name: { en: 'General', id: 'Umum' } }],
};

export const firstAidPage: Module = {
  id: 3200,
  course: 32,
  section: 0,
  modname: 'page',
  instance: 3200,
  name: { en: 'Look, call, press', id: 'Lihat, panggil, tekan' },
  completion: 'manual',
  files: [
    {
      filename: 'index.html',
      text: {
        en: '<ol><li><strong>Look</strong> around: are you safe yourself?</li><li><strong>Call</strong> for help. The ambulance has the number 119.</li><li><strong>Press</strong> a clean cloth on the wound until help comes.</li></ol><p>You can’t do anything wrong, except nothing.</p>',
        id: '<ol><li><strong>Lihat</strong> sekeliling: apakah kamu sendiri aman?</li><li><strong>Panggil</strong> bantuan. Nomor ambulans 119.</li><li><strong>Tekan</strong> luka dengan kain bersih sampai bantuan datang.</li></ol><p>Satu-satunya kesalahan adalah diam saja.</p>',
      },
    },
  ],
};
