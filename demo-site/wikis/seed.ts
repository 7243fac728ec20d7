import type { Text } from '../core/text.ts';
import type { Module } from '../courses/seed.ts';
import { riverBook } from './river-book.ts';

const t = (en: string, id: string) => ({ en, id });

/** A wiki and whose pages are in it: those of all, of each group or of each person. */
export interface Wiki {
  id: number;
  module: Module;
  pagesOf: 'all' | 'groups' | 'people';
  /** Whether students only read. */
  isReadOnly?: boolean;
  pages: SamplePage[];
}

/** A page as the school begins with it. */
export interface SamplePage {
  title: Text;
  /** Markup. "@@PLUGINFILE@@/" stands for where its pictures lie, and `[[Title]]` leads to another page. */
  text: Text;
  by: number;
  /** Days since it was written. */
  days: number;
  groupid?: number;
  /** The person whose page it is, where each has their own. */
  userid?: number;
  tags?: string[];
  /** What somebody is writing on it: saved as soon as somebody else wants to save. */
  openChange?: { by: number; text: Text };
}

export const wikis: Wiki[] = [
  {
    id: 1,
    module: {
      id: 1400,
      course: 11,
      section: 2,
      modname: 'wiki',
      instance: 1,
      name: t('The book of our river', 'Buku tentang sungai kita'),
      description: t(
        '<p>All classes write it together. Start a page for whatever you know about the river.</p>',
        '<p>Semua kelas menulisnya bersama. Buatlah halaman tentang apa pun yang kamu tahu tentang sungai.</p>',
      ),
      completion: [{ rule: 'submit', description: t('Write something', 'Menulis sesuatu') }],
    },
    pagesOf: 'all',
    pages: riverBook,
  },
  {
    id: 2,
    module: {
      id: 1401,
      course: 11,
      section: 2,
      modname: 'wiki',
      instance: 2,
      groups: 'visible',
      name: t('What our group has found', 'Temuan kelompok kita'),
    },
    pagesOf: 'groups',
    pages: [
      {
        title: t('Upstream, in Puncak', 'Di hulu, di Puncak'),
        text: t(
          '<p>The water is cold: 17 °C. You can see the bottom everywhere.</p><h3>Under the stones</h3><p>Eleven larvae of mayflies, and a crab that didn’t want to be counted.</p>',
          '<p>Airnya dingin: 17 °C. Dasarnya terlihat di mana-mana.</p><h3>Di bawah batu</h3><p>Sebelas larva lalat capung, dan seekor kepiting yang tidak mau dihitung.</p>',
        ),
        by: 20,
        days: 6,
        groupid: 3,
      },
      {
        title: t('Downstream, in Muara Angke', 'Di hilir, di Muara Angke'),
        text: t(
          '<p>Brown water, 31 °C. Our disc was gone at 20 cm.</p><p>An old man told us that he caught shrimps here as a boy.</p>',
          '<p>Air cokelat, 31 °C. Cakram kami hilang pada 20 cm.</p><p>Seorang bapak bercerita bahwa waktu kecil ia menangkap udang di sini.</p>',
        ),
        by: 30,
        days: 5,
        groupid: 4,
      },
    ],
  },
  {
    id: 3,
    module: {
      id: 1402,
      course: 11,
      section: 2,
      modname: 'wiki',
      instance: 3,
      name: t('My field notebook', 'Buku lapangan saya'),
      description: t(
        '<p>Only you and your teacher read it.</p>',
        '<p>Hanya kamu dan gurumu yang membacanya.</p>',
      ),
    },
    pagesOf: 'people',
    pages: [
      {
        title: t('First day', 'Hari pertama'),
        text: t(
          '<p>Took the train at 5.40. Forgot the thermometer, so I used the one from our medicine box.</p>',
          '<p>Naik kereta pukul 5.40. Lupa membawa termometer, jadi saya memakai yang dari kotak obat.</p>',
        ),
        by: 4,
        days: 8,
        userid: 4,
      },
      {
        title: t('Birds', 'Burung'),
        text: t(
          '<p>Two kingfishers, one egret, eleven sparrows.</p>',
          '<p>Dua raja udang, satu kuntul, sebelas burung gereja.</p>',
        ),
        by: 5,
        days: 3,
        userid: 5,
      },
    ],
  },
  {
    id: 4,
    module: {
      id: 1403,
      course: 11,
      section: 3,
      modname: 'wiki',
      instance: 4,
      name: t('Ideas for next year', 'Ide untuk tahun depan'),
    },
    pagesOf: 'all',
    pages: [],
  },
  {
    id: 5,
    module: {
      id: 1404,
      course: 11,
      section: 0,
      modname: 'wiki',
      instance: 5,
      name: t('How we work at the river', 'Cara kita bekerja di sungai'),
    },
    pagesOf: 'all',
    isReadOnly: true,
    pages: [
      {
        title: t('Rules at the water', 'Aturan di tepi air'),
        text: t(
          '<p>Read this before each trip.</p><h3>Always</h3><ul><li>Nobody goes alone.</li><li>Shoes stay on.</li><li>Wash your hands before you eat.</li></ul><h3>When it rains</h3><p>We go up at once, and wait at the bridge: see [[Where we meet]].</p>',
          '<p>Bacalah ini sebelum setiap perjalanan.</p><h3>Selalu</h3><ul><li>Tidak ada yang pergi sendiri.</li><li>Sepatu tetap dipakai.</li><li>Cuci tangan sebelum makan.</li></ul><h3>Kalau hujan</h3><p>Kita segera naik dan menunggu di jembatan: lihat [[Tempat berkumpul]].</p>',
        ),
        by: 3,
        days: 50,
      },
      {
        title: t('Where we meet', 'Tempat berkumpul'),
        text: t(
          '<p>At the blue door of the gatekeeper’s house, on the side of the market.</p><p>Whatever somebody has left there goes into <a href="@site/mod/wiki/create.php?wid=1&amp;group=0&amp;uid=0&amp;title=Lost+%2B+found">Lost + found</a> in the book of our river.</p>',
          '<p>Di pintu biru rumah penjaga pintu air, di sisi pasar.</p><p>Apa pun yang tertinggal di sana dicatat di <a href="@site/mod/wiki/create.php?wid=1&amp;group=0&amp;uid=0&amp;title=Hilang+%2B+ditemukan">Hilang + ditemukan</a> dalam buku tentang sungai kita.</p>',
        ),
        by: 3,
        days: 50,
      },
    ],
  },
];
