import {
  AfterViewInit,
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  ElementRef,
  inject,
  OnInit,
  viewChild,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreNetwork } from '@/platform/network';
import { UiZone } from '@/platform/ui-zone';
import { CoreConstants } from '@/services/constants';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreReadFailure } from '@/services/dialogs/read-failure';
import { CoreToasts, ToastDuration } from '@/services/dialogs/toasts';
import { CoreError, CoreSilentError } from '@/services/errors/errors';
import { CoreEvents } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { isNotReached } from '@/services/sites/failures';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import type { CoreSendResult } from '@/services/sync/offline-send';
import { haveSameWords } from '@/services/sync/same-words';
import { storedText } from '@/services/sync/show-sending';
import { CoreText } from '@/services/text/text';
import { CoreTimeUtils } from '@/services/time/time-utils';
import { CoreUser } from '@/services/user/user';
import { CoreKeyboard } from '@/services/util/keyboard';
import { CoreLatest } from '@/services/util/latest';
import { CoreUtils } from '@/services/util/utils';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreContextMenuComponent } from '@/ui/context-menu/context-menu';
import { CoreContextMenuItemDirective } from '@/ui/context-menu/context-menu-item';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreInfiniteLoadingComponent } from '@/ui/loading/infinite-loading';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreMessageComponent } from '@/ui/message/message';
import { ScrollKeeper } from '@/ui/message/scroll-keeper';
import { CoreWaitingTextPipe } from '@/ui/not-sent/waiting-text';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CoreFormatDatePipe } from '@/ui/pipes/format-date';
import { writePlainText } from '@/ui/rich-text-editor/plain-text';
import { CoreSendMessageFormComponent } from '@/ui/send-message-form/send-message-form';
import { CoreComments, CoreCommentsProvider } from '../comments';
import { type CoreCommentsAreaKey, isArea, toArea, toParams } from '../comments-area';
import { CoreCommentsOffline, type CoreCommentsPendingDeletion } from '../comments-offline';
import { CoreCommentsSync, CoreCommentsSyncProvider } from '../comments-sync';
import type { CoreCommentsItem, CoreCommentsPageResult } from '../comments.contract';
import { arrange, type ShownComment } from './conversation';
import { CommentWriting } from './writing';

