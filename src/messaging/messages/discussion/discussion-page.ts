import {
  AfterViewInit,
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  ElementRef,
  OnDestroy,
  OnInit,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFabButton } from '@ionic/angular/ion-fab-button';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';
import { type Subscription, interval, merge } from 'rxjs';

import { CoreNetwork } from '@/platform/network';
import { CorePlatform } from '@/platform/platform';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreLoadings } from '@/services/dialogs/loadings';
import { CoreModals } from '@/services/dialogs/modals';
import { CoreEvents } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreKeyboard } from '@/services/util/keyboard';
import { CoreUtils } from '@/services/util/utils';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreContextMenuComponent } from '@/ui/context-menu/context-menu';
import { CoreContextMenuItemDirective } from '@/ui/context-menu/context-menu-item';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreFabComponent } from '@/ui/fab/fab';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreSendMessageFormComponent } from '@/ui/send-message-form/send-message-form';
import { openProfile } from '@/ui/user/open-profile';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import { AddonMessagesGroupPictureComponent } from '../group-picture';
import { AddonMessagesChanges } from '../services/changes';
import {
  MEMBER_INFO_CHANGED_EVENT,
  NEW_MESSAGE_EVENT,
  OPEN_CONVERSATION_EVENT,
  READ_CHANGED_EVENT,
  UPDATE_CONVERSATION_LIST_EVENT,
} from '../services/events';
import { type AddonMessagesMessage, toMarkup } from '../services/message';
import { AddonMessages, AddonMessagesProvider } from '../services/messages';
import { exchangeOf } from '../services/offline';
import { AddonMessagesSync, AddonMessagesSyncProvider } from '../services/sync';
import { AddonMessagesDiscussionFooterComponent } from './discussion-footer';
import { readDraft, saveDraft } from './drafts';
import * as actions from './member-actions';
import { arrangeMessages, type MessageEntry } from './message-entries';
import { AddonMessagesListComponent } from './message-list';
import { OpenConversation } from './open-conversation';
import { ReadingPlace } from './reading-place';

/** Milliseconds after which a message that couldn't be sent is tried again. */
const RETRY_INTERVAL = 10_000;
const SAVE_DRAFT_AFTER = 500;

