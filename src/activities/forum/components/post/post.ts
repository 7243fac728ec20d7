import {
  AfterViewInit,
  booleanAttribute,
  ChangeDetectionStrategy,
  ChangeDetectorRef,
  Component,
  ElementRef,
  inject,
  input,
  OnChanges,
  OnDestroy,
  output,
  viewChild,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { whenNearScreen } from '@/course/module/near-screen';
import { CoreNetwork } from '@/platform/network';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreToasts } from '@/services/dialogs/toasts';
import type { CoreFormFile } from '@/services/files/file-helper';
import { Translate } from '@/services/lang/translate';
import { focusForReading } from '@/services/navigation/focus-place';
import { CoreText } from '@/services/text/text';
import { CoreUtils } from '@/services/util/utils';
import { CoreRatingAggregateComponent } from '@/social/rating/aggregate';
import { CoreRatingRateComponent } from '@/social/rating/rate';
import type { CoreRatingInfo } from '@/social/rating/rating.contract';
import { CoreTagListComponent } from '@/social/tag/components/tag-list';
import { CoreTag } from '@/social/tag/tag';
import { CoreContextMenuComponent } from '@/ui/context-menu/context-menu';
import { CoreContextMenuItemDirective } from '@/ui/context-menu/context-menu-item';
import { CoreFilesComponent } from '@/ui/files/files';
import { onByDefault } from '@/ui/flag-input';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreNotSentComponent } from '@/ui/not-sent/not-sent';
import { CoreFormatDatePipe } from '@/ui/pipes/format-date';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import { AddonModForumHelper, type AddonModForumShownPost } from '../../forum-helper';
import { AddonModForumOffline, type AddonModForumOfflineReplyRecord } from '../../forum-offline';
import { ADDON_MOD_FORUM_COMPONENT, AddonModForum } from '../../forum-service';
import type { AddonModForumRecord } from '../../forum.contract';
import { AddonModForumPostFormComponent } from './post-form';
import type { AddonModForumPostFormData } from './writing';

