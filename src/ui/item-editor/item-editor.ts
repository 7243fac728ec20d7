import { DestroyRef, inject } from '@angular/core';

import { CoreNetwork } from '@/platform/network';
import type { CoreActivitySync } from '@/services/course/activity-sync';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreLoadings } from '@/services/dialogs/loadings';
import { CoreError } from '@/services/errors/errors';
import type { CoreFormFile } from '@/services/files/file-helper';
import { CoreFileUploader } from '@/services/files/file-uploader';
import { Translate } from '@/services/lang/translate';
import { CoreSites } from '@/services/sites/sites';
import {
  CoreOfflineSend,
  type CoreOfflineWork,
  type CoreSendResult,
} from '@/services/sync/offline-send';
import type { CoreOfflineEntry } from '@/services/sync/offline-store';
import type { CoreSyncBaseProvider } from '@/services/sync/sync-base';
import { CoreSync } from '@/services/sync/sync';
import { CoreForms } from '@/services/util/forms';
import { CoreInputState } from '@/services/util/input-state';
import { CoreTaskQueue } from '@/services/util/task-queue';
import { CoreUtils } from '@/services/util/utils';
import {
  CoreEditorDrafts,
  type EditorDraft,
  type EditorDraftKey,
} from '../rich-text-editor/drafts';

/** What an editor has to know of its items. */
export interface CoreEditedItems<Input, Data, Answer> {
  /** What people fill in: a `FormGroup`. Where files belong to an item, they are its `files`. */
  form: { getRawValue(): Input; patchValue(input: Partial<Input>): void };
  work: CoreOfflineWork<Data, Answer>;
  /** What sends them later. */
  sync: Pick<CoreSyncBaseProvider, 'component' | 'waitForSync'> &
    Partial<Pick<CoreActivitySync, 'announce' | 'syncUnsent'>>;
  /** Names a new item. */
  createId(): string;
  /** What stands in the form for an item that waits; without its files. */
  fill(data: Data): Partial<Input>;
  /** Sends what is in the form, or stores it. Answers nothing when the site refuses it; the form then keeps everything. */
  save(id: string, input: Input): Promise<CoreSendResult<Answer> | undefined>;
  /** What the site has now, where people can change that as well; nothing for what it doesn't have yet. */
  read?(id: string): Promise<Partial<Input> | undefined>;
  /** How the site calls what it has made of an item. Goes with `read`. */
  idOf?(answer: Answer): string;
}

interface WithFiles {
  files?: CoreFormFile[];
}

interface Draft<Input> {
  id: string;
  input: Partial<Input>;
  /** Whether somebody has tapped "Save" since. */
  isSaving: boolean;
}

type KeptDraft<Input> = Draft<Input> & Pick<EditorDraft, 'original' | 'timemodified'>;

/** The version that the form doesn't show; people can have either. */
interface OtherVersion<Input> {
  kind: 'draft' | 'original' | 'changed';
  input: Partial<Input>;
  /** That of the draft, in milliseconds. */
  time: number;
}

/** The files of drafts, with the ids of their items. Nothing sends them. */
const DRAFT_FILES: CoreOfflineWork<string> = {
  name: 'core_draft_files',
  send: async () => undefined,
};

/**
 * Where people write an item that the site may not have yet. What they write is safe from the first letter on, whatever
 * happens to the page or the browser, and reaches the site once. Make it with the page:
 *
 *     protected readonly editor = new CoreItemEditor({ form, work, sync, createId, fill, save });
 *
 * The page opens it when it knows what to show, saves with `editor.save()`, answers `editor.canLeave()`, and puts
 * `[core-item-editor]="editor"` on its form.
 */
