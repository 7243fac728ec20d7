import {
  computed,
  DestroyRef,
  inject,
  type Signal,
  signal,
  type WritableSignal,
} from '@angular/core';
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
import { CoreEditLock } from '@/services/sync/edit-lock';
import { newItemId } from '@/services/sync/item-ids';
import { CoreOfflineSend, type CoreSendResult } from '@/services/sync/offline-send';
import { endsSoon } from '@/services/sync/patience';
import { CoreForms } from '@/services/util/forms';
import { CoreKeyboard } from '@/services/util/keyboard';
import { nextMoment } from '@/services/util/moments';
import { CoreUtils } from '@/services/util/utils';
import type { CoreEditedItems } from './edited-items';
import { type ItemDraft, ItemDraftKeeper, isSaved } from './item-draft';
import { type WithFiles, withOwnList } from './item-files';
import { ItemSource } from './item-source';
import {
  arrived,
  baseOf,
  draftOf,
  type Fields,
  filledIn,
  follow,
  forgotten,
  isChanged,
  type ItemVersions,
  leftOf,
  offered,
  opened,
  otherOf,
  type OtherVersion,
  putAside,
  refilled,
  saved,
  sent,
  switched,
  told,
  typed,
  versionsOf,
} from './versions';

const { CACHE_FIRST, SERVER_FIRST, SERVER_ONLY } = CoreSitesReadingStrategy;

interface Asked {
  place: string | number;
  /** Nothing for a new item. */
  id?: string;
  about?: string | number;
}

/**
 * Where people write an item that the site may not have yet. What they write is safe from the first letter on, whatever
 * happens to the page or the browser, and reaches the site once. Make it with the page; the README beside tells the rest.
 *
 *     protected readonly editor = new CoreItemEditor({ form, work, sync, fill, save });
 *
 * It reads and writes. What each event makes of the versions of the item stands in `versions.ts`.
 */
export class CoreItemEditor<Input extends object, Data, Answer> {
  readonly state = signal<'closed' | 'opening' | 'editing' | 'saving'>('closed');
  /** Under which the item is sent. It lives as long as the draft; once the site has the item, it is that of the site. */
  readonly id = signal('');
  /** Whether the item waits on this device already, and why the site has refused it. */
  readonly isStored = computed(() => this.versions().isStored);
  readonly problem = signal<string | null>(null);
  /** The version that the form doesn't show; people can have either. */
  readonly other = computed(
    () => otherOf(this.versions()) as OtherVersion<Partial<Input>> | undefined,
  );
  /** Whether a draft has come back into the form. */
  readonly showsDraft = computed(() => !!this.versions().draftTime);
  /** Whether a slow site still has to tell what stands there without the draft. */
  readonly isAwaited = computed(() => this.versions().isAwaited);
  /** Whether the site takes nothing more here. What somebody has written can still be read, copied and given up. */
  readonly isReadOnly = signal(false);
  /** Whether there is something on this device that can be given up. */
  readonly canDiscard = computed(() => this.isStored() || this.isReadOnly());
  /** What is in the form. */
  readonly input: Signal<Input>;
  readonly isChanged = computed(() => this.state() !== 'closed' && isChanged(this.versions()));
  /** The form on the screen. */
  element?: Element;

  private readonly items: CoreEditedItems<Fields, Data, Answer>;
  private readonly inForm: WritableSignal<Fields>;
  private readonly versions: WritableSignal<ItemVersions>;
  /** While the form is being filled, nobody writes there. */
  private isFilling = false;
  private readonly createId: () => string;
  private readonly siteId = CoreSites.getCurrentSiteId();
  /** Of the item that was opened last: what comes too late for another one holds nothing. */
  private lock: CoreEditLock;
  private readonly source: ItemSource<Data, Answer>;
  private blank?: Fields;
  /** What the page has asked for. */
  private asked: Asked = { place: '' };
  /** When the form was last changed, as `nextMoment` gives it. */
  private time = 0;
  private draft!: ItemDraftKeeper<Fields>;
  /** What was saved last, while its form is still there. */
  private saved?: { id: string; versions: ItemVersions };
  private opening?: Promise<Answer | undefined>;
  private closeDraft?: () => void;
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

