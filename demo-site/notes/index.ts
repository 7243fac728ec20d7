/*
 * Answers the calls that list, write, change and delete teachers' notes about students. Two checks
 * work together: requireTeacher guards the course, and canSee hides personal notes from everybody
 * but their writer. Calls that name a note by id go through requireNote, which applies both. What
 * is stored stays in the Note form, and recordOf turns it into the answer in the caller's
 * language.
 */
import type {
  AddonNotesPublishState,
  AddonNotesRecord,
} from '../../src/social/notes/notes.contract.ts';
import { html } from '../core/html.ts';
import { authorOf } from '../core/person-records.ts';
import { refuse } from '../core/refusal.ts';
import { onEarlierDay } from '../core/school-time.ts';
import { deleteRecords, nextId } from '../core/written-items.ts';
import { enrolmentOf, requireCourse, teaches } from '../courses/data.ts';
import { type Call, feature } from '../feature.ts';
import { type SampleNote, sampleNotes } from './seed.ts';

interface Note extends SampleNote {
  id: number;
  time: number;
}

interface Data {
  notes: Note[];
}

const kinds: AddonNotesPublishState[] = ['site', 'course', 'personal'];

/** Only those who teach a course read and write its notes, and personal ones are for their authors alone. */
export default feature({
  name: 'notes',
  // Ids follow the order of the samples from 1, and new notes continue with nextId.
  seed: ({ now }): Data => ({
    notes: sampleNotes.map((note, index) => ({
      ...note,
      id: index + 1,
      time: onEarlierDay(now, note.daysAgo),
    })),
  }),

  functions: {
    core_notes_get_course_notes: ({ courseid, userid }, call) => {
      requireTeacher(courseid, call);
      // A userid of 0 asks for the notes about everybody. Filtering makes a new array, so sorting
      // leaves the stored order alone. Newest come first, and of two with the same time the higher
      // id does.
      const notes = call.data.notes
        .filter((note) => note.course === courseid && (!userid || note.about === userid))
        .filter((note) => canSee(note, call))
        .sort((a, b) => b.time - a.time || b.id - a.id);
      const ofKind = (kind: AddonNotesPublishState) =>
        notes.filter((note) => note.kind === kind).map((note) => recordOf(note, call));
      return {
        sitenotes: ofKind('site'),
        coursenotes: ofKind('course'),
        personalnotes: ofKind('personal'),
      };
    },

    core_notes_view_notes: ({ courseid }, call) => {
      requireTeacher(courseid, call);
      return { status: true };
    },

    core_notes_create_notes: ({ courseid, userid, publishstate, text }, call) => {
      requireTeacher(courseid, call);
      const { site, data, user, now } = call;
      const person = site.person(userid) ?? refuse('invalidrecord');
      // A note can be written only about somebody enrolled in that course, not about just any
      // existing person.
      if (!enrolmentOf(site, person, courseid)) {
        refuse('notenrolled');
      }
      const id = nextId(data.notes);
      // Checked before the push, so a refused text or kind leaves nothing stored.
      const written = checkNote(publishstate, text);
      const note = { id, course: courseid, about: userid, by: user.id, daysAgo: 0, time: now };
      data.notes.push({ ...note, ...written });
      return recordOf({ ...note, ...written }, call);
    },

    core_notes_update_notes: ({ id, publishstate, text }, call) => {
      const note = requireNote(id, call);
      if (note.by !== call.user.id) {
        refuse('nopermissions');
      }
      // checkNote runs before Object.assign touches the note, so a refusal leaves the old one
      // whole. Course, subject and writer stay as they were; only kind, text and time change.
      Object.assign(note, checkNote(publishstate, text), { time: call.now });
      return recordOf(note, call);
    },

    core_notes_delete_notes: ({ id }, call) => {
      const note = requireNote(id, call);
      deleteRecords(call.data.notes, (other) => other === note);
      return { status: true };
    },
  },
});

function requireTeacher(courseid: number, call: Call): void {
  requireCourse(call, courseid);
  if (!teaches(call.site, call.user, courseid)) {
    refuse('nopermissions');
  }
}

/**
 * Returns the stored object itself, which is why update can change it in place and delete can
 * compare by identity.
 */
function requireNote(wanted: number, call: Call<Data>): Note {
  const note = call.data.notes.find(({ id }) => id === wanted);
  // Somebody else's personal note is refused just like a missing one, so the answer does not
  // reveal that it exists.
  if (!note || !canSee(note, call)) {
    return refuse('invalidrecord');
  }
  requireTeacher(note.course, call);
  return note;
}

const canSee = ({ kind, by }: Note, { user }: Call) => kind !== 'personal' || by === user.id;

/**
 * Text of nothing but spaces is refused. The caller writes in one language, so the same trimmed
 * text is stored for both. The kind is checked here because its type says nothing about a value at
 * run time.
 */
function checkNote(kind: AddonNotesPublishState, text: string) {
  return text.trim() && kinds.includes(kind)
    ? { kind, text: { en: text.trim(), id: text.trim() } }
    : refuse('invalidparameter');
}

/**
 * The author fields describe the person whom the note is about; the writer goes into usermodified.
 * Line breaks are replaced after html has built the markup, so that the break tags are not treated
 * as part of the note's text.
 */
function recordOf(note: Note, { site, say }: Call): AddonNotesRecord {
  return {
    id: note.id,
    ...authorOf(site, note.about),
    usermodified: note.by,
    content: html`${say(note.text)}`.text.replace(/\r?\n/g, '<br>'),
    lastmodified: Math.floor(note.time),
  };
}
