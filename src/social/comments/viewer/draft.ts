import { holdUnsavedInput } from '@/platform/unsaved-input';
import { CoreSites } from '@/services/sites/sites';
import { CoreSync } from '@/services/sync/sync';
import { CoreUtils } from '@/services/util/utils';
import type { CoreCommentsAreaKey } from '../comments-area';
import type { CoreCommentsPendingComment } from '../comments-offline';
import { CORE_COMMENTS_SYNC } from '../comments-sync';

const KEEP_AFTER = 500;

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
  private name?: string;
  private keepSoon?: ReturnType<typeof setTimeout>;
  /** While the device doesn't have it yet, the browser asks before it closes the window. */
  private noteKept?: () => void;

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
    this.noteKept ??= holdUnsavedInput();
    clearTimeout(this.keepSoon);
    this.keepSoon = setTimeout(() => this.keep(), KEEP_AFTER);
  }

  /** Whether the waiting comment would take the place of what was written. */
  get isChangingWaiting(): boolean {
    return !!this.waiting && this.id === this.waiting.id;
  }

  /** Brings back what was begun before. */
  async restore(area: CoreCommentsAreaKey): Promise<void> {
    const name = `CoreComments:begun:${JSON.stringify(area)}`;
    const site = await CoreSites.getSite(this.siteId);
    const begun = await site.getLocalSiteConfig<BegunComment | ''>(name, '');
    if (begun) {
      this.content = begun.text;
      this.id = begun.id;
    }
    this.name = name;
  }

  /**
   * Keeps on the device what would be lost with the box. A comment that is being sent isn't kept here any more: should
   * the app end now, it comes back as one that waits.
   */
  async keep(isBeingSent = false): Promise<void> {
    clearTimeout(this.keepSoon);
    const { id, text, name } = this;
    const isSafe = isBeingSent || !text.trim() || (this.isChangingWaiting && this.isAsStored);
    if (!name) {
      return;
    }
    const site = await CoreSites.getSite(this.siteId);
    const isKept = await CoreUtils.promiseWorks(
      site.setLocalSiteConfig(name, isSafe ? '' : { id, text }),
    );
    if (isKept && text === this.text) {
      this.noteKept?.();
      this.noteKept = undefined;
    }
  }

  /** The box is gone. */
  end(): void {
    this.release();
    void this.keep();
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
