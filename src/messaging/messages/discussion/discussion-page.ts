import {
  afterNextRender,
  AfterViewInit,
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  ElementRef,
  inject,
  Injector,
  OnDestroy,
  OnInit,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFabButton } from '@ionic/angular/ion-fab-button';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';
import { filter, type Subscription, throttleTime } from 'rxjs';

import { CoreNetwork } from '@/platform/network';
import { CorePlatform } from '@/platform/platform';
import { PushMessages } from '@/platform/push-messages';
import { inUiZone } from '@/platform/ui-zone';
import { CorePushNotifications } from '@/services/device/push-notifications';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreLoadings } from '@/services/dialogs/loadings';
import { CoreModals } from '@/services/dialogs/modals';
import { CoreEvents, listen } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { onOneLine } from '@/services/text/one-line';
import { CoreUtils } from '@/services/util/utils';
import { CoreWait } from '@/services/util/wait';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreFabComponent } from '@/ui/fab/fab';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { loadPreparation } from '@/ui/format-text/preparation';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreSendMessageFormComponent } from '@/ui/send-message-form/send-message-form';
import { openProfile } from '@/ui/user/open-profile';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import { AddonMessagesGroupPictureComponent } from '../group-picture';
import { AddonMessagesChanges, AddonMessagesFollower } from '../services/changes';
import {
  MEMBER_INFO_CHANGED_EVENT,
  NEW_MESSAGE_EVENT,
  OPEN_CONVERSATION_EVENT,
  READ_CHANGED_EVENT,
} from '../services/events';
import type { AddonMessagesMessage } from '../services/message';
import { AddonMessages, AddonMessagesProvider } from '../services/messages';
import { exchangeOf } from '../services/offline';
import { AddonMessagesSyncProvider } from '../services/sync';
import { AddonMessagesConversationMenuComponent } from './conversation-menu';
import { AddonMessagesDiscussionFooterComponent } from './discussion-footer';
import { arrangeMessages, type MessageEntry } from './message-entries';
import { AddonMessagesListComponent } from './message-list';
import { ReadingPlace } from './reading-place';
import { keepConversation, takeConversation } from './recent-conversations';
import { Writing } from './writing';

/** Milliseconds after which a message that couldn't be sent is tried again, once the site answers anything. */
const RETRY_INTERVAL = 10_000;
/** The heights of a message of one line, and of the bars above and below the messages. */
const MESSAGE_HEIGHT = 66;
const BARS_HEIGHT = 100;
/** Milliseconds in which those that fill the screen can be shown first. */
const DRAW_REST_AFTER = 50;
/** How long the others wait for what makes texts ready. Else they would grow a moment after they have been drawn. */
const LONGEST_PREPARATION = 2000;