/** A post of a discussion, and the form in which somebody answers or changes it. */
@Component({
  selector: 'addon-mod-forum-post',
  templateUrl: './post.html',
  styleUrl: './post.scss',
  imports: [
    AddonModForumPostFormComponent,
    CoreContextMenuComponent,
    CoreContextMenuItemDirective,
    CoreFilesComponent,
    CoreFormatDatePipe,
    CoreFormatTextComponent,
    CoreNotSentComponent,
    CoreRatingAggregateComponent,
    CoreRatingRateComponent,
    CoreTagListComponent,
    CoreUserAvatarComponent,
    IonButton,
    IonIcon,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { '[class.is-unsent]': '!!post().offline' },
})
export class AddonModForumPostComponent implements OnChanges, AfterViewInit, OnDestroy {
  readonly post = input.required<AddonModForumShownPost>();
  readonly discussionId = input.required<number>();
  /** What somebody writes in the discussion. All posts share it. */
  readonly data = input.required<AddonModForumPostFormData>();
  /** Without it, there is nothing to do with the post. */
  readonly forum = input<AddonModForumRecord>();
  readonly ratingInfo = input<CoreRatingInfo>();
  /** The subject of the post above; nothing where this one's shows already. */
  readonly parentSubject = input<string>();
  /** Whom it answers, where its place doesn't tell. */
  readonly answered = input<string>();
  readonly isUnread = input(false);
  readonly canReply = input(true, { transform: onByDefault });
  /** Whether it shows at once. Others wait until they come near the screen. */
  readonly atOnce = input(false, { transform: booleanAttribute });

  /** The id of the post that was sent, changed, or waits for a connection. */
  readonly saved = output<number>();
  /** With the first post goes the whole discussion. */
  readonly discussionDeleted = output<void>();

  protected readonly component = ADDON_MOD_FORUM_COMPONENT;
  protected readonly hasTags = CoreTag.areTagsAvailableInSite();
  protected isNear = false;
  /** What stands there until then. */
  protected plainText = '';
  protected author = {};
  protected files: CoreFormFile[] = [];
  protected hasOwnSubject = false;

  private readonly form = viewChild(AddonModForumPostFormComponent);
  private readonly changeDetector = inject(ChangeDetectorRef);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly stopWaiting = whenNearScreen(this.element, () => {
    this.isNear = true;
    this.changeDetector.reattach();
  });

  ngOnChanges(): void {
    const { subject, message, attachments, offline, author } = this.post();
    if (this.atOnce() && !this.isNear) {
      this.isNear = true;
      this.changeDetector.reattach();
    }
    this.plainText = this.isNear ? '' : CoreText.cleanTags(message);
    this.author = { ...author, profileimageurl: author.userpictureurl };
    this.files = offline?.files ?? attachments;
    const known = this.parentSubject();
    const re = Translate.instant('addon.mod_forum.re');
    this.hasOwnSubject =
      known !== undefined && ![known, `Re: ${known}`, `${re} ${known}`].includes(subject);
  }

  ngAfterViewInit(): void {
    if (!this.isNear) {
      this.changeDetector.detach();
    }
  }

  ngOnDestroy(): void {
    this.stopWaiting();
  }

  protected get ratings(): CoreRatingInfo | undefined {
    return this.post().offline ? undefined : this.ratingInfo();
  }

  protected async reply(): Promise<void> {
    const data = this.data();
    if (data.isReplyTo(this.post())) {
      this.writeOn();
      return;
    }
    if (data.isEditing && !(await CoreUtils.promiseWorks(data.confirmDiscard()))) {
      return;
    }
    const opening = data.reply(this.post(), this.replySubject);
    if (data.isReplyTo(this.post())) {
      this.writeOn();
    }
    await opening;
    this.logView('mod_forum_add_discussion_post', 'reply');
  }

  protected async edit(): Promise<void> {
    const data = this.data();
    const post = this.post();
    if (
      (!post.offline && !(await this.isConnected())) ||
      !(await CoreUtils.promiseWorks(data.confirmDiscard()))
    ) {
      return;
    }
    await CoreDomUtils.showOperationModals('core.loading', true, () => data.edit(post));
    this.writeOn();
    if (!post.offline) {
      this.logView('mod_forum_update_discussion_post', 'edit');
    }
  }

  protected async delete(): Promise<void> {
    const post = this.post();
    if (!(await this.isConnected())) {
      return;
    }
    this.logView('mod_forum_delete_post', 'delete');
    const question = post.parentid
      ? 'addon.mod_forum.deletesure'
      : 'addon.mod_forum.deletediscussionsure';
    if (
      (await CoreUtils.promiseWorks(CoreDomUtils.showDeleteConfirm(question))) &&
      (await AddonModForumHelper.deletePost(this.forum()!.id, this.discussionId(), post))
    ) {
      void CoreToasts.show({ message: 'addon.mod_forum.deletedpost', translateMessage: true });
      if (!post.parentid) {
        this.discussionDeleted.emit();
      }
    }
  }

  protected async discard(reply: AddonModForumOfflineReplyRecord): Promise<void> {
    const isSure = CoreDomUtils.showDeleteConfirm('core.course.confirmdiscardwork');
    if (await CoreUtils.promiseWorks(isSure)) {
      await AddonModForumOffline.deleteReply(this.forum()!.id, reply);
    }
  }

  /** What is stored lacks the new rating. */
  protected expire(): void {
    void AddonModForum.invalidateContent(this.forum()!.cmid);
  }

  /** Leads into the form. Phones open their keyboard only while a tap still counts, so the form has to be there at once. */
  private writeOn(): void {
    this.changeDetector.detectChanges();
    this.form()?.focus();
  }

  /** The form is gone, and with it the focus. */
  protected returnToPost(): void {
    const find = (part: string) => this.element.querySelector<HTMLElement>(part);
    // A post that was to be changed is drawn anew: its button can't have the focus yet.
    const button = find('.reply');
    this.changeDetector.detectChanges();
    const place = button ?? find('header');
    if (place) {
      focusForReading(place);
    }
  }

  private get replySubject(): string {
    const { subject, replysubject } = this.post();
    const re = Translate.instant('addon.mod_forum.re');
    const isReply = subject.startsWith('Re: ') || subject.startsWith(re);

    return replysubject || (isReply ? subject : `${re} ${subject}`);
  }

  private async isConnected(): Promise<boolean> {
    if (!CoreNetwork.isOnline()) {
      await CoreDomUtils.showErrorModal('addon.mod_forum.changeneedsconnection', true);
    }

    return CoreNetwork.isOnline();
  }

  private logView(ws: string, action: string): void {
    const { id, subject } = this.post();
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws,
      name: subject,
      data: { id, forumid: this.forum()!.id, category: 'forum' },
      url: `/mod/forum/post.php?${action}=${id}`,
    });
  }
}
