import type { AddonModForumShownPost } from '../../forum-helper';
import { type AddonModForumPostsOrder, arrangeThread } from './thread';

const post = (id: number, parentid: number, timecreated?: number) =>
  ({ id, parentid, timecreated }) as AddonModForumShownPost;

/** 3 answers 2, which answers the first post; the post that 5 answers is gone; -6 and -7 aren't sent yet. */
const posts = [
  post(3, 2, 30),
  post(-7, 9),
  post(5, 4, 50),
  post(1, 0, 10),
  post(8, 1, 40),
  post(-6, 2),
  post(2, 1, 20),
];

it.each<[AddonModForumPostsOrder, string]>([
  ['flat-oldest', '2 3 8 5 -6 -7'],
  ['flat-newest', '-7 -6 5 8 3 2'],
  ['nested', '2 >3 >-6 8 5 -7'],
])('shows every post of a discussion: %s', (order, expected) => {
  const { startingPost, replies } = arrangeThread(posts, order);
  expect(startingPost?.id).toBe(1);
  expect(replies.map(({ post: { id }, level }) => '>'.repeat(level) + id).join(' ')).toBe(expected);
  expect(replies.find(({ post: { id } }) => id === 5)?.parent?.id).toBe(1);
});
