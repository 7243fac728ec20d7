/*
 * Describes how assignments, submissions and grades are stored, and builds the set that the demo
 * site starts with. `samples` lists only what is special about each assignment; `seedAssigns`
 * fills in the rest from `usualRules` and makes a course module to go with each. Ids come from the
 * place in that list, and the submissions and grades below refer to them by number. A new sample
 * therefore belongs at the end: put in between, it would shift the work of all that follow to the
 * wrong assignment. All times are reckoned from the `now` that is passed in.
 */
import type { AddonModAssignKind } from '../../src/activities/assign/assign.contract.ts';
import type { Attachment } from '../core/attachments.ts';
import { ago, day, dueIn, hour, opensIn } from '../core/school-time.ts';
import type { Text } from '../core/text.ts';
import type { Module } from '../courses/seed.ts';
import type { OwnData } from './plugins.ts';

/** An assignment and its rules. Times are in seconds. */
export interface Assign {
  /**
   * The place in `samples`, counted from 1. The `instance` of the module holds the same number,
   * which ties the two together.
   */
  id: number;
  /**
   * Sent apart from the module's description, as `activity`. The timed sample uses it for the task
   * itself and says in the description only that the time is limited.
   */
  instructions?: Text;
  /** Files for the work, with their texts. */
  attachments: { filename: string; text: string }[];
  /**
   * 0 when there is no such date, as for `due` and `cutoff`.
   */
  opens: number;
  due: number;
  /**
   * May be later than `due`, which leaves a span for late work: the recipe was due four days ago
   * and closed two days ago. User 4 has an extension that runs two days beyond now.
   */
  cutoff: number;
  /**
   * 0 for no limit; 2400 are the forty minutes of the summary.
   */
  timelimit: number;
  /**
   * -1 for no limit, as with the poem that may be tried until it is good.
   */
  maxattempts: number;
  reopen: 'none' | 'manual' | 'untilpass';
  /**
   * Work is then stored once for the group, with `userid` 0 and the group in `groupid`.
   */
  team: boolean;
  groupRequired: boolean;
  /** Whether the work of a team counts as handed in only when each member has said so. */
  everybodyHandsIn: boolean;
  /**
   * Its presence alone makes the statement required; there is no separate switch.
   */
  statement?: Text;
  drafts: boolean;
  /**
   * Records for participants then carry a number in place of the person, and submissions hide
   * whose they are from others.
   */
  blind: boolean;
  /**
   * A student sees a grade only when its `state` is `released`.
   */
  workflow: boolean;
  /**
   * The name stays a `Text` here and is put into one language for each call. An empty list means
   * that there is nothing to hand in, and submissions are reported as not enabled.
   */
  kinds: (Omit<AddonModAssignKind, 'name'> & { name: Text })[];
  /** Beside comments. */
  feedbackKinds?: { type: string; name: Text }[];
  /** Until when somebody may still hand in, by their id. */
  extensions: Record<number, number>;
  /** Those who can't change their work any more. */
  locked: number[];
}

/** What somebody, or a team, has given in one attempt. */
export interface Submission {
  /**
   * Also the item id under which the files of this work are filed, so it has to be unique across
   * all assignments.
   */
  id: number;
  assignid: number;
  /** 0 for that of a team; `groupid` is 0 for all who are in none. */
  userid: number;
  groupid?: number;
  /**
   * Counts from 0. A grade belongs to the attempt with the same number.
   */
  attempt: number;
  /**
   * `reopened` marks a further attempt that was opened after a grade; in the seed it has no text
   * yet.
   */
  status: 'new' | 'draft' | 'reopened' | 'submitted';
  started?: number;
  modified: number;
  editid?: string;
  /** Those of a team who have handed it in, where each member has to. */
  handedInBy?: number[];
  text?: string;
  files: Attachment[];
  own?: OwnData;
}

/**
 * Tied to a person and an attempt, not to the id of a submission. The grade of an earlier attempt
 * therefore stays in place when a new one is opened.
 */
export interface AssignGrade {
  assignid: number;
  userid: number;
  attempt: number;
  /** Absent when there is only a comment. */
  grade?: number;
  by: number;
  /**
   * Compared with `modified` of the work: when the work is newer, it needs grading again.
   */
  time: number;
  editid?: string;
  comment: string;
  own?: OwnData;
  /**
   * Matters only with `workflow`, and is empty otherwise.
   */
  state: string;
}

