/*
 * Answers the messaging calls of a demo site and serves the pictures of its groups. The state is
 * what messagesOf returns; that call first delivers the planned messages that are due, so even a
 * handler that only reads can change data. Handlers that take a conversation id go through
 * ownConversation, which refuses people who aren't members. Changes are made to the stored
 * objects, followed by touch, so that clients comparing versions notice them. Lists come from
 * conversationsOf and pages from pageOf, which both leave out what the caller has deleted.
 */
import type {
  AddonMessagesConversation,
  AddonMessagesKindCounts,
  AddonMessagesPage,
  AddonMessagesSiteMessage,
} from '../../src/messaging/messages/messages.contract.ts';
import { fileUrl } from '../core/files.ts';
import { fullName, type Person } from '../core/people.ts';
import { need, refuse, requireById } from '../core/refusal.ts';
import { teaches, coursesOf } from '../courses/data.ts';
import { feature, type Call } from '../feature.ts';
import {
  addMessage,
  areContacts,
  conversationBetween,
  hasBlocked,
  kinds,
  messagesData,
  messagesOf,
  openConversation,
  planAnswer,
  requireConversation,
  touch,
  unreadMessages,
  visibleMessages,
  type Conversation,
  type Message,
  type MessagesData,
} from './data.ts';
import { markupOf } from './markup.ts';
import { memberOf, requirePerson } from './people.ts';
import { preferencesOf } from './preferences.ts';
import { pushMessage } from './push.ts';
import { pictures } from '../media/pictures.ts';

/**
 * One object is shared by the answers that carry no data, so nothing may write into it.
 */
const done = { status: true };
/** The site stops counting here. */
const mostUnread = 99;

