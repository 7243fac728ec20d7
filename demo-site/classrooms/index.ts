/*
 * Serves online classrooms: what a room is like now, its recordings, a link to join, and ending a
 * meeting. Most calls go through requireRoom, which checks the caller's access and finds the room
 * and the meeting of the wanted group. Joining takes two steps: the call stores a fresh key and
 * returns a link with it, then the page behind that link uses up the key and enters the person in
 * the meeting. Meetings and keys live in the feature's data, where a meeting exists only while it
 * is running.
 */
import { randomUUID } from 'node:crypto';

import type { AddonModBBBRecordingsTable } from '../../src/activities/bigbluebuttonbn/bbb.contract.ts';
import { html, Html } from '../core/html.ts';
import type { Page, Visit } from '../core/pages.ts';
import { fullName } from '../core/people.ts';
import { refuse, requireById } from '../core/refusal.ts';
import { timeOfDay } from '../core/school-time.ts';
import { noteView, requireActivity, requireTeacher } from '../courses/activities.ts';
import { markup } from '../courses/contents.ts';
import { addModule, coursesOf, teaches } from '../courses/data.ts';
import type { Module } from '../courses/seed.ts';
import { feature, type Call } from '../feature.ts';
import {
  recordings,
  roomModules,
  seedMeetings,
  seedRooms,
  type Meeting,
  type Room,
} from './seed.ts';

interface Data {
  rooms: Room[];
  meetings: Meeting[];
  /** The keys that let people in, each once. */
  keys: { key: string; room: number; group: number; userid: number }[];
}

export default feature({
  name: 'classrooms',

  seed: (site): Data => {
    // roomModules is one constant for the whole process, so the clone gives each site its own
    // objects to change.
    roomModules.forEach((module) => addModule(site, structuredClone(module)));
    return { rooms: seedRooms(site.now), meetings: seedMeetings(site.now), keys: [] };
  },

  functions: {
    mod_bigbluebuttonbn_get_bigbluebuttonbn: ({ cmid }, call) => {
      const module = requireActivity(call, 'bigbluebuttonbn', { cmid });
      return {
        id: module.instance,
        coursemodule: cmid,
        name: call.say(module.name),
        intro: markup(module.description, module.course, call),
      };
    },

    mod_bigbluebuttonbn_view_bigbluebuttonbn: ({ bigbluebuttonbnid: instance }, call) =>
      noteView(call, requireActivity(call, 'bigbluebuttonbn', { instance })),

    mod_bigbluebuttonbn_meeting_info: ({ bigbluebuttonbnid: instance, groupid }, call) => {
      const { room, meeting, isTeacher, reason } = requireRoom(call, { instance }, groupid);
      // Person 3 counts as moderator and everybody else as participant: the seeded meeting in room
      // 1, with six people, gives 1 and 5. Without a meeting both are 0.
      const teachers = meeting?.people.filter((id) => id === TEACHER_IN_ROOM).length ?? 0;
      const students = (meeting?.people.length ?? 0) - teachers;
      return {
        openingtime: room.timeopen ?? 0,
        closingtime: 0,
        canjoin: !reason,
        statusrunning: !!meeting,
        startedat: meeting?.startedat,
        moderatorcount: teachers,
        participantcount: students,
        moderatorplural: teachers !== 1,
        participantplural: students !== 1,
        ismoderator: isTeacher,
        userlimit: room.userlimit ?? 0,
        statusmessage: reason && call.say(reason),
        features: { showroom: true, showrecordings: !!room.hasRecordings },
      };
    },

    mod_bigbluebuttonbn_get_recordings: ({ bigbluebuttonbnid: instance, groupid }, call) => {
      const { room } = requireRoom(call, { instance }, groupid);
      // A room without recordings still gets the table with its columns, just no rows.
      return recordingsTable(room.hasRecordings ? recordings : [], call);
    },

    mod_bigbluebuttonbn_get_join_url: ({ cmid, groupid }, call) => {
      const { room, reason } = requireRoom(call, { cmid }, groupid);
      // The same reason that the info call shows as statusmessage, so a caller who saw canjoin as
      // false is refused here with the same words.
      if (reason) {
        refuse('cannotjoin', reason);
      }
      const key = randomUUID();
      // Remembers whom the link is for, because the page learns person, room and group from the
      // key alone.
      call.data.keys.push({ key, room: room.id, group: groupid, userid: call.user.id });
      return { join_url: `${call.site.url}${ROOM_PAGE}?key=${key}` };
    },

    mod_bigbluebuttonbn_end_meeting: ({ bigbluebuttonbnid: instance, groupid }, call) => {
      const { module, meeting } = requireRoom(call, { instance }, groupid);
      requireTeacher(call, module);
      // Compares by identity, so the meetings of other groups in this room go on. If none is
      // running, nothing is removed and the call still succeeds.
      call.data.meetings = call.data.meetings.filter((other) => other !== meeting);
      return { status: true };
    },
  },

  pages: { '/mod/bigbluebuttonbn/room.php': roomPage },
});

/**
 * The pages entry above repeats this path as a literal, since it is evaluated before this constant
 * has its value. Both have to stay the same, or the join link leads nowhere.
 */
