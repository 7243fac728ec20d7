import {
  AfterViewInit,
  ChangeDetectionStrategy,
  Component,
  computed,
  DestroyRef,
  ElementRef,
  inject,
  OnInit,
  signal,
  viewChild,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { tellReaders } from '@/services/dialogs/read-failure';
import { CoreToasts, ToastDuration } from '@/services/dialogs/toasts';
import { CoreWSError } from '@/services/errors/errors';
import { CoreEvents, listen } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { isNotReached } from '@/services/sites/failures';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import type { CoreSendResult } from '@/services/sync/offline-send';
import { storedText } from '@/services/sync/show-sending';
import { CoreText } from '@/services/text/text';
import { escapeMarkup } from '@/services/text/typed-text';
import { CoreTimeUtils } from '@/services/time/time-utils';
import { PROFILES_RENEWED } from '@/services/user/user';
import { CoreUtils } from '@/services/util/utils';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreInfiniteLoadingComponent } from '@/ui/loading/infinite-loading';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreMessageComponent } from '@/ui/message/message';
import { ScrollKeeper } from '@/ui/message/scroll-keeper';
import { CoreRefreshMenuComponent } from '@/ui/not-sent/refresh-menu';
import { CoreUnsentNoticesComponent } from '@/ui/not-sent/unsent-notices';
import { type CorePageReadOptions, pageContent } from '@/ui/page-content/page-content';
import { CoreRefreshComponent } from '@/ui/page-content/refresh';
import { CoreFormatDatePipe } from '@/ui/pipes/format-date';
import { writePlainText } from '@/ui/rich-text-editor/plain-text';
import { CoreSendMessageFormComponent } from '@/ui/send-message-form/send-message-form';
import { CoreComments, CoreCommentsProvider } from '../comments';
import { type CoreCommentsAreaKey, isArea, toArea, toParams } from '../comments-area';
import { CoreCommentsOffline, type CoreCommentsPendingDeletion } from '../comments-offline';
import { CoreCommentsSync, CoreCommentsSyncProvider } from '../comments-sync';
import type { CoreCommentsItem } from '../comments.contract';
import { arrange, type ShownComment } from './conversation';
import { addAuthor, addTo, readComments, type ShownComments } from './read-comments';
import { CommentWriting } from './writing';

const { SERVER_FIRST } = CoreSitesReadingStrategy;

