import type { SiteAnswerOf, SiteFile, SiteFunctionName } from '@/services/sites/protocol.contract';
import type { CoreSite } from '@/services/sites/site';
import type { CoreItemData, TextOf, WithFiles } from './item-work';
import type { CoreWritten } from './offline-store';
import type { CoreSentItem, CoreSentThing } from './offline-work';
import { getOwnAuthor } from './own-author';
import { updateOne } from './update-one';
import { asWritten, withItem } from './with-item';
import type { SiteActivityWithItems, SiteWrittenItem } from './written-item.contract';

/** Where the site tells of items that come with their activity, and what a new one has beside what somebody writes. */
export type CoreItemList<Data> = {
  [Name in SiteFunctionName]: SiteAnswerOf<Name> extends SiteActivityWithItems
    ? ListIn<Name, SiteAnswerOf<Name>, Data>
    : never;
}[SiteFunctionName];

type ListIn<Name, Activity, Data> = {
  [List in keyof Activity & string]: Activity[List] extends (infer Item extends SiteWrittenItem)[]
    ? {
        /** Tells of the activity. */
        function: Name;
        /** The field of its answer that has the items. */
        name: List;
        blank(
          activity: Activity,
        ): Omit<Item, keyof SiteWrittenItem | keyof TextOf<Data> | FilesIn<Item, Data>>;
      } & (Data extends WithFiles
        ? {
            /** The field of an item that has its files. */
            files: FilesIn<Item, Data>;
          }
        : object)
    : never;
}[keyof Activity & string];

type FilesIn<Item, Data> = Data extends WithFiles
  ? { [Name in keyof Item]: Item[Name] extends SiteFile[] ? Name : never }[keyof Item]
  : never;

/** Any such list: the compiler has checked its names where it was declared. */
export interface CoreAnyItemList {
  function: SiteFunctionName;
  name: string;
  files?: string;
  blank(activity: never): object;
}

/** The items that have come with an activity. */
export const itemsIn = (
  { name }: CoreAnyItemList,
  activity: SiteActivityWithItems,
): SiteWrittenItem[] => (activity as unknown as Record<string, SiteWrittenItem[]>)[name];

/** What somebody has written, as items have it. */
export function writtenAs(
  { files: filesName }: CoreAnyItemList,
  { data, files }: CoreWritten<CoreItemData>,
): object {
  const { timemodified, editid, hasSameFiles, formerFiles, ...text } = data;

  return { ...text, ...(filesName && { [filesName]: files }) };
}

/** Puts a new item into what the site has told of its activity, or changes one. */
export async function updateWritten(
  list: CoreAnyItemList,
  sent: CoreSentThing<CoreItemData>,
): Promise<void> {
  const { site, id, time } = sent;
  const written = writtenAs(list, sent);
  const author = await getOwnAuthor(site.id);
  const own = { id, ...author, timecreated: time, timemodified: time, canedit: true };
  await updateItem(list, sent, (activity, former) =>
    asWritten(former, sent, written, { ...list.blank(activity as never), ...own }),
  );
}

/** Takes an item out of that. */
export const removeItem = (list: CoreAnyItemList, deleted: CoreSentItem): Promise<void> =>
  updateItem(list, deleted, () => undefined);

function updateItem(
  list: CoreAnyItemList,
  { site, id, group }: CoreSentItem,
  update: (
    activity: SiteActivityWithItems,
    former?: SiteWrittenItem,
  ) => SiteWrittenItem | undefined,
): Promise<void> {
  const updateActivity = updateOne as unknown as (
    site: CoreSite,
    wsFunction: SiteFunctionName,
    id: string,
    change: (activity: SiteActivityWithItems) => object,
  ) => Promise<void>;

  return updateActivity(site, list.function, group, (activity) => ({
    ...activity,
    [list.name]: withItem(itemsIn(list, activity), id, (former) => update(activity, former)),
  }));
}
