import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  OnInit,
  signal,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreNetwork } from '@/platform/network';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreDb } from '@/services/db/db';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreModals } from '@/services/dialogs/modals';
import { CoreEvents } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import type { CorePageWithInput } from '@/services/navigation/leave-questions';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreKeyboard } from '@/services/util/keyboard';
import { CoreUtils } from '@/services/util/utils';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { findPageScroll } from '@/ui/loading/page-scroll';
import { ScrollKeeper } from '@/ui/message/scroll-keeper';
import { CoreSendMessageFormComponent } from '@/ui/send-message-form/send-message-form';
import { AddonModChatMessagesComponent } from '../chat-messages';
import { AddonModChat, CHAT_MESSAGE } from '../chat-service';
import type { AddonModChatRecord } from '../chat.contract';
import { formatMessages } from '../format-messages';
import { ChatRoom } from './chat-room';
import { TextDraft } from './text-draft';
import type { AddonModChatUsersChoice } from './users-modal';

/** A chat with those who are there now. */
@Component({
  selector: 'page-addon-mod-chat-chat',
  templateUrl: './chat-page.html',
  styleUrl: './chat-page.scss',
  imports: [
    AddonModChatMessagesComponent,
    CoreBackButton,
    CoreEmptyBoxComponent,
    CoreFormatTextComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CoreSendMessageFormComponent,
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
export class AddonModChatChatPage implements CorePageWithInput, OnInit {
  protected readonly courseId = CoreNavigator.getRouteNumberParam('courseId') ?? 0;
  protected readonly cmId = CoreNavigator.getRouteNumberParam('cmId') ?? 0;
  protected readonly chat = signal<AddonModChatRecord | undefined>(undefined);
  /** There once somebody has come in. */
  protected readonly room = signal<ChatRoom | undefined>(undefined);
  /** Why nobody could. */
  protected readonly failure = signal<string | undefined>(undefined);
  protected readonly isConnecting = signal(true);
  /** What stands in the box. It is there again when somebody comes back. */
  protected readonly newMessage = signal('');
  protected readonly isOnline = CoreNetwork.online;

  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly list = viewChild(AddonModChatMessagesComponent, {
    read: ElementRef<HTMLElement>,
  });
  private readonly draft = new TextDraft({
    siteId: this.siteId,
    id: `${CHAT_MESSAGE.name} ${this.cmId}`,
  });
  private isShown = true;

  constructor() {
    inject(DestroyRef).onDestroy(() => this.leave());
    effect(() => this.keepText());
    CoreDb.returned.pipe(takeUntilDestroyed()).subscribe(() => void this.comeBack());
    effect((onCleanup) => {
      const list = this.list()?.nativeElement as HTMLElement | undefined;
      let keeper: ScrollKeeper | undefined;
      let isGone = !list;
      onCleanup(() => {
        isGone = true;
        keeper?.stop();
      });
      void (async () => {
        const scroll = list && (await findPageScroll(list));
        if (scroll && !isGone) {
          keeper = new ScrollKeeper(scroll, list, '.entry');
        }
      })();
    });
  }

  async ngOnInit(): Promise<void> {
    await this.connect();
  }

  ionViewDidEnter(): void {
    this.isShown = true;
    this.room()?.start();
  }

  ionViewWillLeave(): void {
    if (this.room()) {
      CoreEvents.trigger(CoreEvents.ACTIVITY_DATA_SENT, { module: 'chat' }, this.siteId);
    }
    this.leave();
  }

  /** Asks whoever was in a talk. */
  async canLeave(): Promise<boolean> {
    const messages = formatMessages(this.room()?.messages() ?? []);
    if (messages.some(({ special }) => !special)) {
      // Nothing is lost by it.
      await CoreDomUtils.showConfirm(
        Translate.instant('addon.mod_chat.confirmloss'),
        undefined,
        Translate.instant('core.leave'),
      );
    }

    return true;
  }

  /** Comes in; also after a failure. */
  protected async connect(): Promise<void> {
    const { cmId, siteId } = this;
    this.isConnecting.set(true);
    this.failure.set(undefined);
    try {
      const chat = await AddonModChat.getChat(cmId, { siteId });
      this.chat.set(chat);
      const room = new ChatRoom(chat.id, siteId, (error) => {
        // Whoever has left needn't know. Coming back connects them again.
        if (this.isShown) {
          this.tell(error, 'retrievingmessages');
        }
      });
      await room.enter();
      const begun = await this.draft.read();
      // The site may have got it just before the browser died.
      if (begun && !room.hasJustSaid(begun)) {
        this.newMessage.set(begun);
      }
      this.keepText();
      this.room.set(room);
      if (this.isShown) {
        room.start();
      }
      this.logView(chat);
    } catch (error) {
      const failureText = Translate.instant('addon.mod_chat.errorwhileconnecting');
      this.failure.set(CoreDomUtils.getErrorMessage(error) ?? failureText);
    } finally {
      this.isConnecting.set(false);
    }
  }

  protected async reconnect(): Promise<void> {
    await CoreDomUtils.showOperationModals('core.loading', true, async () => {
      if (await this.room()!.update()) {
        this.room()!.start();
      }
    });
  }

  /** The text stays in the box until the site has it. */
  protected async sendMessage(text: string, beepId?: number): Promise<void> {
    try {
      await this.room()!.send(text, beepId);
      // Somebody may have typed on meanwhile.
      const sent = text.trimStart();
      this.newMessage.update((now) =>
        now.trimStart().startsWith(sent) ? now.trimStart().slice(sent.length).trimStart() : now,
      );
      // The page may be gone, and its effects with it.
      this.keepText();
    } catch (error) {
      CoreKeyboard.close();
      this.tell(error, 'sendingmessage');
    }
  }

  protected async showChatUsers(): Promise<void> {
    const { AddonModChatUsersModalComponent: component } = await import('./users-modal');
    const choice = await CoreModals.openSideModal<AddonModChatUsersChoice>({
      component,
      componentProps: { room: this.room() },
    });
    if (choice && 'talkTo' in choice) {
      const start = Translate.instant('addon.mod_chat.talkto', { $a: choice.talkTo });
      this.newMessage.update((text) => `${start} ${text}`);
    } else if (choice) {
      await this.sendMessage('', choice.beepTo);
    }
  }

  /** Another tab may have sent what stands in the box, or gone on with it. */
  private async comeBack(): Promise<void> {
    const text = this.room() && (await CoreUtils.ignoreErrors(this.draft.readAgain()));
    if (text !== undefined) {
      this.newMessage.set(text);
    }
  }

  private keepText(): void {
    const text = this.newMessage();
    this.draft.keep(text.trim() ? text : '');
  }

  private leave(): void {
    this.isShown = false;
    this.room()?.stop();
  }

  private tell(error: unknown, doing: 'retrievingmessages' | 'sendingmessage'): void {
    const texts = {
      retrievingmessages: 'addon.mod_chat.errorwhileretrievingmessages',
      sendingmessage: 'addon.mod_chat.errorwhilesendingmessage',
    };
    void CoreDomUtils.showErrorModalDefault(error, texts[doing], true);
  }

  private logView({ id, name }: AddonModChatRecord): void {
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
      ws: 'mod_chat_get_chat_latest_messages',
      name,
      data: { chatid: id, category: 'chat' },
      url: `/mod/chat/gui_ajax/index.php?id=${id}`,
    });
  }
}
