/*
 * Serves the chats: who is present, what is said, and the talks of the past. A client logs in,
 * gets a sid and polls with it; each poll keeps it present, and whoever is silent too long is
 * swept out at the next poll. Sending needs no sid, since it enters the room by itself. Sessions
 * aren't stored but cut from the messages on reading. A simulated partner answers with messages
 * dated some seconds ahead, which messagesIn holds back until their time has come.
 */
import { randomUUID } from 'node:crypto';

import type { AddonModChatMessage } from '../../src/activities/chat/chat.contract.ts';
import { fullName } from '../core/people.ts';
import { authorOf, personRecord } from '../core/person-records.ts';
import { refuse, requireById } from '../core/refusal.ts';
import { timeOfDay } from '../core/school-time.ts';
import type { Text } from '../core/text.ts';
import {
  activityRecord,
  meetCondition,
  noteView,
  requireActivity,
  requireParticipant,
} from '../courses/activities.ts';
import { addModule, coursesOf, enrolmentOf, teaches } from '../courses/data.ts';
import type { Module } from '../courses/seed.ts';
import { type Call, feature } from '../feature.ts';
import { type Chat, chats, talks } from './seed.ts';

/** Where people talk: all of a chat, or with a group those of it. */
interface Room {
  chatid: number;
  /**
   * 0 is the room for all.
   */
  groupid: number;
}

/**
 * Coming and going are messages too, with system set and the text "enter" or "exit".
 */
interface Message extends Room {
  id: number;
  userid: number;
  text: Text;
  system?: boolean;
  /**
   * The id of the user who is beeped, or "all".
   */
  beep?: number | 'all';
  /**
   * In seconds. It may lie in the future, and then the message isn't given out yet.
   */
  time: number;
}

interface Data {
  messages: Message[];
  /** Who is in a chat, and when they were heard of for the last time. */
  present: (Room & { sid: string; userid: number; seen: number })[];
  /**
   * Counts up with each message, system ones included, so ids tell the order in which messages
   * were added.
   */
  lastId: number;
}

/** The hour at which people meet to chat. */
const EVENING = 19;
/** After so many seconds without a word, somebody has left, and a talk is over. */
const GONE = 30;
/**
 * In seconds. A longer gap divides two talks, a talk is listed only when its end is longer ago
 * than this, and whoever comes in sees this far back.
 */
const PAUSE = 300;
/** Lia comes when somebody says something, and does what she is asked for. In the group Upstream, it's a friend of hers. */
const LIA = 31;
/**
 * By the id of a group, the user who answers there; the other rooms get LIA.
 */
const FRIENDS: Record<number, number> = { 3: 21 };

const t = (en: string, id: string) => ({ en, id });