export default feature<MessagesData>({
  ...messagesData,

  since: Object.fromEntries(
    [
      'core_message_get_conversations',
      'core_message_get_conversation_counts',
      'core_message_get_conversation',
      'core_message_get_conversation_between_users',
      'core_message_get_self_conversation',
      'core_message_get_conversation_messages',
      'core_message_get_conversation_members',
      'core_message_mark_conversation_read',
      'core_message_set_favourite',
      'core_message_mute_conversation',
      'core_message_delete_conversation',
      'core_message_send_group_message',
      'core_message_create_contact_request',
      'core_message_confirm_contact_request',
      'core_message_decline_contact_request',
      'core_message_get_contacts',
      'core_message_get_contact_requests',
      'core_message_search_users',
    ].map((name) => [name, '3.6']),
  ),

  functions: {
    // Asking for the version can itself raise it, because messagesOf adds the messages that are
    // due and addMessage touches the members. Somebody never touched has version 1, and the first
    // touch makes it 2.
    core_message_get_version: (_, { site, user }) => ({
      version: messagesOf(site).versions[user.id] ?? 1,
    }),

    core_message_get_conversations: ({ types, favourites, limitfrom, limitnum }, call) => {
      const found = conversationsOf(call).filter(
        (conversation) =>
          conversation.favouriteOf.includes(call.user.id) === favourites &&
          (!types || types.includes(conversation.type)),
      );
      return {
        conversations: found
          .slice(limitfrom, limitfrom + limitnum)
          .map((conversation) => conversationRecord(call, conversation)),
        total: found.length,
      };
    },

    core_message_get_conversation_counts: (_, call) => {
      const all = conversationsOf(call);
      // Counts conversations with something unread, not messages. The cut comes before the split
      // into kinds, so the four numbers add up to 99 at most: with 120 unread conversations they
      // make 99 and ormore is true.
      const unread = all.filter(
        (conversation) => unreadMessages(conversation, call.user.id).length,
      );
      return {
        total: countKinds(all, call.user),
        unread: countKinds(unread.slice(0, mostUnread), call.user),
        ormore: unread.length > mostUnread,
      };
    },

    core_message_get_conversation: ({ conversationid }, call) =>
      conversationRecord(call, ownConversation(call, conversationid)),

    core_message_get_conversation_between_users: ({ userid }, call) => {
      // Only looks the conversation up. Opening one here would leave an empty conversation behind
      // whenever somebody merely asks.
      const conversation = conversationBetween(messagesOf(call.site), call.user.id, userid);
      return conversation
        ? conversationRecord(call, conversation)
        : refuse('errorconversationdoesnotexist', {
            en: 'You haven’t written to each other yet.',
            id: 'Kalian belum pernah saling menulis.',
          });
    },

    core_message_get_self_conversation: (_, call) => {
      // Opened on first use, so this doesn't fail for people who have never written to themselves.
      // While it is empty, conversationsOf leaves it out of the lists.
      const { id } = call.user;
      return conversationRecord(call, openConversation(messagesOf(call.site), id, id));
    },

    core_message_get_conversation_messages: ({ conversationid, ...limits }, call) =>
      pageOf(call, ownConversation(call, conversationid), limits),

    core_message_get_conversation_members: ({ conversationid, limitfrom, limitnum }, call) => {
      const { members } = ownConversation(call, conversationid);
      // The caller is left out here, while membercount in a conversation's record includes them. A
      // group of 11 therefore has 10 to page through: limits 0 and 5 leave more to load, 5 and 5
      // don't.
      const others = members
        .filter((id) => id !== call.user.id)
        .map((id) => call.site.person(id)!)
        .sort((a, b) => fullName(a).localeCompare(fullName(b), 'id'));
      return {
        members: others
          .slice(limitfrom, limitfrom + limitnum)
          .map((person) => memberOf(call.site, call.user, person)),
        canloadmore: limitfrom + limitnum < others.length,
      };
    },

    core_message_mark_conversation_read: ({ conversationid, messageid }, call) =>
      markRead(call, ownConversation(call, conversationid), messageid),

    core_message_set_favourite: ({ conversationid, favourite }, call) =>
      mark(call, ownConversation(call, conversationid).favouriteOf, favourite),

    core_message_mute_conversation: ({ conversationid, muted }, call) =>
      mark(call, ownConversation(call, conversationid).mutedBy, muted),

    core_message_delete_conversation: ({ conversationid }, call) => {
      const conversation = ownConversation(call, conversationid);
      // Deletes for the caller alone: the messages stay stored and the other members still see
      // them. With nothing visible left, the conversation drops out of the caller's lists until a
      // new message arrives, and then shows only what came since.
      conversation.messages.forEach((message) => hideFrom(message, [call.user.id]));
      conversation.version++;
      touch(messagesOf(call.site), call.user.id);
      return done;
    },

    core_message_send_group_message: ({ conversationid, text, clientid }, call) => {
      const conversation = ownConversation(call, conversationid);
      if (conversation.type !== kinds.group) {
        refuse('invalidparameter');
      }
      return send(call, conversation, text, clientid);
    },

    core_message_send_message: ({ userid, text, clientid }, call) => {
      const { site, user } = call;
      const person = requirePerson(site, userid);
      const { canmessage, isblocked } = memberOf(site, user, person);
      if (!canmessage || isblocked) {
        refuse('cantmessage', {
          en: `You can’t write to ${fullName(person)}.`,
          id: `Anda tidak bisa menulis kepada ${fullName(person)}.`,
        });
      }
      // Checked before the conversation is opened, although send checks again: a refused text
      // would otherwise leave a new, empty conversation in the data.
      requireText(text);
      const conversation = openConversation(messagesOf(site), user.id, userid);
      return send(call, conversation, text, clientid);
    },

    core_message_delete_message: ({ messageid, foreveryone }, call) => {
      const { site, user } = call;
      const data = messagesOf(site);
      // Membership is part of the search, so a message in somebody else's conversation is refused
      // in the same way as one that doesn't exist.
      const conversation = data.conversations.find(
        ({ messages, members }) =>
          members.includes(user.id) && messages.some(({ id }) => id === messageid),
      );
      const message = conversation?.messages.find(({ id }) => id === messageid);
      if (!conversation || !message) {
        refuse('invalidrecord');
      }
      if (foreveryone && !mayDeleteForAll(call)) {
        refuse('nopermissions');
      }
      // The same people get the message hidden and their version raised. When only the caller
      // deletes it, the others have nothing new to fetch and aren't touched.
      const people = foreveryone ? conversation.members : [user.id];
      hideFrom(message, people);
      conversation.version++;
      touch(data, ...people);
      return done;
    },

    core_message_search_messages: ({ search, userid, limitfrom, limitnum }, call) => {
      const { site, user, say } = call;
      // Each message is paired with its conversation, since a message doesn't hold a reference to
      // it and the result needs both. Without a userid, all conversations of the caller are
      // searched.
      const found = conversationsOf(call)
        .filter(({ members }) => userid === undefined || members.includes(userid))
        .flatMap((conversation) =>
          visibleMessages(conversation, user.id).map((message) => ({ conversation, message })),
        )
        .filter(({ message }) => has(say(message.text), search))
        .sort((a, b) => byTime(a.message, b.message));
      return {
        messages: found.slice(limitfrom, limitfrom + limitnum).map(({ conversation, message }) => {
          const isGroup = conversation.type === kinds.group;
          // In a group the picture and status belong to the sender, who may be the caller, while
          // the name shown is the group's. Elsewhere it is the other person, whoever wrote the
          // message.
          const person = site.person(isGroup ? message.userid : otherOf(conversation, user))!;
          const member = memberOf(site, user, person);
          return {
            userid: person.id,
            fullname: isGroup ? say(conversation.name!) : member.fullname,
            profileimageurl: member.profileimageurl,
            profileimageurlsmall: member.profileimageurlsmall,
            isonline: member.isonline,
            showonlinestatus: member.showonlinestatus && !isGroup,
            isblocked: member.isblocked,
            conversationid: hasConversations(call) ? conversation.id : undefined,
            messageid: message.id,
            lastmessage: markupOf(say(message.text)),
            lastmessagedate: message.time,
            sentfromcurrentuser: message.userid === user.id,
          };
        }),
        canloadmore: limitfrom + limitnum < found.length,
      };
    },

    core_message_get_member: ({ userid }, { site, user }) =>
      memberOf(site, user, site.person(userid) ?? refuse('invalidrecord')),

    core_message_block_user: ({ userid }, { site, user }) => {
      const data = messagesOf(site);
      if (requirePerson(site, userid).admin) {
        refuse('cantblockuser', {
          en: 'You can’t block people who look after the site.',
          id: 'Pengelola situs tidak bisa diblokir.',
        });
      }
      if (!hasBlocked(data, user.id, userid)) {
        data.blocked.push({ by: user.id, userid });
      }
      touch(data, user.id, userid);
      return done;
    },

    core_message_unblock_user: ({ userid }, { site, user }) => {
      const data = messagesOf(site);
      data.blocked = data.blocked.filter(
        (entry) => entry.by !== user.id || entry.userid !== userid,
      );
      touch(data, user.id, userid);
      return done;
    },

    core_message_delete_contact: ({ userid }, { site, user }) => {
      const data = messagesOf(site);
      data.contacts = data.contacts.filter(
        (pair) => !(pair.includes(user.id) && pair.includes(userid)),
      );
      touch(data, user.id, userid);
      return done;
    },

    core_message_get_preferences: (_, call) => preferencesOf(call),

    core_message_create_contact_request: ({ userid }, { site, user }) => {
      const data = messagesOf(site);
      const to = requirePerson(site, userid).id;
      if (areContacts(data, user.id, to) || to === user.id) {
        refuse('invalidparameter');
      }
      // Asking again in the same direction adds no second entry, so endRequest has just one to
      // remove.
      if (!data.requests.some((request) => request.from === user.id && request.to === to)) {
        data.requests.push({ from: user.id, to });
      }
      touch(data, user.id, to);
      return done;
    },

    core_message_confirm_contact_request: ({ userid }, call) => {
      // Must come first: it refuses when that person hasn't asked, so nobody becomes a contact
      // without a request. It also touches both people, which is why no touch follows the push.
      endRequest(call, userid);
      messagesOf(call.site).contacts.push([call.user.id, userid]);
      return done;
    },

    core_message_decline_contact_request: ({ userid }, call) => {
      endRequest(call, userid);
      return done;
    },

    core_message_get_contacts: ({ limitfrom, limitnum }, call) => {
      const contacts = contactsOf(call);
      return {
        contacts: contacts.slice(limitfrom, limitfrom + limitnum),
        canloadmore: limitfrom + limitnum < contacts.length,
      };
    },

    core_message_get_contact_requests: ({ limitfrom, limitnum }, { site, user }) => {
      const requests = messagesOf(site).requests.filter(({ to }) => to === user.id);
      return {
        requests: requests
          .slice(limitfrom, limitfrom + limitnum)
          .map(({ from }) => memberOf(site, user, site.person(from)!)),
        total: requests.length,
      };
    },

    core_message_search_users: ({ search, limitfrom, limitnum }, call) => {
      need({ search }, 'search');
      const found = findPeople(call, search);
      // The same limits apply to contacts and to others separately, so one call can return up to
      // twice limitnum people, and each list says for itself whether it goes on.
      const pageOfKind = (iscontact: boolean) => {
        const people = found.filter((member) => member.iscontact === iscontact);
        return {
          people: people.slice(limitfrom, limitfrom + limitnum).map((member) => {
            const data = messagesOf(call.site);
            const conversation = conversationBetween(data, call.user.id, member.id);
            return { ...member, conversationid: conversation?.id };
          }),
          more: limitfrom + limitnum < people.length,
        };
      };
      const [contacts, others] = [pageOfKind(true), pageOfKind(false)];
      return {
        contacts: contacts.people,
        noncontacts: others.people,
        canloadmorecontacts: contacts.more,
        canloadmorenoncontacts: others.more,
      };
    },

    core_message_get_discussions: (_, call) => ({
      discussions: conversationsOf(call)
        .filter(({ type }) => type === kinds.individual)
        .map((conversation) => {
          const { site, user, say } = call;
          // There is a last message, because conversationsOf keeps only conversations in which the
          // caller still sees one.
          const last = visibleMessages(conversation, user.id).at(-1)!;
          const other = memberOf(site, user, site.person(otherOf(conversation, user))!);
          return {
            userid: other.id,
            fullname: other.fullname,
            profileimageurl: other.profileimageurl,
            profileimageurlsmall: other.profileimageurlsmall,
            unread: !!unreadMessages(conversation, user.id).length,
            message: markupOf(say(last.text)),
            timecreated: last.time,
          };
        }),
    }),

    core_message_get_discussion_messages: ({ userid, ...limits }, call) => {
      const { site, user } = call;
      const other = requirePerson(site, userid);
      const conversation = openConversation(messagesOf(site), user.id, userid);
      const { messages, version, older } = pageOf(call, conversation, limits);
      return {
        messages: messages.map((message) => {
          // Messages store only their sender, so the receiver is worked out as the other one of
          // the two.
          const [from, to] = message.useridfrom === user.id ? [user, other] : [other, user];
          // Read means read by the receiver: if their marker stands at 7, message 7 is read and
          // message 8 isn't.
          return {
            ...message,
            useridto: to.id,
            userfromfullname: fullName(from),
            usertofullname: fullName(to),
            read: message.id <= (conversation.read[to.id] ?? 0),
          };
        }),
        version,
        older,
      };
    },

    core_message_mark_discussion_read: ({ userid, messageid }, call) => {
      const data = messagesOf(call.site);
      return markRead(call, openConversation(data, call.user.id, userid), messageid);
    },

    core_message_get_all_contacts: (_, call) => {
      const { site, user } = call;
      const contacts = contactsOf(call);
      const blocked = messagesOf(site)
        .blocked.filter(({ by }) => by === user.id)
        .map(({ userid }) => memberOf(site, user, site.person(userid)!));
      // People the caller shares messages with who are neither contacts nor blocked. A blocked
      // contact, in contrast, appears both among the blocked and under online or offline.
      const strangers = conversationsOf(call)
        .filter(({ type }) => type === kinds.individual)
        .map((conversation) => memberOf(site, user, site.person(otherOf(conversation, user))!))
        .filter(({ iscontact, isblocked }) => !iscontact && !isblocked);
      return {
        online: contacts.filter(({ isonline }) => isonline),
        offline: contacts.filter(({ isonline }) => !isonline),
        blocked,
        strangers,
      };
    },

    // Looks through all active people, contacts or not, and returns them without paging.
    core_message_search_contacts: ({ search }, call) => ({ contacts: findPeople(call, search) }),
  },

  files: {
    /** The pictures of groups, for their members. */
    message: ({ area, itemid, path, user }, { site }) => {
      // The itemid is the id of the conversation, as conversationRecord puts it into the address
      // of the picture.
      const { members } = requireById(messagesOf(site).conversations, itemid);
      if (!user || !members.includes(user.id) || area !== 'picture') {
        refuse('nopermissions');
      }
      // The path comes from the request, so only the object's own keys count. A plain lookup would
      // also find inherited names such as "constructor".
      return Object.hasOwn(pictures, path)
        ? { filename: path, content: pictures[path] }
        : undefined;
    },
  },
});

