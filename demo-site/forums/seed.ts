import type { AddonModForumType } from '../../src/activities/forum/forum.contract.ts';
import type { Attachment } from '../core/attachments.ts';
import { ago, day, dueIn, hour } from '../core/school-time.ts';
import type { Text } from '../core/text.ts';
import type { Module } from '../courses/seed.ts';
import {
  counts,
  fieldDiary,
  groupPlans,
  introductions,
  mangroveTopics,
  oneSentence,
  schoolNews,
  stormQuestion,
  type Talk,
  type Topic,
  tripVotes,
} from './talk.ts';
import { radioForum, radioTopics } from './radio.ts';
import { pictures } from '../media/pictures.ts';
import { newsForum } from '../site-home/seed.ts';

export interface Forum {
  id: number;
  type: AddonModForumType;
  duedate?: number;
  cutoffdate?: number;
  maxattachments: number;
  /** One of `RATING_AGGREGATES`, and the scale; 0 when nobody rates. */
  assessed: number;
  scale: number;
  /** Who hears of new discussions. */
  subscribers: number[];
}

export interface Discussion {
  id: number;
  forumid: number;
  /** 0 for all participants. */
  groupid: number;
  locked: boolean;
  pinned: boolean;
  starredBy: number[];
  /** Who hears of new posts. */
  subscribers: number[];
  /** Up to which post people have read, by their ids. */
  seen: Record<number, number>;
}

export interface Post {
  id: number;
  discussionid: number;
  /** 0 for the first one. */
  parentid: number;
  userid: number;
  subject: Text;
  /** Markup. "@files/" stands for where the pictures of the text lie. */
  message: Text;
  isprivatereply: boolean;
  created: number;
  modified: number;
  /** The edit that has made this version. */
  editid?: string;
  attachments: Attachment[];
  pictures: Attachment[];
}

interface Sample extends Partial<Omit<Forum, 'id'>> {
  module: Omit<Module, 'id' | 'modname' | 'instance'>;
  topics: Topic[];
}

const siti = 4;

const samples = (now: number): Sample[] => [
  {
    module: {
      course: 2,
      section: 1,
      name: { en: 'Questions about the mangroves', id: 'Tanya jawab tentang bakau' },
      description: {
        en: '<p>Ask anything. Whoever knows it answers first.</p>',
        id: '<p>Tanya apa saja. Yang tahu, boleh menjawab duluan.</p>',
      },
      completion: [
        { rule: 'submit', description: { en: 'Write a post', id: 'Menulis satu kiriman' } },
      ],
    },
    assessed: 1,
    scale: 1,
    subscribers: [3, 4, 5],
    topics: mangroveTopics,
  },
  {
    module: {
      course: 2,
      section: 2,
      name: { en: 'First you, then the others', id: 'Kamu dulu, baru yang lain' },
      description: {
        en: '<p>You see the answers of the others once you have written yours.</p>',
        id: '<p>Jawaban teman terlihat setelah kamu menulis jawabanmu.</p>',
      },
    },
    type: 'qanda',
    topics: stormQuestion,
  },
  {
    module: {
      course: 2,
      section: 2,
      groups: 'separate',
      name: { en: 'Your group’s plan', id: 'Rencana kelompokmu' },
    },
    topics: groupPlans,
  },
  {
    module: {
      course: 2,
      section: 2,
      groups: 'visible',
      name: { en: 'What we have counted', id: 'Yang sudah kita hitung' },
    },
    topics: counts,
  },
  {
    module: {
      course: 3,
      section: 1,
      name: { en: 'One good sentence', id: 'Satu kalimat yang bagus' },
    },
    type: 'single',
    topics: oneSentence,
  },
  {
    module: {
      course: 3,
      section: 1,
      name: { en: 'Introduce yourself', id: 'Perkenalkan dirimu' },
      description: {
        en: '<p>Everybody starts one discussion about themselves.</p>',
        id: '<p>Setiap orang memulai satu diskusi tentang dirinya.</p>',
      },
      dates: [{ label: { en: 'Due:', id: 'Tenggat:' }, day: 5 }],
    },
    type: 'eachuser',
    duedate: dueIn(now, 5),
    topics: introductions,
  },
  {
    module: {
      course: 3,
      section: 2,
      name: { en: 'Notes from everywhere', id: 'Catatan dari mana saja' },
    },
    type: 'blog',
    topics: fieldDiary,
  },
  {
    module: {
      course: 3,
      section: 2,
      name: { en: 'Where do we go?', id: 'Kita ke mana?' },
    },
    duedate: dueIn(now, -9),
    cutoffdate: dueIn(now, -7),
    topics: tripVotes,
  },
];

