import { FormControl } from '@angular/forms';

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import type { CoreFormFile } from '@/services/files/file-helper';
import { CoreFileUploader } from '@/services/files/file-uploader';
import { Translate } from '@/services/lang/translate';
import { CoreSites } from '@/services/sites/sites';
import { CoreSync } from '@/services/sync/sync';
import { CoreForms } from '@/services/util/forms';
import { CoreInputState } from '@/services/util/input-state';
import type { AddonModForumShownPost } from '../../forum-helper';
import type { AddonModForumOfflineReplyRecord } from '../../forum-offline';
import { ADDON_MOD_FORUM_COMPONENT } from '../../forum-service';

/**
 * What somebody writes in a discussion: one reply, or the change of one post. The page keeps it, so that it stays while the
 * posts around are read anew.
 */
export class AddonModForumPostFormData {
  /** The post that is answered or changed; nothing while nobody writes. */
  post?: AddonModForumShownPost;
  isEditing = false;
  subject = '';
  readonly message = new FormControl<string | null>(null);
  files: CoreFormFile[] = [];
  isprivatereply = false;
  /** When the form was opened, in milliseconds. */
  timecreated = 0;
  /** Tells drafts of different posts apart. A reply that moves to another post takes its draft along. */
  draftParams: Record<string, number> = {};
  /** The form on the screen. */
  element?: Element;

  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly input = new CoreInputState(() => this.post && this.getInput());
  private suggestedSubject = '';
  /** What the synchronisation leaves alone meanwhile. */
  private syncId?: string;

  isReplyTo({ id }: AddonModForumShownPost): boolean {
    return !this.isEditing && this.post?.id === id;
  }

  isChangeOf({ id }: AddonModForumShownPost): boolean {
    return this.isEditing && this.post?.id === id;
  }

  /** Opens the form for a reply. One that somebody has begun elsewhere moves here. */
  reply(post: AddonModForumShownPost, subject: string): void {
    if (this.post && !this.isEditing) {
      const isUntouched = !this.input.isChanged;
      if (this.subject === this.suggestedSubject) {
        this.subject = subject;
      }
      this.post = post;
      if (isUntouched) {
        this.input.noteSaved();
      }
    } else {
      this.fill(post, { subject, message: null, files: [], isprivatereply: false });
      this.isEditing = false;
      this.draftParams = { reply: post.id };
    }
    this.suggestedSubject = subject;
  }

  /** Opens the form for a change. `files` are those of the post. */
  edit(post: AddonModForumShownPost, files: CoreFormFile[]): void {
    this.fill(post, { ...post, files });
    this.isEditing = true;
    this.timecreated = post.offline?.timecreated ?? this.timecreated;
    this.draftParams = { edit: post.id };
  }

  /** Keeps the synchronisation away from an unsent reply until the form is closed. */
  block({ syncId }: AddonModForumOfflineReplyRecord): void {
    this.unblock();
    this.syncId = syncId;
    CoreSync.blockOperation(ADDON_MOD_FORUM_COMPONENT, syncId, '', this.siteId);
  }

  /** Asks before something is lost. Fails when the person goes on writing. */
  async confirmDiscard(): Promise<void> {
    if (this.input.isChanged) {
      await CoreDomUtils.showConfirm(Translate.instant('core.confirmloss'));
    }
  }

  /** The same when the page is left. */
  async canLeave(): Promise<boolean> {
    await this.input.canLeave();
    CoreForms.triggerFormCancelledEvent(this.element, this.siteId);

    return true;
  }

  /** For `ngDoCheck` of the page. */
  follow(): void {
    this.input.follow();
  }

  /** Gives up what was written. */
  cancel(): void {
    CoreForms.triggerFormCancelledEvent(this.element, this.siteId);
    this.close();
  }

  /** What was written is on the site, or waits for a connection. */
  finish(isSent: boolean): void {
    CoreForms.triggerFormSubmittedEvent(this.element, isSent, this.siteId);
    this.close();
  }

  close(): void {
    void CoreFileUploader.clearTmpFiles(this.files);
    this.post = undefined;
    this.isEditing = false;
    this.files = [];
    this.message.setValue(null);
    this.unblock();
    this.input.end();
  }

  private fill(
    post: AddonModForumShownPost,
    content: {
      subject: string;
      message: string | null;
      files: CoreFormFile[];
      isprivatereply: boolean;
    },
  ): void {
    void CoreFileUploader.clearTmpFiles(this.files);
    this.post = post;
    this.subject = content.subject;
    this.message.setValue(content.message);
    this.files = [...content.files];
    this.isprivatereply = content.isprivatereply;
    this.timecreated = Date.now();
    this.input.noteSaved();
  }

  private getInput() {
    const { subject, message, files, isprivatereply } = this;

    return { subject, message: message.value, files, isprivatereply };
  }

  private unblock(): void {
    if (this.syncId) {
      CoreSync.unblockOperation(ADDON_MOD_FORUM_COMPONENT, this.syncId, '', this.siteId);
      this.syncId = undefined;
    }
  }
}