/**
 * The handlers above use this and the constants below, so none of them may run before the module
 * has finished loading.
 */
const ownConversation = ({ site, user }: Call, id: number) =>
  requireConversation(messagesOf(site), id, user.id);

/**
 * Falls back to the caller for a conversation with oneself. In a group it would give just the
 * first other member, so callers check the type beforehand.
 */
const otherOf = ({ members }: Conversation, user: Person) =>
  members.find((id) => id !== user.id) ?? user.id;

/**
 * A search of nothing but blanks is trimmed to nothing and matches every text.
 */
const has = (text: string, search: string) =>
  text.toLowerCase().includes(search.trim().toLowerCase());

/** Whether this site is new enough to know them. */
const hasConversations = ({ site }: Call) =>
  site.settings.release.localeCompare('3.6', 'en', { numeric: true }) >= 0;

/** Those with messages, newest first. */
function conversationsOf({ site, user }: Call): Conversation[] {
  // The last message is worked out per viewer, so the same conversation can stand at different
  // places for two members, or be missing for one who has deleted everything. It is computed once
  // for each conversation, ahead of sorting, as finding it filters all messages.
  return messagesOf(site)
    .conversations.filter(({ members }) => members.includes(user.id))
    .map((conversation) => ({
      conversation,
      last: visibleMessages(conversation, user.id).at(-1),
    }))
    .filter(({ last }) => last)
    .sort((a, b) => byTime(a.last!, b.last!))
    .map(({ conversation }) => conversation);
}

