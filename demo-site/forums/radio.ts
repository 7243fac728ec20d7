import type { Course, Module } from '../courses/seed.ts';
import type { Topic } from './talk.ts';

const t = (en: string, id: string) => ({ en, id });

/** A course that is one forum and nothing else. */
export const radioCourse: Course = {
  id: 36,
  categoryid: 3,
  shortname: 'RADIO',
  fullname: t('Radio at noon', 'Radio jam istirahat'),
  summary: t(
    '<p>Twenty minutes on air, every Friday. Here we decide with what.</p>',
    '<p>Dua puluh menit siaran setiap Jumat. Isinya diputuskan di sini.</p>',
  ),
  format: 'singleactivity',
  days: [-60, 120],
  sections: [{ name: t('General', 'Umum') }],
};

export const radioForum: Module = {
  id: 2850,
  course: radioCourse.id,
  section: 0,
  modname: 'forum',
  instance: 50,
  name: t('What do we put on air?', 'Apa siaran kita?'),
};

export const radioTopics: Topic[] = [
  {
    by: 6,
    subject: t('Sounds of the harbour', 'Suara pelabuhan'),
    text: t(
      '<p>I can record the boats on Wednesday, before they leave.</p>',
      '<p>Rabu aku bisa merekam perahu sebelum berangkat.</p>',
    ),
    replies: [
      {
        by: 3,
        text: t(
          '<p>Do. Ask the captain whether he says a few words.</p>',
          '<p>Boleh. Tanya kapten apakah mau bicara sedikit.</p>',
        ),
      },
    ],
  },
  {
    by: 3,
    subject: t('Who reads the news?', 'Siapa yang membaca berita?'),
    text: t(
      '<p>Two voices would be good, one of them from class 10.</p>',
      '<p>Sebaiknya dua suara, satu dari kelas 10.</p>',
    ),
  },
];
