import { CoreSync, unsentMark } from '@/services/sync/sync';
import { CoreEditorDrafts, type EditorDraftKey } from '@/ui/rich-text-editor/drafts';
import type { CoreCommentsAreaKey } from '../comments-area';
import { type CoreCommentsPendingComment, NEW_COMMENT } from '../comments-offline';
import { CORE_COMMENTS_SYNC } from '../comments-sync';

/** What is kept of a comment that somebody has begun. */
interface BegunComment {
  id: string;
  text: string;
}

/**
 * What stands in the message box, which is kept on the device until it was sent or stored. A comment that waits to be sent
 * stands there too, and can be changed; until that is done nobody sends its former text. Once the box was emptied,
 * whatever is written is another comment.
 */
export class CommentDraft {
  /** Names the comment, however often it is changed and sent again. */
  id = crypto.randomUUID() as string;
  waiting?: CoreCommentsPendingComment;

  private content = '';
  private blockedId?: string;
  /** Under which it is kept. */
  private key?: EditorDraftKey;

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
    this.keep();
  }

  /** Whether the waiting comment would take the place of what was written. */
  get isChangingWaiting(): boolean {
    return !!this.waiting && this.id === this.waiting.id;
  }

  /** Brings back what was begun before. */
  async restore(area: CoreCommentsAreaKey): Promise<void> {
    const key = { siteId: this.siteId, id: `comment ${JSON.stringify(area)}` };
    const draft = await CoreEditorDrafts.read(key);
    if (draft) {
      const begun = JSON.parse(draft.text) as BegunComment;
      this.content = begun.text;
      this.id = begun.id;
    }
    this.key = key;
  }

  /**
   * Keeps on the device what would be lost with the box. A comment that is being sent isn't kept here any more: should
   * the app end now, it comes back as one that waits.
   */
  keep(isBeingSent = false): void {
    const { id, text, key } = this;
    const isSafe = isBeingSent || !text.trim() || (this.isChangingWaiting && this.isAsStored);
    if (key && isSafe) {
      CoreEditorDrafts.delete(key);
    } else if (key) {
      CoreEditorDrafts.save(key, JSON.stringify({ id, text } satisfies BegunComment), '');
    }
  }

  /** The box is gone. */
  end(): void {
    this.release();
    this.keep();
  }

  /** Takes note of the comment that waits, or that none does any more. */
  setWaiting(waiting?: CoreCommentsPendingComment): void {
    const isUntouched = !this.text.trim() || (this.isChangingWaiting && this.isAsStored);
    this.waiting = waiting;
    if (isUntouched) {
      this.id = waiting?.id ?? this.id;
      this.text = waiting?.content ?? '';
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
      this.blockedId = unsentMark(NEW_COMMENT, this.id);
      CoreSync.blockOperation(CORE_COMMENTS_SYNC, this.blockedId, '', this.siteId);
    }
  }
}