/** The newest first. What was written in the same second has come in the order of its numbers. */
const byTime = (a: Message, b: Message) => b.time - a.time || b.id - a.id;

/**
 * A favourite counts only as a favourite, not under its kind as well, so the numbers add up to the
 * conversations given. Of five conversations with two favourites, one of them a group, that group
 * is missing from the group count.
 */
function countKinds(conversations: Conversation[], { id }: Person): AddonMessagesKindCounts {
  const others = conversations.filter(({ favouriteOf }) => !favouriteOf.includes(id));
  const count = (kind: number) => others.filter(({ type }) => type === kind).length;
  return {
    favourites: conversations.length - others.length,
    individual: count(kinds.individual),
    group: count(kinds.group),
    self: count(kinds.self),
  };
}

function conversationRecord(call: Call, conversation: Conversation): AddonMessagesConversation {
  const { site, user, say } = call;
  const { id, type, members, name, subname, picture, favouriteOf, mutedBy } = conversation;
  const last = visibleMessages(conversation, user.id).at(-1);
  const isGroup = type === kinds.group;
  // A group is represented by whoever wrote the last message the caller can see, or by the caller
  // when there is none. This one person is all that members contains; membercount gives the real
  // size.
  const shown = site.person(isGroup ? (last?.userid ?? user.id) : otherOf(conversation, user))!;
  const member = memberOf(site, user, shown);
  return {
    id,
    type,
    name: isGroup ? say(name!) : member.fullname,
    subname: subname && say(subname),
    imageurl: isGroup
      ? picture &&
        fileUrl(site, {
          contextid: 1,
          component: 'message',
          area: 'picture',
          itemid: id,
          path: picture,
        })
      : member.profileimageurl,
    membercount: members.length,
    userid: isGroup ? undefined : member.id,
    members: [member],
    unreadcount: unreadMessages(conversation, user.id).length,
    isfavourite: favouriteOf.includes(user.id),
    ismuted: mutedBy.includes(user.id),
    candeletemessagesforallusers: mayDeleteForAll(call),
    lastmessage: last && markupOf(say(last.text)),
    lastmessagedate: last?.time,
    sentfromcurrentuser: last && last.userid === user.id,
  };
}