/** A conversation with somebody, with a group, or with oneself. */
@Component({
  selector: 'page-addon-messages-discussion',
  templateUrl: './discussion-page.html',
  styleUrl: './discussion-page.scss',
  imports: [
    AddonMessagesConversationMenuComponent,
    AddonMessagesDiscussionFooterComponent,
    AddonMessagesGroupPictureComponent,
    AddonMessagesListComponent,
    CoreBackButton,
    CoreEmptyBoxComponent,
    CoreFabComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CoreSendMessageFormComponent,
    CoreUserAvatarComponent,
    IonBadge,
    IonButtons,
    IonContent,
    IonFabButton,
    IonFooter,
    IonHeader,
    IonIcon,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonMessagesDiscussionPage implements OnInit, AfterViewInit, OnDestroy {
  protected readonly conversation = takeConversation(
    CoreNavigator.getRouteNumberParam('conversationId'),
    CoreNavigator.getRouteNumberParam('userId'),
  );
  protected readonly siteId = this.conversation.siteId;
  protected readonly showKeyboard = !!CoreNavigator.getRouteBooleanParam('showKeyboard');
  protected readonly writing = new Writing(this.conversation);
  private readonly showInfo = !CoreNavigator.getRouteBooleanParam('hideInfo');

  protected readonly loaded = signal(this.conversation.isKnown);
  private readonly problem = signal<string | undefined>(undefined);
  /** Why nothing of the site shows. */
  protected readonly failure = computed(() =>
    this.entries().some(({ id }) => id) ? undefined : this.problem(),
  );
  protected readonly isLoadingPrevious = signal(false);
  protected readonly hasPreviousFailed = signal(false);
  protected readonly showDelete = signal(false);

  protected readonly title = computed(() => {
    const { record, otherMember, isSelf } = this.conversation;

    return isSelf
      ? Translate.instant('addon.messages.selfconversationtitle')
      : onOneLine(record()?.name ?? otherMember()?.fullname ?? '');
  });
  protected readonly entries = computed(() => {
    const { messages, members, isGroup, currentUserId } = this.conversation;

    return arrangeMessages(messages.all(), members(), { isGroup, currentUserId });
  });
  /** The last message that was there when the site had told what there is. Later ones are read out. */
  protected readonly newsAfter = signal<number | undefined>(undefined);
  /** Whether the messages that fill the screen are there. Those above them are drawn once the page has slid in. */
  protected readonly isEndDrawn = signal(false);
  protected readonly drawnEntries = computed(() => {
    const fitting = Math.ceil((window.innerHeight - BARS_HEIGHT) / MESSAGE_HEIGHT);

    return this.isEndDrawn() ? this.entries() : this.entries().slice(-fitting);
  });

  protected readonly place = new ReadingPlace(
    this.conversation.messages,
    this.conversation.currentUserId,
    { loadPrevious: () => this.loadPrevious(), markAsRead: (id) => this.markAsRead(id) },
  );
  private readonly content = viewChild.required<IonContent, ElementRef<HTMLIonContentElement>>(
    IonContent,
    { read: ElementRef },
  );
  private readonly list = viewChild.required<AddonMessagesListComponent, ElementRef<HTMLElement>>(
    AddonMessagesListComponent,
    { read: ElementRef },
  );

  private readonly follower = new AddonMessagesFollower(
    this.siteId,
    AddonMessagesProvider.POLL_INTERVAL,
    () => this.catchUp(),
  );
  private readonly injector = inject(Injector);
  private watching?: Subscription;
  /** The last message that the lists know. */
  private lastMessage?: string;
  private markedId = 0;
  private readonly entering = Promise.withResolvers<void>();
  private opening?: Promise<void>;
  private isBack = false;
  private isDestroyed = false;

  constructor() {
    listen(
      AddonMessagesSyncProvider.AUTO_SYNCED,
      async ({ exchange, warnings }) => {
        if (exchange === exchangeOf(this.conversation.receiver)) {
          await this.tellOfSync(warnings);
        }
      },
      this.siteId,
    );
    listen(
      MEMBER_INFO_CHANGED_EVENT,
      ({ userId }) => this.conversation.members().has(userId) && void this.refresh(),
      this.siteId,
    );
    effect(() => {
      const last = this.conversation.messages.all().at(-1);
      if (this.loaded()) {
        untracked(() => this.notifyNewMessage(last));
      }
    });
  }

  async ngOnInit(): Promise<void> {
    this.opening = this.open();
    await this.opening;
    await this.synchronise();
  }

  async ngAfterViewInit(): Promise<void> {
    const scroll = await this.content().nativeElement.getScrollElement();
    this.place.start(scroll, this.list().nativeElement);
  }

  ionViewDidEnter(): void {
    this.entering.resolve();
    this.place.isShown = true;
    this.watching?.unsubscribe();
    this.watching = CoreNetwork.reached
      .pipe(
        filter(() => this.conversation.messages.areWaiting()),
        throttleTime(RETRY_INTERVAL),
        inUiZone,
      )
      .subscribe(() => this.synchronise());
    this.watching.add(CorePlatform.resume.subscribe(() => this.comeBack()));
    void this.comeBack();
  }

  ionViewWillLeave(): void {
    this.place.isShown = false;
    this.watching?.unsubscribe();
    this.follower.stop();
    void PushMessages.setOpenConversation();
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    this.ionViewWillLeave();
    this.place.stop();
    keepConversation(this.conversation);
  }

  // Loading.

  /** Shows what is stored at once. The follower brings what the site has. */
  private async open(): Promise<void> {
    if (!this.loaded()) {
      await this.read(() => this.conversation.loadStored());
      // With the messages, and not a moment after them.
      this.place.announceUnread();
    }
    void this.writing.open();
    void this.drawRest();
  }

  private async drawRest(): Promise<void> {
    await this.entering.promise;
    const preparation = CoreUtils.ignoreErrors(loadPreparation());
    await CoreWait.wait(DRAW_REST_AFTER);
    await Promise.race([preparation, CoreWait.wait(LONGEST_PREPARATION)]);
    if (!this.isDestroyed) {
      this.isEndDrawn.set(true);
      afterNextRender(() => this.place.keep(), { injector: this.injector });
    }
  }

  protected async refresh(): Promise<void> {
    await this.read(() => this.conversation.refresh());
  }

  private async read(read: () => Promise<void>): Promise<void> {
    try {
      await read();
      this.problem.set(undefined);
    } catch (error) {
      this.problem.set(CoreDomUtils.getErrorMessage(error));
    }
    this.loaded.set(true);
  }

  protected async refreshMessages(): Promise<void> {
    await CoreUtils.ignoreErrors(this.conversation.refreshMessages());
    this.place.look();
  }

  /** Shows what the site has now. */
  private async catchUp(): Promise<void> {
    if (this.place.isAtEnd) {
      this.conversation.messages.shorten();
    }
    await this.conversation.catchUp();
    this.problem.set(undefined);
    this.beginNews();
    if (this.isBack) {
      this.place.announceUnread();
    }
    this.place.look();
  }

  /** What has come while nobody could see it is announced. */
  private async comeBack(): Promise<void> {
    this.isBack = true;
    await this.opening;
    const { conversationId: id, siteId: site } = this.conversation;
    if (id && this.place.isShown) {
      void PushMessages.setOpenConversation({ site, id });
    }
    // What shows is read, even if somebody leaves before the site has told what it has now.
    this.place.look();
    await this.follower.start();
    this.isBack = false;
    this.beginNews();
    this.place.look();
  }

  /** What comes from now on is news, unless nothing is known yet. */
  private beginNews(): void {
    const newest = this.conversation.messages.all().findLast(({ id }) => id)?.id ?? 0;
    this.newsAfter.update((known) => known ?? (this.problem() === undefined ? newest : undefined));
  }

  protected async loadPrevious(): Promise<void> {
    if (!this.isEndDrawn() || this.isLoadingPrevious()) {
      return;
    }
    this.isLoadingPrevious.set(true);
    this.hasPreviousFailed.set(false);
    try {
      await this.conversation.loadPreviousMessages();
    } catch {
      this.hasPreviousFailed.set(true);
    }
    this.isLoadingPrevious.set(false);
  }

  private async markAsRead(messageId: number): Promise<void> {
    const { conversationId, userId, hasConversations } = this.conversation;
    if (messageId <= this.markedId) {
      return;
    }
    const former = this.markedId;
    this.markedId = messageId;
    try {
      await (hasConversations
        ? AddonMessages.markAllConversationMessagesRead(conversationId!, messageId, this.siteId)
        : AddonMessages.markAllMessagesRead(userId!, messageId, this.siteId));
      CoreEvents.trigger(READ_CHANGED_EVENT, { conversationId, userId }, this.siteId);
      void CoreUtils.ignoreErrors(
        CorePushNotifications.closeShown(this.siteId, ({ notif, userfromid, customdata }) =>
          conversationId
            ? Number(customdata?.['conversationid']) === conversationId
            : CoreUtils.isFalseOrZero(notif) && Number(userfromid) === userId,
        ),
      );
      await AddonMessagesChanges.look();
    } catch {
      // The next change tries again.
      this.markedId = former;
    }
  }

  /** Tells the lists of the last message. */
  private notifyNewMessage(last?: AddonMessagesMessage): void {
    const version = JSON.stringify([last?.text, last?.timecreated]);
    const isNew = version !== this.lastMessage;
    // That there is none is only known once there were some.
    const isKnown = last || (this.lastMessage && !this.problem());
    this.lastMessage = version;
    if (!isNew || !isKnown) {
      return;
    }
    const { conversationId, userId, members, record, currentUserId } = this.conversation;
    CoreEvents.trigger(
      NEW_MESSAGE_EVENT,
      {
        conversationId,
        userId,
        message: last?.text,
        timecreated: last?.timecreated ?? 0,
        userFrom: last && members().get(last.useridfrom),
        sentfromcurrentuser: last?.useridfrom === currentUserId,
        isUnsent: !!last && !last.id,
        isfavourite: !!record()?.isfavourite,
        type: record()?.type,
      },
      this.siteId,
    );
  }

  protected async sendMessage(): Promise<void> {
    this.place.unreadFrom.set(undefined);
    this.showDelete.set(false);
    const sending = this.writing.send();
    this.place.goToEnd();
    await sending;
  }

  /** Sends what waits; with `force` also what the site has refused. */
  protected async synchronise(force = false): Promise<void> {
    const { updated, warnings } = await this.writing.synchronise(force);
    if (updated || warnings.length) {
      await this.tellOfSync(warnings);
    }
  }

  private async tellOfSync([warning]: string[]): Promise<void> {
    if (warning && !this.isDestroyed) {
      void CoreDomUtils.showAlert(undefined, warning);
    }
    await this.refreshMessages();
  }

  // Deleting.

  protected async deleteMessage(entry: MessageEntry): Promise<void> {
    const canDeleteForAll = !!this.conversation.record()?.candeletemessagesforallusers;
    const isPlain = entry.pending || canDeleteForAll || this.conversation.isSelf;
    const question = isPlain ? 'core.areyousure' : 'addon.messages.deletemessageconfirmation';
    const forAll = {
      type: 'checkbox' as const,
      name: 'deleteforall',
      label: Translate.instant('addon.messages.deleteforeveryone'),
      value: true,
    };
    const inputs = canDeleteForAll && !entry.pending ? [forAll] : undefined;
    try {
      const [isForAll] =
        (await CoreDomUtils.showConfirm<boolean[] | undefined>(
          Translate.instant(question),
          undefined,
          Translate.instant('core.delete'),
          undefined,
          { inputs, isDestructive: true },
        )) ?? [];
      const loading = await CoreLoadings.show('core.deleting', true);
      try {
        await AddonMessages.deleteMessage(entry, isForAll, this.siteId);
        this.conversation.messages.remove(entry);
      } finally {
        await loading.dismiss();
      }
      void this.refreshMessages();
    } catch (error) {
      await CoreDomUtils.showErrorModalDefault(error, 'addon.messages.errordeletemessage', true);
    }
  }

  // What can be done with the conversation.

  protected canShowInfo(): boolean {
    const { isGroup, otherMember } = this.conversation;

    return this.showInfo && (isGroup || !!otherMember());
  }

  protected async viewInfo(): Promise<void> {
    const { isGroup, conversationId, userId } = this.conversation;
    if (!isGroup) {
      await openProfile(userId!);
      return;
    }
    const { AddonMessagesConversationInfoComponent } =
      await import('../conversation-info/conversation-info');
    const memberId = await CoreModals.openSideModal<number>({
      component: AddonMessagesConversationInfoComponent,
      componentProps: { conversationId },
    });
    if (!memberId) {
      return;
    }
    // Elsewhere, no list takes it: beside what a search has found, or in a conversation opened by a notification.
    if (CoreNavigator.isCurrentPathInTablet('**/messages/group-conversations/discussion/**')) {
      CoreEvents.trigger(OPEN_CONVERSATION_EVENT, { userId: memberId }, this.siteId);
    } else {
      await CoreNavigator.navigateToSitePath(`/messages/discussion/user/${memberId}`);
    }
  }
}
