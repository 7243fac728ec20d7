import { ChangeDetectionStrategy, Component } from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule } from '@angular/forms';
import { IonInput } from '@ionic/angular/ion-input';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreActivityEditorPage } from '@/course/module/items/activity-editor-page';
import { CoreBesideActivityList } from '@/course/module/items/beside-items';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreGroups } from '@/services/course/groups';
import type { CoreGroup } from '@/services/course/groups.contract';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import type { CoreFormFile } from '@/services/files/file-helper';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import type { SiteFile } from '@/services/sites/protocol.contract';
import type { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import type { CoreOfflineEntry } from '@/services/sync/offline-store';
import { toChoices } from '@/services/text/choices';
import { CoreUtils } from '@/services/util/utils';
import { CoreAttachmentsComponent } from '@/ui/files/attachments';
import { field } from '@/ui/item-editor/field';
import { CoreItemButtonsComponent } from '@/ui/item-editor/item-buttons';
import { CoreItemEditor } from '@/ui/item-editor/item-editor';
import { CoreItemFormComponent } from '@/ui/item-editor/item-form';
import { CoreItemComponent } from '@/ui/list/item';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CoreRichTextEditorComponent } from '@/ui/rich-text-editor/rich-text-editor';
import { AddonModForumDiscussionsSource } from '../../components/index/discussions-source';
import { AddonModForumHelper, contentOf } from '../../forum-helper';
import { AddonModForum } from '../../forum-service';
import { AddonModForumSync, NEW_DISCUSSION, newDiscussionId } from '../../forum-sync';
import type {
  AddonModForumCanAddRecord,
  AddonModForumNewDiscussions,
  AddonModForumRecord,
} from '../../forum.contract';