function pageOf(
  call: Call,
  conversation: Conversation,
  { limitfrom, limitnum }: { limitfrom: number; limitnum: number },
): AddonMessagesPage {
  const { site, user } = call;
  const all = visibleMessages(conversation, user.id);
  // Pages are counted from the newest message backwards, but each page runs from old to new. With
  // 10 visible messages and a limitnum of 4, limitfrom 0 gives positions 6 to 9, limitfrom 4 gives
  // 2 to 5, and limitfrom 8 gives the remaining 0 and 1. The clamps keep slice from getting
  // negative positions, which it would count from the end.
  const end = Math.max(0, all.length - limitfrom);
  const older = Math.max(0, end - limitnum);
  const messages = all.slice(older, end);
  // Here older is the number of visible messages before this page, so 0 means the beginning is
  // reached. The members are only the senders on this page, while firstunreadid is sought in the
  // whole conversation and may lie outside it.
  return {
    messages: messages.map((message) => messageRecord(call, message)),
    members: [...new Set(messages.map(({ userid }) => userid))].map((id) =>
      memberOf(site, user, site.person(id)!),
    ),
    older,
    version: conversation.version,
    firstunreadid: unreadMessages(conversation, user.id)[0]?.id,
  };
}

/**
 * The clientid goes back only to the sender, whose device chose it and can match its own copy by
 * it.
 */