/**
 * Every rule may be left out, as `usualRules` has a value for it. The four fields missing from
 * `module` are set by `seedAssigns`, so a sample can't give them.
 */
interface Sample extends Partial<Omit<Assign, 'id'>> {
  module: Omit<Module, 'id' | 'modname' | 'instance' | 'course'>;
}

/**
 * `submissionRecord` looks for this very type to add the text; with another one the text would be
 * left out.
 */
export const text = { type: 'onlinetext', name: { en: 'Text', id: 'Teks' } };
/**
 * Everything beside `name` goes to the client as it is, so the limits belong in this object. The
 * size comes to 5,242,880 bytes for a file.
 */
const files = {
  type: 'file',
  name: { en: 'Files', id: 'Berkas' },
  maxfiles: 3,
  maxbytes: 5 * 1024 * 1024,
};
const statement = {
  en: 'This is my own work. Where I have used the words of others, I say whose they are.',
  id: 'Ini karya saya sendiri. Kalau saya memakai kata-kata orang lain, saya sebutkan sumbernya.',
};
/**
 * One string, split at the commas when a grade is shown. Grades are places in it from 1 to 4, so
 * the order of the words is part of the data.
 */
const quality = 'Not yet, Getting there, Good, Excellent';
/**
 * Only the date shown with the module. The rule itself is `due` of the assignment, set apart with
 * `dueIn`, and a sample has to give both the same number of days.
 */
const due = (days: number) => ({
  dates: [{ label: { en: 'Due:', id: 'Tenggat:' }, day: days }],
});
const described = (en: string, id: string) => ({
  description: { en: `<p>${en}</p>`, id: `<p>${id}</p>` },
});

