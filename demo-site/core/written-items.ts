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

/** The highest id that was deleted from each list. */
const deletedIds = new WeakMap<object, number>();

export const nextId = (records: { id: number }[]): number =>
  1 + Math.max(deletedIds.get(records) ?? 0, ...records.map(({ id }) => id));

/** Deletes records from their list. Their ids never come again: comments, files and devices may still name them. */
export function deleteRecords<Record extends { id: number }>(
  records: Record[],
  isGone: (record: Record) => boolean,
): void {
  const highest = nextId(records) - 1;
  const left = records.filter((record) => !isGone(record));
  records.splice(0, records.length, ...left);
  deletedIds.set(records, highest);
}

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