export class CoreItemEditor<Input extends object, Data, Answer> {
  /** Under which the item is sent. It lives as long as the draft. */
  id = '';
  /** Whether the item waits on this device already, and why the site has refused it. */
  isStored = false;
  problem: string | null = null;
  other?: OtherVersion<Input>;
  /** The form on the screen. */
  element?: Element;

  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly input = new CoreInputState(() =>
    this.isOpen ? this.items.form.getRawValue() : undefined,
  );
  private place: string | number = '';
  private about: string | number = '';
  private key!: EditorDraftKey;
  private blank!: Input;
  /** What the form was filled with, and what the site had then; as JSON. */
  private original = '';
  private onSite = '';
  /** What is kept now. */
  private keptDraft = '';
  private keptFiles = '';
  private readonly fileTasks = new CoreTaskQueue();
  private blockedId?: string;
  private isOpen = false;
  private isSaving = false;
  private isDestroyed = false;

  constructor(private readonly items: CoreEditedItems<Input, Data, Answer>) {
    inject(DestroyRef).onDestroy(() => {
      this.isDestroyed = true;
      this.letGo();
    });
  }

  /**
   * Fills the form with an item, or begins a new one with what is in it. `place` is what items are synchronised with, such
   * as the forum. What was begun before comes back. Answers what the site has made of the item when it was sent meanwhile
   * and can't be changed here any more. Does nothing once it is open. With `about`, such as the post that is answered,
   * drafts of new items at one place are told apart.
   */
  async open(
    place: string | number,
    id?: string,
    about: string | number = '',
  ): Promise<Answer | undefined> {
    if (this.isOpen || this.isDestroyed) {
      return undefined;
    }
    const { work, form, createId, idOf } = this.items;
    this.place = place;
    this.about = about;
    this.blank ??= structuredClone(form.getRawValue());
    this.key = this.keyOf(id);
    const draft = await this.readDraft();

    if (!id) {
      const isDraft = draft && !(await this.isKnown(draft.id));
      this.begin(isDraft ? draft.id : createId());
      await (isDraft ? this.restore(draft, true) : draft && this.dropDraft());
      return undefined;
    }

    const { key } = this;
    let entry = await this.getWaiting(id);
    const sent = entry ? undefined : await CoreOfflineSend.getOutcome(work, this.siteId, id);
    const isChangedSince = !!draft && !(sent && draft.isSaving);
    if (sent && idOf) {
      id = idOf(sent.answer);
      this.key = this.keyOf(id);
      entry = await this.getWaiting(id);
    } else if (sent && !isChangedSince) {
      this.unblock();
      await this.dropDraft();
      return sent.answer;
    }
    if (sent && !idOf) {
      // Under its id, what was written since changes what the site has.
      this.begin(id);
    } else {
      await this.fill(id, entry);
    }
    if (isChangedSince) {
      await this.restore(draft, !!sent);
    }
    if (key.id !== this.key.id) {
      CoreEditorDrafts.delete(key);
    }

    return undefined;
  }

  /** Sends what is in the form, or stores it. Answers nothing when that can't be done: the form keeps everything. */
  async save(): Promise<CoreSendResult<Answer> | undefined> {
    if (!this.isOpen || this.isSaving) {
      return undefined;
    }
    this.isSaving = true;
    this.follow();
    try {
      if (await this.wasChanged()) {
        return undefined;
      }
      const result = await this.items.save(this.id, this.items.form.getRawValue());
      if (result) {
        // Only now, as it is safe elsewhere.
        await this.end();
        CoreForms.triggerFormSubmittedEvent(this.element, result.state === 'sent', this.siteId);
      } else if (this.isStored) {
        const entry = await CoreOfflineSend.getEntry(this.items.work, this.siteId, this.id);
        this.problem = entry?.problem ?? null;
      }
      return result;
    } finally {
      this.isSaving = false;
      this.follow();
    }
  }

  /** Gives up an item that waits. Answers false when somebody rather keeps it. */
  async discard(): Promise<boolean> {
    const isSure = CoreDomUtils.showDeleteConfirm('core.course.confirmdiscardwork');
    if (!(await CoreUtils.promiseWorks(isSure))) {
      return false;
    }
    const { work, sync } = this.items;
    await CoreOfflineSend.discard(work, this.siteId, this.id);
    await this.end();
    sync.announce?.(Number(this.place), this.siteId);
    CoreForms.triggerFormCancelledEvent(this.element, this.siteId);

    return true;
  }

