/*
 * Holds sample chats as plain data: three chat activities of course 11 and five past talks held in
 * them. A talk points to its chat by chatid and gives its day as daysAgo, and its lines count
 * seconds from its beginning, so nothing here is tied to a calendar date. Spoken lines carry an
 * English and an Indonesian text, while the bare strings 'enter' and 'exit' record comings and
 * goings. A talk may end without an 'exit' for everyone who entered.
 */
import type { Text } from '../core/text.ts';
import type { Module } from '../courses/seed.ts';

/**
 * A Text may also be a plain string, as in 'enter' below; this is for texts that differ by
 * language.
 */
const t = (en: string, id: string) => ({ en, id });

export interface Chat {
  /**
   * Equals module.instance in the entries below, and is what a talk's chatid refers to, so the
   * three have to change together.
   */
  id: number;
  module: Module;
  /** In how many days the class meets there. */
  nextInDays?: number;
}

/**
 * Chat ids run from 1 to 3 beside module ids from 2000 to 2002. Only the first chat has
 * nextInDays, so the others name no coming meeting. The third keeps its groups separate, which is
 * why its two talks carry a groupid (3 and 4) while those of the first chat carry none.
 */
export const chats: Chat[] = [
  {
    id: 1,
    module: {
      id: 2000,
      course: 11,
      section: 3,
      modname: 'chat',
      instance: 1,
      name: t('The river on the phone', 'Sungai lewat ponsel'),
      description: t(
        '<p>Every Friday evening, we talk about what we have seen.</p>',
        '<p>Setiap Jumat malam, kita mengobrol tentang apa yang kita lihat.</p>',
      ),
    },
    nextInDays: 3,
  },
  {
    id: 2,
    module: {
      id: 2001,
      course: 11,
      section: 3,
      modname: 'chat',
      instance: 2,
      name: t('Questions for the gatekeeper', 'Pertanyaan untuk penjaga pintu air'),
    },
  },
  {
    id: 3,
    module: {
      id: 2002,
      course: 11,
      section: 3,
      modname: 'chat',
      instance: 3,
      groups: 'separate',
      name: t('Plans of your group', 'Rencana kelompokmu'),
      description: t(
        '<p>Who brings what on Saturday? Only your group reads it.</p>',
        '<p>Siapa membawa apa hari Sabtu? Hanya kelompokmu yang membacanya.</p>',
      ),
    },
  },
];

/** Who said what, and how many seconds after the beginning. */
type Line = [userid: number, seconds: number, text: Text];

/** Past talks, in the first chat unless they say otherwise. */
export const talks: { daysAgo: number; chatid?: number; groupid?: number; lines: Line[] }[] = [
  {
    daysAgo: 9,
    lines: [
      [3, 0, 'enter'],
      [3, 20, t('Good evening! Who is here already?', 'Selamat malam! Siapa yang sudah ada?')],
      [5, 45, 'enter'],
      [5, 60, t('Me', 'Saya')],
      [21, 70, 'enter'],
      [21, 95, t('I have seen the monitor again.', 'Saya melihat biawak itu lagi.')],
      [21, 110, t('On the steps of the market!', 'Di tangga pasar!')],
      [30, 125, 'enter'],
      [30, 150, t('/me doesn’t go to that market any more', '/me tidak akan ke pasar itu lagi')],
      [6, 160, 'enter'],
      [6, 190, t('It only wants the fish.', 'Dia cuma mau ikannya.')],
      [5, 215, t('So do I', 'Saya juga')],
      [
        3,
        260,
        t(
          'Write it into our book: https://book.ciliwung.example/monitor. See you on Friday!',
          'Tulis di buku kita: https://book.ciliwung.example/monitor. Sampai Jumat!',
        ),
      ],
      [3, 280, 'exit'],
    ],
  },
  {
    daysAgo: 2,
    lines: [
      [4, 0, 'enter'],
      [4, 15, t('Is the water high where you are?', 'Air di tempatmu tinggi?')],
      [5, 40, 'enter'],
      [5, 65, t('Up to the second step.', 'Sampai anak tangga kedua.')],
      [4, 90, t('Here too. Carry your books upstairs!', 'Di sini juga. Bawa bukumu ke atas!')],
      [5, 130, t('Done. And the rice.', 'Sudah. Berasnya juga.')],
    ],
  },
  {
    daysAgo: 1,
    lines: [
      [22, 0, 'enter'],
      [22, 30, t('Hello? Isn’t it Friday?', 'Halo? Bukannya ini Jumat?')],
      [22, 240, 'exit'],
    ],
  },
  {
    daysAgo: 4,
    chatid: 3,
    groupid: 3,
    lines: [
      [20, 0, 'enter'],
      [4, 10, 'enter'],
      [20, 30, t('I bring the net.', 'Aku membawa jaring.')],
      [4, 50, t('Then I bring the buckets.', 'Kalau begitu aku membawa ember.')],
    ],
  },
  {
    daysAgo: 3,
    chatid: 3,
    groupid: 4,
    lines: [
      [5, 0, 'enter'],
      [30, 15, 'enter'],
      [5, 40, t('Who has a boat?', 'Siapa punya perahu?')],
      [30, 70, t('My uncle. He wants it back dry.', 'Pamanku. Dia mau perahunya kembali kering.')],
    ],
  },
];
