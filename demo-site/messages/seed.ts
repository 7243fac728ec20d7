/*
 * Builds the messages that the demo site starts with. seedMessages describes each conversation as
 * a Start, with its lines and the age of the newest one, and toConversation turns that into
 * numbered messages with times and read marks. Both numberings depend on the data built so far, so
 * the conversations must be converted one by one, each pushed before the next.
 */
import { ago, day, hour, minute } from '../core/school-time.ts';
import type { DemoSite } from '../core/site.ts';
import type { Text } from '../core/text.ts';
import type { Conversation, Message, MessagesData } from './data.ts';
import { groupTalk, smallTalk, studyTalk, type Line } from './talk.ts';

const siti = 4;
const made = 5;
const budi = 3;
/** Siti has written with all of these. */
const others = [2, 6, ...range(20, 18), 40, 41, 42, 43, 44];
/**
 * Contains siti and made already; the biology group adds only budi in front.
 */
const classmates = [siti, made, 6, ...range(20, 18)];

/**
 * A conversation before it has ids and times. Whatever Conversation fields are given here, such as
 * name or mutedBy, end up in the result, while the four fields below only steer toConversation.
 */
type Start = Pick<Conversation, 'type' | 'members'> &
  Partial<Conversation> & {
    /**
     * Oldest first; the last one is the newest.
     */
    lines: { from: number; text: Text }[];
    /** When the last one was written. */
    secondsAgo: number;
    /** Seconds between two of them. */
    every?: number;
    /** How many of the newest Siti hasn't read. */
    unread?: number;
  };

/** What Siti finds in her messages, and a little for the others. */
export function seedMessages({ now }: DemoSite): MessagesData {
  const data: MessagesData = {
    conversations: [],
    contacts: [made, budi, 6, 20, 21, 22, 24, 25, 27, 29, 30, 31].map((id) => [siti, id]),
    requests: [
      { from: 9, to: siti },
      { from: 10, to: siti },
      { from: siti, to: 12 },
    ],
    blocked: [
      { by: siti, userid: 28 },
      { by: 32, userid: siti },
    ],
    planned: [],
    lastMessage: 0,
    versions: {},
  };

  // Listed roughly from newest to oldest. The generated talks at the end skip smallTalk[0], which
  // belongs to the teacher: with six talks, index 0 takes talk 1, index 4 takes talk 5 and index 5
  // starts again at talk 1.
  const starts: Start[] = [
    {
      type: 1,
      members: [siti, made],
      lines: Array.from({ length: 500 }, (_, index) =>
        spoken(studyTalk[index % studyTalk.length], [siti, made]),
      ),
      secondsAgo: 20 * minute,
      every: 4 * hour,
    },
    {
      type: 1,
      members: [siti, budi],
      lines: smallTalk[0].map((line) => spoken(line, [siti, budi])),
      secondsAgo: 2 * hour,
      unread: 1,
      favouriteOf: [siti],
    },
    {
      type: 2,
      members: [budi, ...classmates],
      name: 'Biologi 11',
      subname: { en: 'Biology 11', id: 'Kelas 11' },
      picture: 'mangrove.svg',
      lines: groupTalk.map((line) => spoken(line, [budi, 21, made, 24, 27])),
      secondsAgo: 50 * minute,
      every: 9 * minute,
      unread: 4,
    },
    {
      type: 2,
      members: [siti, 20, 21, 22, 23],
      name: 'Rhizophora',
      subname: { en: 'Biology 11', id: 'Biologi 11' },
      lines: groupTalk.slice(3, 8).map((line) => spoken(line, [20, 21, 22, siti, 23])),
      secondsAgo: 3 * day,
      mutedBy: [siti],
    },
    {
      type: 2,
      members: [made, 28, 29, 30, 31],
      name: 'Avicennia',
      lines: groupTalk.slice(0, 4).map((line) => spoken(line, [made, 28, 29, 30])),
      secondsAgo: 4 * day,
    },
    {
      type: 3,
      members: [siti],
      lines: [
        { en: 'Field trip: hat, water, closed shoes', id: 'Studi lapangan: topi, air, sepatu' },
        { en: 'Return two books to the library', id: 'Kembalikan dua buku ke perpustakaan' },
      ].map((text) => ({ from: siti, text })),
      secondsAgo: 5 * day,
    },
    ...others.map((id, index): Start => ({
      type: 1,
      members: [siti, id],
      lines: smallTalk[1 + (index % (smallTalk.length - 1))].map((line) =>
        spoken(line, [siti, id]),
      ),
      secondsAgo: (index + 1) * 0.8 * day,
      unread: index === 1 ? 2 : 0,
    })),
  ];
  // The oldest got their numbers first.
  for (const start of starts.reverse()) {
    // The number comes from the length before this push, so the last entry of the list becomes
    // conversation 1 and the long talk with made gets the highest number.
    data.conversations.push(toConversation(data, start, now));
  }

  return data;
}

function toConversation(data: MessagesData, start: Start, now: number): Conversation {
  // Taking these four out keeps them from being spread into the result. Times count back from the
  // newest line: with three lines and the default gap, the first is six minutes older than the
  // last.
  const { lines, secondsAgo, every = 3 * minute, unread = 0, ...conversation } = start;
  const messages = lines.map(({ from, text }, index): Message => ({
    id: ++data.lastMessage,
    userid: from,
    text,
    time: ago(now, secondsAgo + (lines.length - 1 - index) * every),
  }));
  // Unread counts apply to siti alone; other members have read up to the last message. With three
  // lines and unread 2, at(-3) marks the first as read. Reaching back past the first message gives
  // 0, so nothing is read.
  const read = Object.fromEntries(
    conversation.members.map((id) => [id, messages.at(id === siti ? -1 - unread : -1)?.id ?? 0]),
  );
  // The spread comes last so that a given favouriteOf or mutedBy replaces the empty list.
  return {
    id: data.conversations.length + 1,
    messages,
    read,
    favouriteOf: [],
    mutedBy: [],
    version: 1,
    ...conversation,
  };
}

/**
 * The first number of a line is a place in people, not a user id: with [siti, budi], 1 becomes 3.
 * The list must therefore cover the highest place used in the lines, which is 4 in the whole
 * groupTalk.
 */
const spoken = ([who, en, id]: Line, people: number[]) => ({
  from: people[who],
  text: id === undefined ? en : { en, id },
});

function range(from: number, length: number): number[] {
  return Array.from({ length }, (_, index) => from + index);
}
