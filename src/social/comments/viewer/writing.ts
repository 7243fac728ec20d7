import { signal } from '@angular/core';
import { FormControl, FormGroup } from '@angular/forms';

import type { CoreSendResult } from '@/services/sync/offline-send';
import { CoreItemEditor } from '@/ui/item-editor/item-editor';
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

  private readonly form = new FormGroup({ text: new FormControl('', { nonNullable: true }) });
  private readonly editor = new CoreItemEditor({
    form: this.form,
    work: NEW_COMMENT,
    sync: CoreCommentsSync,
    fill: ({ text }) => ({ text }),
    save: (id, { text }) => this.sendText(id, trimLines(text)),
    join: (former, since) => ({ text: [former.text, since.text].filter(Boolean).join('\n') }),
  });

  /** Made with the page. `sendText` tells why the site refuses a comment, and answers nothing then. */
  constructor(
    private readonly sendText: (
      id: string,
      text: string,
    ) => Promise<CoreSendResult<CoreCommentsItem> | undefined>,
  ) {}

  /** Brings back what was begun before. */
  async open(area: CoreCommentsAreaKey): Promise<void> {
    await this.editor.open(JSON.stringify(area));
  }

  get text(): string {
    return this.editor.input().text;
  }

  set text(text: string) {
    if (text) {
      this.form.setValue({ text });
    } else {
      this.editor.show();
    }
  }

  /** Whether the waiting comment would take the place of what was written. */
  get isChangingWaiting(): boolean {
    return this.editor.id() === this.waiting()?.id;
  }

  /** Takes note of the comment that waits, or that none does any more. */
  setWaiting(waiting?: CoreCommentsPendingComment): void {
    this.waiting.set(waiting);
    if (!this.editor.isChanged()) {
      // One that is on its way has left the box.
      const shown = waiting?.isBeingSent ? undefined : waiting;
      this.editor.show(shown?.id, shown && { text: shown.content });
    }
  }

  /** Only one comment waits: others are added to it. */
  async send(): Promise<void> {
    const { text } = this;
    const waiting = this.waiting();
    if (waiting && !this.isChangingWaiting) {
      this.editor.addTo(waiting.id, { text: `${waiting.content}\n\n${text}` });
    }
    await this.editor.save();
  }

  /** Lets the waiting comment be sent as it is, though somebody is changing it. */
  letGo(): void {
    this.editor.unlock();
  }
}