/** The course "Writing reports" has one of each sort. The first one is what everybody works on. */
export const samples = (now: number): Sample[] => [
  {
    module: {
      section: 1,
      name: { en: 'A day at the market', id: 'Sehari di pasar' },
      ...described(
        'Sit in one place for an hour. Then write a report of about 200 words: what did you see, hear and smell?',
        'Duduklah di satu tempat selama satu jam. Lalu tulis laporan sekitar 200 kata: apa yang kamu lihat, dengar, dan cium?',
      ),
      completion: [{ rule: 'submit', description: { en: 'Hand in', id: 'Mengumpulkan' } }],
      grading: { grade: 100 },
      ...due(5),
    },
    due: dueIn(now, 5),
    attachments: [
      { filename: 'how to observe.txt', text: 'Write down only what is there. No opinions yet.' },
    ],
  },
  {
    module: {
      section: 1,
      name: { en: 'Interview with a neighbour', id: 'Wawancara dengan tetangga' },
      ...described(
        'Write until you like it, then hand it in. After that you can’t change it.',
        'Tulislah sampai kamu puas, lalu kumpulkan. Setelah itu tidak bisa diubah lagi.',
      ),
      grading: { grade: 10 },
      ...due(3),
    },
    due: dueIn(now, 3),
    drafts: true,
    statement,
  },
  {
    module: {
      section: 1,
      name: { en: 'Notes from the bus', id: 'Catatan dari bus' },
      grading: { grade: 10 },
      ...due(-2),
    },
    due: dueIn(now, -2),
  },
  {
    module: {
      section: 1,
      name: { en: 'A recipe from home', id: 'Resep dari rumah' },
      ...described('Closed, but Siti was ill.', 'Sudah ditutup, tetapi Siti sempat sakit.'),
      grading: { grade: 10 },
      ...due(-4),
    },
    due: dueIn(now, -4),
    cutoff: dueIn(now, -2),
    extensions: { 4: dueIn(now, 2) },
  },
  {
    module: {
      section: 2,
      name: { en: 'Forty minutes for a summary', id: 'Empat puluh menit untuk ringkasan' },
      ...described('The time runs as soon as you begin.', 'Waktu berjalan begitu kamu mulai.'),
      grading: { grade: 20 },
      ...due(2),
    },
    due: dueIn(now, 2),
    timelimit: 2400,
    instructions: {
      en: '<p>Sum up in 60 words: why do people move to the city?</p>',
      id: '<p>Ringkas dalam 60 kata: mengapa orang pindah ke kota?</p>',
    },
  },
  {
    module: {
      section: 2,
      name: { en: 'Wall newspaper (in teams)', id: 'Majalah dinding (berkelompok)' },
      ...described('One page for each team.', 'Satu halaman untuk setiap kelompok.'),
      grading: { grade: 100 },
      groups: 'visible',
      ...due(6),
    },
    due: dueIn(now, 6),
    team: true,
    groupRequired: true,
    drafts: true,
  },
  {
    module: {
      section: 2,
      name: { en: 'Class diary', id: 'Buku harian kelas' },
      grading: { grade: 10 },
    },
    team: true,
  },
  {
    module: {
      section: 2,
      name: { en: 'An opinion, without a name', id: 'Pendapat tanpa nama' },
      grading: { grade: 10 },
      ...due(4),
    },
    due: dueIn(now, 4),
    blind: true,
  },
  {
    module: {
      section: 2,
      name: { en: 'Report, second try', id: 'Laporan, percobaan kedua' },
      grading: { grade: 100 },
    },
    reopen: 'manual',
    maxattempts: 3,
  },
  {
    module: {
      section: 2,
      name: { en: 'Read it aloud', id: 'Bacakan' },
      grading: {
        scale: quality,
        outcomes: [
          { id: 31, name: 'Speaks clearly', scale: quality },
          { id: 32, name: 'Looks at the audience', scale: quality },
        ],
      },
    },
  },
  {
    module: {
      section: 2,
      name: { en: 'Essay for the competition', id: 'Esai untuk lomba' },
      grading: { grade: 100 },
    },
    workflow: true,
  },
  {
    module: {
      section: 2,
      name: { en: 'Corrected on paper', id: 'Dikoreksi di kertas' },
      grading: { grade: 10 },
    },
  },
  {
    module: {
      section: 2,
      name: { en: 'Record your voice', id: 'Rekam suaramu' },
      grading: { grade: 10 },
    },
    kinds: [text, { type: 'recording', name: { en: 'Recording', id: 'Rekaman' } }],
  },
  {
    module: {
      section: 2,
      name: { en: 'Graded with a table', id: 'Dinilai dengan tabel' },
      grading: { grade: 100, advancedgrading: [{ method: 'rubric' }] },
    },
  },
  {
    module: {
      section: 2,
      name: { en: 'A letter to the mayor', id: 'Surat untuk wali kota' },
      grading: { grade: 10 },
      dates: [{ label: { en: 'Opens:', id: 'Dibuka:' }, day: 3, opens: true }],
    },
    opens: opensIn(now, 3),
  },
  {
    module: {
      section: 2,
      name: { en: 'Talk in front of the class', id: 'Bicara di depan kelas' },
      ...described('Nothing to hand in here.', 'Tidak ada yang perlu dikumpulkan di sini.'),
      grading: { grade: 10 },
    },
    kinds: [],
  },
  {
    module: {
      section: 2,
      name: { en: 'Photo story (everybody hands in)', id: 'Cerita foto (semua mengumpulkan)' },
      ...described(
        'One story for each team. It counts once every one of you has handed it in.',
        'Satu cerita untuk setiap kelompok. Baru dihitung setelah kalian semua mengumpulkan.',
      ),
      grading: { grade: 10 },
      groups: 'visible',
    },
    team: true,
    groupRequired: true,
    everybodyHandsIn: true,
    drafts: true,
  },
  {
    module: {
      section: 2,
      name: { en: 'A sign in two languages', id: 'Papan dalam dua bahasa' },
      ...described(
        'For the school gate, in English and Indonesian.',
        'Untuk gerbang sekolah, dalam bahasa Inggris dan Indonesia.',
      ),
      grading: { grade: 10 },
    },
  },
  {
    module: {
      section: 2,
      name: { en: 'A poem, until it is good', id: 'Puisi, sampai bagus' },
      grading: { grade: 10 },
    },
    reopen: 'untilpass',
    maxattempts: -1,
    statement,
  },
  {
    module: {
      section: 2,
      name: { en: 'A book for the holidays', id: 'Buku untuk liburan' },
      ...described(
        'Why should others read it? Five sentences are enough. Below your text you can talk about it with your teacher.',
        'Mengapa orang lain perlu membacanya? Lima kalimat cukup. Di bawah teksmu, kamu bisa membicarakannya dengan gurumu.',
      ),
      grading: { grade: 10 },
    },
    kinds: [text, { type: 'comments', name: { en: 'Comments', id: 'Komentar' } }],
  },
];

