import { CoreError } from '@/services/errors/errors';
import { CoreFileUploader } from '@/services/files/file-uploader';
import { Translate } from '@/services/lang/translate';
import type { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import type { CoreEditLock } from '@/services/sync/edit-lock';
import { newItemId } from '@/services/sync/item-ids';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import type { CoreOfflineEntry } from '@/services/sync/offline-store';
import { answerSoon, endsSoon } from '@/services/sync/patience';
import { CoreUtils } from '@/services/util/utils';
import type { CoreEditedItems, CoreItemOnSite } from './edited-items';
import {
  DraftFileTasks,
  findStranded,
  ItemDraftKeeper,
  isSaved,
  type KeptItemDraft,
} from './item-draft';
import type { WithFiles } from './item-files';
import { type Fields, type Found, leftOfSaved } from './versions';

/** What there is of an item that somebody wants to write. */
export interface FoundItem<Answer> {
  /** Nothing for a new one. */
  id?: string;
  /** Keeps its draft from now on. */
  keeper: ItemDraftKeeper<Fields>;
  /** Those who have kept it under other ids. */
  former: ItemDraftKeeper<Fields>[];
  /** What was written and never saved. */
  draft?: KeptItemDraft<Fields>;
  found: Found;
  /** Why the site has refused what waits. */
  problem?: string | null;
  /** What a slow site still has to tell. */
  late?: Promise<unknown>;
  /** What the site has made of it, where it can't be changed here any more. */
  answer?: Answer;
}

/** Where the versions of an item come from: the site, what waits on this device, and what was never saved. */
export class ItemSource<Data, Answer> {
  /** What the site calls items that go by another id here, once it has refused to change them. */
  private readonly refused = new Map<string, string>();
  /** By the names of the drafts: people may come back to one while its files are still being copied. */
  private readonly fileTasks = new Map<string, DraftFileTasks>();

  constructor(
    private readonly items: CoreEditedItems<Fields, Data, Answer>,
    private readonly siteId: string,
  ) {}

  keeperOf(name: string): ItemDraftKeeper<Fields> {
    const key = { siteId: this.siteId, id: `${this.items.work.name} ${name}` };
    const fileTasks = this.fileTasks.get(name) ?? new DraftFileTasks();
    this.fileTasks.set(name, fileTasks);

    return new ItemDraftKeeper(key, fileTasks);
  }

  getEntry(id: string): Promise<CoreOfflineEntry<Data> | undefined> {
    return CoreOfflineSend.getEntry(this.items.work, this.siteId, id);
  }

  /** What the site has. */
  async read(
    id: string,
    readingStrategy: CoreSitesReadingStrategy,
  ): Promise<CoreItemOnSite<Fields> | undefined> {
    const { items } = this;
    const refused = this.refused.get(id) ?? id;

    return refused !== id && items.readRefused
      ? items.readRefused(refused, readingStrategy)
      : items.read?.(refused, readingStrategy);
  }

  /** Answers whether it is sure that the site doesn't have the last version. */
  async noteRefusal(id: string): Promise<boolean> {
    const { items, siteId } = this;
    const finding = CoreOfflineSend.findRefused(items.work, siteId, id);
    const refused = await CoreUtils.ignoreErrors(finding);
    if (refused) {
      this.refused.set(id, refused);
    }

    return !!refused;
  }

  /** What was begun as a new item. Nobody sends it from now on, until the `lock` ends. */
  async findNew(name: string, lock: CoreEditLock): Promise<FoundItem<Answer>> {
    const { items, siteId } = this;
    const keeper = this.keeperOf(name);
    let draft = await this.readDraft(keeper, !items.isSingle);
    const former: ItemDraftKeeper<Fields>[] = [];
    if (!draft && !items.read && !items.isSingle) {
      const [stranded] = await findStranded(items.work, siteId, name);
      former.push(...(stranded ? [this.keeperOf(stranded)] : []));
      draft = former[0] && (await this.readDraft(former[0]));
    }
    // Somebody may have gone on with it after it was saved.
    const entry = draft && (await this.getWaiting(draft.id, lock));
    const editid = draft?.base.editid || crypto.randomUUID();

    return {
      ...{ id: draft?.id, keeper, former, draft },
      found: { editid, draft, isStored: !!entry },
      problem: entry?.problem,
    };
  }

  /** The same for an item that the site has, or that waits. */
  async find(
    id: string,
    lock: CoreEditLock,
    readingStrategy: CoreSitesReadingStrategy,
    hasFiles: boolean,
  ): Promise<FoundItem<Answer>> {
    const { items, siteId } = this;
    const { work } = items;
    const names = [id];
    let entry = await this.getWaiting(id, lock);
    const sent = entry ? undefined : await CoreOfflineSend.getOutcome(work, siteId, id);
    if (items.read) {
      id = sent?.itemId ?? id;
      entry = sent ? await this.getWaiting(id, lock) : entry;
      names.unshift(...(await CoreOfflineSend.getFormerIds(work, siteId, id)));
    }
    const keeper = this.keeperOf(id);
    let draft = await this.readDraft(keeper);
    const former = names.filter((name) => name !== id).map((name) => this.keeperOf(name));
    for (const other of former) {
      const begun = await this.readDraft(other);
      draft ??= begun;
    }
    const item = { id, keeper, former, draft, problem: entry?.problem };
    if (sent && !items.read) {
      const found = { editid: draft?.base.editid || crypto.randomUUID(), draft };
      // Under its id, what was written since changes what the site has.
      return { ...item, found, ...(!draft && { id: sent.itemId, answer: sent.answer }) };
    }

    this.refused.delete(id);
    if (entry?.problem) {
      await this.noteRefusal(id);
    }
    const reading = this.read(id, readingStrategy);
    const isHere = !!entry || !!draft;
    // What lies here can be changed without the site.
    let onSite = await (isHere ? answerSoon(reading) : reading);
    const waiting = entry && items.fill(entry.data);
    if (!onSite && hasFiles && !waiting && !(draft && 'files' in draft.input)) {
      // Saving takes away all files that aren't in the form. Where nothing here knows them, the site has to tell.
      onSite = await reading;
    }
    if (!onSite && !isHere) {
      throw new CoreError(Translate.instant('core.editor.itemgone'));
    }
    const { files: there } = ((waiting ? entry : onSite) ?? {}) as WithFiles;
    const files = hasFiles && there && (await CoreFileUploader.copyFilesToEdit(there));
    // What was only put aside doesn't go on with what was sent last.
    const goesOn = !draft || !!draft.base.editid;
    const editid = goesOn && (await CoreOfflineSend.getEditId(work, siteId, id));
    const found: Found = {
      editid: editid || crypto.randomUUID(),
      input: { ...onSite, ...waiting, ...(files && { files }) },
      ...{ onSite, draft, waiting: waiting && entry, isStored: !!entry },
      isAwaited: !!items.read && !waiting && !onSite,
    };

    return { ...item, found, late: onSite ? undefined : reading };
  }

  /** The item as it waits. What is on its way to a silent site by then is changed once it is there. */
  private async getWaiting(
    id: string,
    lock: CoreEditLock,
  ): Promise<CoreOfflineEntry<Data> | undefined> {
    const { work } = this.items;
    lock.hold(id);
    CoreOfflineSend.keepIfRefused(work, this.siteId, id);
    const entry = await this.getEntry(id);
    if (!entry || entry.isBeingSent) {
      return entry;
    }
    await endsSoon(CoreOfflineSend.untilIdle(work, this.siteId, id));

    return this.getEntry(id);
  }

  /** Beside a new item that was saved, there may be others, which stay. */
  private async readDraft(
    keeper: ItemDraftKeeper<Fields>,
    hasOthers = false,
  ): Promise<KeptItemDraft<Fields> | undefined> {
    const { items } = this;
    const draft = await keeper.read();
    if (draft) {
      CoreOfflineSend.keepIfRefused(items.work, this.siteId, draft.id);
      if (!(await isSaved(items.work, this.siteId, draft))) {
        return draft;
      }
    }
    const left = hasOthers && draft && leftOfSaved(draft);
    if (!left) {
      keeper.drop();
      return undefined;
    }
    const { input, place, besideName } = draft;
    const id = left.id ?? items.createId?.() ?? newItemId();
    const data = items.describe?.({ ...input, ...left.input });
    keeper.keep({ ...left, id, data, place, besideName });

    return this.readDraft(keeper, hasOthers);
  }
}