  /** For a form that stays on the screen: the next item, with these fields as they are. */
  async next(kept: (keyof Input)[] = []): Promise<void> {
    const input = this.items.form.getRawValue();
    const fields = kept.map((name) => [name, input[name]]);
    this.items.form.patchValue({ ...structuredClone(this.blank), ...Object.fromEntries(fields) });
    await this.open(this.place, undefined, this.about);
  }

  /** For `canLeave` of the page. Fails when the person stays. */
  async canLeave(): Promise<boolean> {
    await this.input.canLeave();
    await this.giveUp();

    return true;
  }

  /** Closes the form without saving. Another item can be opened then. */
  async close(): Promise<void> {
    if (this.isOpen) {
      await this.giveUp();
    }
    this.letGo();
  }

  get isChanged(): boolean {
    return this.input.isChanged;
  }

  /** Puts the other version into the form, and keeps the one that was there. */
  switch(): void {
    const { form } = this.items;
    const { kind, input, time } = this.other!;
    const shown = form.getRawValue();
    form.patchValue(input);
    if (kind === 'changed') {
      this.noteOriginal();
    }
    this.other = { kind: kind === 'draft' ? 'original' : 'draft', input: shown, time };
  }

  async forgetDraft(): Promise<void> {
    this.other = undefined;
    await this.dropDraft();
  }

  /** Keeps what has changed; the form calls it. */
  follow(): void {
    this.input.follow();
    const isAside = this.other?.kind === 'draft';
    if (!this.isOpen || (isAside && !this.input.isChanged)) {
      return;
    }
    const draft = this.input.isChanged ? this.toDraft() : '';
    if (draft !== this.keptDraft) {
      this.keptDraft = draft;
      if (draft) {
        CoreEditorDrafts.save(this.key, draft, this.original);
      } else {
        CoreEditorDrafts.delete(this.key);
      }
    }
    const files = JSON.stringify(this.files);
    if (files !== this.keptFiles) {
      this.keptFiles = files;
      const toKeep = { ...this.key, data: this.id, files: [...this.files], canSend: false };
      void CoreUtils.ignoreErrors(
        this.fileTasks.run(() => CoreOfflineSend.run(DRAFT_FILES, toKeep)),
      );
    }
  }

  private get files(): CoreFormFile[] {
    return (this.items.form.getRawValue() as WithFiles).files ?? [];
  }

  private toDraft(): string {
    const { id, isSaving } = this;
    const input = withoutFiles(this.items.form.getRawValue());

    return JSON.stringify({ id, input, isSaving } satisfies Draft<Input>);
  }

  /** The item as it waits. From now on nobody sends it. */
  private async getWaiting(id: string): Promise<CoreOfflineEntry<Data> | undefined> {
    const { sync, work } = this.items;
    this.unblock();
    if (!this.isDestroyed) {
      this.blockedId = id;
      CoreSync.blockOperation(sync.component, id, '', this.siteId);
    }
    await sync.waitForSync(this.place, this.siteId);

    return CoreOfflineSend.getEntry(work, this.siteId, id);
  }

  private async fill(id: string, entry?: CoreOfflineEntry<Data>): Promise<void> {
    const { form, fill, read } = this.items;
    const reading = Promise.resolve(read?.(id));
    const onSite = await (entry ? CoreUtils.ignoreErrors(reading) : reading);
    if (!onSite && !entry) {
      throw new CoreError(Translate.instant('core.editor.itemgone'));
    }
    const files = entry && (await CoreFileUploader.copyFilesToEdit(entry.files));
    form.patchValue({
      ...onSite,
      ...(entry && fill(entry.data)),
      ...(files && 'files' in this.blank && { files }),
    } as Partial<Input>);
    this.isStored = !!entry;
    this.problem = entry?.problem ?? null;
    this.onSite = onSite ? JSON.stringify(onSite) : '';
    this.begin(id);
  }

  private begin(id: string): void {
    this.id = id;
    this.isOpen = true;
    this.other = undefined;
    this.keptDraft = '';
    this.keptFiles = JSON.stringify(this.files);
    this.noteOriginal();
  }