const chatFeature = feature({
  name: 'chats',

  seed: (site): Data => {
    // The clone keeps later changes to the module in this site out of the shared constant.
    chats.forEach(({ module }) => addModule(site, structuredClone(module)));
    const data: Data = { messages: [], present: [], lastId: 0 };
    for (const { daysAgo, lines, chatid = 1, groupid = 0 } of talks) {
      for (const [userid, seconds, text] of lines) {
        // The seconds of a line count from 19:00 on the day of its talk.
        const time = timeOfDay(site.now, -daysAgo, EVENING) + seconds;
        const system = text === 'enter' || text === 'exit';
        add(data, { chatid, groupid, userid, text, system, time });
      }
    }

    return data;
  },

  functions: {
    mod_chat_get_chat: ({ cmid }, call) => {
      // If nextInDays is 0 or absent, the spread below adds no chattime.
      const { module, nextInDays } = requireChat(call, { cmid });
      const { site, user, now } = call;

      return {
        ...activityRecord(module, call),
        ...(nextInDays && { chattime: timeOfDay(now, nextInDays, EVENING) }),
        canchat: !!enrolmentOf(site, user, module.course),
      };
    },

    mod_chat_view_chat: ({ chatid }, call) =>
      noteView(call, requireChat(call, { instance: chatid }).module),

    mod_chat_login_user: ({ chatid }, call) => {
      const { module } = requireChat(call, { instance: chatid });
      requireParticipant(call, module);
      const room = { chatid, groupid: groupIn(module, call) };

      // Logging in again while still present gives the same sid, because enter finds the former
      // presence.
      return { chatsid: enter(call.data, room, call.user.id, call.now).sid };
    },

    mod_chat_get_chat_latest_messages: ({ chatsid, chatlasttime }, call) => {
      const room = requirePresence(chatsid, call);
      // Whoever comes in sees what is just being talked about.
      const since = chatlasttime || call.now - PAUSE;
      // The bound is included, so a message written in the same second as the last poll, but after
      // it, isn't lost. One from that second may therefore come twice, with the same id.
      const messages = messagesIn(room, call).filter(({ time }) => time >= since);

      return {
        messages: messages.map((message) => messageRecord(message, call)),
        chatnewlasttime: call.now,
      };
    },

    mod_chat_get_chat_users: ({ chatsid }, call) => {
      const room = requirePresence(chatsid, call);
      const { data, site } = call;
      const people = data.present
        .filter((one) => isSameRoom(one, room))
        .map(({ userid }) => site.person(userid)!);

      return {
        users: people.map((person) => ({
          ...personRecord(site, person),
        })),
      };
    },

    mod_chat_send_chat_message: ({ chatid, messagetext, beepid }, call) => {
      const { module } = requireChat(call, { instance: chatid });
      requireParticipant(call, module);
      // A beep may come without words, but not nothing at all.
      if (!messagetext.trim() && !beepid) {
        refuse('invalidparameter');
      }
      const { data, user, now } = call;
      const room = { chatid, groupid: groupIn(module, call) };
      // This comes before the message is added, so that the line about coming in gets the lower id
      // and stands first within the same second.
      enter(data, room, user.id, now);
      const message = {
        ...room,
        userid: user.id,
        text: messagetext,
        time: now,
        ...(beepid && { beep: beepid }),
      };
      const { id } = add(data, message);
      answer(message, call);
      meetCondition(call, module, 'submit');

      return { messageid: id };
    },

    mod_chat_get_sessions: ({ chatid, groupid, showall }, call) => {
      requireReader({ chatid, groupid }, call);
      const { site, now } = call;

      // A talk that may still go on is left out: its last message must be more than 300 seconds
      // old. Talks in which only one person appears need showall. The newest talk comes first.
      return {
        sessions: sessionsIn({ chatid, groupid }, call)
          .filter((session) => session.at(-1)!.time < now - PAUSE)
          .map((session) => {
            // System messages count for taking part but not for messagecount: somebody who only
            // came and went appears with 0.
            const people = Map.groupBy(session, ({ userid }) => userid);

            return {
              sessionstart: session[0].time,
              sessionend: session.at(-1)!.time,
              sessionusers: [...people].map(([userid, messages]) => ({
                userid,
                userfullname: fullName(site.person(userid)!),
                messagecount: messages.filter(({ system }) => !system).length,
              })),
            };
          })
          .filter(({ sessionusers }) => showall || sessionusers.length > 1)
          .reverse(),
      };
    },

    mod_chat_get_session_messages: ({ chatid, groupid, sessionstart, sessionend }, call) => {
      requireReader({ chatid, groupid }, call);
      // Both ends are included, since sessionstart and sessionend are the times of the first and
      // the last message of a talk.
      const messages = messagesIn({ chatid, groupid }, call).filter(
        ({ time }) => time >= sessionstart && time <= sessionend,
      );

      return { messages: messages.map((message) => messageRecord(message, call)) };
    },

    mod_chat_view_sessions: ({ cmid }, call) => {
      requireChat(call, { cmid });

      return { status: true };
    },
  },
});

export default chatFeature;

/**
 * The instance of a chat's module is the id of the chat, which is why callers can hand over a
 * chatid as instance.
 */
function requireChat(call: Call, wanted: { cmid: number } | { instance: number }): Chat {
  const { instance } = requireActivity(call, 'chat', wanted);

  return requireById(chats, instance);
}

/** The group with which somebody talks in a chat; 0 where all talk together, and for those without a group. */
function groupIn({ groups, course }: Module, { site, user }: Call): number {
  // For somebody in several groups of the course, the first one found counts.
  const own = coursesOf(site).groups.find(
    ({ courseid, members }) => courseid === course && members.includes(user.id),
  );

  return (groups && own?.id) ?? 0;
}

/** Refuses those who want to read what another group has said. */
function requireReader({ chatid, groupid }: Room, call: Call): void {
  // Only separate groups are closed to others. What was said to all, with groupid 0, stays
  // readable, and those who teach may read each group.
  const { module } = requireChat(call, { instance: chatid });
  const isOther = groupid !== 0 && groupid !== groupIn(module, call);
  if (module.groups === 'separate' && isOther && !teaches(call.site, call.user, module.course)) {
    refuse('nopermissions');
  }
}

const isSameRoom = (a: Room, b: Room) => a.chatid === b.chatid && a.groupid === b.groupid;

/** Somebody who is in a chat. Those who weren't heard of for a while have left, and have to come in again. */
function requirePresence(sid: string, { data, now }: Call<Data>) {
  // Somebody last heard of at second 100 is still present at 130 and gone at 131.
  const gone = data.present.filter(({ seen }) => seen < now - GONE);
  data.present = data.present.filter((one) => !gone.includes(one));
  // The sweep covers all rooms, not only the caller's. The exit is dated now, when it is noticed,
  // not when the person was last heard of.
  gone.forEach(({ chatid, groupid, userid }) =>
    add(data, { chatid, groupid, userid, text: 'exit', system: true, time: now }),
  );
  // Looked up after the sweep, so whoever was away too long is refused even with a sid that was
  // valid before, and has to log in anew.
  const presence = data.present.find((one) => one.sid === sid) ?? refuse('invalidsession');
  presence.seen = now;

  return presence;
}

