import { signal } from '@angular/core';

import type { CoreSendResult } from '@/services/sync/offline-send';
import { CoreMessageBox } from '@/ui/item-editor/message-box';
import { trimLines } from '@/ui/send-message-form/trim-lines';
import type { CoreCommentsAreaKey } from '../comments-area';
import { type CoreCommentsPendingComment, NEW_COMMENT } from '../comments-offline';
import { CoreCommentsSync } from '../comments-sync';
import type { CoreCommentsItem } from '../comments.contract';

/**
 * What stands in the message box. A comment that waits to be sent stands there too, and can be changed. Once the box was
 * emptied, whatever is written is another comment.
 */
export class CommentWriting {
  readonly waiting = signal<CoreCommentsPendingComment | undefined>(undefined);

  private readonly box: CoreMessageBox<
    { area: CoreCommentsAreaKey; text: string },
    CoreCommentsItem
  >;

  /** Made with the page. `send` tells why the site refuses a comment, and answers nothing then. */
  constructor(
    send: (id: string, text: string) => Promise<CoreSendResult<CoreCommentsItem> | undefined>,
  ) {
    this.box = new CoreMessageBox({
      work: NEW_COMMENT,
      sync: CoreCommentsSync,
      send: (id, text) => send(id, trimLines(text)),
      isOne: true,
    });
  }

  /** Brings back what was begun before. */
  async open(area: CoreCommentsAreaKey): Promise<void> {
    await this.box.open(JSON.stringify(area));
  }

  get text(): string {
    return this.box.text();
  }

  set text(text: string) {
    if (text) {
      this.box.write(text);
    } else {
      this.box.show();
    }
  }

  /** Whether the waiting comment would take the place of what was written. */
  get isChangingWaiting(): boolean {
    return this.box.id() === this.waiting()?.id;
  }

  /** Takes note of the comment that waits, or that none does any more. */
  setWaiting(waiting?: CoreCommentsPendingComment): void {
    this.waiting.set(waiting);
    if (!this.box.isChanged()) {
      // One that is on its way has left the box: what is written now is another comment.
      const isOnItsWay = !!waiting && (waiting.isBeingSent || this.box.isLeaving(waiting.id));
      const shown = isOnItsWay ? undefined : waiting;
      this.box.show(shown?.id, shown?.content);
    }
  }

  /** Only one comment waits: others are added to it. */
  async send(): Promise<void> {
    const waiting = this.waiting();
    if (waiting && !this.isChangingWaiting) {
      this.box.addTo(waiting.id, `${waiting.content}\n\n${this.text}`);
    }
    await this.box.send();
  }

  /** Lets the waiting comment be sent as it is, though somebody is changing it. */
  letGo(): void {
    this.box.unlock();
  }
}
