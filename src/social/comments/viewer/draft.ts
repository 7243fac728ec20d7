import { CoreSync } from '@/services/sync/sync';
import type { CoreCommentsPendingComment } from '../comments-offline';
import { CORE_COMMENTS_SYNC } from '../comments-sync';

/**
 * What stands in the message box. A comment that waits to be sent stands there too, and can be changed; until that is
 * done nobody sends its former text. Once the box was emptied, whatever is written is another comment.
 */
export class CommentDraft {
  /** Names the comment, however often it is changed and sent again. */
  id = crypto.randomUUID() as string;
  waiting?: CoreCommentsPendingComment;

  private content = '';
  private blockedId?: string;

  constructor(private readonly siteId: string) {}

  get text(): string {
    return this.content;
  }

  set text(text: string) {
    this.content = text;
    if (!text) {
      this.id = crypto.randomUUID();
    }
    this.block();
  }

  /** Whether the waiting comment would take the place of what was written. */
  get isChangingWaiting(): boolean {
    return !!this.waiting && this.id === this.waiting.id;
  }

  /** Whether something would be lost with the box. */
  get isUnsaved(): boolean {
    return !!this.text.trim() && !(this.isChangingWaiting && this.isAsStored);
  }

  /** Takes note of the comment that waits, or that none does any more. */
  setWaiting(waiting?: CoreCommentsPendingComment): void {
    const isUntouched = !this.text.trim() || (this.isChangingWaiting && this.isAsStored);
    this.waiting = waiting;
    if (isUntouched) {
      this.text = waiting?.content ?? '';
      this.id = waiting?.id ?? this.id;
    }
    this.block();
  }

  /** Empties the box after its comment was taken, unless somebody has gone on writing. */
  clear(sentText: string): void {
    if (this.text.trim() === sentText) {
      this.text = '';
    }
  }

  /** Lets the waiting comment be sent as it is. */
  release(): void {
    if (this.blockedId) {
      CoreSync.unblockOperation(CORE_COMMENTS_SYNC, this.blockedId, '', this.siteId);
      this.blockedId = undefined;
    }
  }

  private get isAsStored(): boolean {
    return this.text.trim() === this.waiting?.content;
  }

  private block(): void {
    this.release();
    if (this.isChangingWaiting && !this.isAsStored) {
      this.blockedId = this.id;
      CoreSync.blockOperation(CORE_COMMENTS_SYNC, this.id, '', this.siteId);
    }
  }
}
