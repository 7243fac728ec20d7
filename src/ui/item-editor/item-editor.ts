import { computed, DestroyRef, inject, type Signal, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import { CoreNetwork } from '@/platform/network';
import { currentTurn } from '@/platform/tab-turn';
import { holdUnsavedInput, restart } from '@/platform/unsaved-input';
import { CoreDb } from '@/services/db/db';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreToasts } from '@/services/dialogs/toasts';
import { CoreError } from '@/services/errors/errors';
import type { CoreFormFile } from '@/services/files/file-helper';
import { CoreFileUploader } from '@/services/files/file-uploader';
import { Translate } from '@/services/lang/translate';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import type { SiteChangeBase } from '@/services/sync/change-base.contract';
import { CoreEditLock } from '@/services/sync/edit-lock';
import { newItemId } from '@/services/sync/item-ids';
import { CoreOfflineSend, type CoreSendResult } from '@/services/sync/offline-send';
import type { CoreOfflineEntry } from '@/services/sync/offline-store';
import { answerSoon, endsSoon } from '@/services/sync/patience';
import { CoreForms } from '@/services/util/forms';
import { CoreKeyboard } from '@/services/util/keyboard';
import { nextMoment } from '@/services/util/moments';
import { CoreUtils } from '@/services/util/utils';
import type { CoreEditBase, CoreEditedItems, CoreItemOnSite } from './edited-items';
import { FilledForm } from './filled-form';
import {
  type ItemDraft,
  DraftFileTasks,
  ItemDraftKeeper,
  isSaved,
  type KeptItem,
  type KeptItemDraft,
  type VersionAside,
} from './item-draft';
import { guessFormer, ItemFiles, type WithFiles, withOwnList } from './item-files';

const { CACHE_FIRST, SERVER_FIRST } = CoreSitesReadingStrategy;

/** The version that the form doesn't show; people can have either. */
interface OtherVersion<Input> extends VersionAside<Input> {
  kind: 'draft' | 'original' | 'changed';
}

type SavedItem<Input> = KeptItem<Input> & { isStored: boolean };

/**
 * Where people write an item that the site may not have yet. What they write is safe from the first letter on, whatever
 * happens to the page or the browser, and reaches the site once. Make it with the page; the README beside tells the rest.
 *
 *     protected readonly editor = new CoreItemEditor({ form, work, sync, fill, save });
 */
export class CoreItemEditor<Input extends object, Data, Answer> {
  readonly state = signal<'closed' | 'opening' | 'editing' | 'saving'>('closed');
  /** Under which the item is sent. It lives as long as the draft; once the site has the item, it is that of the site. */
  readonly id = signal('');
  /** Whether the item waits on this device already, and why the site has refused it. */
  readonly isStored = signal(false);
  readonly problem = signal<string | null>(null);
  readonly other = signal<OtherVersion<Input> | undefined>(undefined);
  /** Whether a slow site still has to tell what stands there without the draft. */
  readonly isAwaited = signal(false);
  /** Whether the site takes nothing more here. What somebody has written can still be read, copied and given up. */
  readonly isClosed = signal(false);
  /** Whether there is something on this device that can be given up. */
  readonly canDiscard = computed(() => this.isStored() || this.isClosed());
  /** What is in the form. */
  readonly input: Signal<Input>;
  readonly isChanged = computed(() => this.state() !== 'closed' && this.form.isChanged());
  /** The form on the screen. */
  element?: Element;

  /** What the site has, as it was read last; nothing for a new item. */
  onSite?: Partial<Input>;

  private readonly createId: () => string;
  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly lock: CoreEditLock;
  private readonly form: FilledForm<Input>;
  private files = new ItemFiles();
  private blank?: Input;
  /** What the site calls an item that goes by another id here, once it has refused to change it. */
  private refused?: string;
  private place: string | number = '';
  private about: string | number = '';
  /** What the page has asked for; nothing for a new item. */
  private opened?: string;
  /** When the form was last changed, as `nextMoment` gives it. */
  private time = 0;
  private base: SentBase = NO_BASE;
  private draft!: ItemDraftKeeper<Input>;
  /** What was saved last, while its form is still there. */
  private saved?: SavedItem<Input>;
  private opening?: Promise<Answer | undefined>;
  private closeDraft?: () => void;
  /** By the names of the drafts: people may come back to one while its files are still being copied. */
  private readonly fileTasks = new Map<string, DraftFileTasks>();
  private releaseInput?: () => void;
  /** Whether the form stays on the screen beside what was saved. */
  private stays = false;
  private isDestroyed = false;
  /** The field in which somebody has typed last. */
  private typedIn?: EventTarget | null;
  /** Whether the site has something newer, for which another field has to wait. */
  private isOutdated = false;
  /** Looks what others have written, since the site has refused what was saved here. */
  private looking?: Promise<void>;