  constructor(given: CoreEditedItems<Input, Data, Answer>) {
    // Within, fields go by their names.
    const items = given as unknown as CoreEditedItems<Fields, Data, Answer>;
    this.items = items;
    this.createId = items.createId ?? newItemId;
    this.lock = this.makeLock();
    this.source = new ItemSource(items, this.siteId);
    this.inForm = signal(items.form.getRawValue());
    this.input = this.inForm as unknown as Signal<Input>;
    this.versions = signal(versionsOf(withOwnList(this.inForm())));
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

  /** What the site has, as it was read last; nothing for a new item. */
  get onSite(): Partial<Input> | undefined {
    return this.versions().onSite as Partial<Input> | undefined;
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
    const asked = { place, id, about };
    this.asked = asked;
    this.lock.end();
    this.lock = this.makeLock();
    this.note();
    this.blank ??= structuredClone(this.inForm());
    // What differs from this once it is open, somebody has written meanwhile.
    this.versions.update(({ shown }) => versionsOf(shown));
    this.opening = this.openItem(asked, readingStrategy);
    try {
      return await this.opening;
    } finally {
      if (this.asked === asked && this.state() === 'opening') {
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
    const { asked, draft, items, siteId } = this;
    const hasNews = !!this.looking && (await this.hasNewsSoon(this.looking));
    // Somebody may have begun another item meanwhile, or gone elsewhere with this one.
    if (hasNews || this.state() !== 'editing' || this.draft !== draft) {
      return undefined;
    }
    const item = this.read();
    const { shown: input, formerFiles } = item;
    const id = this.id();
    // Until its work is stored, the draft is all there is: it stays, and nothing is done before.
    this.state.set('saving');
    let result: CoreSendResult<Answer> | undefined;
    try {
      const leaving = sent(item);
      this.versions.set(leaving);
      const base = { ...baseOf(leaving), ...('files' in input && { formerFiles }) };
      result = await items.save(id, withOwnList(input), base);
    } finally {
      const isRefused = !result && (await this.source.noteRefusal(id));
      // Somebody may have closed it meanwhile, and have begun another item in its form.
      if (this.asked === asked) {
        await this.settle(id, item, isRefused, result);
      }
    }
    if (result) {
      CoreForms.triggerFormSubmittedEvent(this.element, result.state === 'sent', siteId);
    } else if (this.asked === asked) {
      this.looking = this.checkReadOnly()
        .then(() => this.look({ atOnce: true }))
        .finally(() => (this.looking = undefined));
      await this.looking;
    }

    return result;
  }

  /** What was in the form is safe, or stays there. */
  private async settle(
    id: string,
    item: ItemVersions,
    isRefused: boolean,
    result?: CoreSendResult<Answer>,
  ): Promise<void> {
    const { items } = this;
    const isContinued = !!result && this.showsOther(item);
    if (this.isDestroyed && (isContinued || !(await this.draft.isUntouched()))) {
      // Its page has gone. The next form has that draft, or will have it.
      this.state.set('closed');
      this.unhold();
    } else if (result) {
      const isStored = result.state === 'stored' && !this.stays;
      const versions = saved(this.read(), item.shown, isStored);
      this.saved = { id, versions };
      if (result.state === 'sent') {
        this.id.set(String(items.work.getItemId?.(result.answer, id) ?? id));
      }
      this.end(leftOf(versions));
      if (this.stays || items.opensByItself) {
        // People may go on with it before the page has read anew, or the site has told of it.
        this.beginAgain();
      }
      if (items.opensByItself) {
        // It may have arrived by now.
        void this.look();
      }
    } else {
      if (isRefused) {
        // As if it had never left: others may have added a file with the name of one of these.
        this.versions.set(item);
      }
      this.state.set('editing');
      this.note();
    }
  }

  /** After a refusal, people see what others have written before they save again: the site would refuse it once more. */
  private async hasNewsSoon(looking: Promise<unknown>): Promise<boolean> {
    const { timemodified } = baseOf(this.versions());
    await endsSoon(looking);

    return this.other()?.kind === 'changed' && baseOf(this.versions()).timemodified > timemodified;
  }

  /**
   * For when somebody writes on although the item was saved, since its page couldn't close: they change the same item. Those
   * who show the form say so at each input.
   */
  goOn(): void {
    const { saved } = this;
    if (this.state() === 'closed' && saved && isChanged(typed(saved.versions, this.read().shown))) {
      this.beginAgain();
    }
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
    const announce = () => sync.announce?.(Number(this.asked.place), this.siteId);
    if (this.isStored()) {
      await CoreOfflineSend.discard(work, this.siteId, this.id(), announce);
    }
    this.forgetSaved();
    const left = leftOf(this.versions());
    // Beside a new item, a draft with an id is another one.
    this.end(left?.id ? left : undefined);
    announce();
    CoreForms.triggerFormCancelledEvent(this.element, this.siteId);
    if (this.items.opensByItself) {
      const { place, id, about } = this.asked;
      await CoreUtils.ignoreErrors(this.open(place, id, about, CACHE_FIRST));
      void this.look();
    }

    return true;
  }

  /** What somebody writes is about something else now, such as another post: from there it comes back. */
  moveTo(about: string | number): void {
    const former = this.draft;
    this.closeDraft?.();
    this.asked.about = about;
    this.draft = this.source.keeperOf(nameOfNew(this.asked));
    this.closeDraft = this.draft.open();
    // In this order: the draft is kept at each moment.
    this.keep();
    former.giveTo(this.draft);
  }

  /** For a form that stays on the screen: the next item, with these fields as they are. */
  async next(kept: (keyof Input)[] = []): Promise<void> {
    const { form } = this.items;
    const input = form.getRawValue();
    const fields = kept.map((name) => [name, input[name as string]]);
    form.patchValue(
      withOwnList({ ...structuredClone(this.blank!), ...Object.fromEntries(fields) }),
    );
    await this.open(this.asked.place, undefined, this.asked.about);
  }

  /**
   * For a form that stays beside what was saved: shows that, or what somebody has made of it. Call it whenever the page has
   * read anew. What waits is sent as it is, whatever stands in the form.
   */
  async stay(place: string | number, input: Input): Promise<void> {
    this.stays = true;
    if (this.state() === 'opening') {
      await this.untilOpened();
    }
    if (this.state() === 'closed') {
      this.items.form.patchValue(withOwnList(input as Fields));
      await this.open(place);
    } else if (this.state() === 'editing') {
      this.become(refilled(this.read(), input as Fields));
    }
  }

  /** Where the form can't be saved any more: what somebody has written there stays as a draft, in `other`. */
  setAside(): void {
    if (this.isChanged() && this.state() === 'editing') {
      this.become(putAside(this.read(), this.time));
    }
  }

  /**
   * For pages that know whether the site takes the item. Where it doesn't, people can still read what they had begun; fails
   * with the reason when there is nothing.
   */
  allow(canSave: boolean, whyNot: string): void {
    this.noteReadOnly(!canSave);
    if (!canSave && !this.isChanged() && !this.isStored()) {
      throw new CoreError(Translate.instant(whyNot));
    }
  }

  /** For `canLeave` of the page. Fails when the person stays. */
  async canLeave(): Promise<boolean> {
    if (this.isReadOnly()) {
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
    // What is still opening, or being saved, comes too late.
    this.asked = { ...this.asked };
    this.lock.end();
  }

  /** Closes the form, and leaves what somebody has begun there as a draft: they find it when they open that item again. */
  leave(): void {
    void this.draft.clearForm(filesIn(this.input()));
    this.unlock();
    this.unhold();
    this.state.set('closed');
  }

  /** Puts the other version into the form, and keeps the one that was there. */
  switch(): void {
    const { id } = this.versions();
    this.become(switched(this.read(), this.time, id && this.createId()));
    if (this.versions().id !== id) {
      void CoreUtils.ignoreErrors(this.findWaiting());
    }
  }

  /** Another item has come into the form, which may wait on this device. */
  private async findWaiting(): Promise<void> {
    const id = this.id();
    const entry = await this.source.getEntry(id);
    if (this.id() === id && this.state() === 'editing') {
      this.versions.update((versions) => ({ ...versions, isStored: !!entry }));
      this.problem.set(entry?.problem ?? null);
      this.hold();
    }
  }

  forgetDraft(): void {
    this.become(forgotten(this.read()));
    const left = leftOf(this.versions());
    if (left && !this.isChanged()) {
      this.draft.keep(this.describe(left));
    }
  }

  /** Fills in what the site has, where nobody has changed anything here. */
  follow(onSite: Partial<Input>): void {
    this.become(follow(this.read(), onSite as Fields));
  }

  /** Takes note of what is in the form. It hears of changes by itself; only lists of files change without a word. */
  note(): void {
    const former = this.versions();
    this.versions.set(this.read());
    // What somebody types while the form is being saved changes that. Else what is saved would look unsaved.
    const isKept =
      this.state() === 'editing' || (this.state() === 'saving' && this.showsOther(former));
    if (isKept && !this.isFilling) {
      this.keep();
    }
  }

  // The form.

  /** The versions, with what is in the form now. */
  private read(): ItemVersions {
    const { form } = this.items;
    const shown = form.getRawValue();
    this.inForm.set(shown);

    return typed(
      this.versions(),
      shown,
      Object.keys(shown).filter((name) => form.get?.(name)?.dirty),
    );
  }

  private showsOther({ shown }: ItemVersions): boolean {
    return JSON.stringify(this.versions().shown) !== JSON.stringify(shown);
  }

  /** What has happened makes other versions: the form shows them, and the draft is kept. */
  private become(versions: ItemVersions): void {
    this.id.update((id) => versions.id ?? id);
    this.show(versions);
    if (this.state() === 'editing') {
      this.keep();
    }
  }

  private show(versions: ItemVersions): void {
    const { form } = this.items;
    this.versions.set(versions);
    if (!versions.decided.length) {
      form.markAsPristine?.();
    }
    this.isFilling = true;
    this.fillIn(versions.shown);
    // Some fields follow others: the end of an event moves with its beginning.
    this.fillIn(versions.shown);
    this.isFilling = false;
    this.inForm.set(form.getRawValue());
    this.versions.set(filledIn(versions, this.inForm()));
  }

  /** Fills in what the form hasn't got yet. */
  private fillIn(shown: Fields): void {
    const { form } = this.items;
    const former = form.getRawValue();
    const isNew = ([name, value]: [string, unknown]) =>
      JSON.stringify(value) !== JSON.stringify(former[name]);
    const fields = Object.fromEntries(Object.entries(shown).filter(isNew));
    if (Object.keys(fields).length) {
      const { files, fileFields } = shown as WithFiles;
      // Where files belong to several fields, these come together.
      form.patchValue(withOwnList({ ...fields, ...(!!fileFields && { files, fileFields }) }));
    }
  }

  // Opening.

  private async openItem(
    asked: Asked,
    readingStrategy: CoreSitesReadingStrategy,
  ): Promise<Answer | undefined> {
    const { source, lock } = this;
    const { id } = asked;
    const item = await (id
      ? source.find(id, lock, readingStrategy, 'files' in this.inForm())
      : source.findNew(nameOfNew(asked), lock));
    if (this.asked !== asked || (this.isDestroyed && !this.isChanged())) {
      // Its page has gone, and nobody has typed there: what was begun before stays as it is.
      return undefined;
    }
    if ('answer' in item) {
      this.id.set(item.id!);
      return item.answer;
    }

    const { draft, keeper, found, problem } = item;
    // What somebody has written before it was known what was begun is another item, and so is what follows one put aside.
    const isNew = !item.id || (!id && (this.isChanged() || !!draft?.isPutAside));
    const itemId = isNew ? this.createId() : item.id!;
    const versions = opened(this.read(), {
      ...(isNew ? { editid: crypto.randomUUID() } : found),
      ...(!id && !this.items.isSingle && { id: itemId }),
    });
    const isNewest = !id || draft?.id !== item.id;
    this.draft = keeper;
    this.begin(
      itemId,
      draft ? offered(versions, draft, isNewest) : versions,
      isNew ? null : problem,
    );
    // In this order: the draft is kept at each moment.
    item.former.forEach((other) => other.giveTo(keeper));
    if (id && draft) {
      void this.checkReadOnly();
    }
    if (item.late) {
      // Should a slow site have something newer, people hear of it before they save.
      const looking = item.late.then(() => this.look({ readingStrategy: CACHE_FIRST }));
      void CoreUtils.ignoreErrors(looking);
    }

    return undefined;
  }

  /** From now on, the form has this item. */
  private begin(id: string, versions: ItemVersions, problem: string | null = null): void {
    this.id.set(id);
    this.problem.set(problem);
    this.typedIn = undefined;
    this.isOutdated = false;
    this.state.set('editing');
    // What was being saved may be safe only once its page has gone.
    this.closeDraft = this.isDestroyed ? undefined : this.draft.open();
    this.become(versions);
  }

  /** Whoever goes on writing changes what was just saved. */
  private beginAgain(): void {
    const { id, versions } = this.saved!;
    this.begin(id, typed(versions, this.read().shown));
  }

  // What the site has meanwhile.

  /** Asks the site whether it still takes the item. */
  private async checkReadOnly(): Promise<void> {
    const { sync, work, describe } = this.items;
    const id = this.id();
    const input = this.inForm();
    // What its work reads of it is there by the same names, or in `describe`.
    const data = { ...input, ...describe?.(input) } as unknown as Data;
    // What is stored may lack what was just sent.
    const options = { siteId: this.siteId, readingStrategy: SERVER_ONLY };
    const canSave = await sync.canSave?.(Number(this.asked.place), work, { id, data }, options);
    if (this.id() === id && this.state() === 'editing') {
      this.noteReadOnly(canSave === false);
    }
  }

  private noteReadOnly(isReadOnly: boolean): void {
    this.isReadOnly.set(isReadOnly);
    if (isReadOnly && !this.isChanged() && this.other()?.kind === 'draft') {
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
    const id = this.id();
    const turn = currentTurn();
    // Where somebody may have gone on in another tab, `comeBack` looks.
    const isLeft = () =>
      this.id() !== id || this.state() !== 'editing' || turn.aborted || this.isDestroyed;
    if (this.isStored()) {
      const entry = await this.source.getEntry(id);
      if (isLeft()) {
        return;
      }
      this.versions.update((versions) => (entry ? versions : arrived(versions)));
      this.problem.set(entry?.problem ?? null);
    }
    const onSite = await CoreUtils.ignoreErrors(this.source.read(id, readingStrategy));
    if (!onSite || isLeft()) {
      return;
    }
    const former = this.read();
    const versions = told(former, onSite);
    if (!atOnce && this.isAboutToType && this.showsOther(versions)) {
      this.isOutdated = true;
      return;
    }
    this.show(versions);
    if (isChanged(versions) !== isChanged(former)) {
      this.keep();
    } else if (this.showsOther(former)) {
      // A draft comes back with what it builds on, whatever the site has told since.
      this.keep(baseOf(former));
    } else {
      this.hold();
    }
  }

  private get isAboutToType(): boolean {
    const field = this.element?.querySelector(
      'input:focus, textarea:focus, [contenteditable]:focus, .select-expanded',
    );

    return !!field && field !== this.typedIn;
  }

  /** Somebody may have gone on in another tab: then the form shows what has become of the item there. */
  private async comeBack(): Promise<void> {
    if (this.state() !== 'editing') {
      return;
    }
    const { time } = this;
    const { timemodified } = baseOf(this.versions());
    const wasChanged = this.isChanged();
    const kept = await this.draft.findKept();
    const isContinued = !!kept && kept.timemodified >= time;
    let wasSaved = await isSaved(this.items.work, this.siteId, { id: this.id(), time });
    if (!wasSaved && !isContinued) {
      await this.look();
      // What can't wait on this device leaves no other trace.
      wasSaved = wasChanged && !kept && baseOf(this.versions()).timemodified > timemodified;
    }
    if (wasSaved || isContinued) {
      await this.openAgain();
    }
    if (wasSaved) {
      this.items.sync.announce?.(Number(this.asked.place), this.siteId);
      void CoreToasts.show({ message: 'core.editor.savedelsewhere', translateMessage: true });
    }
  }

  private async openAgain(): Promise<void> {
    const { place, id, about } = this.asked;
    this.release();
    this.state.set('closed');
    this.items.form.patchValue(structuredClone(this.blank!));
    if (await this.open(place, id, about).catch(() => true)) {
      // The page knows what to show then.
      await restart(() => location.reload());
    }
  }

  // Drafts.

  /** Keeps the draft while there is one. What is only offered stays as it is. */
  private keep(base = baseOf(this.versions())): void {
    const versions = this.versions();
    if (isChanged(versions)) {
      this.draft.keep(this.describe(draftOf(versions, base)));
    } else if (!versions.aside) {
      this.draft.drop();
    }
    this.time = nextMoment();
    this.hold();
  }

  /** Keeps the page, and keeps the synchronisation away from what waits, as long as somebody may be changing it here. */
  private hold(): void {
    const isWritten = this.isChanged();
    if (isWritten && !this.isDestroyed) {
      this.releaseInput ??= holdUnsavedInput();
    } else {
      this.endInput();
    }
    const isInUse = isWritten || !this.items.opensByItself;
    if (this.isStored() && isInUse && !this.stays) {
      this.lock.hold(this.id());
    } else {
      this.unlock();
    }
  }

  private makeLock(): CoreEditLock {
    const { sync, work } = this.items;

    return new CoreEditLock(sync.component, work, this.siteId);
  }

  private unlock(): void {
    if (this.lock.release() && this.isStored()) {
      // A connection that came back meanwhile found it blocked.
      void this.items.sync.syncUnsent?.(Number(this.asked.place), this.siteId);
    }
  }

  /** A draft with what it takes to find it, and to read it without its form. */
  private describe(draft: ReturnType<typeof draftOf>): ItemDraft<Fields> {
    const { place } = this.asked;
    const { id = this.versions().id ? this.createId() : this.id() } = draft;
    const data = this.items.describe?.({ ...this.inForm(), ...draft.input });

    return { ...draft, id, data, place: String(place), besideName: nameOfNew(this.asked) };
  }

  // The end.

  private giveUp(): void {
    const left = leftOf(this.versions());
    if (this.state() === 'editing') {
      this.draft.forget(left && this.describe(left));
    } else if (this.state() === 'opening') {
      // Once it is open, what was typed meanwhile becomes no draft.
      this.versions.update(({ shown }) => versionsOf(shown));
    }
    CoreForms.triggerFormCancelledEvent(this.element, this.siteId);
  }

  /** The item is safe elsewhere, or given up. Its files go with the form. */
  private end(left?: ReturnType<typeof leftOf>): void {
    this.state.set('closed');
    if (left) {
      this.draft.keep(this.describe(left));
    } else {
      this.draft.drop();
    }
    this.unhold();
  }

  /** Somebody leaves the item as it is. */
  private letGo(): void {
    if (this.state() === 'editing') {
      this.unlock();
    }
    this.release();
    if (this.isReadOnly() && this.state() === 'editing') {
      // The activity shows now what somebody has left here.
      this.items.sync.announce?.(Number(this.asked.place), this.siteId);
    }
  }

  /** Also deletes the copies of files that the form has made for itself. */
  private release(): void {
    this.forgetSaved();
    this.unhold();
    void CoreFileUploader.clearTmpFiles(filesIn(this.items.form.getRawValue()));
  }

  private forgetSaved(): void {
    void CoreFileUploader.clearTmpFiles(filesIn(this.saved?.versions.filled));
    this.saved = undefined;
  }

  /** From now on, others may show the draft and send the item, and the tab may be closed without a question. */
  private unhold(): void {
    this.closeDraft?.();
    this.closeDraft = undefined;
    this.lock.release();
    this.endInput();
    // What was typed for this item counts for no other.
    this.items.form.markAsPristine?.();
  }

  private endInput(): void {
    this.releaseInput?.();
    this.releaseInput = undefined;
  }
}

/** Under which the draft of a new item is kept. */
const nameOfNew = ({ about, place }: Asked): string => `new ${about || place}`;

const filesIn = (item: object = {}): CoreFormFile[] => (item as WithFiles).files ?? [];
