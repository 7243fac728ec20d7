import {
  ChangeDetectionStrategy,
  Component,
  DoCheck,
  ElementRef,
  OnDestroy,
  viewChild,
} from '@angular/core';
import { FormControl, FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonInput } from '@ionic/angular/ion-input';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreBesideActivityList } from '@/course/module/items/beside-items';
import { CoreCoursePageLoad } from '@/course/page-load';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreGroups } from '@/services/course/groups';
import type { CoreGroup } from '@/services/course/groups.contract';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreError } from '@/services/errors/errors';
import type { CoreFormFile } from '@/services/files/file-helper';
import { CoreFileUploader } from '@/services/files/file-uploader';
import { Translate } from '@/services/lang/translate';
import type { CorePageWithInput } from '@/services/navigation/leave-questions';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreSync } from '@/services/sync/sync';
import { CoreForms } from '@/services/util/forms';
import { CoreInputState } from '@/services/util/input-state';
import { CoreUtils } from '@/services/util/utils';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreAttachmentsComponent } from '@/ui/files/attachments';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CoreEditorDrafts, type EditorDraftKey } from '@/ui/rich-text-editor/drafts';
import { CoreRichTextEditorComponent } from '@/ui/rich-text-editor/rich-text-editor';
import { CoreSwipeNavigationDirective } from '@/ui/swipe-navigation/swipe-navigation';
import { AddonModForumDiscussionsSource } from '../../components/index/discussions-source';
import { AddonModForumHelper } from '../../forum-helper';
import { AddonModForumOffline } from '../../forum-offline';
import { ADDON_MOD_FORUM_COMPONENT, AddonModForum } from '../../forum-service';
import { AddonModForumSync, newDiscussionId } from '../../forum-sync';
import type { AddonModForumCanAddRecord, AddonModForumRecord } from '../../forum.contract';