function messageRecord({ user, say }: Call, message: Message): AddonMessagesSiteMessage {
  const { id, userid, text, time, clientid } = message;
  return {
    id,
    useridfrom: userid,
    text: markupOf(say(text)),
    timecreated: time,
    clientid: userid === user.id ? clientid : undefined,
  };
}

function send(call: Call, conversation: Conversation, text: string, clientid: string) {
  const data = messagesOf(call.site);
  requireText(text);
  // For a repeated clientid addMessage returns the stored message and leaves lastMessage alone, so
  // comparing the counter tells a new message from a repeat. Without this, a retry would be pushed
  // twice and answered twice. The counter is read after messagesOf, whose due messages raise it
  // too.
  const before = data.lastMessage;
  const message = addMessage(data, conversation, {
    userid: call.user.id,
    text,
    clientid,
    time: call.now,
  });
  if (data.lastMessage > before) {
    pushMessage(call.site, conversation, message);
    planAnswer(data, conversation, message);
  }
  // Releases before 3.6 get no conversationid. The comparison is numeric, so 3.10 rightly counts
  // as newer than 3.6.
  return {
    ...messageRecord(call, message),
    version: conversation.version,
    conversationid: hasConversations(call) ? conversation.id : undefined,
  };
}

/**
 * The limit applies to the text as sent, blanks around it included: 4096 UTF-16 units pass, 4097
 * don't. Many emoji take two units.
 */