function enter(data: Data, room: Room, userid: number, time: number): Data['present'][number] {
  const found = data.present.find((one) => isSameRoom(one, room) && one.userid === userid);
  const presence = found ?? { sid: randomUUID(), ...room, userid, seen: time };
  // The maximum keeps the Infinity that answer gives to the simulated partner.
  presence.seen = Math.max(presence.seen, time);
  if (!found) {
    data.present.push(presence);
    add(data, { ...room, userid, text: 'enter', system: true, time });
  }

  return presence;
}

/**
 * Messages are added only through here, which keeps their ids unique and ascending.
 */
function add(data: Data, message: Omit<Message, 'id'>): Message {
  const added = { id: ++data.lastId, ...message };
  data.messages.push(added);

  return added;
}

/** Lia comes when somebody says something. She beeps whoever asks for it, and leaves after a "bye". */
function answer(message: Omit<Message, 'id'>, { data, site }: Call<Data>) {
  const { chatid, groupid, userid, text, time } = message;
  const room = { chatid, groupid };
  const lia = FRIENDS[groupid] ?? LIA;
  // Whoever is logged in as the partner gets no answers from themselves.
  if (userid === lia) {
    return;
  }
  const isLia = (one: Data['present'][number]) => isSameRoom(one, room) && one.userid === lia;
  const said = String(text).toLowerCase();
  // Dates the words some seconds after the message they answer.
  const say = (after: number, words: Text, more: Partial<Message> = {}) =>
    add(data, { ...room, userid: lia, text: words, time: time + after, ...more });
  // The first message only brings her in, whatever it says: she enters 2 seconds later and greets
  // after 4. Infinity keeps the sweep in requirePresence from removing her, as she doesn't poll.
  if (!data.present.some(isLia)) {
    enter(data, room, lia, time + 2).seen = Infinity;
    say(4, t('Hi! Did I miss anything?', 'Hai! Aku ketinggalan apa?'));
  } else if (/\b(bye|dah)\b/.test(said)) {
    // The word has to stand alone, so "goodbye" doesn't send her away.
    say(2, t('Bye, see you tomorrow!', 'Dah, sampai besok!'));
    say(3, 'exit', { system: true });
    // She is off the list at once, though the line about her leaving shows 3 seconds later. The
    // next message brings her in again.
    data.present = data.present.filter((one) => !isLia(one));
  } else if (/beep|panggil/.test(said)) {
    // Addressed to the writer, so messagesIn hides it from the others in the room.
    say(2, '', { beep: userid });
  } else {
    const { firstname } = site.person(userid)!;
    say(3, t(`That’s how it is, ${firstname}.`, `Memang begitu, ${firstname}.`));
  }
}

/** What was said by now, oldest first. Groups also read what was said to all, and teachers without a group read all. */
function messagesIn({ chatid, groupid }: Room, call: Call<Data>): Message[] {
  const { data, site, user, now } = call;
  const { module } = requireChat(call, { instance: chatid });
  // With a groupid of 0, those who teach read the messages of all groups; others read only what
  // was said to all.
  const readsAll = !groupid && teaches(site, user, module.course);

  return (
    data.messages
      .filter((message) => message.chatid === chatid && message.time <= now)
      .filter((message) => readsAll || [0, groupid].includes(message.groupid))
      // A beep is only for whom it means.
      .filter(({ beep, userid }) => !beep || [beep, userid].includes(user.id) || beep === 'all')
      .sort((a, b) => a.time - b.time || a.id - b.id)
  );
}

/** The talks: a longer pause ends one. */
function sessionsIn(room: Room, call: Call<Data>): Message[][] {
  const sessions: Message[][] = [];
  for (const message of messagesIn(room, call)) {
    const last = sessions.at(-1);
    // With messages at 0, 300 and 601 seconds, the first two form one talk and the third starts
    // another. This relies on messagesIn giving them in order of time.
    if (last && message.time - last.at(-1)!.time <= PAUSE) {
      last.push(message);
    } else {
      sessions.push([message]);
    }
  }

  return sessions;
}

/**
 * Only a beep for a single person gets a beepfullname; one for all has no name to show.
 */
function messageRecord(message: Message, { site, say }: Call): AddonModChatMessage {
  const { id, userid, text, system = false, beep, time } = message;

  return {
    id,
    ...authorOf(site, userid),
    message: say(text),
    system,
    beep,
    beepfullname: typeof beep === 'number' ? fullName(site.person(beep)!) : undefined,
    timestamp: time,
  };
}