/** Where somebody starts a discussion, or changes one that isn't sent yet. */
@Component({
  selector: 'page-addon-mod-forum-new-discussion',
  templateUrl: './new-discussion-page.html',
  styleUrl: './new-discussion-page.scss',
  imports: [
    CoreAttachmentsComponent,
    CoreBackButton,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CoreNoticeComponent,
    CoreRichTextEditorComponent,
    CoreSwipeNavigationDirective,
    FormsModule,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonInput,
    IonRefresher,
    IonRefresherContent,
    IonSelect,
    IonSelectOption,
    IonTitle,
    IonToggle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModForumNewDiscussionPage
  extends CoreCoursePageLoad
  implements CorePageWithInput, DoCheck, OnDestroy
{
  forum?: AddonModForumRecord;
  /** Where the person may start one; empty when the forum has no groups. */
  groups: CoreGroup[] = [];
  newDiscussion = {
    subject: '',
    groupId: CoreNavigator.getRouteNumberParam('groupId') ?? 0,
    postToAllGroups: false,
    subscribe: true,
    pin: false,
    files: [] as CoreFormFile[],
  };
  readonly message = new FormControl<string | null>(null);

  protected readonly component = ADDON_MOD_FORUM_COMPONENT;
  protected readonly cmId = CoreNavigator.getRouteNumberParam('cmId') ?? 0;
  protected availabilityMessage = '';
  /** Whether the discussion waits on this device already, and why the site has refused it. */
  protected isStored = false;
  protected problem: string | null = null;
  protected draftParams: Record<string, number> = {};

  private readonly siteId = CoreSites.getCurrentSiteId();
  protected readonly list = new CoreBesideActivityList(AddonModForumDiscussionsSource);
  private readonly formElement = viewChild<ElementRef<HTMLElement>>('formElement');
  private readonly input = new CoreInputState(() =>
    this.forum ? { ...this.newDiscussion, message: this.message.value } : undefined,
  );
  /** Tells the discussion from others that wait. */
  private timeCreated = CoreNavigator.getRouteNumberParam('timeCreated') ?? 0;
  /** What the synchronisation leaves alone meanwhile. */
  private syncId?: string;
  private isDestroyed = false;

  ngDoCheck(): void {
    this.input.follow();
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    this.input.end();
    this.unblock();
    void CoreFileUploader.clearTmpFiles(this.newDiscussion.files);
  }

  async canLeave(): Promise<boolean> {
    await this.input.canLeave();
    CoreEditorDrafts.delete(this.subjectDraft);
    CoreForms.triggerFormCancelledEvent(this.formElement()?.nativeElement, this.siteId);

    return true;
  }

  /** What the person may do where the discussion goes. */
  protected get rights(): AddonModForumCanAddRecord {
    return AddonModForum.canAddDiscussion(this.forum!, this.newDiscussion.groupId);
  }

  /** The editor keeps the message, whatever happens to the page; this is for the subject. */
  protected keepSubject(subject: string): void {
    CoreEditorDrafts.save(this.subjectDraft, subject, '');
  }

  private get subjectDraft(): EditorDraftKey {
    const { siteId, cmId, isStored, timeCreated } = this;

    return { siteId, id: `mod_forum_subject ${cmId} ${isStored ? timeCreated : 0}` };
  }

  /** Those of the person, without "All participants". */
  protected get ownGroupIds(): number[] {
    return this.groups.map(({ id }) => id).filter((id) => id > 0);
  }

  protected get canPostToAllGroups(): boolean {
    return !!this.forum?.access.cancanposttomygroups && this.ownGroupIds.length > 1;
  }

  protected async add(): Promise<void> {
    const { subject, groupId, postToAllGroups, subscribe, pin, files } = this.newDiscussion;
    const message = this.message.value;
    if (!subject.trim() || !message) {
      return;
    }
    const result = await AddonModForumHelper.addNewDiscussion(
      {
        forumid: this.forum!.id,
        subject,
        message,
        groupids: postToAllGroups ? this.ownGroupIds : [groupId],
        discussionsubscribe: subscribe,
        discussionpinned: pin && this.rights.canpindiscussions,
        timecreated: this.timeCreated,
      },
      files,
    );
    if (!result) {
      return;
    }
    const form = this.formElement()?.nativeElement;
    CoreForms.triggerFormSubmittedEvent(form, result.state === 'sent', this.siteId);
    if (result.state === 'sent' && result.answer.refused.length) {
      const names = result.answer.refused.map(({ name }) => name).join(', ');
      void CoreDomUtils.showErrorModal(
        Translate.instant('addon.mod_forum.errorposttoallgroups', { $a: names }),
      );
    }
    await this.returnToDiscussions();
  }

  protected async discard(): Promise<void> {
    const isSure = CoreDomUtils.showDeleteConfirm('core.course.confirmdiscardwork');
    if (await CoreUtils.promiseWorks(isSure)) {
      await AddonModForumOffline.deleteNewDiscussion(this.forum!.id, this.timeCreated);
      CoreForms.triggerFormCancelledEvent(this.formElement()?.nativeElement, this.siteId);
      await this.returnToDiscussions();
    }
  }

  protected async fetchContent(): Promise<void> {
    const { siteId, cmId, loaded } = this;
    const [forum, groupInfo] = await Promise.all([
      AddonModForum.getForum(cmId, { siteId }),
      CoreGroups.getActivityGroupInfo(cmId, true, siteId),
    ]);
    const canAdd = (id: number) => AddonModForum.canAddDiscussion(forum, id).status;
    const groups = groupInfo.groups.filter(({ id }) => canAdd(id));
    if (!groups.length && !canAdd(0)) {
      const message = groupInfo.separateGroups
        ? 'addon.mod_forum.cannotadddiscussionall'
        : 'addon.mod_forum.cannotadddiscussion';
      throw new CoreError(Translate.instant(message));
    }
    this.groups = groups;
    this.availabilityMessage = AddonModForumHelper.getAvailabilityMessage(forum);
    if (!loaded || !this.forum) {
      await this.fill(forum);
    }
    this.forum = forum;
    if (groups.length && !groups.some(({ id }) => id === this.newDiscussion.groupId)) {
      this.newDiscussion.groupId = groups[0].id;
    }
    if (!loaded) {
      this.input.noteSaved();
      const draft = await CoreUtils.ignoreErrors(CoreEditorDrafts.read(this.subjectDraft));
      this.newDiscussion.subject = draft?.text ?? this.newDiscussion.subject;
    }
  }

  protected async invalidateContent(): Promise<void> {
    await Promise.all([
      AddonModForum.invalidateContent(this.cmId, undefined, this.siteId),
      CoreGroups.invalidateActivityGroupInfo(this.cmId, this.siteId),
    ]);
  }

  protected override async afterLoad(): Promise<void> {
    const { id } = this.forum!;
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: 'mod_forum_add_discussion',
      name: Translate.instant('addon.mod_forum.addanewdiscussion'),
      data: { id, category: 'forum' },
      url: '/mod/forum/post.php',
    });
  }

  /** Puts a discussion that waits into the form. From now on, the synchronisation leaves it alone. */
  private async fill({ id: forumid }: AddonModForumRecord): Promise<void> {
    const { timeCreated, siteId } = this;
    if (!timeCreated) {
      this.timeCreated = Date.now();
      return;
    }
    if (this.isDestroyed) {
      return;
    }
    this.syncId = newDiscussionId({ forumid, timecreated: timeCreated });
    CoreSync.blockOperation(this.component, this.syncId, '', siteId);
    await AddonModForumSync.waitForSync(forumid, siteId);
    const stored = await AddonModForumOffline.getNewDiscussion(forumid, timeCreated, siteId);
    if (!stored) {
      this.unblock();
      throw new CoreError(Translate.instant('addon.mod_forum.discussionsent'));
    }

    const { subject, message, groupids, discussionsubscribe, discussionpinned } = stored;
    this.isStored = true;
    this.problem = stored.problem;
    this.draftParams = { timecreated: timeCreated };
    this.message.setValue(message);
    this.newDiscussion = {
      subject,
      groupId: groupids[0],
      postToAllGroups: groupids.length > 1,
      subscribe: discussionsubscribe,
      pin: discussionpinned,
      files: await CoreFileUploader.copyFilesToEdit(stored.files),
    };
  }

  /** Beside the list, the form is ready for the next discussion. */
  private async returnToDiscussions(): Promise<void> {
    const { newDiscussion, list } = this;
    void CoreFileUploader.clearTmpFiles(newDiscussion.files);
    CoreEditorDrafts.delete(this.subjectDraft);
    this.unblock();
    this.isStored = false;
    this.problem = null;
    this.timeCreated = Date.now();
    this.draftParams = {};
    this.newDiscussion = { ...newDiscussion, subject: '', postToAllGroups: false, files: [] };
    this.message.setValue(null);
    this.input.noteSaved();
    this.formElement()?.nativeElement.scrollIntoView();
    if (!this.isDestroyed && (!list.isBeside || this.forum?.type === 'eachuser')) {
      await list.leave();
    }
  }

  private unblock(): void {
    if (this.syncId) {
      CoreSync.unblockOperation(this.component, this.syncId, '', this.siteId);
      this.syncId = undefined;
    }
  }
}