  constructor(private readonly items: CoreEditedItems<Input, Data, Answer>) {
    this.createId = items.createId ?? newItemId;
    this.lock = new CoreEditLock(items.sync.component, items.work, this.siteId);
    this.form = new FilledForm(items.form);
    this.input = this.form.input;
    items.form.valueChanges.pipe(takeUntilDestroyed()).subscribe(() => this.note());
    CoreDb.returned.pipe(takeUntilDestroyed()).subscribe(() => void this.comeBack());
    // With its keyboard, people leave a field, though it keeps the focus.
    CoreKeyboard.closed
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.isOutdated && CoreKeyboard.close());
    // The form may have been filled with what was stored.
    CoreNetwork.lateAnswers
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.onSite && void this.look({ readingStrategy: CACHE_FIRST }));
    CoreOfflineSend.settled.pipe(takeUntilDestroyed()).subscribe((settled) => {
      const isOwn = settled.siteId === this.siteId && settled.kind === items.work.name;
      if (isOwn && settled.id === this.id() && this.isStored() && this.state() === 'editing') {
        void this.look();
      }
    });
    inject(DestroyRef).onDestroy(() => {
      this.isDestroyed = true;
      this.letGo();
      this.lock.end();
      if (this.state() === 'editing') {
        // What the site answers later changes no draft any more: it may have been given up.
        this.state.set('closed');
      }
    });
  }

  /**
   * Fills the form with an item, or begins a new one with what is in it. `place` is what items are synchronised with, such
   * as the forum. What was begun before comes back. Answers what the site has made of the item when it was sent meanwhile
   * and can't be changed here any more. Does nothing once it is open, and waits while it opens. With `about`, such as the
   * post that is answered, drafts of new items at one place are told apart.
   */
  async open(
    place: string | number,
    id?: string,
    about: string | number = '',
    readingStrategy: CoreSitesReadingStrategy = SERVER_FIRST,
  ): Promise<Answer | undefined> {
    if (this.state() === 'opening') {
      return this.opening;
    }
    if (this.state() !== 'closed' || this.isDestroyed) {
      return undefined;
    }
    this.state.set('opening');
    this.forgetSaved();
    this.place = place;
    this.about = about;
    this.opened = id;
    this.onSite = undefined;
    this.refused = undefined;
    this.files = new ItemFiles();
    this.blank ??= structuredClone(this.form.read());
    // What differs from this once it is open, somebody has written meanwhile.
    this.note();
    this.form.filled = this.input();
    this.opening = id ? this.openItem(id, readingStrategy) : this.openNew();
    try {
      return await this.opening;
    } finally {
      if (this.state() === 'opening') {
        this.state.set('closed');
        this.lock.release();
      }
    }
  }

  /** Resolves once it is known what was begun, or that the form can't open. */
  async untilOpened(): Promise<void> {
    await CoreUtils.ignoreErrors(Promise.resolve(this.opening));
  }

  /**
   * Sends what is in the form, or stores it. Answers nothing when that can't be done: the form keeps everything.
   */
  async save(): Promise<CoreSendResult<Answer> | undefined> {
    if (this.state() === 'opening') {
      await this.untilOpened();
    }
    const { draft, items, siteId } = this;
    const hasNews = !!this.looking && (await this.hasNewsSoon(this.looking));
    // Somebody may have begun another item meanwhile, or gone elsewhere with this one.
    if (hasNews || this.state() !== 'editing' || this.draft !== draft) {
      return undefined;
    }
    const item = { id: this.id(), input: withOwnList(this.form.read()), time: nextMoment() };
    // Until its work is stored, the draft is all there is: it stays, and nothing is done before.
    this.state.set('saving');
    const { former } = this.files;
    let result: CoreSendResult<Answer> | undefined;
    try {
      const base = this.baseFor(item.input);
      this.base = base;
      this.files.noteSending(item.input);
      result = await items.save(item.id, item.input, base);
    } finally {
      const refused = result ? undefined : await this.findRefused(item.id);
      if (this.isDestroyed && !(await this.draft.isUntouched())) {
        // Its page has gone, and the next form has that draft by now.
        this.state.set('closed');
        this.unhold();
      } else if (result) {
        this.saved = { ...item, isStored: result.state === 'stored' };
        if (result.state === 'sent') {
          this.id.set(String(items.work.getItemId?.(result.answer, item.id) ?? item.id));
        }
        if (this.stays) {
          // People may go on with it before the page has read anew.
          this.begin(this.id(), {}, item.input);
          this.keep();
        } else {
          this.end();
          if (items.opensByItself) {
            this.beginAgain(this.saved);
            // It may have arrived by now.
            void this.look();
          }
        }
      } else {
        if (refused) {
          // Others may have added a file with the name of one that the site has refused.
          this.files.former = former;
          this.refused = refused;
        }
        this.state.set('editing');
        this.note();
      }
    }
    if (result) {
      CoreForms.triggerFormSubmittedEvent(this.element, result.state === 'sent', siteId);
    } else {
      this.looking = this.checkClosed()
        .then(() => this.look({ atOnce: true }))
        .finally(() => (this.looking = undefined));
      await this.looking;
    }

    return result;
  }

  private findRefused(id: string): Promise<string | undefined> {
    const { work } = this.items;

    return CoreUtils.ignoreErrors(CoreOfflineSend.findRefused(work, this.siteId, id));
  }

  /** After a refusal, people see what others have written before they save again: the site would refuse it once more. */
  private async hasNewsSoon(looking: Promise<unknown>): Promise<boolean> {
    const former = this.other();
    await endsSoon(looking);

    return this.other() !== former;
  }

  /**
   * For when somebody writes on although the item was saved, since its page couldn't close: they change the same item. Those
   * who show the form say so at each input.
   */
  goOn(): void {
    const { saved } = this;
    if (this.state() === 'closed' && saved && this.isWritten(saved.input)) {
      this.beginAgain(saved);
    }
  }

  /** Whether somebody has changed the form since it had this. */
  private isWritten(input: Partial<Input>): boolean {
    return JSON.stringify(this.form.read()) !== JSON.stringify(input);
  }

  /** Somebody has typed in a field, or left one. Those who show the form say so: what has waited for that follows the site. */
  touch(typedIn = this.typedIn): void {
    this.typedIn = typedIn;
    if (this.isOutdated) {
      this.isOutdated = false;
      void this.look();
    }
  }

  /**
   * Gives up an item that waits. Answers false when somebody rather keeps it. A form that came with its page then has what the
   * site was last known to have.
   */
  async discard(): Promise<boolean> {
    const isSure = CoreDomUtils.showDeleteConfirm('core.course.confirmdiscardwork');
    if (!(await CoreUtils.promiseWorks(isSure))) {
      return false;
    }
    const { work, sync } = this.items;
    const announce = () => sync.announce?.(Number(this.place), this.siteId);
    if (this.isStored()) {
      await CoreOfflineSend.discard(work, this.siteId, this.id(), announce);
    }
    this.forgetSaved();
    this.end();
    announce();
    CoreForms.triggerFormCancelledEvent(this.element, this.siteId);
    if (this.items.opensByItself) {
      const { place, opened, about } = this;
      await CoreUtils.ignoreErrors(this.open(place, opened, about, CACHE_FIRST));
      void this.look();
    }

    return true;
  }

  /** What somebody writes is about something else now, such as another post: from there it comes back. */
  moveTo(about: string | number): void {
    const former = this.draft;
    this.closeDraft?.();
    this.about = about;
    this.draft = this.keeperOf(`new ${about}`);
    this.closeDraft = this.draft.open();
    // In this order: the draft is kept at each moment.
    this.keep();
    former.giveTo(this.draft);
  }

  /** For a form that stays on the screen: the next item, with these fields as they are. */
  async next(kept: (keyof Input)[] = []): Promise<void> {
    const input = this.form.read();
    const fields = kept.map((name) => [name, input[name]]);
    this.form.put({ ...structuredClone(this.blank), ...Object.fromEntries(fields) });
    await this.open(this.place, undefined, this.about);
  }

  /**
   * For a form that stays beside what was saved: shows that, or what somebody has made of it. Call it whenever the page has
   * read anew. What waits is sent as it is, whatever stands in the form.
   */
  async stay(place: string | number, saved: Input): Promise<void> {
    const { form } = this;
    this.stays = true;
    if (this.state() === 'opening') {
      await this.untilOpened();
    }
    if (this.state() === 'closed') {
      form.put(saved);
      await this.open(place);
    } else if (this.state() === 'editing') {
      this.refill(saved);
    }
  }

  /** From now on, the form counts as filled with this. What somebody has written stays. */
  private refill(filled: Input): void {
    const isTouched = this.isChanged();
    this.form.filled = filled;
    if (!isTouched) {
      this.form.put(filled);
    }
    this.other.update((other) =>
      other?.kind === 'original' ? { ...other, input: filled } : other,
    );
    this.note();
  }

  /** Where the form can't be saved any more: what somebody has written there stays as a draft, in `other`. */
  setAside(): void {
    if (this.isChanged() && this.state() === 'editing') {
      this.other.set({ kind: 'original', input: this.form.filled, time: this.time });
      this.switch();
    }
  }

  /**
   * For pages that know whether the site takes the item. Where it doesn't, people can still read what they had begun; fails
   * with the reason when there is nothing.
   */
  allow(canSave: boolean, whyNot: string): void {
    this.noteClosed(!canSave);
    if (!canSave && !this.isChanged() && !this.isStored()) {
      throw new CoreError(Translate.instant(whyNot));
    }
  }

  /** For `canLeave` of the page. Fails when the person stays. */
  async canLeave(): Promise<boolean> {
    if (this.isClosed()) {
      // It stays as a draft, to be read elsewhere.
      return true;
    }
    // What is being saved is safe: should the site refuse it, it comes back as a draft.
    if (this.isChanged() && this.state() !== 'saving') {
      await CoreDomUtils.showLeaveConfirm();
    }
    this.giveUp();

    return true;
  }

  /** Closes the form without saving. Another item can be opened then. */
  close(): void {
    this.giveUp();
    this.letGo();
    this.state.set('closed');
  }

  /** Closes the form, and leaves what somebody has begun there as a draft: they find it when they open that item again. */
  leave(): void {
    const { files = [] } = this.form.read() as WithFiles;
    void this.draft.clearForm(files);
    this.unlock();
    this.unhold();
    this.state.set('closed');
  }

  /** Puts the other version into the form, and keeps the one that was there. */
  switch(): void {
    const { form } = this;
    const { kind, input, time } = this.other()!;
    const shown = withOwnList(form.read());
    // What somebody has written beside a draft is one, too.
    const isWritten = kind === 'draft' && this.isChanged();
    this.other.set({
      kind: kind === 'draft' && !isWritten ? 'original' : 'draft',
      input: shown,
      time: isWritten ? this.time : time,
    });
    if (kind === 'changed') {
      form.take(input);
    } else {
      form.put(input);
    }
    if (kind !== 'draft') {
      // Nobody here has written this.
      form.forgetDecisions();
    }
  }

  forgetDraft(): void {
    this.other.set(undefined);
    this.note();
  }

  /** Takes note of what is in the form. It hears of changes by itself; only lists of files change without a word. */
  note(): void {
    this.form.note();
    if (this.state() === 'editing') {
      this.keep();
    }
  }

  // Opening.

  /** Whether the page has gone while its form was opening, and nobody has typed there: what was begun before stays as it is. */
  private get wasLeft(): boolean {
    return this.isDestroyed && !this.isChanged();
  }

  private async openNew(): Promise<undefined> {
    const blank = this.form.filled;
    this.draft = this.keeperOf(`new ${this.about || this.place}`);
    const draft = await this.readDraft(this.draft);
    // Somebody may have gone on with it after it was saved.
    const entry = draft && (await this.getWaiting(draft.id));
    if (this.wasLeft) {
      return;
    }
    if (draft && !this.isChanged()) {
      this.files.former = draft.formerFiles;
      this.begin(draft.id, baseOf(draft.base), blank);
      this.isStored.set(!!entry);
    } else {
      // Those that come to the site from here count as known, also once somebody has taken them out.
      this.files.former = [];
      // What somebody has written meanwhile is another item.
      this.begin(this.createId(), {}, blank);
    }
    if (draft) {
      this.offer(draft, true);
    }
    this.keep();
  }

  private async openItem(
    id: string,
    readingStrategy: CoreSitesReadingStrategy,
  ): Promise<Answer | undefined> {
    const { work, read } = this.items;
    const names = [id];
    let entry = await this.getWaiting(id);
    const sent = entry ? undefined : await CoreOfflineSend.getOutcome(work, this.siteId, id);
    if (read) {
      id = sent?.itemId ?? id;
      entry = sent ? await this.getWaiting(id) : entry;
      names.unshift(...(await CoreOfflineSend.getFormerIds(work, this.siteId, id)));
    }
    this.draft = this.keeperOf(id);
    let draft = await this.readDraft(this.draft);
    const former = names.filter((name) => name !== id).map((name) => this.keeperOf(name));
    for (const keeper of former) {
      const found = await this.readDraft(keeper);
      draft ??= found;
    }
    if (!sent || read) {
      await this.fill(id, readingStrategy, entry, draft);
    } else if (draft && !this.wasLeft) {
      // Under its id, what was written since changes what the site has.
      this.begin(id, {}, this.form.filled);
    } else if (!draft) {
      this.id.set(sent.itemId);
      return sent.answer;
    }
    if (this.state() !== 'editing') {
      return undefined;
    }
    if (draft) {
      this.offer(draft, draft.id !== id);
      void this.checkClosed();
    }
    // In this order: the draft is kept at each moment.
    this.keep();
    former.forEach((keeper) => keeper.giveTo(this.draft));

    return undefined;
  }

  /** The item as it waits. From now on nobody sends it. What is on its way to a silent site by then is changed once it is there. */
  private async getWaiting(id: string): Promise<CoreOfflineEntry<Data> | undefined> {
    const { work } = this.items;
    this.lock.hold(id);
    CoreOfflineSend.leave(work, this.siteId, id);
    const entry = await CoreOfflineSend.getEntry(work, this.siteId, id);
    if (!entry || entry.isBeingSent) {
      return entry;
    }
    await endsSoon(CoreOfflineSend.untilIdle(work, this.siteId, id));

    return CoreOfflineSend.getEntry(work, this.siteId, id);
  }

  /** Fills the form with what the site has, and what waits on this device. */
  private async fill(
    id: string,
    readingStrategy: CoreSitesReadingStrategy,
    entry?: CoreOfflineEntry<Data>,
    draft?: KeptItemDraft<Input>,
  ): Promise<void> {
    const { items, form } = this;
    const isHere = !!entry || !!draft;
    if (entry?.problem) {
      this.refused = await this.findRefused(id);
    }
    const reading = this.readOnSite(id, readingStrategy);
    // What lies here can be changed without the site.
    let onSite = await (isHere ? answerSoon(reading) : reading);
    const waiting = entry && items.fill(entry.data);
    const hasFiles = 'files' in this.blank!;
    if (!onSite && hasFiles && !waiting && !(draft?.input as WithFiles | undefined)?.files) {
      // Saving takes away all files that aren't in the form. Where nothing here knows them, the site has to tell.
      onSite = await reading;
    }
    if (isHere && !onSite) {
      // Should a slow site have something newer, people hear of it before they save.
      void CoreUtils.ignoreErrors(
        reading
          .then(() => this.untilOpened())
          .then(() => this.look({ readingStrategy: CACHE_FIRST })),
      );
    }
    if (!onSite && !isHere) {
      throw new CoreError(Translate.instant('core.editor.itemgone'));
    }
    const { files: there = [] } = ((waiting ? entry : onSite) ?? {}) as WithFiles;
    const files = hasFiles && (await CoreFileUploader.copyFilesToEdit(there));
    const { timemodified = draft?.base.timemodified ?? 0 } = onSite ?? {};
    const { hasSameFiles } = (draft?.base ?? {}) as Partial<SentBase>;
    const editid = await CoreOfflineSend.getEditId(items.work, this.siteId, id);
    if (this.wasLeft) {
      return;
    }
    const base = { timemodified, hasSameFiles, ...(editid && { editid }), ...baseOf(entry?.data) };
    const { files: former = draft?.formerFiles } = (onSite ?? {}) as WithFiles;
    const { formerFiles = base.hasSameFiles ? there : undefined } = Object(entry?.data) as SentBase;
    this.files.former = waiting ? formerFiles : former;
    // What has never left isn't there: a file of others may have its name.
    const mayHaveLeft = !!entry?.isUncertain || !!entry?.formerAnswer;
    if (waiting && mayHaveLeft) {
      this.files.noteSending(entry);
    }
    const item = { ...onSite, ...waiting, ...(files && { files }) } as Partial<Input>;
    const join = onSite && this.noteOnSite(onSite, base, mayHaveLeft ? item : {});
    const filled = form.fill(join ? join(item) : item);
    this.begin(id, base, filled);
    this.isStored.set(!!entry);
    this.isAwaited.set(!!items.read && !waiting && !onSite);
    this.problem.set(entry?.problem ?? null);
    if (onSite) {
      this.compare(onSite);
    }
  }

  private async readOnSite(
    id: string,
    readingStrategy: CoreSitesReadingStrategy,
  ): Promise<CoreItemOnSite<Input> | undefined> {
    const { items, refused } = this;

    return refused && refused !== id && items.readRefused
      ? items.readRefused(refused, readingStrategy)
      : items.read?.(refused ?? id, readingStrategy);
  }

  private baseFor(input: Input): CoreEditBase<Input> {
    // A version with other files may have reached the site, though its answer got lost.
    const hasSameFiles = this.base.hasSameFiles !== false && this.files.areOnSite(input);

    return {
      ...this.base,
      ...((input as WithFiles).files && { hasSameFiles, formerFiles: this.files.former }),
    } as CoreEditBase<Input>;
  }

  /**
   * Answers what brings the files of a version up to date: those that others have added come to it, and those that they have taken
   * out leave it.
   */
  private noteOnSite(
    onSite: CoreItemOnSite<Input>,
    { timemodified }: Pick<SentBase, 'timemodified'> = this.base,
    filled: Partial<Input> = this.form.filled,
  ): <Version extends object>(version: Version) => Version {
    this.onSite = withOwnList(onSite);
    const former = this.files.follow(onSite, timemodified, filled);

    return (version) => this.form.joinFiles(version, former, onSite as WithFiles);
  }

  /** From now on, the form has this item. Without `filled`, nobody has changed it yet. */
  private begin(id: string, base: Partial<SentBase> = {}, filled?: Input): void {
    this.id.set(id);
    this.time = nextMoment();
    this.typedIn = undefined;
    this.isOutdated = false;
    this.form.forgetDecisions();
    this.base = { timemodified: 0, editid: crypto.randomUUID(), ...base };
    this.isStored.set(false);
    this.isAwaited.set(false);
    this.problem.set(null);
    this.other.set(undefined);
    this.form.note();
    this.form.filled = filled ?? this.input();
    this.state.set('editing');
    // What was being saved may be safe only once its page has gone.
    this.closeDraft = this.isDestroyed ? undefined : this.draft.open();
  }

  /** Whoever goes on writing changes what was just saved. */
  private beginAgain({ id, input, isStored }: SavedItem<Input>): void {
    this.begin(id, this.base, input as Input);
    this.isStored.set(isStored);
    this.keep();
  }

  // What the site has meanwhile.

  /** Asks the site whether it still takes the item. */
  private async checkClosed(): Promise<void> {
    const { sync, work, describe } = this.items;
    const id = this.id();
    const input = this.input();
    // What its work reads of it is there by the same names, or in `describe`.
    const data = { ...input, ...describe?.(input) } as unknown as Data;
    // What is stored may lack what was just sent.
    const options = {
      siteId: this.siteId,
      readingStrategy: CoreSitesReadingStrategy.SERVER_ONLY,
    };
    const canSave = await sync.canSave?.(Number(this.place), work, { id, data }, options);
    if (this.id() === id && this.state() === 'editing') {
      this.noteClosed(canSave === false);
    }
  }

  private noteClosed(isClosed: boolean): void {
    this.isClosed.set(isClosed);
    if (isClosed && !this.isChanged() && this.other()?.kind === 'draft') {
      this.switch();
    }
  }

  /**
   * Looks whether somebody else has changed the item. What nobody has touched here follows the site; of the rest, people can
   * have either version. Nothing changes in a field that somebody is about to type over, unless they have to know `atOnce`.
   */
  async look({
    atOnce = false,
    readingStrategy = SERVER_FIRST as CoreSitesReadingStrategy,
  } = {}): Promise<void> {
    const { work } = this.items;
    const id = this.id();
    const turn = currentTurn();
    if (this.isStored()) {
      const entry = await CoreOfflineSend.getEntry(work, this.siteId, id);
      this.isStored.set(!!entry);
      this.problem.set(entry?.problem ?? null);
    }
    const onSite = await CoreUtils.ignoreErrors(this.readOnSite(id, readingStrategy));
    // Where somebody may have gone on in another tab, `comeBack` looks.
    const isLeft = turn.aborted || this.isDestroyed;
    if (!onSite || this.id() !== id || this.state() !== 'editing' || isLeft) {
      return;
    }
    const isLate = this.isAwaited();
    const isNewer = !this.isStored() && onSite.timemodified > this.base.timemodified;
    // A draft that comes before the site's answer stays as it is: somebody may have emptied what is empty there.
    const isToFollow = isLate ? this.other()?.kind !== 'original' : isNewer;
    if (isToFollow && !atOnce && this.isAboutToType) {
      this.isOutdated = true;
      return;
    }
    const join = this.noteOnSite(onSite);
    this.form.followFiles(join);
    this.other.update((other) => {
      const input = other && join(other.input);
      return input && this.form.differs(input, other.input as Input) ? { ...other, input } : other;
    });
    if (isToFollow) {
      this.follow(onSite);
    }
    this.compare(onSite);
    if (isLate) {
      this.isAwaited.set(false);
      if (this.other()?.kind !== 'changed') {
        const { timemodified, ...original } = onSite as CoreItemOnSite<object>;
        this.refill({ ...this.form.filled, ...original });
      }
    }
  }

  private get isAboutToType(): boolean {
    const field = this.element?.querySelector(
      'input:focus, textarea:focus, [contenteditable]:focus, .select-expanded',
    );

    return !!field && field !== this.typedIn;
  }

  /** Fills in what the site has, where nobody has changed anything here. */
  follow(onSite: Partial<Input>): void {
    this.form.follow(onSite);
    this.keep();
  }

  /** Shows that the site has a newer version. From now on, the person knows of it. */
  private compare(onSite: CoreItemOnSite<Input>): void {
    const { timemodified } = onSite;
    if (timemodified > this.base.timemodified) {
      this.base = { ...this.base, timemodified };
      // What was sent from here is no news.
      const { filled } = this.form;
      if (this.form.differs(onSite) && this.form.differs(onSite, filled)) {
        this.other.set({ kind: 'changed', input: onSite, time: timemodified * 1000 });
        if (!this.isStored() && !this.isChanged()) {
          // Somebody has decided for what the site had before: now that is a change.
          this.form.filled = { ...filled, ...onSite };
          this.keep();
        }
      }
    }
  }

  /** Somebody may have gone on in another tab: then the form shows what has become of the item there. */
  private async comeBack(): Promise<void> {
    if (this.state() !== 'editing') {
      return;
    }
    const { time, base } = this;
    const wasChanged = this.isChanged();
    const kept = await this.draft.findKept();
    const isContinued = !!kept && kept.timemodified >= time;
    let wasSaved = await isSaved(this.items.work, this.siteId, { id: this.id(), time });
    if (!wasSaved && !isContinued) {
      await this.look();
      // What can't wait on this device leaves no other trace.
      wasSaved = wasChanged && !kept && this.base.timemodified > base.timemodified;
    }
    if (wasSaved || isContinued) {
      await this.openAgain();
    }
    if (wasSaved) {
      this.items.sync.announce?.(Number(this.place), this.siteId);
      void CoreToasts.show({ message: 'core.editor.savedelsewhere', translateMessage: true });
    }
  }

  private async openAgain(): Promise<void> {
    const { place, opened, about, blank } = this;
    this.release();
    this.state.set('closed');
    this.form.put(structuredClone(blank!));
    if (await this.open(place, opened, about).catch(() => true)) {
      // The page knows what to show then.
      await restart(() => location.reload());
    }
  }

  // Drafts.

  private keeperOf(name: string): ItemDraftKeeper<Input> {
    const key = { siteId: this.siteId, id: `${this.items.work.name} ${name}` };
    const fileTasks = this.fileTasks.get(name) ?? new DraftFileTasks();
    this.fileTasks.set(name, fileTasks);

    return new ItemDraftKeeper(key, fileTasks);
  }

  /** What was written and never saved. */
  private async readDraft(
    keeper: ItemDraftKeeper<Input>,
  ): Promise<KeptItemDraft<Input> | undefined> {
    const { work } = this.items;
    const draft = await keeper.read();
    if (draft) {
      CoreOfflineSend.leave(work, this.siteId, draft.id);
      if (!(await isSaved(work, this.siteId, draft))) {
        return draft;
      }
    }
    keeper.keep();

    return undefined;
  }

  /** Shows a draft. When the site has a newer version than the draft builds on, or somebody writes already, it is only offered. */
  private offer(draft: KeptItemDraft<Input>, isNewest: boolean): void {
    const { base, time, aside } = draft;
    const onSite = this.onSite as CoreItemOnSite<Input> | undefined;
    // Drafts of a former version of the app don't tell it.
    const former =
      draft.formerFiles ?? (onSite && guessFormer(onSite, base.timemodified, draft.input));
    const join = (version: Partial<Input>) =>
      this.form.joinFiles(version, former, onSite as WithFiles);
    const input = join(draft.input);
    if (!this.form.differs(input)) {
      return;
    }
    this.other.set({ kind: 'draft', input, time });
    if (!this.isChanged() && (isNewest || base.timemodified >= this.base.timemodified)) {
      this.switch();
      if (aside) {
        this.other.set({ kind: 'draft', ...aside, input: join(aside.input) });
      }
    }
  }

  /** Keeps the draft while there is one. What is only offered stays as it is. */
  private keep(): void {
    const isChanged = this.isChanged();
    if (isChanged && !this.isDestroyed) {
      this.releaseInput ??= holdUnsavedInput();
    } else {
      this.endInput();
    }
    const aside = this.draftAside;
    if (isChanged) {
      const draft = this.draftOf(this.form.read());
      this.draft.keep({ ...draft, base: this.base, aside });
    } else if (!aside) {
      this.draft.keep();
    }
    this.time = nextMoment();
    this.guard();
  }

  /** Keeps the synchronisation away from what waits, as long as somebody may be changing it here. */
  private guard(): void {
    const isInUse = this.isChanged() || !this.items.opensByItself;
    if (this.isStored() && isInUse && !this.stays) {
      this.lock.hold(this.id());
    } else {
      this.unlock();
    }
  }

  private unlock(): void {
    if (this.lock.release() && this.isStored()) {
      // A connection that came back meanwhile found it blocked.
      void this.items.sync.syncUnsent?.(Number(this.place), this.siteId);
    }
  }

  private draftOf(input: Partial<Input>): ItemDraft<Input> {
    const data = this.items.describe?.({ ...this.form.read(), ...input });
    const { former: formerFiles } = this.files;

    return { id: this.id(), input, data, base: NO_BASE, place: String(this.place), formerFiles };
  }

  private get draftAside(): VersionAside<Input> | undefined {
    const { kind, input, time } = this.other() ?? {};

    return kind === 'draft' ? { input: input!, time: time! } : undefined;
  }

  // The end.

  private giveUp(): void {
    if (this.state() === 'editing') {
      const { draftAside } = this;
      this.draft.forget(draftAside && { ...this.draftOf(draftAside.input), ...draftAside });
    } else if (this.state() === 'opening') {
      // Once it is open, what was typed meanwhile becomes no draft.
      this.form.filled = this.input();
    }
    CoreForms.triggerFormCancelledEvent(this.element, this.siteId);
  }

  /** The item is safe elsewhere, or given up. Its files go with the form. */
  private end(): void {
    this.state.set('closed');
    this.draft.keep();
    this.unhold();
  }

  /** Somebody leaves the item as it is. */
  private letGo(): void {
    if (this.state() === 'editing') {
      this.unlock();
    }
    this.release();
    if (this.isClosed() && this.state() === 'editing') {
      // The activity shows now what somebody has left here.
      this.items.sync.announce?.(Number(this.place), this.siteId);
    }
  }

  private release(): void {
    const { files = [] } = this.form.read() as WithFiles;
    this.forgetSaved();
    this.unhold();
    void CoreFileUploader.clearTmpFiles(files);
  }

  private forgetSaved(): void {
    const { files = [] } = (this.saved?.input ?? {}) as WithFiles;
    this.saved = undefined;
    void CoreFileUploader.clearTmpFiles(files);
  }

  private unhold(): void {
    this.closeDraft?.();
    this.closeDraft = undefined;
    this.lock.release();
    this.endInput();
    // What was typed for this item counts for no other.
    this.form.forgetDecisions();
  }

  private endInput(): void {
    this.releaseInput?.();
    this.releaseInput = undefined;
  }
}

/** Of the version that was saved last, it also says whether the site had its files before, and which it had. */
type SentBase = SiteChangeBase & { hasSameFiles?: boolean; formerFiles?: CoreFormFile[] };

const NO_BASE: SiteChangeBase = { timemodified: 0, editid: '' };

/** What the data that waits builds on, where it says so. */
const baseOf = (data: unknown): Partial<SentBase> => {
  const { timemodified, editid, hasSameFiles } = (data ?? {}) as Partial<SentBase>;

  return editid ? { timemodified, editid, hasSameFiles } : {};
};
