/*
 * Builds the events with which the calendar of the demo starts, timed relative to site.now.
 * seedEvents gives the entries of people and the school; seedTasks gives the due dates of
 * readings, and for some of them it also adds the modules to the site. Both return events without
 * ids: calendarData.seed numbers them, those of seedTasks first.
 */
import { dueIn, hour, minute, timeOfDay } from '../core/school-time.ts';
import type { CalendarEvent, Task } from './data.ts';
import type { DemoSite } from '../core/site.ts';
import { addModule } from '../courses/data.ts';

type NewEvent = Omit<CalendarEvent, 'id'>;

/**
 * The id of the user who owns the personal events below.
 */
const student = 4;

/** What people and the school have written into the calendar. */
export function seedEvents(site: DemoSite): NewEvent[] {
  // Sets timeduration to 0, so an event with a length has to give its own after the spread; the
  // other way round it would be lost.
  const at = (days: number, hours: number, minutes = 0) => ({
    timestart: timeOfDay(site.now, days, hours, minutes),
    timeduration: 0,
  });
  const own = { type: 'user', userid: student } as const;

  // The repeatid of the series is only a mark: calendarData.seed replaces it with the id of the
  // first event of the same name, so two series need different names. The day without lessons
  // lasts 24 hours from midnight and still fills just one day, because lastSecond in month.ts
  // stops a second earlier. The days of science run 54 hours from 8:00, to 14:00 on the third day.
  return [
    {
      ...own,
      ...at(0, 16, 30),
      timeduration: 45 * minute,
      name: { en: 'Dentist', id: 'Dokter gigi' },
      location: 'Klinik Senyum, Jl. Melati 12, Jakarta',
      description: {
        en: '<p>Bring the insurance card, and <em>don’t</em> eat nuts before.</p>',
        id: '<p>Bawa kartu asuransi, dan <em>jangan</em> makan kacang sebelumnya.</p>',
      },
    },
    {
      type: 'course',
      courseid: 2,
      userid: 3,
      ...at(0, 9),
      timeduration: 2 * hour,
      name: { en: 'Open laboratory', id: 'Laboratorium terbuka' },
      location: 'Laboratorium 2',
    },
    // A series of five.
    ...[1, 8, 15, 22, 29].map((days) => ({
      ...own,
      ...at(days, 17),
      timeduration: 90 * minute,
      name: 'Badminton',
      location: 'GOR Cempaka',
      repeatid: 1,
    })),
    {
      type: 'group',
      courseid: 2,
      groupid: 1,
      userid: 3,
      ...at(2, 13),
      timeduration: 90 * minute,
      name: { en: 'Boat trip of group Rhizophora', id: 'Naik perahu kelompok Rhizophora' },
      location: 'Dermaga Muara Angke',
    },
    {
      type: 'course',
      courseid: 2,
      userid: 3,
      ...at(4, 21),
      timeduration: 6 * hour,
      name: { en: 'Fireflies: a night in the forest', id: 'Kunang-kunang: semalam di hutan' },
      description: {
        en: '<p>The bus brings everybody home at three in the morning.</p>',
        id: '<p>Bus mengantar semua pulang pukul tiga pagi.</p>',
      },
    },
    {
      type: 'site',
      userid: 2,
      ...at(6, 0),
      timeduration: 24 * hour,
      name: { en: 'No lessons: the teachers learn', id: 'Libur: guru belajar' },
    },
    {
      type: 'category',
      categoryid: 2,
      userid: 2,
      ...at(16, 8),
      timeduration: 2 * 24 * hour + 6 * hour,
      name: { en: 'Three days of science', id: 'Tiga hari sains' },
    },
    // A day with five events, one with four, and one without any.
    ...['Lari pagi', 'Ulang tahun Ibu', 'Beli kado', 'Latihan soal', 'Telepon Nenek'].map(
      (name, index) => ({ ...own, ...at(11, 6 + 3 * index), name }),
    ),
    ...['Perpustakaan', 'Makan siang bersama Lia', 'Fotokopi', 'Cuci sepatu'].map(
      (name, index) => ({ ...own, ...at(12, 8 + 3 * index), name }),
    ),
  ];
}

/**
 * isToDo in tasks.ts looks for the rule "mark" among the conditions met; a completed activity ends
 * the task as well.
 */
const read: Task = { name: { en: 'Read it', id: 'Baca' }, doneBy: 'mark' };

/** Reading with a date: it is due until people tick it off. */
export function seedTasks(site: DemoSite): NewEvent[] {
  // The name that people see comes from the module, through activityPart in records.ts. These
  // events share the one object read, so changing it through one would change it for all.
  const due = (cmid: number, days: number): NewEvent => ({
    type: 'due',
    cmid,
    name: '',
    timestart: dueIn(site.now, days),
    timeduration: 0,
    task: read,
  });
  // Ids of modules with the days until they are due, negative when overdue. Keys that are whole
  // numbers are listed in ascending order, so 120 gets its event before 200; they come out as
  // text, hence Number below.
  const ofStudent = { 200: -2, 300: 2, 120: 3, 513: 5 };

  // Of the 23 late readings, those with index 0 to 11 go to course 40, the others by turns to 41
  // and 42. Their days run from -13 to -2 and start again at index 12.
  return [
    ...Object.entries(ofStudent).map(([cmid, days]) => due(Number(cmid), days)),
    ...lateReading.map(({ course, days }, index) => {
      // The 27 readings take the ids 4000 to 4026, which no other module may have. Each needs its
      // module besides the event: moduleOf looks it up by this id, and without it nobody would see
      // the date.
      const id = 4000 + index;
      addReading(site, id, course, index + 1);
      return due(id, days);
    }),
  ];
}

/** Twenty-three readings that are overdue, twelve of them in one course, and four for the next week. */
const lateReading = [
  ...Array.from({ length: 23 }, (_, index) => ({
    course: index < 12 ? 40 : 41 + (index % 2),
    days: -13 + (index % 12),
  })),
  { course: 40, days: 1 },
  { course: 41, days: 2 },
  { course: 42, days: 4 },
  { course: 41, days: 6 },
];

/**
 * The number only serves the title, while the id is used both for the module and as its instance.
 */
function addReading(site: DemoSite, id: number, course: number, number: number): void {
  addModule(site, {
    id,
    course,
    section: 0,
    modname: 'page',
    instance: id,
    name: { en: `Reading ${number}`, id: `Bacaan ${number}` },
    completion: 'manual',
    files: [
      {
        filename: 'index.html',
        text: {
          en: '<p>Read two pages of your book, and write down one question about them.</p>',
          id: '<p>Baca dua halaman bukumu, lalu tulis satu pertanyaan tentangnya.</p>',
        },
      },
    ],
  });
}
