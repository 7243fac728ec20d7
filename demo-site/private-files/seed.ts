/*
 * Builds the list of files that the demo site starts with, some owned by an account and some by
 * the site itself, and works out their size and bytes. The fixed list gives ages in days, which
 * seedFiles turns into times counted back from the given moment. sizeOf and contentOf both look at
 * the content first and fall back on the seconds, so a recording can be listed and measured
 * without being made.
 */
import type { Attachment } from '../core/attachments.ts';
import { onEarlierDay } from '../core/school-time.ts';
import { specialStudent } from '../courses/special-cases.ts';
import { printPages } from '../media/documents.ts';
import { playNotes } from '../media/sounds.ts';

/** What an account can keep, in bytes. */
export const quota = 10 * 1024 * 1024;

/** Files of the site have no owner. */
export interface KeptFile {
  owner?: number;
  /** As in "/Biologi/Bakau/". */
  folder: string;
  filename: string;
  modified: number;
  content?: Attachment['content'];
  /** In place of the content, for long recordings that are only made when somebody wants to hear them. */
  seconds?: number;
}

const student = 4;
const { id: special } = specialStudent;

const pdf = (...pages: string[]) => ({ content: printPages(pages) });
/**
 * The last line ends in a line break too, so "Ya." alone comes to 4 bytes.
 */
const text = (...lines: string[]) => ({ content: `${lines.join('\n')}\n` });

const files: (Omit<KeptFile, 'modified'> & { daysAgo: number })[] = [
  {
    owner: student,
    folder: '/',
    filename: 'Jadwal piket.txt',
    daysAgo: 40,
    ...text('Senin: Siti, Made', 'Selasa: Maria, Agus', 'Rabu: Dewi, Putu'),
  },
  {
    owner: student,
    folder: '/',
    filename: 'Latihan pidato.wav',
    daysAgo: 3,
    seconds: 1080,
  },
  {
    owner: student,
    folder: '/Biologi/',
    filename: 'Catatan bakau.pdf',
    daysAgo: 12,
    ...pdf(
      'Catatan bakau\nAkar tunjang: Rhizophora.\nAkar napas: Avicennia dan Sonneratia.\nDaun terasa asin: garamnya keluar lewat daun.',
      'Yang belum jelas\nMengapa bijinya sudah tumbuh di pohon?',
    ),
  },
  {
    owner: student,
    folder: '/Biologi/Kunjungan lapangan (2)/',
    filename: 'Daftar barang.txt',
    daysAgo: 9,
    ...text('Sepatu bot', 'Buku catatan', 'Pensil (tinta luntur)', 'Air minum'),
  },
  {
    owner: student,
    folder: '/Biologi/Kunjungan lapangan (2)/',
    filename: 'Suara burung di hutan.wav',
    daysAgo: 8,
    seconds: 60,
  },
  {
    owner: special,
    folder: '/100% & <b>lain: lain/',
    filename:
      'Nama berkas yang panjang sekali karena semua orang menambahkan sesuatu, versi akhir (2).txt',
    daysAgo: 1,
    ...text('Ya.'),
  },
  {
    folder: '/',
    filename: 'Kalender sekolah.pdf',
    daysAgo: 120,
    ...pdf(
      'Kalender sekolah\nJuli: masuk sekolah\nDesember: penilaian akhir semester\nJuni: kenaikan kelas',
    ),
  },
  {
    folder: '/Formulir/',
    filename: 'Izin tidak masuk.pdf',
    daysAgo: 200,
    ...pdf('Izin tidak masuk sekolah\nNama:\nKelas:\nAlasan:\n\nTanda tangan orang tua:'),
  },
  {
    folder: '/Formulir/Ekstrakurikuler/',
    filename: 'Pendaftaran.pdf',
    daysAgo: 180,
    ...pdf('Pendaftaran ekstrakurikuler\nNama:\nKelas:\nPilihan pertama:\nPilihan kedua:'),
  },
];

/**
 * daysAgo is taken out of each entry, so the results have only the fields of KeptFile.
 */
export const seedFiles = (now: number): KeptFile[] =>
  files.map(({ daysAgo, ...file }) => ({
    ...file,
    // Half past three in the afternoon, at the school.
    modified: onEarlierDay(now, daysAgo),
  }));

/**
 * For 60 seconds this gives 44 + 480,000 = 480,044 bytes. Empty content counts as 0, since only
 * undefined leads to the formula.
 */
export const sizeOf = ({ content, seconds = 0 }: KeptFile): number =>
  content === undefined ? 44 + 8000 * seconds : Buffer.byteLength(content);

/**
 * Two notes for each second, on five pitches in turn: 262, 306, 350, 394, 438, then 262 again. 60
 * seconds take 120 notes, made anew on each call.
 */
export const contentOf = ({ content, seconds = 0 }: KeptFile): Attachment['content'] =>
  content ?? playNotes(Array.from({ length: 2 * seconds }, (_, index) => 262 + 44 * (index % 5)));
