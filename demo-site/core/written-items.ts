import type { Call } from '../feature.ts';

/** Something that people write, and can change. Times are in seconds. */
export interface WrittenItem {
  id: number;
  userid: number;
  created: number;
  modified: number;
  /** The edit that has made this version. */
  editid?: string;
}

export const nextId = (records: { id: number }[]): number =>
  1 + Math.max(0, ...records.map(({ id }) => id));

/** What the caller adds to these. */
export const newItem = (items: { id: number }[], { user, now }: Call): WrittenItem => ({
  id: nextId(items),
  userid: user.id,
  created: now,
  modified: now,
});
