import type { SiteFunctionName, SiteParams } from '@/services/sites/protocol.contract';
import type { SiteChangeBase } from './change-base.contract';
import { siteIdOf } from './item-ids';
import type { CoreOfflineWork, CoreSentThing } from './offline-send';

/** What waits of an item: what the site gets to add it, and what a change builds on. */
export interface CoreItemData extends SiteChangeBase {
  /** Whether the site has its files already. Absent where items have none. */
  hasSameFiles?: boolean;
}

type TextOf<Data> = Omit<Data, keyof CoreItemData>;
type FilesOf<Data> = Data extends { hasSameFiles: boolean } ? { attachmentsid: number } : object;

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

/**
 * How something is sent that people write, and can change later:
 *
 *     export const ENTRY = itemWork({
 *       name: 'core_blog_entry',
 *       getTitle: ({ subject }: AddonBlogWrittenEntry) => subject,
 *       add: 'core_blog_add_entry',
 *       update: 'core_blog_update_entry',
 *       idName: 'entryid',
 *     });
 *
 * Both functions get the same text, and `update` also the item's id, what the change builds on, and files only when there are
 * others. The change of something that the site has waits under the site's id. Where people can delete an item, `deletion` says
 * how.
 */
export function itemWork<Data extends CoreItemData, IdName extends string>({
  add,
  update,
  idName,
  ...work
}: Pick<CoreOfflineWork<Data>, 'name' | 'getTitle' | 'getText' | 'canSave' | 'deletion'> & {
  updateAnswers?(sent: CoreSentThing<Data, Record<IdName, number>>): Promise<unknown>;
} & {
  add: Taking<TextOf<Data> & FilesOf<Data> & Pick<SiteChangeBase, 'editid'>>;
  update: Taking<TextOf<Data> & Partial<FilesOf<Data>> & SiteChangeBase & Record<IdName, number>>;
  /** What the site calls the item's id. */
  idName: IdName;
}): CoreOfflineWork<Data, Record<IdName, number>> {
  return {
    ...work,
    getItemId: (answer) => answer[idName],
    send({ id, data, uploadFiles, ...sending }) {
      const write = sending.write as unknown as Write<Record<IdName, number>>;
      const { timemodified, editid, hasSameFiles, ...text } = data;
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
          params: { ...params, [idName]: former[idName] },
        }),
      });
    },
  };
}