/** A conversation with somebody, with a group, or with oneself. */
@Component({
  selector: 'page-addon-messages-discussion',
  templateUrl: './discussion-page.html',
  styleUrl: './discussion-page.scss',
  imports: [
    AddonMessagesDiscussionFooterComponent,
    AddonMessagesGroupPictureComponent,
    AddonMessagesListComponent,
    CoreBackButton,
    CoreContextMenuComponent,
    CoreContextMenuItemDirective,
    CoreEmptyBoxComponent,
    CoreFabComponent,
    CoreLoadingComponent,
    CoreSendMessageFormComponent,
    CoreUserAvatarComponent,
    IonBadge,
    IonButton,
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
  protected readonly conversation = new OpenConversation(
    CoreNavigator.getRouteNumberParam('conversationId'),
    CoreNavigator.getRouteNumberParam('userId'),
  );
  protected readonly siteId = this.conversation.siteId;
  protected readonly showKeyboard = !!CoreNavigator.getRouteBooleanParam('showKeyboard');
  private readonly showInfo = !CoreNavigator.getRouteBooleanParam('hideInfo');
  protected readonly canMute = AddonMessages.isMuteConversationEnabled();
  protected readonly actions = actions;

  protected readonly loaded = signal(false);
  protected readonly hasFailed = signal(false);
  protected readonly isLoadingPrevious = signal(false);
  protected readonly hasPreviousFailed = signal(false);
  protected readonly showDelete = signal(false);
  protected readonly busyAction = signal<'favourite' | 'mute' | 'delete' | undefined>(undefined);
  /** What stands in the form. */
  protected readonly text = signal('');

  protected readonly title = computed(() => {
    const { record, otherMember, isSelf } = this.conversation;

    return isSelf
      ? Translate.instant('addon.messages.selfconversation')
      : (record()?.name ?? otherMember()?.fullname ?? '');
  });
  protected readonly entries = computed(() => {
    const { messages, members, isGroup, currentUserId } = this.conversation;

    return arrangeMessages(messages.all(), members(), { isGroup, currentUserId });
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

  private readonly observers = [
    CoreEvents.on(
      AddonMessagesSyncProvider.AUTO_SYNCED,
      async ({ exchange, warnings }) => {
        if (exchange === exchangeOf(this.conversation.receiver)) {
          await this.tellOfSync(warnings);
        }
      },
      this.siteId,
    ),
    CoreEvents.on(
      MEMBER_INFO_CHANGED_EVENT,
      ({ userId }) => this.conversation.members().has(userId) && void this.refresh(),
      this.siteId,
    ),
  ];
  private watching?: Subscription;
  /** The last message that the lists know. */
  private lastMessage?: string;
  private markedId = 0;
  private isDestroyed = false;
  private isDraftRestored = false;
  private saveDraftSoon?: ReturnType<typeof setTimeout>;

  constructor() {
    effect(() => {
      const last = this.conversation.messages.all().at(-1);
      if (this.loaded()) {
        untracked(() => this.notifyNewMessage(last));
      }
    });
    effect(() => {
      const text = this.text();
      clearTimeout(this.saveDraftSoon);
      this.saveDraftSoon = setTimeout(() => this.keepDraft(text), SAVE_DRAFT_AFTER);
    });
  }

  async ngOnInit(): Promise<void> {
    await this.load();
    await this.synchronise();
  }

  async ngAfterViewInit(): Promise<void> {
    const scroll = await this.content().nativeElement.getScrollElement();
    this.place.start(scroll, this.list().nativeElement);
  }

  ionViewDidEnter(): void {
    this.place.isShown = true;
    this.watching?.unsubscribe();
    this.watching = AddonMessagesChanges.watch(
      this.siteId,
      AddonMessagesProvider.POLL_INTERVAL,
    ).subscribe(() => this.refreshMessages());
    this.watching.add(CorePlatform.resume.subscribe(() => this.comeBack()));
    this.watching.add(
      merge(interval(RETRY_INTERVAL), CoreNetwork.onChange()).subscribe(() => this.sendWaiting()),
    );
    this.place.look();
  }

  ionViewWillLeave(): void {
    this.place.isShown = false;
    this.watching?.unsubscribe();
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    this.ionViewWillLeave();
    this.observers.forEach((observer) => observer.off());
    this.place.stop();
    clearTimeout(this.saveDraftSoon);
    void this.keepDraft(this.text());
  }

  // Loading.

  /** Shows what is stored at once, then what the site has. */
  private async load(): Promise<void> {
    const isStored = await CoreUtils.promiseWorks(this.conversation.loadStored());
    void this.restoreDraft();
    this.loaded.set(isStored);
    await this.refresh();
    this.place.announceUnread();
    this.place.look();
  }

  protected async refresh(): Promise<void> {
    try {
      await this.conversation.refresh();
      this.hasFailed.set(false);
    } catch (error) {
      this.hasFailed.set(true);
      if (!this.isDestroyed && !this.entries().length) {
        void CoreDomUtils.showErrorModalDefault(
          error,
          'addon.messages.errorwhileretrievingmessages',
          true,
        );
      }
    }
    this.loaded.set(true);
  }

  private async refreshMessages(): Promise<void> {
    if (this.place.isAtEnd) {
      this.conversation.messages.shorten();
    }
    await CoreUtils.ignoreErrors(this.conversation.refreshMessages());
    this.place.look();
  }

  /** Announces what has come while nobody could see it. */
  private async comeBack(): Promise<void> {
    await CoreUtils.ignoreErrors(this.conversation.refreshMessages());
    this.place.announceUnread();
    this.place.look();
  }

  protected async loadPrevious(): Promise<void> {
    if (this.isLoadingPrevious()) {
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
      await AddonMessagesChanges.look();
    } catch {
      // The next change tries again.
      this.markedId = former;
    }
  }

  /** Tells the lists of the last message. */
  private notifyNewMessage(last?: AddonMessagesMessage): void {
    const version = JSON.stringify([last?.text, last?.timecreated]);
    if (version === this.lastMessage) {
      return;
    }
    this.lastMessage = version;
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
        isfavourite: !!record()?.isfavourite,
        type: record()?.type,
      },
      this.siteId,
    );
  }

  // Writing.

  protected async sendMessage(text: string): Promise<void> {
    const { conversation, siteId } = this;
    const message: AddonMessagesMessage = {
      clientId: crypto.randomUUID(),
      useridfrom: conversation.currentUserId,
      text: toMarkup(text),
      smallmessage: text,
      timecreated: Date.now(),
      pending: true,
    };
    this.place.unreadFrom.set(undefined);
    this.showDelete.set(false);
    conversation.messages.add(message);
    this.place.goToEnd();

    try {
      const { userId, conversationId } = conversation;
      const answer = userId
        ? await AddonMessages.sendMessage(userId, text, siteId, message.clientId)
        : await AddonMessages.sendMessageToConversation(
            { id: conversationId! },
            text,
            siteId,
            message.clientId,
          );
      conversation.messages.settle(answer.message ?? message, answer.version);
      const isFirst = answer.conversationId && !conversationId;
      conversation.conversationId ??= answer.conversationId;
      await CoreUtils.ignoreErrors(
        isFirst ? conversation.refresh() : conversation.refreshMessages(),
      );
    } catch (error) {
      conversation.messages.remove(message);
      await this.giveBack(text);
      CoreKeyboard.close();
      await CoreDomUtils.showErrorModalDefault(error, 'addon.messages.messagenotsent', true);
    }
  }

  /** A refused text returns to the form, before what was written since. */
  private async giveBack(refused: string): Promise<void> {
    const join = (text: string) => [refused, text].filter(Boolean).join('\n');
    if (this.isDestroyed) {
      const exchange = exchangeOf(this.conversation.receiver);
      await saveDraft(exchange, join(await readDraft(exchange, this.siteId)), this.siteId);
    } else {
      this.text.update(join);
    }
  }

  private async restoreDraft(): Promise<void> {
    const draft = await readDraft(exchangeOf(this.conversation.receiver), this.siteId);
    this.text.update((text) => text || draft);
    this.isDraftRestored = true;
  }

  private async keepDraft(text: string): Promise<void> {
    if (this.isDraftRestored) {
      await saveDraft(exchangeOf(this.conversation.receiver), text, this.siteId);
    }
  }

  /** Messages that didn't get through go out as soon as they can, while somebody waits for it. */
  private async sendWaiting(): Promise<void> {
    const isWaiting = this.conversation.messages
      .all()
      .some(({ pending, problem }) => pending && !problem);
    if (isWaiting && CoreNetwork.isOnline()) {
      await this.synchronise();
    }
  }

  /** Sends what waits; with `force` also what the site has refused. */
  protected async synchronise(force = false): Promise<void> {
    const { conversationId, userId } = this.conversation;
    const { updated, warnings } = await CoreUtils.ignoreErrors(
      AddonMessagesSync.syncDiscussion(conversationId, userId, this.siteId, force),
      { updated: false, warnings: [] },
    );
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

  protected async deleteConversation(): Promise<void> {
    const { conversation, siteId } = this;
    const { id } = conversation.record()!;
    try {
      await CoreDomUtils.showDeleteConfirm(
        conversation.isSelf
          ? 'addon.messages.deleteallselfconfirm'
          : 'addon.messages.deleteallconfirm',
      );
      this.busyAction.set('delete');
      await AddonMessages.deleteConversation(id, siteId);
      conversation.messages.clear();
      const change = { conversationId: id, action: 'delete' } as const;
      CoreEvents.trigger(UPDATE_CONVERSATION_LIST_EVENT, change, siteId);
      await this.refreshMessages();
    } catch (error) {
      const text = 'addon.messages.errordeleteconversation';
      await CoreDomUtils.showErrorModalDefault(error, text, true);
    }
    this.busyAction.set(undefined);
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
    if (CoreNavigator.isCurrentPathInTablet('**/messages/**/discussion/**')) {
      CoreEvents.trigger(OPEN_CONVERSATION_EVENT, { userId: memberId }, this.siteId);
    } else {
      await CoreNavigator.navigateToSitePath(`/messages/discussion/user/${memberId}`);
    }
  }

  protected async changeFavourite(done?: () => void): Promise<void> {
    const { id, isfavourite } = this.conversation.record()!;
    await this.change('favourite', !isfavourite, 'addon.messages.errorchangefavourite', (value) =>
      AddonMessages.setFavouriteConversation(id, value, this.siteId),
    );
    done?.();
  }

  protected async changeMute(done?: () => void): Promise<void> {
    const { id, ismuted } = this.conversation.record()!;
    await this.change('mute', !ismuted, 'addon.messages.errorchangemute', (value) =>
      AddonMessages.muteConversation(id, value, this.siteId),
    );
    done?.();
  }

  private async change(
    action: 'favourite' | 'mute',
    value: boolean,
    errorText: string,
    save: (value: boolean) => Promise<void>,
  ): Promise<void> {
    this.busyAction.set(action);
    try {
      await save(value);
      const field = action === 'favourite' ? 'isfavourite' : 'ismuted';
      this.conversation.record.update((record) => record && { ...record, [field]: value });
      const conversationId = this.conversation.conversationId!;
      const change = { conversationId, action, value };
      CoreEvents.trigger(UPDATE_CONVERSATION_LIST_EVENT, change, this.siteId);
    } catch (error) {
      await CoreDomUtils.showErrorModalDefault(error, errorText, true);
    }
    this.busyAction.set(undefined);
  }
}
