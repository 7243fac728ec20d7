import type { CoreFormFile } from '@/services/files/file-helper';
import type { SiteFunctionName, SiteParams } from '@/services/sites/protocol.contract';
import type { SiteChangeBase } from './change-base.contract';
import { type CoreAnyItemList, type CoreItemList, removeItem, updateWritten } from './item-list';
import { siteIdOf } from './item-ids';
import type { CoreOfflineWork, CoreSentThing } from './offline-work';

/** What waits of an item: what the site gets to add it, and what a change builds on. */
export interface CoreItemData extends SiteChangeBase {
  /** Whether the site has its files already. Absent where items have none. */
  hasSameFiles?: boolean;
  /** Those that the site had when it was written. They stay here: whoever changes it again takes away no others. */
  formerFiles?: CoreFormFile[];
}

export type TextOf<Data> = Omit<Data, keyof CoreItemData>;
export interface WithFiles {
  hasSameFiles: boolean;
}
type FilesOf<Data> = Data extends WithFiles ? { attachmentsid: number } : object;

/** The functions of the site that take these parameters. */
type Taking<Params> = {
  [Name in SiteFunctionName]: Params extends SiteParams<Name> ? Name : never;
}[SiteFunctionName];

/** The compiler has checked the functions and what they get when the work was declared. */
type Write<Answer> = (
  name: SiteFunctionName,
  getParams: () => Promise<object>,
  options?: { change(former: Answer, params: object): { function: string; params: object } },
) => Promise<Answer>;

interface ItemWork<Data extends CoreItemData, IdName extends string> extends Pick<
  CoreOfflineWork<Data>,
  'name' | 'getText' | 'canSave' | 'deletion'
> {
  /** What tells an item from others of its author, also once the site has it. */
  getTitle(data: Data): string;
  updateAnswers?(sent: CoreSentThing<Data, Record<IdName, number>>): Promise<unknown>;
  add: Taking<TextOf<Data> & FilesOf<Data> & Pick<SiteChangeBase, 'editid'>>;
  update: Taking<TextOf<Data> & Partial<FilesOf<Data>> & SiteChangeBase & Record<IdName, number>>;
  /** What the site calls the item's id. */
  idName: IdName;
}

/**
 * How something is sent that people write, and can change later:
 *
 *     export const ENTRY = itemWork({
 *       name: 'mod_glossary_entry',
 *       getTitle: ({ concept }: AddonModGlossaryWrittenEntry) => concept,
 *       add: 'mod_glossary_add_entry',
 *       update: 'mod_glossary_update_entry',
 *       idName: 'entryid',
 *     });
 *
 * Both functions get the same text, and `update` also the item's id, what the change builds on, and files only when there are
 * others. The change of something that the site has waits under the site's id. Where people can delete an item, `deletion` says
 * how.
 *
 * For items that come with their activity, `list` says where; what was sent or deleted then shows there by itself. Others have
 * an `updateAnswers`, also in `deletion`.
 */
export function itemWork<Data extends CoreItemData, IdName extends string>(
  work: ItemWork<Data, IdName> & { list: CoreItemList<Data> },
): CoreOfflineWork<Data, Record<IdName, number>> & { list: CoreAnyItemList };
export function itemWork<Data extends CoreItemData, IdName extends string>(
  work: ItemWork<Data, IdName>,
): CoreOfflineWork<Data, Record<IdName, number>>;
export function itemWork<Data extends CoreItemData, IdName extends string>({
  add,
  update,
  idName,
  deletion,
  ...work
}: ItemWork<Data, IdName> & { list?: CoreAnyItemList }): CoreOfflineWork<
  Data,
  Record<IdName, number>
> {
  const { list } = work;

  return {
    ...(list && { updateAnswers: (sent) => updateWritten(list, sent) }),
    ...work,
    deletion: deletion && {
      ...deletion,
      ...(list && { updateAnswers: (deleted) => removeItem(list, deleted) }),
    },
    getItemId: (answer) => answer[idName],
    send({ id, data, uploadFiles, ...sending }) {
      const write = sending.write as unknown as Write<Record<IdName, number>>;
      const { timemodified, editid, hasSameFiles, formerFiles: _, ...text } = data;
      const itemId = siteIdOf(id);
      if (itemId) {
        return write(update, async () => ({
          ...text,
          ...{ [idName]: itemId, timemodified, editid },
          ...(hasSameFiles === false && { attachmentsid: await uploadFiles() }),
        }));
      }
      const getParams = async () => ({
        ...{ ...text, editid },
        ...(hasSameFiles !== undefined && { attachmentsid: await uploadFiles() }),
      });

      return write(add, getParams, {
        change: (former, params) => ({
          function: update,
          params: { ...params, [idName]: former[idName], timemodified },
        }),
      });
    },
  };
}
