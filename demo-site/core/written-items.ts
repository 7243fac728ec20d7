import type { SiteEditId } from '../../src/services/sync/change-base.contract.ts';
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

/** What somebody wrote at a time, without its content. */
export const writtenBy = (userid: number, time: number, id: number): WrittenItem => ({
  id,
  userid,
  created: time,
  modified: time,
});

/** What the caller adds to these. */
export const newItem = (
  items: { id: number }[],
  { user, now }: Call,
  { editid }: SiteEditId,
): WrittenItem => ({ ...writtenBy(user.id, now, nextId(items)), editid });