/** The comments on an item as a conversation, the newest at the bottom. */
@Component({
  selector: 'page-core-comments-viewer',
  templateUrl: './viewer-page.html',
  styleUrl: './viewer-page.scss',
  imports: [
    CoreBackButton,
    CoreEmptyBoxComponent,
    CoreFormatDatePipe,
    CoreFormatTextComponent,
    CoreInfiniteLoadingComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CoreMessageComponent,
    CoreRefreshComponent,
    CoreRefreshMenuComponent,
    CoreSendMessageFormComponent,
    CoreUnsentNoticesComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonFooter,
    IonHeader,
    IonIcon,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreCommentsViewerPage implements AfterViewInit, OnInit {
  readonly contextLevel = CoreNavigator.getRouteParam('contextLevel') ?? '';
  readonly instanceId = CoreNavigator.getRouteNumberParam('instanceId') ?? 0;
  readonly title =
    CoreNavigator.getRouteParam('title') ?? Translate.instant('core.comments.comments');
  readonly courseId = CoreNavigator.getRouteNumberParam('courseId');

  protected readonly conversation = pageContent<ShownComments>({
    read: (options, isRefresh) => this.read(options, isRefresh),
    expire: (siteId) => CoreComments.invalidateCommentsData(...this.key, siteId),
    isLive: () => true,
    rereadOn: [PROFILES_RENEWED],
    seen: () => this.sendWaiting(),
    failureText: 'core.comments.errorloading',
  });
  protected readonly comments = computed(() => {
    const deleted = this.deletions().map(({ commentid }) => commentid);

    return (this.conversation.value()?.comments ?? []).map((comment) => ({
      ...comment,
      deleted: deleted.includes(comment.id),
    }));
  });
  protected readonly loadMoreError = signal(false);
  protected readonly showDelete = signal(false);
  /** The comment that is on its way. */
  protected readonly beingSent = signal('');
  protected readonly me = { userid: CoreSites.getCurrentSiteUserId() };
  protected readonly writing = new CommentWriting((id, text) => this.sendComment(id, text));

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly key: CoreCommentsAreaKey = [
    this.contextLevel,
    this.instanceId,
    CoreNavigator.getRouteParam('componentName') ?? '',
    CoreNavigator.getRouteNumberParam('itemId') ?? 0,
    CoreNavigator.getRouteParam('area') ?? '',
  ];
  private readonly isOpened = CoreUtils.ignoreErrors(this.writing.open(this.key));
  private readonly canChange = signal(false);
  private readonly deletions = signal<CoreCommentsPendingDeletion[]>([]);
  private isDestroyed = false;
  private keeper?: ScrollKeeper;
  private readonly content = viewChild.required(IonContent);
  private readonly list = viewChild.required<ElementRef<HTMLElement>>('list');

  protected readonly canAddComments = computed(
    () => this.canChange() && !!this.conversation.value()?.canpost,
  );
  protected readonly unsent = computed(() => {
    const waiting = this.writing.waiting();

    return waiting ? [waiting, ...this.deletions()] : this.deletions();
  });
  protected readonly canDeleteComments = computed(
    () => this.canChange() && (this.unsent().length || this.comments().some((it) => it.delete)),
  );
  protected readonly waitingText = computed(() =>
    writePlainText(this.beingSent() || (this.writing.waiting()?.content ?? '')),
  );

  constructor() {
    listen(
      CoreCommentsSyncProvider.AUTO_SYNCED,
      ({ componentName: component, warnings, ...area }) => {
        if (isArea({ ...area, component }, this.key)) {
          this.showSyncWarnings(warnings);
          void this.conversation.reread();
        }
      },
      this.siteId,
    );
    inject(DestroyRef).onDestroy(() => {
      this.isDestroyed = true;
      this.keeper?.stop();
    });
  }

  async ngOnInit(): Promise<void> {
    this.canChange.set(await CoreComments.isAddCommentsAvailable());
  }

  async ngAfterViewInit(): Promise<void> {
    const scroll = await this.content().getScrollElement();
    if (!this.isDestroyed) {
      this.keeper = new ScrollKeeper(scroll, this.list().nativeElement, 'core-message');
    }
  }

  // Reading

  isLoading(): boolean {
    return this.conversation.isLoading();
  }

  /** For pulling. */
  async refresh(refresher?: HTMLIonRefresherElement): Promise<void> {
    await this.refreshComments(false, refresher);
  }

  /** Reads everything anew, from the newest comments on. What waits goes first. */
  protected readonly refreshComments = async (
    showErrors: boolean,
    refresher?: HTMLIonRefresherElement,
  ): Promise<void> => {
    await CoreUtils.ignoreErrors(this.syncComments(showErrors));
    await this.conversation.refresh(refresher);
    this.keeper?.goToEnd();
  };

  /** Adds the next older comments. */
  protected async loadPrevious(done: () => void): Promise<void> {
    const { siteId, key, conversation } = this;
    const { comments, count } = conversation.value()!;
    const options = { siteId, readingStrategy: SERVER_FIRST };
    // Comments that were added or deleted here have moved the pages.
    const pages = comments.length / CoreCommentsProvider.pageSize;
    const [page, lastPage] = [Math.floor(pages), Math.ceil(pages)];
    this.loadMoreError.set(false);
    try {
      const older = await readComments(key, { from: page, to: lastPage }, options);
      if (older.count === count) {
        conversation.change((shown) => addTo(shown.comments, older));
      } else {
        // Others have done so, too.
        const all = await readComments(key, { to: lastPage }, options);
        conversation.change(() => addTo([], all));
      }
    } catch (error) {
      this.loadMoreError.set(true);
      void tellReaders(this.element, error, 'core.comments.errorloading');
    }
    done();
  }

  /** As many pages as people see; after a refresh, the newest ones. */
  private async read(
    { siteId, readingStrategy }: CorePageReadOptions,
    isRefresh: boolean,
  ): Promise<ShownComments> {
    const options = { siteId, readingStrategy };
    const countPages = () =>
      isRefresh ? 1 : Math.ceil(this.comments().length / CoreCommentsProvider.pageSize) || 1;
    try {
      let answer;
      let pages;
      do {
        pages = countPages();
        answer = await readComments(this.key, { to: pages - 1 }, options);
        // People may have scrolled on meanwhile.
      } while (countPages() > pages);
      const comments = await CoreCommentsOffline.withoutWaiting(answer.comments, this.key, siteId);

      return addTo([], { ...answer, comments });
    } catch (error) {
      const [, , component] = this.key;
      throw component === 'assignsubmission_comments' && !isNotReached(error)
        ? new CoreWSError({ message: Translate.instant('core.comments.commentsnotworking') })
        : error;
    } finally {
      await this.loadOfflineData();
    }
  }

  private async loadOfflineData(): Promise<void> {
    await this.isOpened;
    const [waiting, deletions] = await Promise.all([
      CoreCommentsOffline.getComment(...this.key, this.siteId),
      CoreCommentsOffline.getDeletedComments(...this.key, this.siteId),
    ]);
    this.writing.setWaiting(waiting);
    this.deletions.set(deletions);
  }

  // Synchronising

  /** What was interrupted goes on as soon as somebody looks. */
  private async sendWaiting(): Promise<void> {
    if (this.unsent().length) {
      await CoreUtils.ignoreErrors(this.syncComments(false));
      await this.conversation.reread();
    }
  }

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
      throw error;
    }
  }

  private showSyncWarnings(warnings: string[]): void {
    const message = CoreText.buildMessage(warnings);
    if (message) {
      void CoreDomUtils.showAlert(undefined, message);
    }
  }

  // Writing and deleting

  protected async addComment(): Promise<void> {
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
    this.beingSent.set(text);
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
      this.beingSent.set('');
    }
  }

  protected async deleteComment(comment?: ShownComment): Promise<void> {
    const waiting = this.writing.waiting();
    const seconds = comment?.timecreated ?? waiting?.lastmodified ?? 0;
    const time = CoreTimeUtils.userDate(seconds * 1000, 'core.strftimerecentfull');
    const user = comment ? comment.fullname : CoreSites.getCurrentSite()?.getInfo()?.fullname;
    try {
      await CoreDomUtils.showDeleteConfirm('core.comments.deletecommentbyon', {
        $a: { user: escapeMarkup(user ?? ''), time },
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
      this.showDelete.set(false);
      if (isDeleted && comment) {
        this.showOthers(-1, (comments) => comments.filter(({ id }) => id !== comment.id));
      } else {
        // The site may have a former version of it.
        void this.conversation.reread();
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

  protected async undoDeleteComment(comment: ShownComment): Promise<void> {
    await CoreCommentsOffline.undoDeleteComment(comment.id, this.siteId);
    this.showDelete.set(false);
    await this.loadOfflineData();
  }

  protected toggleDelete(): void {
    this.showDelete.update((isShown) => !isShown);
  }

  private async showNewComment(comment: CoreCommentsItem): Promise<void> {
    if (this.writing.waiting()) {
      await this.loadOfflineData();
    }
    const isKnown = this.comments().some(({ id }) => id === comment.id);
    const written = await addAuthor(comment, this.siteId);
    // The site may have had a former version of it, which this one has changed.
    this.showOthers(isKnown ? 0 : 1, (comments) => [...comments, written]);
  }

  /** Shows what has changed at once, and tells others how many comments there are now. */
  private showOthers(
    countChange: number,
    change: (comments: CoreCommentsItem[]) => CoreCommentsItem[],
  ): void {
    this.conversation.change(({ comments, count, ...rest }) => ({
      ...rest,
      comments: arrange(change(comments)),
      count: count === undefined ? undefined : count + countChange,
    }));
    if (countChange) {
      this.tellCountChange(countChange);
    }
    void this.refreshInBackground();
  }

  private tellCountChange(countChange: number): void {
    CoreEvents.trigger(
      CoreCommentsProvider.COMMENTS_COUNT_CHANGED_EVENT,
      { ...toArea(this.key), countChange },
      this.siteId,
    );
  }

  /** The device keeps what is shown here, and others may have written meanwhile. */
  private async refreshInBackground(): Promise<void> {
    await CoreUtils.ignoreErrors(CoreComments.invalidateCommentsData(...this.key, this.siteId));
    await this.conversation.reread();
  }
}