function requireText(text: string): void {
  need({ text: text?.trim() }, 'text');
  if (text.length > 4096) {
    refuse('messagetoolong', {
      en: 'This message is too long. Please send it in parts.',
      id: 'Pesan ini terlalu panjang. Kirim dalam beberapa bagian.',
    });
  }
}

function markRead(call: Call, conversation: Conversation, messageid = Infinity) {
  const { id } = call.user;
  const newest = conversation.messages.at(-1)?.id ?? 0;
  // The marker never moves back and never passes the newest message. With the marker at 35 and the
  // newest at 40, a messageid of 38 gives 38, 30 leaves 35, and none at all gives 40.
  const read = Math.max(conversation.read[id] ?? 0, Math.min(newest, messageid));
  if (read !== conversation.read[id]) {
    conversation.read[id] = read;
    touch(messagesOf(call.site), id);
  }
  return done;
}

/** Adds the caller to a list of people, or takes them off. */
function mark({ site, user }: Call, people: number[], isOn: boolean) {
  // Repeating a choice changes nothing: no second entry, and no new version.
  if (people.includes(user.id) !== isOn) {
    // Works in place because the list belongs to the conversation; a new array would be lost. For
    // caller 7, switching on turns [4] into [7, 4], and switching off takes out just that entry.
    people.splice(isOn ? 0 : people.indexOf(user.id), isOn ? 0 : 1, ...(isOn ? [user.id] : []));
    touch(messagesOf(site), user.id);
  }
  return done;
}

/**
 * Only ever adds people, each once. The message itself stays, so its clientid still catches
 * repeats and its id still counts for the read markers.
 */
const hideFrom = (message: Message, people: number[]) =>
  (message.deletedFor = [...new Set([...(message.deletedFor ?? []), ...people])]);

/** Teachers and those who look after the site. */
const mayDeleteForAll = ({ site, user }: Call) =>
  !!user.admin || coursesOf(site).courses.some(({ id }) => teaches(site, user, id));

function endRequest({ site, user }: Call, from: number): void {
  const data = messagesOf(site);
  const request = data.requests.find((entry) => entry.from === from && entry.to === user.id);
  // A missing request is refused before splice runs. Otherwise indexOf would give -1, and splice
  // would remove the last request in the list, which may be somebody else's.
  data.requests.splice(data.requests.indexOf(request ?? refuse('invalidrecord')), 1);
  touch(data, user.id, from);
}

/**
 * A pair is stored once, in either order, so the contact is whichever of the two isn't the caller.
 */
function contactsOf({ site, user }: Call) {
  return messagesOf(site)
    .contacts.filter((pair) => pair.includes(user.id))
    .map(([one, other]) => memberOf(site, user, site.person(one === user.id ? other : one)!))
    .sort((a, b) => a.fullname.localeCompare(b.fullname, 'id'));
}

/**
 * Leaves out the caller by comparing objects, not ids, so call.user has to be the very object held
 * in the list of people.
 */
function findPeople({ site, user }: Call, search: string) {
  return site.state.people
    .filter((person) => person.status === 'active' && person !== user)
    .filter((person) => has(fullName(person), search))
    .map((person) => memberOf(site, user, person))
    .sort((a, b) => a.fullname.localeCompare(b.fullname, 'id'));
}