/**
 * Ten of them, picked by remainder in `seedAssigns`; the opinions without a name use the first
 * three.
 */
const sentences = [
  'The first thing that I heard was the ice man with his bell.',
  'An old woman sorted red onions by size, without looking at them.',
  'It smelled of durian, wet cardboard and coffee.',
  'Between the stalls there is just room for one motorbike.',
  'Nobody shouted, and still it was loud.',
  'At half past eight the light came through the holes in the roof.',
  'The fish seller throws water on his fish every five minutes.',
  'A child slept on a sack of rice.',
  'Two cats waited where the chicken is cut.',
  'I counted eleven sorts of bananas.',
];

/** As people write it for sites that show each their own language. */
const inTwoLanguages =
  '<span class="multilang" lang="en">Please close the gate. The goats are hungry.</span> ' +
  '<span class="multilang" lang="id">Tolong tutup gerbangnya. Kambing-kambing sedang lapar.</span>';

/** Those who have handed in the first assignment. */
const writers = [6, 20, 21, 22, 23, 24, ...Array.from({ length: 18 }, (_, index) => 60 + index)];

/**
 * A function, so that each assignment gets lists and extensions of its own. With one shared
 * object, an extension added to one assignment would turn up in all that have none of their own.
 * The entries in `kinds` are still the same objects everywhere.
 */
export const usualRules = (): Omit<Assign, 'id'> => ({
  attachments: [],
  opens: 0,
  due: 0,
  cutoff: 0,
  timelimit: 0,
  maxattempts: 1,
  reopen: 'none',
  team: false,
  groupRequired: false,
  everybodyHandsIn: false,
  drafts: false,
  blind: false,
  workflow: false,
  kinds: [text, files],
  extensions: {},
  locked: [],
});

