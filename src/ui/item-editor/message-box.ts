import { computed, DestroyRef, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import { holdUnsavedInput } from '@/platform/unsaved-input';
import { CoreDb } from '@/services/db/db';
import { CoreToasts } from '@/services/dialogs/toasts';
import { CoreSites } from '@/services/sites/sites';
import { CoreEditLock } from '@/services/sync/edit-lock';
import { newItemId } from '@/services/sync/item-ids';
import type { CoreOfflineWork, CoreSendResult } from '@/services/sync/offline-send';
import { nextMoment } from '@/services/util/moments';
import { ItemDraftKeeper, isSaved, type KeptItem } from './item-draft';

/** What a box has to know of its texts. */
export interface CoreBoxedTexts<Data, Answer> {
  /** How they are sent. It needs `getItemId`. */
  work: CoreOfflineWork<Data, Answer>;
  /** What sends them later. */
  sync: { component: string };
  /** Sends a text, or stores it. Answers nothing when the site refuses it: then it comes back into the box. */
  send(id: string, text: string): Promise<CoreSendResult<Answer> | undefined>;
}

type Text = KeptItem<{ text: string }>;

/**
 * The box in which people write one short text after the other, such as messages: it takes the next one while the last is on
 * its way. What they write is safe from the first letter on, as in forms. Make it with the page.
 */
export class CoreMessageBox<Data, Answer> {
  /** What stands in it. */
  readonly text = signal('');
  /** Under which that is sent. It lives as long as the draft. */
  readonly id = signal(newItemId());
  /** Whether it is known what was begun before. */
  readonly isOpen = signal(false);
  /** Whether somebody has changed what was put into it. */
  readonly isChanged = computed(() => this.text() !== this.filled());

  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly lock: CoreEditLock;
  private readonly filled = signal('');
  private place = '';
  private draft?: ItemDraftKeeper<{ text: string }>;
  private closeDraft?: () => void;
  private releaseInput?: () => void;
  /** When it was last changed, as `nextMoment` gives it. */
  private time = 0;
  /** What has left it, and may not be safe yet. */
  private leaving: Text[] = [];
  /** What has come back last. On a full device, only its id tells whether the site has it. */
  private returned?: Text;
  private isDestroyed = false;

  constructor(private readonly texts: CoreBoxedTexts<Data, Answer>) {
    this.lock = new CoreEditLock(texts.sync.component, texts.work, this.siteId);
    CoreDb.returned.pipe(takeUntilDestroyed()).subscribe(() => void this.comeBack());
    inject(DestroyRef).onDestroy(() => {
      this.isDestroyed = true;
      this.letGo();
      this.lock.end();
    });
  }

  /** Brings back what was begun at a place, such as a conversation. People may have written before that is known. */
  async open(place: string): Promise<void> {
    if (this.draft || this.isDestroyed) {
      return;
    }
    this.place = place;
    this.draft = new ItemDraftKeeper({
      siteId: this.siteId,
      id: `${this.texts.work.name} new ${place}`,
    });
    try {
      const begun = await this.readBegun();
      this.id.set(begun.at(-1)?.id ?? this.id());
      this.text.update((since) => join([...begun.map(({ input }) => input.text), since]));
    } finally {
      this.isOpen.set(true);
    }
    this.closeDraft = this.draft.open();
    this.keep();
  }

  write(text: string): void {
    if (text !== this.returned?.input.text) {
      // Should the same words come again later, they are another text.
      this.returned = undefined;
    }
    this.text.set(text);
    this.keep();
  }

  /** Puts a text that waits into the box, or nothing. What is written then changes that one, or is a new one. */
  show(id: string = newItemId(), text = ''): void {
    this.id.set(id);
    this.filled.set(text);
    this.write(text);
  }

  /** What is in the box becomes a part of a text that waits. */
  addTo(id: string, text: string): void {
    this.id.set(id);
    this.write(text);
  }

  /** Lets what waits be sent as it is, until somebody changes it further. */
  unlock(): void {
    this.lock.release();
  }

  /** Sends what is in the box, or stores it. */
  async send(): Promise<CoreSendResult<Answer> | undefined> {
    if (!this.isOpen()) {
      return undefined;
    }
    const { returned } = this;
    const id = returned?.input.text === this.text() ? returned.id : this.id();
    this.returned = undefined;
    const text: Text = { id, input: { text: this.text() }, time: nextMoment() };
    // Until it is stored, the draft is all there is: it stays, and nothing is done before.
    const sending = this.texts.send(text.id, this.text());
    this.leaving.push(text);
    this.show();
    let result: CoreSendResult<Answer> | undefined;
    try {
      result = await sending;
    } finally {
      this.settle(text, !!result);
    }

    return result;
  }

  /** Those that the site refuses come back together, before what was written meanwhile. */
  private settle(text: Text, isSaved: boolean): void {
    text.isRefused = !isSaved;
    this.leaving = this.leaving.filter((other) => other !== text || !isSaved);
    if (this.leaving.length && this.leaving.every(({ isRefused }) => isRefused)) {
      const refused = this.leaving.map(({ input }) => input.text);
      this.returned = text;
      this.leaving = [];
      this.text.update((since) => join([...refused, since]));
    }
    // The page may be gone.
    this.keep();
  }

  /** What was written and never saved. */
  private async readBegun(): Promise<Text[]> {
    const draft = await this.draft!.read();
    const begun: Text[] = [];
    for (const text of draft ? [...(draft.leaving ?? []), draft] : []) {
      if (!(await isSaved(this.texts.work, this.siteId, text))) {
        begun.push(text);
      }
    }

    return begun;
  }

  /** Keeps the draft while there is one. What has just left the box stays as it is. */
  private keep(): void {
    if (!this.isOpen()) {
      return;
    }
    const { leaving, place } = this;
    const id = this.id();
    if (this.isChanged()) {
      this.lock.hold(id);
      this.releaseInput ??= this.isDestroyed ? undefined : holdUnsavedInput();
      const base = { timemodified: 0, editid: '' };
      this.draft!.keep({
        ...{ id, input: { text: this.text() }, base, place },
        leaving: leaving.length ? leaving : undefined,
      });
    } else {
      // Whatever stands here untouched may be sent.
      this.lock.release();
      this.endInput();
      if (!leaving.length) {
        this.draft!.keep();
      }
    }
    this.time = nextMoment();
  }

  /** Somebody may have sent it in another tab, or gone on with it there. */
  private async comeBack(): Promise<void> {
    if (!this.isOpen() || this.leaving.length) {
      return;
    }
    const { time, place } = this;
    const kept = await this.draft!.findKept();
    const wasSaved = await isSaved(this.texts.work, this.siteId, { id: this.id(), time });
    if (wasSaved || (kept && kept.timemodified >= time)) {
      this.letGo();
      this.isOpen.set(false);
      this.draft = undefined;
      this.show();
      await this.open(place);
    }
    if (wasSaved) {
      void CoreToasts.show({ message: 'core.editor.savedelsewhere', translateMessage: true });
    }
  }

  private letGo(): void {
    this.closeDraft?.();
    this.lock.release();
    this.endInput();
  }

  private endInput(): void {
    this.releaseInput?.();
    this.releaseInput = undefined;
  }
}

const join = (texts: (string | undefined)[]) => texts.filter(Boolean).join('\n');
