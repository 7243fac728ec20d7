/*
 * Provides the rooms, running meetings, activities and recordings with which the classrooms begin.
 * Rooms and meetings are made by functions of now, while activities and recordings are constants.
 * A room belongs to the activity whose instance equals its id, and a meeting points to its room by
 * that same id.
 */
import { opensIn } from '../core/school-time.ts';
import type { Text } from '../core/text.ts';
import type { Module } from '../courses/seed.ts';

const t = (en: string, id: string): Text => ({ en, id });

export interface Room {
  /** The classroom's own id. */
  id: number;
  timeopen?: number;
  userlimit?: number;
  /**
   * Recordings are one shared list, so this decides whether a room shows that list or none.
   */
  hasRecordings?: boolean;
}

/** People who are in a room now. */
export interface Meeting {
  room: number;
  /** 0 for the room of all. */
  group: number;
  startedat: number;
  /**
   * Ids of persons, each at most once; their number is compared with userlimit.
   */
  people: number[];
}

/**
 * Each id needs an activity with the same instance in roomModules.
 */
export const seedRooms = (now: number): Room[] => [
  { id: 1, hasRecordings: true },
  { id: 2 },
  { id: 3, timeopen: opensIn(now, 2) },
  { id: 4, userlimit: 6 },
  { id: 5 },
];

const TEACHER = 3;

/**
 * Started 15 and 5 minutes ago. The second fills room 4 to its limit of 6, so nobody can join
 * there at first.
 */
export const seedMeetings = (now: number): Meeting[] => [
  { room: 1, group: 0, startedat: now - 900, people: [TEACHER, 20, 21, 24, 30, 31] },
  { room: 4, group: 0, startedat: now - 300, people: [TEACHER, 40, 41, 42, 43, 44] },
];

/**
 * Instance 1 gets id 2600. The rest is spread last, so it can add or replace any field.
 */
const module = (instance: number, name: Text, rest: Partial<Module> = {}): Module => ({
  ...{ id: 2599 + instance, course: 11, section: 3, modname: 'bigbluebuttonbn', instance, name },
  ...rest,
});

export const roomModules: Module[] = [
  module(1, t('The river council', 'Dewan sungai'), {
    description: t(
      '<p>Every Thursday with the people who look after the sluices.</p>',
      '<p>Setiap Kamis bersama para penjaga pintu air.</p>',
    ),
  }),
  module(2, t('Help with your report', 'Bantuan untuk laporan')),
  module(3, t('A visit from the water works', 'Kunjungan dari perusahaan air')),
  module(4, t('Six at the microscope', 'Berenam di depan mikroskop')),
  module(5, t('The room of your group', 'Ruang kelompokmu'), { groups: 'separate' }),
];

/** What the site's own page shows in a table: markup, with controls for its teachers. */
export const recordings: { name: Text; description: Text; daysAgo: number; minutes: number }[] = [
  {
    name: t('Why the river rises at night', 'Mengapa sungai naik pada malam hari'),
    description: t(
      'With the keeper of the sluice at <b>Katulampa</b>.',
      'Bersama penjaga pintu air <b>Katulampa</b>.',
    ),
    daysAgo: 7,
    minutes: 42,
  },
  { name: t('The first meeting', 'Pertemuan pertama'), description: '', daysAgo: 14, minutes: 25 },
];