const ROOM_PAGE = '/mod/bigbluebuttonbn/room.php';
const TEACHER_IN_ROOM = 3;

/** The room of a group, how it stands there, and why the caller can't come in, if they can't. */
function requireRoom(call: Call<Data>, ids: { cmid?: number; instance?: number }, group: number) {
  const { site, user, data, now } = call;
  const module = requireActivity(call, 'bigbluebuttonbn', ids);
  const isTeacher = teaches(site, user, module.course);
  // Membership matters only where the activity has groups. Teachers of the course may enter any
  // group's room.
  if (module.groups && !isTeacher && !isMember(call, module, group)) {
    refuse('restrictedcontextexception');
  }
  const room = requireById(data.rooms, module.instance);
  // Each group has its own meeting in a room, with group 0 for everyone together.
  const meeting = data.meetings.find((other) => other.room === room.id && other.group === group);
  // A missing limit or a limit of 0 means no limit. Room 4 starts with six people and a limit of
  // 6, so it is full.
  const isFull = !!room.userlimit && (meeting?.people.length ?? 0) >= room.userlimit;

  return { module, room, meeting, isTeacher, reason: reasonAgainst(now, room, isFull) };
}

/**
 * Compares the course too, so a group of another course doesn't count even if the caller belongs
 * to it.
 */
const isMember = ({ site, user }: Call, { course }: Module, group: number) =>
  coursesOf(site).groups.some(
    ({ id, courseid, members }) => id === group && courseid === course && members.includes(user.id),
  );

/**
 * Names the opening time before the lack of places when both apply. Without timeopen the room
 * counts as open since 0. Undefined means that nothing stands against joining.
 */
function reasonAgainst(now: number, { timeopen = 0 }: Room, isFull: boolean) {
  if (now < timeopen) {
    return { en: 'The room isn’t open yet.', id: 'Ruang ini belum dibuka.' };
  }

  return isFull ? { en: 'There is no place left.', id: 'Tidak ada tempat lagi.' } : undefined;
}

/** Where people meet: on a real site, on another server. */
function roomPage({ data, site, query, say, now }: Visit<Data>): Page {
  // A missing key finds nothing, just like one already used, and both are refused.
  const used = data.keys.find(({ key }) => key === query.get('key')) ?? refuse('invalidrecord');
  // Taken out at once, so loading the same link again is refused.
  data.keys = data.keys.filter((other) => other !== used);
  const { room, group, userid } = used;
  const isSame = (other: Meeting) => other.room === room && other.group === group;
  // The first to arrive starts the meeting. The new object is stored just below, because find gave
  // nothing that is in the data yet.
  const meeting = data.meetings.find(isSame) ?? { room, group, startedat: now, people: [] };
  if (!data.meetings.includes(meeting)) {
    data.meetings.push(meeting);
  }
  // The Set keeps somebody who comes back with a new key from being listed and counted twice.
  meeting.people = [...new Set([...meeting.people, userid])];
  const names = meeting.people.map((id) => fullName(site.person(id)!));

  return {
    title: { en: 'You are in the room', id: 'Anda sudah di dalam ruang' },
    body: html`<p>${say({ en: 'With you are here:', id: 'Yang ada di sini:' })}</p>
      <ul>
        ${names.map((name) => html`<li>${name}</li>`)}
      </ul>`,
  };
}

/**
 * Cells are markup strings, but date is a number in milliseconds: timeOfDay's result is multiplied
 * by 1000, and the column's formatter 'customDate' is left to show it.
 */
function recordingsTable(
  found: typeof recordings,
  { say, now, site }: Call<Data>,
): AddonModBBBRecordingsTable {
  // Both links lead to the same page and differ in data-target and label.
  const play = (target: string, name: string) =>
    html`<a href="${site.url}/mod/page/view.php?id=510" data-target="${target}">${name}</a>`;

  return {
    columns: [
      { key: 'playback', label: say({ en: 'Play', id: 'Putar' }), allowHTML: true },
      { key: 'recording', label: say({ en: 'Name', id: 'Nama' }), allowHTML: true },
      { key: 'description', label: say({ en: 'About', id: 'Tentang' }), allowHTML: true },
      { key: 'date', label: say({ en: 'Date', id: 'Tanggal' }), formatter: 'customDate' },
      { key: 'duration', label: say({ en: 'Minutes', id: 'Menit' }) },
    ],
    parsedData: found.map(({ name, description, daysAgo, minutes }) => ({
      recording: editable(say(name)),
      playback: html`<div>
        ${play('video', 'Video')} ${play('notes', say({ en: 'Notes', id: 'Catatan' }))}
      </div>`.text,
      description: editable(say(description)),
      date: timeOfDay(now, -daysAgo, 10) * 1000,
      duration: minutes,
      actionbar: '<button>Delete</button>',
    })),
  };
}

/**
 * An empty text stays empty instead of becoming an empty editing control, as with the second
 * recording's description. The text goes in as Html and not as a plain string, because
 * descriptions may hold markup such as bold words.
 */
const editable = (text: string) =>
  text &&
  html`<span class="quickeditlink"><span>${new Html(text)}</span><i class="icon"></i></span>`.text;
