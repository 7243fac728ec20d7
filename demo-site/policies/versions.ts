/*
 * Lists every version of the school's policies, old and current, with texts in both languages. It
 * is plain data: the answers of people refer to it by versionid, the flags decide what can be
 * answered and how, and the rules document is put together from the current required entries.
 */
import type { Text } from '../core/text.ts';

export interface Version {
  /**
   * Shared by all versions of the same policy, as 1 is by the first two entries.
   */
  policyid: number;
  /**
   * Has to be unique across all policies, since answers are stored and looked up by it alone. The
   * seed of the answers also subtracts it from 90 to get an age in days, so it should stay well
   * below that.
   */
  versionid: number;
  name: Text;
  revision: Text;
  /**
   * HTML. The PDF of the rules strips the tags from it, and the page shows it together with the
   * content.
   */
  summary: Text;
  /**
   * HTML too, shown in the page of the rules but left out of the PDF.
   */
  content: Text;
  /**
   * People may decline it or take back their yes. It doesn't hold up anybody's agreement and isn't
   * part of the rules document.
   */
  optional?: boolean;
  /** Whether people agree to it by itself. */
  hasOwnPage?: boolean;
  /**
   * Still listed with the answers it got, but it can't be answered any more and isn't asked of
   * anybody.
   */
  isOld?: boolean;
}

/**
 * What versions 1 and 2 have in common; each adds its own revision and content.
 */
const school: Pick<Version, 'policyid' | 'name' | 'summary'> = {
  policyid: 1,
  name: { en: 'How we treat each other', id: 'Cara kita memperlakukan satu sama lain' },
  summary: {
    en: '<p>Be kind, also in writing. Hand in only your own work.</p>',
    id: '<p>Bersikaplah baik, juga dalam tulisan. Kumpulkan hanya pekerjaanmu sendiri.</p>',
  },
};

/**
 * A new version of a policy gets the same policyid and a new versionid, and the one before it
 * becomes isOld. Otherwise both would be asked for.
 */
export const versions: Version[] = [
  {
    ...school,
    versionid: 1,
    revision: { en: 'July 2025', id: 'Juli 2025' },
    content: {
      en: '<p>What you wouldn’t say to somebody’s face, don’t write here.</p>',
      id: '<p>Apa yang tidak akan kamu katakan langsung, jangan kamu tulis di sini.</p>',
    },
    isOld: true,
  },
  {
    ...school,
    versionid: 2,
    revision: { en: 'July 2026', id: 'Juli 2026' },
    content: {
      en: `<p>What you wouldn’t say to somebody’s face, don’t write here.</p>
        <ul><li>Pictures of others: only when they know and agree.</li>
        <li>Texts of others, and those of machines: say where they come from.</li>
        <li>Something hurts you? Tell any teacher. They will listen.</li></ul>`,
      id: `<p>Apa yang tidak akan kamu katakan langsung, jangan kamu tulis di sini.</p>
        <ul><li>Foto orang lain: hanya jika mereka tahu dan setuju.</li>
        <li>Tulisan orang lain, juga dari mesin: sebutkan sumbernya.</li>
        <li>Ada yang menyakitimu? Ceritakan kepada guru mana pun. Mereka akan mendengarkan.</li></ul>`,
    },
  },
  {
    policyid: 2,
    versionid: 3,
    name: { en: 'What the school keeps about you', id: 'Data yang disimpan sekolah' },
    revision: { en: 'July 2026', id: 'Juli 2026' },
    summary: {
      en: '<p>Your name, your class, your work and your grades, until a year after you have left.</p>',
      id: '<p>Nama, kelas, tugas, dan nilaimu, sampai setahun setelah kamu lulus.</p>',
    },
    content: {
      en: '<p>Only your teachers see your work. You can ask for a copy of everything at any time.</p>',
      id: '<p>Hanya gurumu yang melihat tugasmu. Kamu bisa meminta salinan semuanya kapan saja.</p>',
    },
  },
  {
    policyid: 3,
    versionid: 4,
    name: { en: 'Photos of school life', id: 'Foto kehidupan sekolah' },
    revision: { en: 'August 2026', id: 'Agustus 2026' },
    summary: {
      en: '<p>We like to show what happens here, on our walls and on our site. You decide whether you are in the pictures.</p>',
      id: '<p>Kami senang menunjukkan kegiatan di sini, di dinding dan di situs. Kamu yang memutuskan apakah kamu ada di foto.</p>',
    },
    content: {
      en: '<p>You can change your mind at any time. Then we take the pictures down.</p>',
      id: '<p>Kamu bisa berubah pikiran kapan saja. Setelah itu fotonya kami turunkan.</p>',
    },
    optional: true,
  },
  {
    policyid: 4,
    versionid: 5,
    name: { en: 'Exams on your own device', id: 'Ujian di perangkat sendiri' },
    revision: { en: 'August 2026', id: 'Agustus 2026' },
    summary: {
      en: '<p>While an exam runs, your device shows nothing else.</p>',
      id: '<p>Selama ujian berlangsung, perangkatmu tidak menampilkan hal lain.</p>',
    },
    content: {
      en: '<p>Whoever gets help from others starts again, with other questions.</p>',
      id: '<p>Siapa yang dibantu orang lain mengulang, dengan soal lain.</p>',
    },
    hasOwnPage: true,
  },
];
