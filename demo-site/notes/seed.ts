/*
 * Holds the notes that the demo site starts with, all in one course and about three students. The
 * notes feature gives each an id by its place in the list and a time from daysAgo. The two writers
 * have one personal note each, so each of them sees seven of the eight.
 */
import type { AddonNotesPublishState } from '../../src/social/notes/notes.contract.ts';
import type { Text } from '../core/text.ts';

/**
 * A note before it has an id and a time.
 */
export interface SampleNote {
  /**
   * The course whose teachers may read the note, even when its kind is site.
   */
  course: number;
  /** Whom it is about. */
  about: number;
  /**
   * User id of the writer, who alone may change the note and, when it is personal, see it.
   */
  by: number;
  /**
   * Decides in which of the three lists the note is returned.
   */
  kind: AddonNotesPublishState;
  /**
   * Counted back from the time of seeding, so the samples keep their distance from the present.
   * Smaller numbers come first in the lists.
   */
  daysAgo: number;
  text: Text;
}

/**
 * Names and ids are paired by position, so a new one must go into the same place on both sides.
 */
const [ADMIN, TEACHER, SITI, MADE, MARIA] = [2, 3, 4, 5, 6];

/** What Budi and Ratna have written down about their students in biology. */
export const sampleNotes: SampleNote[] = [
  {
    course: 2,
    about: SITI,
    by: TEACHER,
    kind: 'course',
    daysAgo: 1,
    text: {
      en: 'Has helped Made with his field notes.\nAsk her to show the others how she draws.',
      id: 'Sudah membantu Made dengan catatan lapangannya.\nMinta dia menunjukkan cara menggambarnya kepada yang lain.',
    },
  },
  {
    course: 2,
    about: SITI,
    by: ADMIN,
    kind: 'course',
    daysAgo: 6,
    text: {
      en: 'Needs the materials in print until her phone is repaired: screen < 5 cm & cracked.',
      id: 'Perlu materi cetak sampai ponselnya selesai diperbaiki: layar < 5 cm & retak.',
    },
  },
  {
    course: 2,
    about: MADE,
    by: TEACHER,
    kind: 'course',
    daysAgo: 3,
    text: {
      en: 'Was ill during the trip to the mangroves. He may hand in his report a week later.',
      id: 'Sakit saat kunjungan ke hutan mangrove. Laporannya boleh dikumpulkan seminggu kemudian.',
    },
  },
  {
    course: 2,
    about: MARIA,
    by: TEACHER,
    kind: 'course',
    daysAgo: 12,
    text: {
      en: 'New in the class, and still without a group.',
      id: 'Baru di kelas ini, dan belum punya kelompok.',
    },
  },
  {
    course: 2,
    about: SITI,
    by: ADMIN,
    kind: 'site',
    daysAgo: 20,
    text: {
      en: 'Represents the school at the biology olympiad. Excused on the two days of the final.',
      id: 'Mewakili sekolah di olimpiade biologi. Izin pada dua hari babak final.',
    },
  },
  {
    course: 2,
    about: MADE,
    by: TEACHER,
    kind: 'site',
    daysAgo: 30,
    text: {
      en: 'Lives far away: his bus comes at 7:20, so he may be late.',
      id: 'Rumahnya jauh: busnya tiba pukul 7.20, jadi dia boleh terlambat.',
    },
  },
  {
    course: 2,
    about: SITI,
    by: TEACHER,
    kind: 'personal',
    daysAgo: 2,
    text: {
      en: 'Talk with her about studying medicine.',
      id: 'Bicarakan dengannya soal kuliah kedokteran.',
    },
  },
  {
    course: 2,
    about: SITI,
    by: ADMIN,
    kind: 'personal',
    daysAgo: 4,
    text: {
      en: 'Call her parents about the scholarship.',
      id: 'Telepon orang tuanya soal beasiswa.',
    },
  },
];
