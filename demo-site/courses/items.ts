import type { Attachment } from '../core/attachments.ts';
import { idOfContext } from '../core/contexts.ts';
import type { FileAnswer, FileRequest } from '../core/files.ts';
import { authorOf } from '../core/person-records.ts';
import { refuse } from '../core/refusal.ts';
import { newVersion, requireNewest } from '../core/versions.ts';
import { deleteRecords, type WrittenItem } from '../core/written-items.ts';
import type { Call, OpenCall } from '../feature.ts';
import type { SiteChangeBase } from '../../src/services/sync/change-base.contract.ts';
import { teaches } from './data.ts';
import type { Module } from './seed.ts';

/** Whoever has written an item changes it, and so do teachers. */
export const canEdit = ({ userid }: WrittenItem, { course }: Module, { site, user }: Call) =>
  userid === user.id || teaches(site, user, course);

/** What answers tell of every item in an activity. */
export const itemRecord = (item: WrittenItem, module: Module, call: Call) => ({
  id: item.id,
  ...authorOf(call.site, item.userid),
  timecreated: Math.floor(item.created),
  timemodified: Math.floor(item.modified),
  canedit: canEdit(item, module, call),
});

/** Changes an item for the caller, unless they may not, or there is a newer version than they have seen. */
export function changeItem<Item extends WrittenItem>(
  item: Item,
  module: Module,
  base: Partial<SiteChangeBase>,
  call: Call,
  getContent: () => Partial<Item>,
): void {
  if (!canEdit(item, module, call)) {
    refuse('nopermissions');
  }
  requireNewest(item, base);
  Object.assign(item, getContent(), newVersion(call.now, item, base));
}

/** Deletes an item for the caller, unless they may not. */
export function deleteItem<Item extends WrittenItem>(
  items: Item[],
  item: Item,
  module: Module,
  call: Call,
): { status: boolean } {
  if (!canEdit(item, module, call)) {
    refuse('nopermissions');
  }
  deleteRecords(items, (other) => other === item);

  return { status: true };
}

/** Serves the files of items, as `files` of a feature. `find` refuses whoever may not see the item. */
export const itemFiles =
  <Data>(find: (file: FileRequest, call: Call<Data>) => { module: Module; files?: Attachment[] }) =>
  (file: FileRequest, call: OpenCall<Data>): FileAnswer => {
    if (!file.user) {
      return undefined;
    }
    const { module, files } = find(file, { ...call, user: file.user });

    return module.id === idOfContext('module', file.contextid)
      ? files?.find(({ filename }) => filename === file.path)
      : undefined;
  };

/** When items were written or changed last, as `otherUpdates` tell it. */
export const newsOf = (name: string, items: { modified: number }[]) =>
  items.length ? [{ name, time: Math.max(...items.map(({ modified }) => modified)) }] : [];