  private noteOriginal(): void {
    this.original = JSON.stringify(withoutFiles(this.items.form.getRawValue()));
    this.input.noteSaved();
  }

  private keyOf(id = `new ${this.place} ${this.about}`): EditorDraftKey {
    return { siteId: this.siteId, id: `${this.items.work.name} ${id}` };
  }

  private async readDraft(): Promise<KeptDraft<Input> | undefined> {
    const { siteId, key } = this;
    const kept = await CoreUtils.ignoreErrors(CoreEditorDrafts.read(key));
    if (!kept) {
      return undefined;
    }
    const { input, ...draft } = JSON.parse(kept.text) as Draft<Input>;
    const stored = await CoreOfflineSend.getEntry(DRAFT_FILES, siteId, key.id);
    const files =
      stored?.data === draft.id && (await CoreFileUploader.copyFilesToEdit(stored.files));

    return { ...kept, ...draft, input: { ...input, ...(files && { files }) } };
  }

  /** Shows a draft. When the item has changed since, it is only offered, unless it is what changed it. */
  private async restore(draft: KeptDraft<Input>, isNewest: boolean): Promise<void> {
    const isCurrent = isNewest || draft.original === this.original;
    if (!isCurrent && draft.isSaving) {
      await this.dropDraft();
      return;
    }
    this.other = { kind: 'draft', input: draft.input, time: draft.timemodified };
    if (isCurrent) {
      this.switch();
      this.follow();
    }
  }

  /** Whether the item waits, or was sent: then it is no draft any more. In this order, as one follows the other. */
  private async isKnown(id: string): Promise<boolean> {
    const { work } = this.items;

    return (
      !!(await CoreOfflineSend.getEntry(work, this.siteId, id)) ||
      !!(await CoreOfflineSend.getOutcome(work, this.siteId, id))
    );
  }

  /** Others may have changed on the site what is being changed here. Then people see that before it is overwritten. */
  private async wasChanged(): Promise<boolean> {
    const { read } = this.items;
    if (!read || !this.onSite || this.isStored || !CoreNetwork.isOnline()) {
      return false;
    }
    const loading = await CoreLoadings.show('core.sending', true);
    const now = await CoreUtils.ignoreErrors(read(this.id));
    await loading.dismiss();
    const text = JSON.stringify(now);
    if (!now || text === this.onSite) {
      return false;
    }
    this.onSite = text;
    this.other = { kind: 'changed', input: now, time: Date.now() };

    return true;
  }

  private async giveUp(): Promise<void> {
    // A draft that nobody has looked at stays.
    if (this.isOpen && this.other?.kind !== 'draft') {
      await this.dropDraft();
    }
    CoreForms.triggerFormCancelledEvent(this.element, this.siteId);
  }

  private letGo(): void {
    const { isStored } = this;
    this.release();
    if (isStored) {
      // A connection that came back meanwhile found it blocked.
      void this.items.sync.syncUnsent?.(Number(this.place), this.siteId);
    }
  }

  private async end(): Promise<void> {
    this.release();
    await this.dropDraft();
  }

  private release(): void {
    this.isOpen = false;
    this.isStored = false;
    this.problem = null;
    this.onSite = '';
    this.other = undefined;
    this.input.end();
    this.unblock();
    void CoreFileUploader.clearTmpFiles(this.files);
  }

  private async dropDraft(): Promise<void> {
    // What still stands in the form while the page goes isn't kept once more.
    this.keptDraft = this.isOpen && this.input.isChanged ? this.toDraft() : '';
    CoreEditorDrafts.delete(this.key);
    const { siteId, id } = this.key;
    await this.fileTasks.run(() => CoreOfflineSend.discard(DRAFT_FILES, siteId, id));
  }

  private unblock(): void {
    if (this.blockedId) {
      CoreSync.unblockOperation(this.items.sync.component, this.blockedId, '', this.siteId);
      this.blockedId = undefined;
    }
  }
}

/** Files can't be kept as text. */
function withoutFiles<Input extends object>(input: Input): Partial<Input> {
  const { files: _files, ...rest } = input as WithFiles;

  return rest as Partial<Input>;
}