/** The comments on an item as a conversation, the newest at the bottom. */
@Component({
  selector: 'page-core-comments-viewer',
  templateUrl: './viewer-page.html',
  styleUrl: './viewer-page.scss',
  imports: [
    CoreBackButton,
    CoreContextMenuComponent,
    CoreContextMenuItemDirective,
    CoreEmptyBoxComponent,
    CoreFormatDatePipe,
    CoreFormatTextComponent,
    CoreInfiniteLoadingComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CoreMessageComponent,
    CoreNoticeComponent,
    CoreSendMessageFormComponent,
    CoreWaitingTextPipe,
    IonButton,
    IonButtons,
    IonContent,
    IonFooter,
    IonHeader,
    IonIcon,
    IonRefresher,
    IonRefresherContent,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreCommentsViewerPage implements OnInit, AfterViewInit {
  readonly area = CoreNavigator.getRouteParam('area') ?? '';
  readonly title =
    CoreNavigator.getRouteParam('title') ?? Translate.instant('core.comments.comments');
  readonly courseId = CoreNavigator.getRouteNumberParam('courseId');
  contextLevel = '';
  instanceId = 0;

  comments: ShownComment[] = [];
  commentsLoaded = false;
  /** Whether nothing could be read so far. */
  readonly failure = new CoreReadFailure('core.comments.errorloading');
  canLoadMore = false;
  loadMoreError = false;
  canAddComments = false;
  showDelete = false;
  /** The comment that is on its way. */
  beingSent = '';
  isOnline = CoreNetwork.isOnline();

  protected readonly siteId = CoreSites.getCurrentSiteId();
  protected readonly me = { userid: CoreSites.getCurrentSiteUserId() };
  protected readonly writing = new CommentWriting((id, text) => this.sendComment(id, text));
  protected refreshIcon: string = CoreConstants.ICON_LOADING;
  protected syncIcon: string = CoreConstants.ICON_LOADING;

  private key!: CoreCommentsAreaKey;
  private addDeleteCommentsAvailable = false;
  private deletions: CoreCommentsPendingDeletion[] = [];
  /** How many there are on the site, where it tells. */
  private count?: number;
  private isDestroyed = false;
  private keeper?: ScrollKeeper;
  private readonly latest = new CoreLatest();
  private readonly content = viewChild.required(IonContent);
  private readonly conversation = viewChild.required<ElementRef<HTMLElement>>('conversation');

  constructor() {
    const observer = CoreEvents.on(
      CoreCommentsSyncProvider.AUTO_SYNCED,
      ({ componentName: component, warnings, ...area }) => {
        if (isArea({ ...area, component }, this.key)) {
          this.showSyncWarnings(warnings);
          void this.fetchComments(0, false);
        }
      },
      this.siteId,
    );
    const network = CoreNetwork.onChange().subscribe(() =>
      UiZone.run(() => (this.isOnline = CoreNetwork.isOnline())),
    );
    inject(DestroyRef).onDestroy(() => {
      this.isDestroyed = true;
      this.keeper?.stop();
      observer.off();
      network.unsubscribe();
    });
  }

  async ngOnInit(): Promise<void> {
    try {
      this.contextLevel = CoreNavigator.getRequiredRouteParam('contextLevel');
      this.instanceId = CoreNavigator.getRequiredRouteNumberParam('instanceId');
      this.key = [
        this.contextLevel,
        this.instanceId,
        CoreNavigator.getRequiredRouteParam('componentName'),
        CoreNavigator.getRequiredRouteNumberParam('itemId'),
        this.area,
      ];
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.back();
      return;
    }

    this.addDeleteCommentsAvailable = await CoreComments.isAddCommentsAvailable();
    await this.writing.open(this.key);
    await this.loadOfflineData();
    await this.fetchComments(0, true);
  }

  async ngAfterViewInit(): Promise<void> {
    const scroll = await this.content().getScrollElement();
    if (!this.isDestroyed) {
      this.keeper = new ScrollKeeper(scroll, this.conversation().nativeElement, 'core-message');
    }
  }

  get hasOffline(): boolean {
    return !!this.writing.waiting || this.deletions.length > 0;
  }

  /** Without the one that still waits here, since the site's answer got lost. */
  protected get shownComments(): ShownComment[] {
    const { waiting } = this.writing;
    const own =
      waiting?.isUncertain && this.comments.findLast(({ userid }) => userid === this.me.userid);

    return own && haveSameWords(own.content, writePlainText(waiting.content))
      ? this.comments.filter((comment) => comment !== own)
      : this.comments;
  }

  protected get waits(): boolean {
    const unsent = [this.writing.waiting, ...this.deletions];

    return !this.writing.waiting?.isBeingSent && unsent.some((entry) => entry?.problem === null);
  }

  get canDeleteComments(): boolean {
    return (
      this.addDeleteCommentsAvailable &&
      (this.hasOffline || this.comments.some((comment) => comment.delete))
    );
  }

  protected get waitingText(): string {
    return writePlainText(this.beingSent || (this.writing.waiting?.content ?? ''));
  }

  /** Why the site has refused what waits. */
  protected get problems(): string[] {
    const problems = [this.writing.waiting, ...this.deletions].map((entry) => entry?.problem ?? '');

    return [...new Set(problems.filter(Boolean))];
  }

  // Reading

  /** Reads everything anew, from the newest comments on. */
  async refreshComments(showErrors: boolean, refresher?: HTMLIonRefresherElement): Promise<void> {
    await this.fetchComments(0, true, { showErrors });
    await refresher?.complete();
  }

  protected async syncNow(closeMenu: () => void): Promise<void> {
    await this.refreshComments(true);
    closeMenu();
  }

  /** Adds the next older comments. */
  async loadPrevious(done: () => void): Promise<void> {
    // Comments that were added or deleted here have moved the pages.
    const page = Math.floor(this.comments.length / CoreCommentsProvider.pageSize);
    await this.fetchComments(page, true, { scroll: false });
    done();
  }

  protected async fetchComments(
    page: number,
    sync: boolean,
    { showErrors = false, scroll = true } = {},
  ): Promise<void> {
    this.loadMoreError = false;
    this.refreshIcon = CoreConstants.ICON_LOADING;
    this.syncIcon = CoreConstants.ICON_LOADING;
    try {
      const { comments, canpost, count, isWhole } = await this.latest.run(async () => {
        if (sync) {
          await CoreUtils.ignoreErrors(this.syncComments(showErrors));
        }
        return this.readPages(page);
      });
      const others = isWhole ? [] : this.comments;
      const shown = arrange([...others, ...comments]);
      this.canAddComments = this.addDeleteCommentsAvailable && canpost;
      this.canLoadMore =
        shown.length > others.length &&
        (count === undefined
          ? comments.length >= CoreCommentsProvider.pageSize
          : shown.length < count);
      this.comments = shown;
      this.count = count;
      this.failure.clear();
    } catch (error) {
      if (error instanceof CoreSilentError) {
        return;
      }
      this.loadMoreError = this.comments.length > 0 && page > 0;
      this.showReadError(error);
    }
    await this.loadOfflineData();
    this.commentsLoaded = true;
    this.refreshIcon = CoreConstants.ICON_REFRESH;
    this.syncIcon = CoreConstants.ICON_SYNC;
    if (scroll) {
      this.keeper?.goToEnd();
    }
  }

  /** A page; or all up to it, when others have added or deleted comments and so moved the pages. */
  private async readPages(page: number): Promise<CoreCommentsPageResult & { isWhole: boolean }> {
    let answers = [await this.readPage(page)];
    const hasMoved = page > 0 && answers[0].count !== this.count;
    if (hasMoved) {
      answers = await Promise.all(Array.from({ length: page + 1 }, (_, i) => this.readPage(i)));
    }
    const comments = await Promise.all(
      answers.flatMap((answer) => answer.comments).map((comment) => this.addAuthor(comment)),
    );

    return { ...answers[0], comments, isWhole: !page || hasMoved };
  }

  private readPage(page: number): Promise<CoreCommentsPageResult> {
    return CoreComments.getComments(...this.key, page, {
      siteId: this.siteId,
      readingStrategy: CoreSitesReadingStrategy.SERVER_FIRST,
    });
  }

  private async addAuthor(comment: CoreCommentsItem): Promise<CoreCommentsItem> {
    const author = await CoreUtils.ignoreErrors(
      CoreUser.getProfile(comment.userid, undefined, true, this.siteId),
    );

    return author
      ? { ...comment, ...{ fullname: author.fullname, profileimageurl: author.profileimageurl } }
      : comment;
  }

  private showReadError(error: unknown): void {
    const [, , component] = this.key;
    const isRefusedInApp = component === 'assignsubmission_comments' && !isNotReached(error);
    this.failure.tell(
      isRefusedInApp ? Translate.instant('core.comments.commentsnotworking') : error,
      {
        hasContent: this.comments.length > 0,
      },
    );
  }

  private async loadOfflineData(): Promise<void> {
    const [waiting, deletions] = await Promise.all([
      CoreCommentsOffline.getComment(...this.key, this.siteId),
      CoreCommentsOffline.getDeletedComments(...this.key, this.siteId),
    ]);
    this.writing.setWaiting(waiting);
    this.deletions = deletions;
    for (const comment of this.comments) {
      comment.deleted = deletions.some(({ commentid }) => commentid === comment.id);
    }
  }

  // Synchronising

  private async syncComments(showErrors: boolean): Promise<void> {
    if (showErrors) {
      // Somebody wants it to go out now.
      this.writing.letGo();
    }
    try {
      const options = { siteId: this.siteId, force: showErrors };
      this.showSyncWarnings((await CoreCommentsSync.syncComments(...this.key, options)).warnings);
    } catch (error) {
      if (showErrors) {
        void CoreDomUtils.showErrorModalDefault(error, 'core.errorsync', true);
      }
      throw new CoreError(CoreDomUtils.getErrorMessage(error));
    }
  }

  private showSyncWarnings(warnings: string[]): void {
    const message = CoreText.buildMessage(warnings);
    if (message) {
      void CoreDomUtils.showAlert(undefined, message);
    }
  }

  // Writing and deleting

  async addComment(): Promise<void> {
    CoreKeyboard.close();
    const sending = this.writing.send();
    this.keeper?.goToEnd();
    await sending;
    await this.loadOfflineData();
    this.keeper?.goToEnd();
  }

  private async sendComment(
    id: string,
    text: string,
  ): Promise<CoreSendResult<CoreCommentsItem> | undefined> {
    this.beingSent = text;
    try {
      const { siteId } = this;
      const comment = await CoreComments.addComment(text, ...this.key, { id, siteId });
      void CoreToasts.show({
        message: comment ? 'core.comments.eventcommentcreated' : storedText(),
        translateMessage: true,
        duration: ToastDuration.LONG,
        positionAnchor: 'viewer-footer',
      });
      if (comment) {
        await this.showNewComment(comment);
      } else {
        this.tellCountChange(0);
      }
      return comment ? { state: 'sent', answer: comment } : { state: 'stored' };
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      return undefined;
    } finally {
      this.beingSent = '';
    }
  }

  async deleteComment(comment?: ShownComment): Promise<void> {
    const { waiting } = this.writing;
    const seconds = comment?.timecreated ?? waiting?.lastmodified ?? 0;
    const time = CoreTimeUtils.userDate(seconds * 1000, 'core.strftimerecentfull');
    const user = comment ? comment.fullname : CoreSites.getCurrentSite()?.getInfo()?.fullname;
    try {
      await CoreDomUtils.showDeleteConfirm('core.comments.deletecommentbyon', {
        $a: { user, time },
      });
    } catch {
      return;
    }

    try {
      const isDeleted = await CoreComments.deleteComment(
        {
          ...toParams(this.key),
          content: comment?.content ?? waiting?.content ?? '',
          id: comment?.id,
        },
        this.siteId,
      );
      this.showDelete = false;
      if (isDeleted && comment) {
        this.comments = arrange(this.comments.filter(({ id }) => id !== comment.id));
        this.tellCountChange(-1);
      }
      await this.loadOfflineData();
      void CoreToasts.show({
        message: isDeleted ? 'core.comments.eventcommentdeleted' : storedText(),
        translateMessage: true,
        duration: ToastDuration.LONG,
      });
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'core.comments.errordelete', true);
    }
  }

  async undoDeleteComment(comment: ShownComment): Promise<void> {
    await CoreCommentsOffline.undoDeleteComment(comment.id, this.siteId);
    this.showDelete = false;
    await this.loadOfflineData();
  }

  toggleDelete(): void {
    this.showDelete = !this.showDelete;
  }

  private async showNewComment(comment: CoreCommentsItem): Promise<void> {
    const isKnown = this.comments.some(({ id }) => id === comment.id);
    if (!isKnown) {
      this.tellCountChange(1);
    }
    if (isKnown || this.writing.waiting) {
      // The site may have had a former version of it, which this one has changed.
      await this.fetchComments(0, false);
    } else {
      this.comments = arrange([...this.comments, await this.addAuthor(comment)]);
    }
  }

  /** Tells others how many comments there are now, and has the device keep what is shown here. */
  private tellCountChange(countChange: number): void {
    if (this.count !== undefined) {
      this.count += countChange;
    }
    CoreEvents.trigger(
      CoreCommentsProvider.COMMENTS_COUNT_CHANGED_EVENT,
      { ...toArea(this.key), countChange },
      this.siteId,
    );
    if (countChange) {
      void this.refreshInBackground();
    }
  }

  /** The device keeps what is shown here, and others may have written meanwhile. */
  private async refreshInBackground(): Promise<void> {
    const pages = Math.ceil(this.comments.length / CoreCommentsProvider.pageSize) || 1;
    await CoreUtils.ignoreErrors(CoreComments.invalidateCommentsData(...this.key, this.siteId));
    const answers = await CoreUtils.ignoreErrors(
      this.latest.run(() =>
        Promise.all(Array.from({ length: pages }, (_, page) => this.readPage(page))),
      ),
      [],
    );
    const comments = await Promise.all(
      answers.flatMap((answer) => answer.comments).map((comment) => this.addAuthor(comment)),
    );
    if (comments.length) {
      this.comments = arrange([...this.comments, ...comments]);
      this.count = answers[0].count;
    }
  }
}