/** A forum of each kind. */
export function seedForums(now: number) {
  const data = {
    modules: [] as Module[],
    forums: [] as Forum[],
    discussions: [] as Discussion[],
    posts: [] as Post[],
    /** The tags of posts, by their ids. */
    tags: {} as Record<number, string[]>,
  };

  const addPosts = (discussionid: number, topic: Topic, secondsAgo: number, step: number) => {
    const began = ago(now, secondsAgo);
    const first = data.posts.length + 1;
    const add = (talk: Talk, parentid: number, above?: Text): void => {
      const id = data.posts.length + 1;
      const time = ago(now, secondsAgo - (id - first) * step);
      const subject = talk.subject ?? replyTo(above!);
      data.posts.push({
        id,
        discussionid,
        parentid,
        userid: talk.by,
        subject,
        message: talk.text,
        isprivatereply: !!talk.isPrivate,
        created: time,
        modified: time,
        attachments: (talk.files ?? []).map(({ filename, text }) => ({
          filename,
          content: text,
          modified: began,
        })),
        pictures: Object.entries(talk.pictures ?? {}).map(([filename, picture]) => ({
          filename,
          content: pictures[picture],
          modified: began,
        })),
      });
      if (talk.tags) {
        data.tags[id] = talk.tags;
      }
      talk.replies?.forEach((reply) => add(reply, id, subject));
    };
    add(topic, 0);
  };

  const addForum = (id: number, { module: _, topics, ...settings }: Sample) => {
    data.forums.push({
      id,
      type: 'general',
      maxattachments: 3,
      assessed: 0,
      scale: 0,
      subscribers: [],
      ...settings,
    });
    for (const [index, topic] of topics.entries()) {
      const discussionid = data.discussions.length + 1;
      const first = data.posts.length + 1;
      const isLong = (topic.replies?.length ?? 0) > 20;
      const secondsAgo = (index + 2) * 11 * hour + (settings.cutoffdate ? 8 * day : 0);
      addPosts(discussionid, topic, isLong ? 10 * day : secondsAgo, isLong ? hour : hour / 2);
      const last = data.posts.length;
      data.discussions.push({
        id: discussionid,
        forumid: id,
        groupid: topic.group ?? 0,
        locked: !!topic.locked,
        pinned: !!topic.pinned,
        starredBy: topic.starredBy ?? [],
        subscribers: [...new Set(data.posts.slice(first - 1).map(({ userid }) => userid))],
        // Siti has read all but the end of a few, and one not at all.
        seen: { [siti]: index === 3 ? 0 : index < 2 && last - first > 1 ? last - 2 : last },
      });
    }
  };

  for (const [index, sample] of samples(now).entries()) {
    data.modules.push({
      ...sample.module,
      id: 2800 + index,
      modname: 'forum',
      instance: index + 1,
    });
    addForum(index + 1, sample);
  }
  addForum(newsForum.instance, { module: newsForum, type: 'news', topics: schoolNews });
  data.modules.push(structuredClone(radioForum));
  addForum(radioForum.instance, { module: radioForum, topics: radioTopics });

  return data;
}

function replyTo(subject: Text): Text {
  const add = (text: string) => (text.startsWith('Re: ') ? text : `Re: ${text}`);

  return typeof subject === 'string' ? add(subject) : { en: add(subject.en), id: add(subject.id) };
}