/** Where somebody starts a discussion, or changes one that isn't sent yet. */
@Component({
  selector: 'page-addon-mod-forum-new-discussion',
  templateUrl: './new-discussion-page.html',
  styleUrl: './new-discussion-page.scss',
  imports: [
    CoreAttachmentsComponent,
    CoreItemButtonsComponent,
    CoreItemComponent,
    CoreItemFormComponent,
    CoreNoticeComponent,
    CoreRichTextEditorComponent,
    IonInput,
    IonSelect,
    IonSelectOption,
    IonToggle,
    ReactiveFormsModule,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModForumNewDiscussionPage extends CoreActivityEditorPage {
  forum?: AddonModForumRecord;
  /** Where the person may start one; empty when the forum has no groups. */
  groups: CoreGroup[] = [];

  override readonly beside = new CoreBesideActivityList(AddonModForumDiscussionsSource);

  protected readonly provider = AddonModForum;
  protected readonly pathOf = String;
  protected readonly form = new FormGroup({
    subject: field(''),
    message: new FormControl<string | null>(null),
    groupId: field(CoreNavigator.getRouteNumberParam('groupId') ?? 0),
    postToAllGroups: field(false),
    subscribe: field(true),
    pin: field(false),
    files: field<CoreFormFile[]>([]),
  });
  protected readonly editor = new CoreItemEditor({
    form: this.form,
    work: NEW_DISCUSSION,
    sync: AddonModForumSync,
    createId: () => newDiscussionId({ forumid: this.forum!.id, timecreated: Date.now() }),
    fill: ({ groupids, discussionsubscribe, discussionpinned, ...discussion }) => ({
      subject: discussion.subject,
      message: discussion.message,
      groupId: groupids[0],
      postToAllGroups: groupids.length > 1,
      subscribe: discussionsubscribe,
      pin: discussionpinned,
    }),
    readRefused: (id, readingStrategy) => this.readCopies(Number(id), readingStrategy),
    save: (id, { subject, message, groupId, postToAllGroups, subscribe, pin, files }, base) =>
      AddonModForumHelper.addNewDiscussion(
        {
          ...base,
          forumid: this.forum!.id,
          subject,
          message: message!,
          groupids: postToAllGroups ? this.ownGroupIds : [groupId],
          discussionsubscribe: subscribe,
          discussionpinned: pin && this.rights.canpindiscussions,
          timecreated: Number(id.split(' ')[1]),
        },
        files,
      ),
  });

  protected availabilityMessage = '';
  /** Whether the form still shows what was posted or given up. */
  private isDone = false;
  private readonly timecreated = CoreNavigator.getRouteNumberParam('timeCreated');

  /** The discussion that waits on this device; nothing for a new one. */
  protected get itemId(): string | undefined {
    const { timecreated } = this;

    return timecreated ? newDiscussionId({ forumid: this.forum!.id, timecreated }) : undefined;
  }

  /** What the person may do where the discussion goes. */
  protected get rights(): AddonModForumCanAddRecord {
    return AddonModForum.canAddDiscussion(this.forum!, this.form.getRawValue().groupId);
  }

  /** Those of the person, without "All participants". */
  protected get ownGroupIds(): number[] {
    return this.groups.map(({ id }) => id).filter((id) => id > 0);
  }

  protected get canPostToAllGroups(): boolean {
    return !!this.forum?.access.cancanposttomygroups && this.ownGroupIds.length > 1;
  }

  /** Some pages are kept, and shown again. */
  ionViewWillEnter(): void {
    if (this.isDone) {
      void this.startNext();
    }
  }

  protected override async save(): Promise<void> {
    const result = await this.editor.save();
    if (result?.state === 'sent' && result.answer.refused.length) {
      const names = result.answer.refused.map(({ name }) => name).join(', ');
      void CoreDomUtils.showErrorModal(
        Translate.instant('addon.mod_forum.errorposttoallgroups', { $a: names }),
      );
    }
    if (result) {
      await this.returnToDiscussions();
    }
  }

  protected override async discard(): Promise<void> {
    if (await this.editor.discard()) {
      await this.returnToDiscussions();
    }
  }

  /** What the site has of a discussion that waits here: of the copies for several groups the newest one, with the files of all. */
  private async readCopies(firstId: number, readingStrategy: CoreSitesReadingStrategy) {
    const entries = await CoreOfflineSend.getEntries(NEW_DISCUSSION, this.siteId);
    const idsOf = ({ formerAnswer }: CoreOfflineEntry) =>
      ((formerAnswer as AddonModForumNewDiscussions | undefined)?.discussions ?? []).map(
        ({ discussionid }) => discussionid,
      );
    const ids = entries.map(idsOf).find((copies) => copies.includes(firstId)) ?? [firstId];
    const reading = ids.map(async (discussionId) => {
      const { posts } = await AddonModForum.getDiscussionPosts(discussionId, { readingStrategy });

      return contentOf(posts.find(({ parentid }) => !parentid));
    });
    // Some may be gone.
    const all = await Promise.all(reading.map((copy) => CoreUtils.ignoreErrors(copy)));
    const copies = all.filter((copy) => !!copy).sort((a, b) => a.timemodified - b.timemodified);
    // Each copy has the same ones of the author. Others may have added different files by one name.
    const keyOf = ({ filename, filesize }: SiteFile) => `${filesize} ${filename}`;
    const files = new Map(copies.flatMap((copy) => copy.files).map((file) => [keyOf(file), file]));
    const newest = copies.at(-1);

    return newest && { ...newest, files: [...files.values()] };
  }

  protected async fetchContent(): Promise<void> {
    const { siteId, cmId } = this;
    const [forum, groupInfo] = await Promise.all([
      AddonModForum.getForum(cmId, { siteId }),
      CoreGroups.getActivityGroupInfo(cmId, true, siteId),
    ]);
    const canAdd = (id: number) => AddonModForum.canAddDiscussion(forum, id).status;
    const groups = groupInfo.groups.filter(({ id }) => canAdd(id));
    const whyNot = groupInfo.separateGroups
      ? 'addon.mod_forum.cannotadddiscussionall'
      : 'addon.mod_forum.cannotadddiscussion';
    this.groups = toChoices(groups);
    this.availabilityMessage = AddonModForumHelper.getAvailabilityMessage(forum);
    this.forum = forum;
    const { groupId } = this.form.controls;
    if (groups.length && !groups.some(({ id }) => id === groupId.value)) {
      groupId.setValue(groups[0].id);
    }
    await this.openEditor(forum.id, groups.length > 0 || canAdd(0), whyNot);
  }

  protected override async invalidateContent(): Promise<void> {
    await Promise.all([
      super.invalidateContent(),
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

  /** What was written stays in sight until the page has gone. Beside the list, the form is ready for the next discussion. */
  private async returnToDiscussions(): Promise<void> {
    const { beside } = this;
    if (beside.isBeside && this.forum?.type !== 'eachuser') {
      await this.startNext();
    } else {
      this.isDone = true;
      await beside.leave();
    }
  }

  private async startNext(): Promise<void> {
    this.isDone = false;
    await this.editor.next(['groupId', 'subscribe', 'pin']);
    this.editor.element?.scrollIntoView();
  }
}
