import { computed, DestroyRef, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import { holdUnsavedInput } from '@/platform/unsaved-input';
import { CoreDb } from '@/services/db/db';
import { CoreToasts } from '@/services/dialogs/toasts';
import { CoreSites } from '@/services/sites/sites';
import { CoreEditLock } from '@/services/sync/edit-lock';
import { newItemId } from '@/services/sync/item-ids';
import { CoreOfflineSend, type CoreSendResult } from '@/services/sync/offline-send';
import type { CoreOfflineWork } from '@/services/sync/offline-work';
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
  /** Whether all that stands in the box is one text, which can still be changed on the site. */
  isOne?: boolean;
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
  /** What has come back though the site may have it. Unless somebody changes it, it goes again under its own id. */
  private returned: Text[] = [];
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
      this.bringBack(await this.readBegun());
    } finally {
      this.isOpen.set(true);
    }
    this.closeDraft = this.draft.open();
    this.keep();
  }

  write(text: string): void {
    if (!text) {
      // Should the same words come again later, they are another text.
      this.returned = [];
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

  /** Whether a text has left the box, and it isn't known yet what becomes of it. */
  isLeaving(id: string): boolean {
    return this.leaving.some((text) => text.id === id);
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
    const texts = this.split();
    // Until it is stored, the draft is all there is: it stays, and nothing is done before.
    const sendings = texts.map((text) => this.texts.send(text.id, wordsOf(text)));
    this.leaving.push(...texts);
    this.show();
    const results = await Promise.all(
      sendings.map((sending, index) => this.settle(texts[index], sending)),
    );

    return results.at(-1);
  }

  /** The texts that stand in the box. What is written after one that the site may have is another. */
  private split(): Text[] {
    const time = nextMoment();
    const texts: Text[] = [];
    let rest = this.text();
    for (const text of this.returned) {
      const words = wordsOf(text);
      if (`${rest}\n`.startsWith(`${words}\n`)) {
        texts.push({ id: text.id, input: text.input, time });
        rest = rest.slice(words.length + 1);
      }
    }

    return rest.trim() || !texts.length
      ? [...texts, { id: this.id(), input: { text: rest }, time }]
      : texts;
  }

  /** Those that the site refuses come back together. */
  private async settle(
    text: Text,
    sending: Promise<CoreSendResult<Answer> | undefined>,
  ): Promise<CoreSendResult<Answer> | undefined> {
    let result: CoreSendResult<Answer> | undefined;
    try {
      result = await sending;
    } finally {
      if (this.isDestroyed && !(await this.draft!.isUntouched())) {
        // Another box has it by now.
        this.isOpen.set(false);
      }
      text.isRefused = !result;
      this.leaving = this.leaving.filter((other) => other !== text || !result);
      if (this.leaving.length && this.leaving.every(({ isRefused }) => isRefused)) {
        const refused = this.leaving;
        this.leaving = [];
        this.bringBack(refused);
      }
      // The page may be gone.
      this.keep();
    }

    return result;
  }

  /** Puts texts before what was written meanwhile. */
  private bringBack(texts: Text[]): void {
    const { work, isOne } = this.texts;
    const since = this.isChanged() ? this.text() : '';
    if (isOne) {
      this.id.set(texts.at(-1)?.id ?? this.id());
    } else {
      this.returned = texts.filter(({ id }) =>
        CoreOfflineSend.mayHaveArrived(work, this.siteId, id),
      );
    }
    this.filled.set('');
    this.text.set([...texts.map(wordsOf), since].filter(Boolean).join('\n'));
  }

  /** What was written and never saved. */
  private async readBegun(): Promise<Text[]> {
    const draft = await this.draft!.read();
    const begun: Text[] = [];
    for (const text of draft ? [...(draft.leaving ?? []), draft] : []) {
      CoreOfflineSend.keepIfRefused(this.texts.work, this.siteId, text.id);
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
    if (this.isChanged()) {
      const before = [...leaving, ...this.split()];
      const { id, input } = before.pop()!;
      this.lock.hold(id);
      this.releaseInput ??= this.isDestroyed ? undefined : holdUnsavedInput();
      const base = { timemodified: 0, editid: '' };
      this.draft!.keep({
        ...{ id, input, base, place },
        leaving: before.length ? before : undefined,
      });
    } else {
      // Whatever stands here untouched may be sent.
      this.lock.release();
      this.endInput();
      if (!leaving.length) {
        this.draft!.drop();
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
    const { id } = this.split().at(-1)!;
    const wasSaved = await isSaved(this.texts.work, this.siteId, { id, time });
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

const wordsOf = ({ input }: Text) => input.text ?? '';
