import { randomUUID } from 'node:crypto';

import type { AddonModChatMessage } from '../../src/activities/chat/chat.contract.ts';
import { fullName } from '../core/people.ts';
import { pictureUrl } from '../core/pictures.ts';
import { refuse } from '../core/refusal.ts';
import type { Text } from '../core/text.ts';
import { meetCondition, requireActivity, requireParticipant } from '../courses/activities.ts';
import { addModule, enrolmentOf } from '../courses/data.ts';
import { type Call, feature } from '../feature.ts';
import { type Chat, chats, talks } from './seed.ts';

interface Message {
  id: number;
  chatid: number;
  userid: number;
  text: Text;
  system?: boolean;
  beep?: number | 'all';
  time: number;
}

interface Data {
  messages: Message[];
  /** Who is in a chat, and when they were heard of for the last time. */
  present: { sid: string; chatid: number; userid: number; seen: number }[];
  lastId: number;
}

const day = 86_400;
/** After so many seconds without a word, somebody has left, and a talk is over. */
const GONE = 30;
const PAUSE = 300;
/** Lia comes when somebody says something, and does what she is asked for. */
const LIA = 31;

const t = (en: string, id: string) => ({ en, id });

const chatFeature = feature({
  name: 'chats',

  seed: (site): Data => {
    chats.forEach(({ module }) => addModule(site, structuredClone(module)));
    const data: Data = { messages: [], present: [], lastId: 0 };
    for (const { daysAgo, lines } of talks) {
      for (const [userid, seconds, text] of lines) {
        const time = site.now - daysAgo * day + seconds;
        add(data, { chatid: 1, userid, text, system: text === 'enter' || text === 'exit', time });
      }
    }

    return data;
  },

  functions: {
    mod_chat_get_chat: ({ cmid }, call) => {
      const { id, module, nextInDays } = requireChat(call, { cmid });
      const { site, user, now, say } = call;

      return {
        id,
        cmid,
        course: module.course,
        name: say(module.name),
        ...(nextInDays && { chattime: eveningIn(now, nextInDays) }),
        canchat: !!enrolmentOf(site, user, module.course),
      };
    },

    mod_chat_view_chat: ({ chatid }, call) => {
      meetCondition(call, requireChat(call, { instance: chatid }).module, 'view');

      return { status: true };
    },

    mod_chat_login_user: ({ chatid }, call) => {
      requireParticipant(call, requireChat(call, { instance: chatid }).module);

      return { chatsid: enter(call.data, chatid, call.user.id, call.now).sid };
    },

    mod_chat_get_chat_latest_messages: ({ chatsid, chatlasttime }, call) => {
      const { chatid } = requirePresence(chatsid, call);
      // Whoever comes in sees what is just being talked about.
      const since = chatlasttime || call.now - PAUSE;
      const messages = messagesIn(chatid, call).filter(({ time }) => time >= since);

      return {
        messages: messages.map((message) => messageRecord(message, call)),
        chatnewlasttime: call.now,
      };
    },

    mod_chat_get_chat_users: ({ chatsid }, call) => {
      const { chatid } = requirePresence(chatsid, call);
      const { data, site } = call;
      const people = data.present
        .filter((one) => one.chatid === chatid)
        .map(({ userid }) => site.person(userid)!);

      return {
        users: people.map((person) => ({
          id: person.id,
          fullname: fullName(person),
          profileimageurl: pictureUrl(site, person),
        })),
      };
    },

    mod_chat_send_chat_message: ({ chatid, messagetext, beepid }, call) => {
      const { module } = requireChat(call, { instance: chatid });
      requireParticipant(call, module);
      if (!messagetext.trim() && !beepid) {
        refuse('invalidparameter');
      }
      const { data, user, now } = call;
      enter(data, chatid, user.id, now);
      const message = {
        chatid,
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

    mod_chat_get_sessions: ({ chatid, showall }, call) => {
      requireChat(call, { instance: chatid });
      const { site, now } = call;

      return {
        sessions: sessionsIn(chatid, call)
          .filter((session) => session.at(-1)!.time < now - PAUSE)
          .map((session) => {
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

    mod_chat_get_session_messages: ({ chatid, sessionstart, sessionend }, call) => {
      requireChat(call, { instance: chatid });
      const messages = messagesIn(chatid, call).filter(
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

function requireChat(call: Call, wanted: { cmid: number } | { instance: number }): Chat {
  const { instance } = requireActivity(call, 'chat', wanted);

  return chats.find(({ id }) => id === instance) ?? refuse('invalidrecord');
}

/** Somebody who is in a chat. Those who weren't heard of for a while have left, and have to come in again. */
function requirePresence(sid: string, { data, now }: Call<Data>) {
  const gone = data.present.filter(({ seen }) => seen < now - GONE);
  data.present = data.present.filter((one) => !gone.includes(one));
  gone.forEach(({ chatid, userid }) =>
    add(data, { chatid, userid, text: 'exit', system: true, time: now }),
  );
  const presence = data.present.find((one) => one.sid === sid) ?? refuse('invalidsession');
  presence.seen = now;

  return presence;
}

function enter(data: Data, chatid: number, userid: number, time: number): Data['present'][number] {
  const found = data.present.find((one) => one.chatid === chatid && one.userid === userid);
  const presence = found ?? { sid: randomUUID(), chatid, userid, seen: time };
  presence.seen = Math.max(presence.seen, time);
  if (!found) {
    data.present.push(presence);
    add(data, { chatid, userid, text: 'enter', system: true, time });
  }

  return presence;
}

function add(data: Data, message: Omit<Message, 'id'>): Message {
  const added = { id: ++data.lastId, ...message };
  data.messages.push(added);

  return added;
}

/** Lia comes when somebody says something. She beeps whoever asks for it, and leaves after a "bye". */
function answer({ chatid, userid, text, time }: Omit<Message, 'id'>, { data, site }: Call<Data>) {
  if (userid === LIA) {
    return;
  }
  const isHere = data.present.some((one) => one.chatid === chatid && one.userid === LIA);
  const said = String(text).toLowerCase();
  const say = (after: number, words: Text, more: Partial<Message> = {}) =>
    add(data, { chatid, userid: LIA, text: words, time: time + after, ...more });
  if (!isHere) {
    enter(data, chatid, LIA, time + 2).seen = Infinity;
    say(4, t('Hi! Did I miss anything?', 'Hai! Aku ketinggalan apa?'));
  } else if (/\b(bye|dah)\b/.test(said)) {
    say(2, t('Bye, see you tomorrow!', 'Dah, sampai besok!'));
    say(3, 'exit', { system: true });
    data.present = data.present.filter((one) => one.chatid !== chatid || one.userid !== LIA);
  } else if (/beep|panggil/.test(said)) {
    say(2, '', { beep: userid });
  } else {
    const { firstname } = site.person(userid)!;
    say(3, t(`That’s how it is, ${firstname}.`, `Memang begitu, ${firstname}.`));
  }
}

/** What was said by now, oldest first. */
const messagesIn = (chatid: number, { data, user, now }: Call<Data>): Message[] =>
  data.messages
    .filter((message) => message.chatid === chatid && message.time <= now)
    // A beep is only for whom it means.
    .filter(({ beep, userid }) => !beep || [beep, userid].includes(user.id) || beep === 'all')
    .sort((a, b) => a.time - b.time || a.id - b.id);

/** The talks: a longer pause ends one. */
function sessionsIn(chatid: number, call: Call<Data>): Message[][] {
  const sessions: Message[][] = [];
  for (const message of messagesIn(chatid, call)) {
    const last = sessions.at(-1);
    if (last && message.time - last.at(-1)!.time <= PAUSE) {
      last.push(message);
    } else {
      sessions.push([message]);
    }
  }

  return sessions;
}

function messageRecord(message: Message, { site, say }: Call): AddonModChatMessage {
  const { id, userid, text, system = false, beep, time } = message;
  const sender = site.person(userid)!;

  return {
    id,
    userid,
    userfullname: fullName(sender),
    userpictureurl: pictureUrl(site, sender),
    message: say(text),
    system,
    beep,
    beepfullname: typeof beep === 'number' ? fullName(site.person(beep)!) : undefined,
    timestamp: time,
  };
}

/** Seven o'clock in the evening, in Jakarta. */
const eveningIn = (now: number, days: number) => Math.floor(now / day + days) * day + 12 * 3600;
