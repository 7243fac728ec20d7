import type { AddonModForumDiscussionRecord } from './forum.contract';

export interface AddonModForumSortOrderRecord {
  /** The number by which the site knows it. */
  value: number;
  /** The key of its name. */
  label: string;
  /** What it goes by. */
  by: 'timemodified' | 'created' | 'numreplies';
  /** Whether the lowest comes first. */
  isRising?: boolean;
}

export const SORT_ORDERS: AddonModForumSortOrderRecord[] = [
  { value: 1, label: 'addon.mod_forum.discussionlistsortbylastpostdesc', by: 'timemodified' },
  {
    value: 2,
    label: 'addon.mod_forum.discussionlistsortbylastpostasc',
    by: 'timemodified',
    isRising: true,
  },
  { value: 3, label: 'addon.mod_forum.discussionlistsortbycreateddesc', by: 'created' },
  {
    value: 4,
    label: 'addon.mod_forum.discussionlistsortbycreatedasc',
    by: 'created',
    isRising: true,
  },
  { value: 5, label: 'addon.mod_forum.discussionlistsortbyrepliesdesc', by: 'numreplies' },
  {
    value: 6,
    label: 'addon.mod_forum.discussionlistsortbyrepliesasc',
    by: 'numreplies',
    isRising: true,
  },
];

/** Puts discussions into an order as the site does: pinned ones first, then starred ones. */
export function sortDiscussions(
  discussions: AddonModForumDiscussionRecord[],
  order: number,
): AddonModForumDiscussionRecord[] {
  const { by, isRising } = SORT_ORDERS.find(({ value }) => value === order) ?? SORT_ORDERS[0];
  const sign = isRising ? 1 : -1;

  return discussions.toSorted(
    (a, b) =>
      Number(b.pinned) - Number(a.pinned) ||
      Number(b.starred) - Number(a.starred) ||
      sign * (a[by] - b[by]),
  );
}