export function seedAssigns(now: number): {
  modules: Module[];
  assigns: Assign[];
  submissions: Submission[];
  grades: AssignGrade[];
} {
  // The sample comes last so that its rules win over the usual ones; the other way round, each
  // special rule would be lost. `module` is taken out here, as it goes into the course module
  // below.
  const assigns = samples(now).map(({ module: _, ...settings }, index): Assign => ({
    id: index + 1,
    ...usualRules(),
    ...settings,
  }));
  // Runs through the same list in the same order, which keeps `instance` equal to the id of the
  // assignment. The fifth sample gets module 1004 and assignment 5.
  const modules = samples(now).map(({ module }, index): Module => ({
    ...module,
    id: 1000 + index,
    course: 3,
    modname: 'assign',
    instance: index + 1,
  }));

  const submissions: Submission[] = [];
  // The id is the length before adding, plus one, so it grows across all assignments. Unless told
  // otherwise, each piece is 1700 seconds older than the one before: the first is from six hours
  // ago, the second from 28 minutes earlier. `more` comes last and can replace any of it; an
  // explicit `text: undefined` removes the paragraph that `words` would make.
  const give = (assignid: number, userid: number, words: string, more: Partial<Submission> = {}) =>
    submissions.push({
      id: submissions.length + 1,
      assignid,
      userid,
      attempt: 0,
      status: 'submitted',
      modified: ago(now, 6 * hour + submissions.length * 1700),
      text: `<p>${words}</p>`,
      files: [],
      ...more,
    });
  const grades: AssignGrade[] = [];
  // An hour ago is later than the usual time of any work from `give`, so graded work doesn't show
  // up as needing a grade. An empty comment stays empty instead of becoming an empty paragraph.
  const grade = (assignid: number, userid: number, value: number, comment = '', more = {}) =>
    grades.push({
      assignid,
      userid,
      attempt: 0,
      grade: value,
      by: 3,
      time: ago(now, hour),
      comment: comment && `<p>${comment}</p>`,
      state: '',
      ...more,
    });

  writers.forEach((userid, index) => {
    // Moves three sentences on for each writer and wraps around at ten. The first writer gets
    // sentences 0, 1, 2, 4 and 7, the fifth gets 2, 3, 4, 6 and 9. The eleventh has the same text
    // as the first.
    const pick = (step: number) => sentences[(index * 3 + step) % sentences.length];
    const filename = 'notes.txt';
    // Every third writer, from the first on, adds a file. Its sentence is the one at step 5, which
    // the text itself leaves out.
    give(1, userid, [0, 1, 2, 4, 7].map(pick).join(' '), {
      files: index % 3 ? [] : [{ filename, content: pick(5), modified: ago(now, day) }],
    });
  });
  // Only two of the 24 writers have a grade, so the teacher finds 22 still to do.
  grade(1, 6, 78, 'I can smell it! Now tell me where you sat.');
  grade(1, 20, 64, 'Good eyes. Leave out what you think about it.');
  // User 4 is still writing while user 5 has handed in, which shows both sides of the rule that
  // handed-in work is final.
  give(2, 4, 'Pak Hasan has repaired radios since 1974.', { status: 'draft' });
  give(2, 5, 'My neighbour keeps doves.');
  give(3, 5, 'Nobody talks before six.');
  // Team work needs `groupid` beside the user id 0; without it nothing would say whose it is.
  give(6, 0, 'Headlines: the well, the match, the new library.', { groupid: 11, status: 'draft' });
  // Group 0 is allowed here because this assignment doesn't require a group.
  give(7, 0, 'Monday: rain. We read by candlelight.', { groupid: 0 });
  [4, 5, 6].forEach((userid, index) =>
    give(8, userid, `Opinion ${index + 1}: ${sentences[index]}`),
  );
  // These times have to follow each other: work five days ago, grade four days ago, and the next
  // attempt opened at that moment. With the usual times, the first attempt would be newer than its
  // grade.
  give(9, 4, 'It was nice at the market.', { modified: ago(now, 5 * day) });
  grade(9, 4, 40, 'Too short. What was nice about it?', { time: ago(now, 4 * day) });
  give(9, 4, '', { attempt: 1, status: 'reopened', modified: ago(now, 4 * day), text: undefined });
  give(9, 5, 'A long report, with everything in it.');
  [4, 5].forEach((userid) => give(10, userid, 'I read from page 12.'));
  // A place in the scale, not points: 3 stands for "Good".
  grade(10, 5, 3, 'Slowly at the end, please.');
  [4, 5].forEach((userid) => give(11, userid, 'Why our rivers need friends.'));
  // One grade still in review and one released, so that the same assignment shows a student both
  // with and without feedback.
  grade(11, 4, 88, 'Ready for Jakarta.', { state: 'inreview' });
  grade(11, 5, 70, 'Well argued.', { state: 'released' });
  [4, 5].forEach((userid) => give(12, userid, 'See the paper.'));
  // A grade with a fraction and no comment, shown as "7.50 / 10.00".
  grade(12, 4, 7.5);
  // Nothing is stored under `own`, so the recording falls back to the blank data of its kind, if
  // that kind has been added.
  give(13, 5, 'My voice is in the recording.');
  [4, 5].forEach((userid) => give(14, userid, 'Judge me by the table.'));
  grade(14, 4, 82);
  // Two members have said that they are done, yet the status stays `draft`, as each member has to
  // do so here.
  give(17, 0, 'Six pictures of the same street.', {
    groupid: 11,
    status: 'draft',
    handedInBy: [20, 21],
  });
  give(18, 4, inTwoLanguages);
  // The same course of events as in assignment 9, but reopened under `untilpass` after 4 of 10.
  give(19, 4, 'The rain asks for me.', { modified: ago(now, 3 * day) });
  grade(19, 4, 4, 'Who answers?', { time: ago(now, 2 * day) });
  give(19, 4, '', { attempt: 1, status: 'reopened', modified: ago(now, 2 * day), text: undefined });

  // `talk` asks about the mistake mentioned here, so the two texts have to be changed together.
  give(20, 4, 'A boy finds a map on the back of a rice sack. It has only one mistake.');

  return { modules, assigns, submissions, grades };
}

/** What Budi (3) and Siti (4) say about her text on a book. */
export const talk = [
  {
    userid: 3,
    text: {
      en: 'Now I want to know which mistake! What is the book called?',
      id: 'Sekarang saya ingin tahu apa kesalahannya! Apa judul bukunya?',
    },
  },
  {
    userid: 4,
    text: { en: 'Oh, I forgot. I’ll add it today.', id: 'Oh iya, lupa. Hari ini saya tambahkan.' },
  },
];
