import type { Database, SampleEntry } from './seed.ts';

const t = (en: string, id: string) => ({ en, id });

/** Without a layout of its own. */
export const interviewsDatabase: Database = {
  id: 2,
  module: {
    id: 1601,
    course: 11,
    section: 2,
    modname: 'data',
    instance: 2,
    name: t('People of the river', 'Orang-orang sungai'),
    description: t(
      '<p>Ask somebody who was here before you were born.</p>',
      '<p>Tanyailah orang yang sudah di sini sebelum kalian lahir.</p>',
    ),
  },
  fields: [
    { id: 20, type: 'text', name: t('Who', 'Siapa'), required: true },
    { id: 21, type: 'text', name: t('Work', 'Pekerjaan') },
    { id: 22, type: 'number', name: t('Here since', 'Di sini sejak') },
    {
      id: 23,
      type: 'textarea',
      name: t('What they told us', 'Yang mereka ceritakan'),
      required: true,
    },
    { id: 24, type: 'file', name: t('Recording', 'Rekaman') },
  ],
  entriestoadd: 1,
};

const told = (en: string, id: string) => t(`<p>${en}</p>`, `<p>${id}</p>`);

export const interviews: SampleEntry[] = [
  {
    by: 21,
    days: 9,
    values: {
      20: t('Mrs Icih', 'Bu Icih'),
      21: t('washes clothes for eleven families', 'mencuci pakaian untuk sebelas keluarga'),
      22: '1974',
      23: told(
        'In the dry months you could see your feet. We drank tea made from this water.',
        'Pada musim kemarau kaki kelihatan. Kami minum teh dari air ini.',
      ),
    },
  },
  {
    by: 31,
    days: 6,
    values: {
      20: t('Mr Slamet', 'Pak Slamet'),
      21: t('pulls the ferry', 'menarik perahu eretan'),
      22: '1988',
      23: told(
        'A thousand rupiah for a person, two thousand with a motorbike. The bridge? It is coming, they have said for thirty years.',
        'Seribu rupiah untuk satu orang, dua ribu dengan motor. Jembatan? Akan dibangun, katanya sejak tiga puluh tahun lalu.',
      ),
    },
  },
  {
    by: 5,
    days: 3,
    values: {
      20: t('Grandfather Nyoman', 'Kakek Nyoman'),
      21: t('taught swimming', 'dulu mengajar renang'),
      22: '1961',
      23: told(
        'Nobody needed a pool. Nobody was afraid, either.',
        'Tidak ada yang perlu kolam renang. Tidak ada yang takut juga.',
      ),
    },
  },
];
