import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FormControl, FormGroup } from '@angular/forms';

import { CoreDb } from '@/services/db/db';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import type { CoreFormFile } from '@/services/files/file-helper';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { field } from '@/ui/item-editor/field';
import { readBegun } from '@/ui/item-editor/item-draft';
import type { CoreEditBase } from '@/ui/item-editor/edited-items';
import { CoreItemEditor } from '@/ui/item-editor/item-editor';
import { AddonModForumHelper, type AddonModForumShownPost, contentOf } from '../../forum-helper';
import { AddonModForum } from '../../forum-service';
import { AddonModForumSync, REPLY, replyId } from '../../forum-sync';

/**
 * What somebody writes in a discussion: one reply, or the change of one post. The page keeps it, so that it stays while the
 * posts around are read anew. Posts that the site has go by their own id.
 */
export class AddonModForumPostFormData {
  /** The post that is answered or changed; nothing while nobody writes. */
  post?: AddonModForumShownPost;
  isEditing = false;
  /** The posts to which somebody has begun a reply, maybe in a browser that has ended. */
  begun = new Set<number>();

  readonly form = new FormGroup({
    subject: field(''),
    message: new FormControl<string | null>(null),
    files: field<CoreFormFile[]>([]),
    isprivatereply: field(false),
  });
  readonly editor = new CoreItemEditor({
    form: this.form,
    work: REPLY,
    sync: AddonModForumSync,
    createId: () => replyId({ parentid: this.parentid, timecreated: Date.now() }),
    describe: () => ({ discussionid: this.getPlace().discussionId, parentid: this.parentid }),
    fill: ({ subject, message, isprivatereply }) => ({ subject, message, isprivatereply }),
    save: (id, input, base) => this.send(id, input, base),
    read: async (id) => (isOnSite(id) ? this.read(Number(id)) : undefined),
  });

  private parentid = 0;
  private suggestedSubject = '';

  constructor(private readonly getPlace: () => { forumId: number; discussionId: number }) {
    const siteId = CoreSites.getCurrentSiteId();
    // People may have begun others in another tab.
    CoreDb.returned.pipe(takeUntilDestroyed()).subscribe(() => void this.findBegun(siteId));
  }

  isReplyTo({ id }: AddonModForumShownPost): boolean {
    return !this.isEditing && this.post?.id === id;
  }

  isChangeOf({ id }: AddonModForumShownPost): boolean {
    return this.isEditing && this.post?.id === id;
  }

  /** Whether the site has the post already that is being changed. */
  get isChangeOnSite(): boolean {
    return this.isEditing && isOnSite(this.editor.id());
  }

  /**
   * Opens the form for a reply, at once: what somebody writes before it is known what they had begun stays. A reply that they
   * have begun elsewhere moves here, unless they have begun another one here: then each stays where it is.
   */
  async reply(post: AddonModForumShownPost, subject: string): Promise<void> {
    // Of several quick taps, the next one may have opened another form by then.
    while (this.editor.state() === 'opening' && !this.isReplyTo(post)) {
      await this.editor.untilOpened();
    }
    if (this.isReplyTo(post)) {
      return;
    }
    const former = this.post;
    const isBegun = !!former && !this.isEditing && this.editor.isChanged();
    const isMoved = isBegun && !this.begun.has(post.id);
    if (isMoved) {
      if (this.form.value.subject === this.suggestedSubject) {
        this.form.patchValue({ subject });
      }
    } else {
      if (isBegun) {
        this.begun.add(former.id);
        this.editor.leave();
      } else {
        this.close();
      }
      this.clear(subject);
    }
    this.post = post;
    this.parentid = post.id;
    this.suggestedSubject = subject;
    if (isMoved) {
      this.begun.delete(former.id);
      this.editor.moveTo(post.id);
    } else {
      await this.editor.open(this.getPlace().forumId, undefined, post.id);
    }
  }

  /** Opens the form for a change. A post that was sent meanwhile goes on as the site's. */
  async edit(post: AddonModForumShownPost): Promise<void> {
    this.close();
    // While a slow site keeps it back, nothing of another post stands in its place.
    this.clear();
    this.parentid = post.parentid;
    await this.editor.open(this.getPlace().forumId, post.offline?.syncId ?? String(post.id));
    const id = this.editor.id();
    this.post = isOnSite(id) ? { ...post, id: Number(id) } : post;
    this.isEditing = true;
  }

  /** Asks before something is lost. Fails when the person goes on writing. */
  async confirmDiscard(): Promise<void> {
    await this.editor.untilOpened();
    if (this.editor.isChanged() && this.editor.state() !== 'saving') {
      await CoreDomUtils.showLossConfirm();
    }
  }

  /** Closes the form. What wasn't saved is given up. */
  close(): void {
    // An older draft that was only offered is still there.
    if (this.post && !this.isEditing && this.editor.other()?.kind !== 'draft') {
      this.begun.delete(this.post.id);
    }
    this.post = undefined;
    this.isEditing = false;
    this.editor.close();
  }

  private clear(subject = ''): void {
    this.form.setValue({ subject, message: null, files: [], isprivatereply: false });
  }

  async findBegun(siteId: string): Promise<void> {
    const begun = await CoreUtils.ignoreErrors(readBegun(REPLY, siteId));
    this.begun = new Set([...(begun?.keys() ?? [])].map(Number));
  }

  private async read(postId: number) {
    const { posts } = await AddonModForum.getDiscussionPosts(this.getPlace().discussionId, {
      readingStrategy: CoreSitesReadingStrategy.SERVER_FIRST,
    });

    return contentOf(posts.find(({ id }) => id === postId));
  }

  private send(id: string, { files, message, ...input }: PostInput, base: CoreEditBase<PostInput>) {
    const { forumId, discussionId: discussionid } = this.getPlace();
    const { parentid } = this;
    const place = { discussionid, parentid, timecreated: timeOf(id) };
    const reply = { ...input, ...base, ...place, message: message! };

    return AddonModForumHelper.replyPost(forumId, id, reply, files);
  }
}

type PostInput = ReturnType<AddonModForumPostFormData['form']['getRawValue']>;

const isOnSite = (id: string) => /^\d+$/.test(id);
/** When an unsent reply was begun. */
export const timeOf = (id: string) => Number(id.split(' ')[1]);
